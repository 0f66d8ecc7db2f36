#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/base/object.h"
#include "hud/api/level_screen.h"
#include "hud/boosters/a_hint.h"

namespace Kestrova::TillwickShared::Controllers::PreGameBoosters {

// Keeps which boosters the player has chosen for the next level, and lets them off when its board is ready. Until the
// last one has ended, those inside the level wait.
class PreGameBoosterController final : public engine::Object,
                                       public Tillwick::Presentation::IPreGameBoosterController {
public:
    using PurchaseCallback = std::function<void()>;

    // Loads the boosters and forgets all choices.
    void Init();

    // Whether this player chooses boosters before levels at all.
    static bool IsPreGameBoostersReady();
    bool HasActivePregameBoosters() const override { return _activePregameBoostersCount > 0; }
    Tillwick::IBeetleHint* Beetle() const override;

    void ResetPickedBoosters() { _picks.clear(); }
    // Chooses a booster, or takes the choice back; true when it is chosen now. A player who has none may be offered some:
    // `purchased` runs when that popup has closed.
    bool PreGameBoostersPick(SkuId sku, bool wanted, PurchaseCallback purchased = {}, bool skipPopup = false);
    bool OfferChoice(Tillwick::Presentation::ScreenSource source, bool canBeClosed,
                     std::function<void()> closed) override;
    void ActivateUnlimitedPregameBoosters() override;
    bool IsPreGameBoosterActivated(SkuId sku) const override;

    void GameStartedHandler() override;
    // After moves were bought.
    void WoodpeckerUsedOutOfMoves();

    // `None` for items that have none.
    static SkuId GetUnlimitedHintType(SkuId sku);
    static void ShowBuyBoosterPopup(const TillwickShared::UI::HintData& data, const Tillwick::SkuCost& cost,
                                    PurchaseCallback purchased);

private:
    AHint* Find(SkuId sku) const;
    // Gives it the places of this level's view.
    static void InitBooster(AHint& booster);
    void OnHintEnded();
    static void SendCompleted();

    struct Loaded {
        engine::Ref<AHint> booster;
        engine::Subscription ended;
    };
    std::vector<Loaded> _boosters;
    engine::Ref<AHint> _beetleBooster;
    std::map<SkuId, bool> _picks;
    int _activePregameBoostersCount = 0;
};

}  // namespace Kestrova::TillwickShared::Controllers::PreGameBoosters
