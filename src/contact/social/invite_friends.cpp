/*
 * Runs both sides of inviting friends: one popup sends the invitation link and shows the prizes
 * for friends, another lists the gifts that friends have brought and lets the player collect them.
 * Both draw prizes through the same reward view and take their figures from the gifts feature. In
 * the gifts popup a prize is first chosen for a gift and written into it, then its item is set up;
 * a collected item shrinks, reports that it is complete, and the popup removes it and chooses its
 * windows anew.
 */
#include "contact/social/invite_friends.h"

#include <utility>

#include "cloud/api/account.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(FriendRewardView) {
    FIELD(_first);
    FIELD(_second);
    FIELD(_chest);
    FIELD(_boxBundleTooltip);
}

void FriendRewardView::created() {
    _chest->onClick.subscribe(life(), [this] {
        // The tooltip is filled on the press from the bundle kept by the last Show, so it matches
        // what the chest stands for now.
        _boxBundleTooltip->SetSkuBundle(_bundle);
        _boxBundleTooltip->ShowTooltip(true);
    });
}

void FriendRewardView::Show(const SkuBundle& bundle) {
    _bundle = bundle;
    std::vector<SkuItem> items;
    for (const SkuItem& item : bundle) items.push_back(item);
    constexpr std::size_t most = 2;
    // One item fills the first place and hides the second, two fill both, and three or more hide
    // both and show the chest. An empty bundle leaves all three hidden.
    const bool isChest = items.size() > most;
    std::size_t number = 0;
    for (const auto& view : {_first, _second}) {
        const bool isUsed = !isChest && number < items.size();
        view->node().parent()->setActive(isUsed);  // its place in the row
        if (isUsed) view->SetFromSkuAssets(items[number].Sku, static_cast<int>(items[number].Amount));
        ++number;
    }
    _chest->node().setActive(isChest);
}

ENGINE_DESCRIBE(InviteFriendPopupItem) {
    FIELD(_reward);
    FIELD(_passedView);
    FIELD(_fromCounter);
}

void InviteFriendPopupItem::Setup(const SkuBundle& bundle, bool claimed) {
    node().setActive(!bundle.IsEmpty());
    _reward->node().setActive(!claimed);
    _passedView->setActive(claimed);
    constexpr int friends = 5;
    // The number comes from the item's place among its siblings, so their order in the scene
    // matters: the third child, with index 2, reads "3/5".
    _fromCounter->setText(engine::formatShown("{0}/{1}", {node().siblingIndex() + 1, friends}));
    // A claimed prize is hidden, so its view isn't refreshed.
    if (!claimed) _reward->Show(bundle);
}

ENGINE_DESCRIBE(InviteFriendPopup) {
    FIELD(_inviteButton);
    FIELD(_text);
    FIELD(_together);
    FIELD(_items);
}

void InviteFriendPopup::created() {
    APopup::created();
    _inviteButton->onClick.subscribe(life(), [this] { Invite(this).forget(); });
}

// Fills the popup anew at each showing. Without the gifts feature there are no rewards, so the
// text without prizes is used and the items hide.
void InviteFriendPopup::OnShowing(const InviteFriendPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _inviteButton->setInteractable(true);
    const auto* gifts = AM::Find<IGiftsFeature>();
    const std::vector<SkuBundle> rewards = gifts ? gifts->FriendRewards() : std::vector<SkuBundle>();
    // A link opens it without a word about the player.
    const int invited = data ? data->invitedFriendsCount : gifts ? gifts->InvitedFriendCount() : 0;
    SetLocalizedText(_text.get(), rewards.empty()
                                      ? Localized("invite_friends.no_prizes",
                                                  "It's more fun with friends. Send them a link to the game!")
                                      : Localized("invite_friends.text",
                                                  "A gift for you for each friend who comes to play!"));
    _together->setActive(rewards.empty());
    for (std::size_t i = 0; i < _items.size(); ++i) {
        // The first one is for the player's own way into the game.
        const bool isOffered = i + 1 < rewards.size();
        // The first items count as claimed, one for each friend invited: with two friends, items 0
        // and 1 are passed and item 2 still shows its prize.
        _items[i]->Setup(isOffered ? rewards[i + 1] : SkuBundle(), static_cast<int>(i) < invited);
    }
}

engine::Task<void> InviteFriendPopup::Invite(engine::Ref<InviteFriendPopup> self) {
    const auto* gifts = AM::Find<IGiftsFeature>();
    auto* sharing = AM::Find<IShareApi>();
    // The link comes from the gifts feature, so without it there is nothing to send, and the
    // button is left as it was.
    if (!gifts || !sharing) co_return;
    self->_inviteButton->setInteractable(false);
    try {
        constexpr double patience = 30;
        // Cancels the sharing after 30 seconds, so a share that heeds its token can't keep the
        // button disabled for longer. A cancellation isn't logged.
        engine::CancelSource timeout;
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(patience));
        co_await sharing->ShareAsync(
            {},
            Localized("invite_friends.share_text",
                      "Play with me on Tillwick Quest! Solve word puzzles, renovate the "
                      "farmhouse and save the animals!") +
                "\n" + gifts->GetInviteLink(),
            {}, timeout.token());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (!error.isCancelled()) engine::logException(error, "InviteFriendPopup");
    }
    // Reached after success, failure and cancellation alike; the popup may be gone by then.
    if (self) self->_inviteButton->setInteractable(true);
}

ENGINE_DESCRIBE(GiftFriendItem) {
    FIELD(_reward);
    FIELD(_collectButton);
    FIELD(_descritionText);
}

void GiftFriendItem::created() {
    _collectButton->onClick.subscribe(life(), [this] { Collect(); });
}

// The gift's Reward must be set before this call, because it is drawn at once.
void GiftFriendItem::SetupItem(GiftPtr gift) {
    _bonusData = std::move(gift);
    _reward->Show(_bonusData->Reward);
    // A gift without a key shows its own text, and one that ends up with no text gets the general
    // line about a friend who joined.
    const std::string text = _bonusData->LocalizedTextKey.empty()
                                 ? _bonusData->Text
                                 : Localized(_bonusData->LocalizedTextKey, _bonusData->Text);
    SetLocalizedText(_descritionText.get(),
                     text.empty() ? Localized("invite_friends.joined", "A friend has joined!") : text);
}

void GiftFriendItem::Collect() {
    // Disabled first, so a second press can't collect again while the item shrinks.
    _collectButton->setInteractable(false);
    const auto funnel = std::make_shared<Tracking::Funnel>();
    // The reward is given just when the gift agrees to be collected. The item shrinks away in
    // either case.
    if (_bonusData->TryCollect(funnel)) {
        SkuBundleRewardAction::Options options;
        options.HeaderText = _descritionText->text();
        options.AutoCollect = true;
        options.DelayBeforeAutocollect = 1;
        AM::Get<PlacementCollection>().Invoke(
            std::make_shared<SkuBundleRewardAction>(_bonusData->Reward, nullptr, funnel, options));
    }
    constexpr float seconds = 0.25f;
    // Listeners may destroy the item, so they are told after the shrinking ends. The tween is
    // bound to this item, whose members its callback uses.
    engine::glide::scale(node(), 0, seconds).ease(engine::Ease::InBack).boundTo(*this).onComplete([this] {
        OnComplete.raise(*this);
    });
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::Presentation::GiftFriendItem;

ENGINE_DESCRIBE(InviteFriendGiftsPopup) {
    FIELD(_giftFriendItemPrefab);
    FIELD(_giftGridTransform);
    FIELD(_giftWindow);
    FIELD(_noGiftWindow);
    FIELD(_howItWorks);
    FIELD(_later);
    FIELD(_nextReward);
    FIELD(_openInviteFriendsPopup);
}

void InviteFriendGiftsPopup::created() {
    APopup::created();
    _openInviteFriendsPopup->onClick.subscribe(life(), [this] { OpenInvite(); });
}

void InviteFriendGiftsPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Items left from an earlier showing go first, or the same gifts would be listed twice. The
    // exchange empties the member before the nodes are destroyed.
    for (const auto& item : std::exchange(_giftFriendItems, {})) {
        if (item) item->node().destroy();
    }
    const auto* gifts = AM::Find<Tillwick::IGiftsFeature>();
    if (gifts) SetupGifts(*gifts);
    const bool canInvite = gifts && gifts->RewardAvailable();
    _openInviteFriendsPopup->node().setActive(canInvite);
    _howItWorks->setActive(canInvite);
    _later->setActive(!canInvite);
    // Comes after SetupGifts, as the choice of window depends on the list it fills.
    UpdateState();
}

void InviteFriendGiftsPopup::SetupGifts(const Tillwick::IGiftsFeature& gifts) {
    // Each gift takes the next prize that nobody has brought yet.
    std::vector<int> used;
    int index = 1;
    for (const Tillwick::GiftPtr& gift : gifts.GetAvailableGifts()) {
        const SkuBundle reward = gifts.GetNextInviteFriendReward(used, index);
        // Noted before the check for an empty reward, so an index that gave nothing is also passed
        // on as used. The test keeps duplicates out.
        if (std::ranges::find(used, index) == used.end()) used.push_back(index);
        if (reward.IsEmpty()) continue;
        // Written into the gift before SetupItem, which draws the reward, and kept there for
        // Collect, which grants it.
        gift->Reward = reward;
        gift->BundleIndex = index;
        auto& item = engine::instantiate(*_giftFriendItemPrefab, _giftGridTransform.get());
        item.SetupItem(gift);
        item.OnComplete.subscribe(whileShowing(), [this](GiftFriendItem& done) {
            // Erased from the list before UpdateState looks at it, so collecting the last gift
            // brings up the window for no gifts.
            std::erase_if(_giftFriendItems, [&](const auto& other) { return other.get() == &done; });
            done.node().destroy();
            UpdateState();
        });
        _giftFriendItems.emplace_back(&item);
    }
}

void InviteFriendGiftsPopup::UpdateState() {
    _giftWindow->setActive(!_giftFriendItems.empty());
    _noGiftWindow->setActive(_giftFriendItems.empty());
    const auto* gifts = AM::Find<Tillwick::IGiftsFeature>();
    // Asks with no index used, unlike SetupGifts, so the prizes given to listed gifts aren't left
    // out. When no reward is available the view keeps what it had.
    if (int first = 1; gifts && gifts->RewardAvailable())
        _nextReward->Show(gifts->GetNextInviteFriendReward({}, first));
}

void InviteFriendGiftsPopup::OpenInvite() {
    const auto* gifts = AM::Find<Tillwick::IGiftsFeature>();
    Tillwick::InviteFriendPopupInData data;
    // Passing the count spares the other popup from asking for it, as it does when opened without
    // data.
    data.invitedFriendsCount = gifts ? gifts->InvitedFriendCount() : 0;
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::invite_friends, data,
                                             {.Name = "invite_friends",
                                              .TriggerPlace = "InviteFriendGift::OpenInviteFriend",
                                              .Trigger = "icon_clicked"});
    Hide(true);
}

}  // namespace Kestrova::TillwickShared::UI
