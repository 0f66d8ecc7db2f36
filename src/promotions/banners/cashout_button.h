#pragma once

#include "core/api/logging.h"
#include "engine/tween/tween.h"
#include "host/api/view_controller.h"
#include "ui/api/feature_button.h"

namespace engine {
class HttpClient;
}
namespace Kestrova::Http {
class IHttpClientFactory;
}

namespace Kestrova::Incent {

// The answer of the service that pays players for playing.
struct CashoutStateDto {
    ENGINE_RECORD(CashoutStateDto)
    std::string status;                                        // "OK" for who takes part
    double revShareCurrentValue = 0, revShareTargetValue = 0;  // dollars earned, and needed
    bool canCollect = false, canCashout = false;
};

// What the player has earned there. Who doesn't take part doesn't see it.
class CashoutButtonController final
    : public Tillwick::ViewController<Tillwick::Presentation::FeatureButtonView> {
    ENGINE_TYPE(CashoutButtonController, engine::Component)

public:
    ENGINE_MEMBER_ENUM(State, int, NotInitialized, NotAvailable, WaitingForResponse, InProgress, CanCollect,
                       CanCashout)

    // Tapped while something can be cashed out, or collected.
    engine::Event<> CashoutClicked, CollectClicked;

    // Asks the service, and again whenever the player comes back to the game. The address and the bundle can't be
    // empty.
    void Initialize(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& clients,
                    const std::string& serverUri, const std::string& advertisingId,
                    const std::string& bundleId);
    void OnViewLoaded() override;

private:
    static engine::Task<void> Ask(engine::Ref<CashoutButtonController> self);
    void Update();
    void Show(const CashoutStateDto& answer);
    void SetState(State state);
    void NoteState(State state);
    void FillTo(float share);

    State _state = State::NotInitialized;
    std::string _address;
    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _client;
    engine::Subscription _resumed;
    float _filled = 0;
    engine::Tween _filling;
};

}  // namespace Kestrova::Incent
