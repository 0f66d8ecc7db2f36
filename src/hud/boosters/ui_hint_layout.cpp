/*
 * Decides which booster buttons show in a level, where they stand and which may be pressed. Init()
 * subscribes to the inventory, purchases, the level and the buttons, and most of these events lead
 * to UpdateUI(), which sets visibility and counters and then lays out both groups. The layout
 * counts active nodes, so it has to come after visibility is settled. A button that reports a
 * change of its own state switches the others through OnButtonSetInteractable(). Tutorials come
 * separately, once the pre-game boosters are done.
 */
#include "hud/boosters/ui_hint_layout.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/anim/animator.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "rewards/api/level_features.h"
#include "seasonal/api/level_features.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::CurrentLevel;
using Tillwick::IInGameBoostersFeature;
using Tillwick::IsInLevel;

ENGINE_DESCRIBE(BoostersTransformLayoutData) {
    FIELD(Root);
    FIELD(PoseOne);
    FIELD(PoseTwo);
    FIELD(PoseThree);
}
ENGINE_DESCRIBE(UIHintLayout) {
    FIELD(_groupLeft);
    FIELD(_groupRight);
    FIELD(_groupLeftTransforms);
    FIELD(_groupRightTransforms);
    FIELD(_tutorial);
    FIELD(hints);
    OPTIONAL(_bubbleGiftMainTransform);
    FIELD(_bubleGiftTwoBoostersPos);
    FIELD(_bubleGiftThreeBoostersPos);
    FIELD(_bubleGiftTwoBoostersSize);
    FIELD(_bubleGiftThreeBoostersSize);
}

namespace {

// None outside of word levels.
Game::WordGame* WordLevel() {
    return IsInLevel() ? CurrentLevel() : nullptr;
}

}  // namespace

void UIHintLayout::created() {
    // Registered outside of _events, which Init() empties each time it runs.
    Messaging::Messenger::Default().Register<Tillwick::PreGameBoostersCompletedMessage>(*this);
}

void UIHintLayout::Init() {
    // Drops the subscriptions of an earlier Init(). Without this, a second call would make each
    // event run its handler twice.
    _events.end();
    AM::Get<Tillwick::Player>().UserInventory().Changed.subscribe(_events, [this] { UpdateUI(); });
    BoosterEvents::Current().BoosterBought.subscribe(_events, [this] { UpdateUI(); });
    if (Game::WordGame* level = WordLevel()) {
        level->BoardSetupStarted.subscribe(_events, [this] { UpdateUI(); });
        level->LevelStarted.subscribe(_events, [this](int) {
            UpdateUI();
            auto* boosters = AM::Find<IInGameBoostersFeature>();
            // Without a list of names the buttons keep the order they have. This runs after
            // UpdateUI(), and SetHintsOrder() lays the groups out again for the new order.
            if (const auto names = boosters ? boosters->BoosterNames() : std::nullopt) SetHintsOrder(*names);
        });
        if (auto* hub = level->Find<Crossloom::HintController>()) {
            hub->HintEnded.subscribe(_events, [this](SkuId) { UpdateUI(); });
            hub->HintCanceled.subscribe(_events, [this] { UpdateUI(); });
        }
    }
    for (const auto& hint : hints) {
        if (!hint) continue;
        hint->ButtonInteractableSet.subscribe(_events, [this](UIHint& sender, bool interactable) {
            OnButtonSetInteractable(sender, interactable);
        });
        hint->RegisterEvents(true);
    }
    UpdateUI();
}

bool UIHintLayout::IsLockedSku(SkuId sku) const {
    const Game::WordGame* level = WordLevel();
    // Outside of a word level nothing counts as locked. Inside one, a missing boosters feature
    // locks every booster, and otherwise TryActivateBooster() is asked anew at each call with the
    // level's config id.
    if (!level || !level->Game()) return false;
    auto* boosters = AM::Find<IInGameBoostersFeature>();
    return !boosters || !boosters->TryActivateBooster(sku, Tillwick::GetConfigId(*level->Game()));
}

void UIHintLayout::UpdateUI() {
    if (!IsInLevel()) return;
    const Game::WordGame* level = CurrentLevel();
    const bool isStarted = level && level->IsLevelStarted();
    const auto* boosters = AM::Find<IInGameBoostersFeature>();
    const auto& inventory = AM::Get<Tillwick::Player>().UserInventory();
    for (const auto& hint : hints) {
        if (!hint) continue;
        const SkuId sku = hint->HintType();
        // The wand can't be bought: it is there only for those who own one.
        hint->SetUsable(isStarted && !IsLockedSku(sku) &&
                        (sku != SkuId::MagicWand || inventory.GetSkuAmount(sku) > 0));
        // Before the start the buttons have just been made unusable, so their counters can wait
        // for the update that LevelStarted brings.
        if (!isStarted) continue;
        const auto booster = boosters ? boosters->TryGetActiveBooster(sku) : std::nullopt;
        // A price of zero means that instant buying is off: a booster for 120 coins passes (true,
        // 120), one without an active entry passes (false, 0).
        const std::int64_t price = booster ? booster->buyPrice : 0;
        hint->UpdateCounterText(price != 0, price);
    }
    RebuildHintsLayout();
}

void UIHintLayout::PlayBoosterAccentAnimation(SkuId sku) {
    for (const auto& hint : hints) {
        if (!hint || hint->HintType() != sku || !hint->node().isActive()) continue;
        if (auto* animator = hint->node().get<engine::Animator>()) animator->play("BoostersAccent");
    }
}

// One at a time: while a booster is at work, the others wait.
void UIHintLayout::OnButtonSetInteractable(const UIHint& sender, bool interactable) {
    // The sender is left as it is, so that it can still take the press that calls its booster off.
    // When it reports true again, the others come back, except those that are locked in this
    // level. A locked sender has no say over the others.
    if (IsLockedSku(sender.HintType())) return;
    for (const auto& hint : hints) {
        if (!hint || hint.get() == &sender || !hint->UseButton()) continue;
        hint->UseButton()->setInteractable(interactable && !IsLockedSku(hint->HintType()));
    }
}

// Places ------------------------------------------------------------------------------------------------------------

void UIHintLayout::SetHintsOrder(const std::vector<std::string>& names) {
    // The names alternate between the sides, starting on the left: of A, B, C and D, A and C go
    // left, B and D go right.
    int onTheRight = 0;
    for (std::size_t i = 0; i < names.size(); ++i) {
        for (const auto& hint : hints) {
            if (!hint || engine::enumName(hint->HintType()) != names[i]) continue;
            const bool isRight = i % 2 == 1;
            engine::Node* group = (isRight ? _groupRight : _groupLeft).get();
            if (!group) continue;
            hint->node().setParent(group, false);
            // setParent() has to come first, so that childCount() includes this button and the
            // upper limit is at least zero. On the left the index is the place in the whole list,
            // cut down to the last child: C has index 2 but lands at 1 in a group of two. The
            // right side has its own counter, which moves on only when a button is placed there.
            hint->node().setSiblingIndex(
                std::min(isRight ? onTheRight++ : static_cast<int>(i), group->childCount() - 1));
        }
    }
    RebuildHintsLayout();
}

void UIHintLayout::RebuildHintsLayout() {
    // Looks at each child's own active flag, so the count stays right while a parent is hidden. A
    // missing group counts as empty.
    const auto activeCount = [](const engine::Ref<engine::Node>& group) {
        return group ? std::ranges::count_if(group->children(), &engine::Node::isSelfActive) : 0;
    };
    const auto left = activeCount(_groupLeft);
    const auto most = std::max(left, activeCount(_groupRight));
    // The fuller side sets the scale for both, to keep all buttons the same size: three on the
    // left and one on the right give 0.9 everywhere. No buttons, or more than three, give 1.
    const float scale = most == 1 ? 1.2f : most == 2 ? 1.1f : most == 3 ? 0.9f : 1.0f;
    if (_bubbleGiftMainTransform) {
        // The gift bubble goes by the left side alone, and moves aside from the third button
        // there.
        const bool isCrowded = left > 2;
        _bubbleGiftMainTransform->setAnchoredPosition(isCrowded ? _bubleGiftThreeBoostersPos
                                                                : _bubleGiftTwoBoostersPos);
        _bubbleGiftMainTransform->node().setLocalScale(isCrowded ? _bubleGiftThreeBoostersSize
                                                                 : _bubleGiftTwoBoostersSize);
    }
    Place(_groupLeft, _groupLeftTransforms, scale);
    Place(_groupRight, _groupRightTransforms, scale);
}

void UIHintLayout::Place(const engine::Ref<engine::Node>& group, const BoostersTransformLayoutData& poses,
                         float scale) {
    if (!group) return;
    if (poses.Root) {
        group->setLocalPosition(poses.Root->localPosition());
        group->setLocalScale(poses.Root->localScale());
    }
    // A copy of the list, so erasing the hidden children leaves the group itself untouched. The
    // order stays, and a button's place in it picks its pose.
    std::vector<engine::Node*> shown = group->children();
    std::erase_if(shown, [](const engine::Node* child) { return !child->isSelfActive(); });
    std::vector<engine::Ref<engine::Node>> places;
    // With no match, as for four buttons, the list stays empty: the buttons keep their positions
    // and only take the scale. A missing single pose does the same for its button.
    if (shown.size() == 1) places = {poses.PoseOne};
    if (shown.size() == 2) places = poses.PoseTwo;
    if (shown.size() == 3) places = poses.PoseThree;
    for (std::size_t i = 0; i < shown.size(); ++i) {
        if (i < places.size() && places[i]) shown[i]->setLocalPosition(places[i]->localPosition());
        shown[i]->setLocalScale({scale, scale, scale});
    }
}

// Tutorials ---------------------------------------------------------------------------------------------------------

void UIHintLayout::Receive(const Tillwick::PreGameBoostersCompletedMessage&) {
    auto* boosters = AM::Find<IInGameBoostersFeature>();
    if (const auto names = boosters ? boosters->BoosterNames() : std::nullopt) ShowTutorial(*names);
}

void UIHintLayout::ShowTutorial(const std::vector<std::string>& names) {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    auto& player = AM::Get<Tillwick::Player>();
    // No explanations during a daily chase, or for a player who hasn't won a level yet.
    if (!manager || manager->IsDailyChaseActive() || player.LastLevelWon() == 0) return;
    const auto* saga = AM::Find<Tillwick::ISagaFeature>();
    // In the saga the tutorial of the letter wheel has to be finished first.
    if (manager->IsSagaActive() && saga && !saga->LetterWheelTutorialCompleted()) return;
    const auto* boosters = AM::Find<IInGameBoostersFeature>();
    for (const std::string& name : names) {
        for (const auto& hint : hints) {
            // Names form the outer loop, so the order of the list decides which tutorial is due
            // first, not the order of the buttons. The wand is left out.
            if (!hint || engine::enumName(hint->HintType()) != name || hint->HintType() == SkuId::MagicWand)
                continue;
            const auto booster = boosters ? boosters->TryGetActiveBooster(hint->HintType()) : std::nullopt;
            if (!booster || !booster->isTutorialRequired || player.DidUserWatchTutorial(name)) continue;
            _tutorial->ShowBoosterTutorial(*hint);
            // One tutorial per call; the next one has to wait for another call.
            return;
        }
    }
}

}  // namespace Kestrova::TillwickShared::UI
