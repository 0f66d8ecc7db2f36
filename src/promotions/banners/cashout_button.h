#pragma once

#include "engine/tween/tween.h"
#include "ui/api/feature_button.h"

namespace engine {
class HttpClient;
}

namespace Kestrova::Incent {

// The answer of the service that pays players for playing.
struct CashoutStateDto {
    ENGINE_RECORD(CashoutStateDto)
    std::string status;                                        // "OK" for who takes part
    double revShareCurrentValue = 0, revShareTargetValue = 0;  // dollars earned, and needed
    bool canCollect = false, canCashout = false;
};

// What the player has earned there, on the farm. Who doesn't take part doesn't see it.
class CashoutButtonController final
    : public Tillwick::ViewController<Tillwick::Presentation::FeatureButtonView> {
    ENGINE_TYPE(CashoutButtonController, engine::Component)

public:
    ENGINE_MEMBER_ENUM(State, int, NotInitialized, NotAvailable, WaitingForResponse, InProgress, CanCollect,
                       CanCashout)

    void OnViewLoaded() override;

private:
    static engine::Task<void> Ask(engine::Ref<CashoutButtonController> self, std::string address);
    void BeginIfMeant();
    void Show(const CashoutStateDto& answer);
    void SetState(State state);
    void FillTo(float share);
    void Open();

    State _state = State::NotInitialized;
    std::shared_ptr<engine::HttpClient> _client;
    engine::Subscription _resumed;
    float _filled = 0;
    engine::Tween _filling;
};

}  // namespace Kestrova::Incent
