#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/scene/rect_transform.h"
#include "host/api/messages.h"
#include "hud/api/level_screen.h"
#include "hud/boosters/booster_tutorial.h"
#include "hud/boosters/ui_hint.h"

namespace Kestrova::TillwickShared::UI {

// Where the buttons of one side stand, by how many there are.
struct BoostersTransformLayoutData {
    ENGINE_RECORD(BoostersTransformLayoutData)
    engine::Ref<engine::Node> Root, PoseOne;
    std::vector<engine::Ref<engine::Node>> PoseTwo, PoseThree;
};

// The buttons of all boosters, on both sides of the letter wheel. It shows those that the player may use in this level,
// in the order of the campaign, and lets only one be at work at a time.
class UIHintLayout final : public engine::Component, public Tillwick::Presentation::IUIHintLayout {
    ENGINE_TYPE(UIHintLayout, engine::Component)

public:
    void Init() override;
    bool IsTutorialActive() const override { return _tutorial->IsTutorialActive(); }
    void UpdateUI();
    bool IsLockedSku(SkuId sku) const;
    // Lets the booster's button wave.
    void PlayBoosterAccentAnimation(SkuId sku);
    void SetHintsOrder(const std::vector<std::string>& names);
    // Explains the first of them that the player hasn't got to know yet.
    void ShowTutorial(const std::vector<std::string>& names);
    void Receive(const Tillwick::PreGameBoostersCompletedMessage& message);
    const std::vector<engine::Ref<UIHint>>& Hints() const { return hints; }

    void created() override;

private:
    void RebuildHintsLayout();
    void Place(const engine::Ref<engine::Node>& group, const BoostersTransformLayoutData& poses, float scale);
    void OnButtonSetInteractable(const UIHint& sender, bool interactable);

    engine::Ref<engine::Node> _groupLeft, _groupRight;
    BoostersTransformLayoutData _groupLeftTransforms, _groupRightTransforms;
    engine::Ref<Tillwick::BoostersTutorialController> _tutorial;
    std::vector<engine::Ref<UIHint>> hints;
    engine::Ref<engine::RectTransform> _bubbleGiftMainTransform;
    engine::Vec2 _bubleGiftTwoBoostersPos{-375.7f, 568.2f}, _bubleGiftThreeBoostersPos{-387.7f, 592.4f};
    engine::Vec3 _bubleGiftTwoBoostersSize{1.2f, 1.2f, 1.2f},
        _bubleGiftThreeBoostersSize{0.95f, 0.95f, 0.95f};
    engine::Scope _events;
};

}  // namespace Kestrova::TillwickShared::UI
