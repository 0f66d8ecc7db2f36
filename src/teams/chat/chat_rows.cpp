/*
 * Fills the rows of the chat from its entries and passes their button presses on. The list calls
 * Show with an entry and then reads the height, so a row whose text varies fits itself before Show
 * returns. A row object is reused for many entries: whatever a Show does not set stays from the
 * entry before. Click handlers are subscribed once in created() and read the row's members at the
 * time of the press, so they act on the entry shown then. Rows that tell an age keep their entry
 * and renew the label in update().
 */
#include "teams/chat/chat_rows.h"

#include <algorithm>
#include <cmath>

#include "cloud/api/profiles.h"
#include "engine/base/bidi.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player2.h"
#include "teams/chat/chat_main_view.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"
#include "ui/api/written_text.h"
#include "ui/toolkit/animations_utils.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(TeamsChatRowView) {}
ENGINE_DESCRIBE(TeamsDefaultMessageView) {
    FIELD(_userName);
    FIELD(_mainText);
    FIELD(_timeText);
}
ENGINE_DESCRIBE(TeamsSystemMessageView) {
    FIELD(_mainText);
}
ENGINE_DESCRIBE(TeamsJoinMessageView) {
    FIELD(_userName);
    FIELD(_avatarImage);
    FIELD(_avatars);
    FIELD(_acceptButton);
    FIELD(_declineButton);
}
ENGINE_DESCRIBE(HelpRequestSkuItemView) {
    FIELD(_skuItem);
    FIELD(_container);
    FIELD(_sparksFX);
    FIELD(_canvasGroup);
}
ENGINE_DESCRIBE(TeamsHelpMessageView) {
    FIELD(_skuItem);
    FIELD(_userName);
    FIELD(_timeText);
    FIELD(_progressSlider);
    FIELD(_divisionImage);
    FIELD(_rewardSoundEffect);
    FIELD(_helpButtonContainer);
    FIELD(_helpButtonRewardEffect);
    FIELD(_collectButtonContainer);
    FIELD(_collectButtonDisabled);
    FIELD(_downTutorialPlace);
    FIELD(_upTutorialPlace);
    FIELD(_helpButton);
    FIELD(_collectButton);
    FIELD(_helpButtonCanvas);
}
ENGINE_DESCRIBE(TeamsGiftMessageSkuSlotView) {
    FIELD(_sku);
    FIELD(_skuIconHolder);
    FIELD(_skuItemHolder);
    FIELD(_regularText);
    FIELD(_exclusiveItemPosition);
    FIELD(_adsItemPosition);
    FIELD(_tilePosition);
}
ENGINE_DESCRIBE(TeamsGiftMessageView) {
    FIELD(_claimButton);
    FIELD(_claimedButton);
    FIELD(_pipkinPassText);
    FIELD(_pipkinPassGiftIcon);
    FIELD(_pipkinPassOwnerText);
    FIELD(_teamGiftIcon);
    FIELD(_yourGift);
    FIELD(_yourGiftOwner);
    FIELD(_coinsIcon);
    FIELD(_skus);
    FIELD(_userName);
    FIELD(_teamGiftText);
    FIELD(_teamGiftOwnerText);
}

namespace {

// At the right edge of its row.
void ShowTimeAgo(const engine::Ref<engine::Text>& label, engine::TimeSpan span) {
    // The rows call this from update(), so the label is written only when the wording differs from
    // what it already holds.
    const std::string text = label ? TeamsTexts::TimeAgo(span) : std::string();
    if (!label || text == label->text()) return;
    SetLocalizedText(label.get(), text);
    label->setAlign(engine::TextAlign::Right);
}

// Makes the row so high that the text has room, with everything around it as it was.
void FitHeight(engine::Component& row, engine::TextGraphic& text) {
    // The text's own height is not set here, so it has to follow the row's through its anchors. A
    // row of 120 with a text of 40 has 80 around it; a preferred height of 95.2 becomes 96, and
    // the row 176. On the next use 176 - 96 gives 80 again. With a text of fixed height that
    // difference would grow each time.
    engine::RectTransform& rectangle = *row.node().rectangle();
    const float around = rectangle.height() - text.node().rectangle()->height();
    rectangle.setHeight(std::ceil(text.preferredHeight()) + around);
}

}  // namespace

// Rows that fit their text give the result of the last Show here, so the entry must be shown
// before its height is asked for. The others give the height their layout has.
float TeamsChatRowView::GetHeight() const {
    return node().rectangle()->height();
}

// Words ------------------------------------------------------------------------------------------------------------------

void TeamsDefaultMessageView::Show(const TeamsChatMessageContainer& entry, ChatMainTabView&) {
    const Teams::TeamMessage& message = *entry.Message;
    // The member's present name is preferred. Where no member is found, the name stored with the
    // message stands in.
    const auto owner = message.TryGetMessageOwnerMember();
    SetLocalizedText(_userName.get(), WrittenText(owner ? owner->Name() : message.OwnerName()));
    // Set before update(), which reads it: the age is then right at once and not one update later.
    _message = entry.Message;
    update();
    SetLocalizedText(_mainText.get(), WrittenText(message.Text(), 500, 12));
    // Whatever the reader's language is.
    _mainText->setRightToLeft(engine::startsRightToLeft(message.Text()));
    // Last, because the preferred height depends on the text just set.
    FitHeight(*this, *_mainText);
}

void TeamsDefaultMessageView::update() {
    if (_message) ShowTimeAgo(_timeText, _message->TimeSinceUpdate());
}

// The entry's key picks the sentence and its text is handed over to be put in. Nothing of the
// entry is kept, as this row shows no age.
void TeamsSystemMessageView::Show(const TeamsChatMessageContainer& entry, ChatMainTabView&) {
    SetLocalizedText(_mainText.get(), TeamsTexts::Status(entry.Message->LocalizationKey(),
                                                         WrittenText(entry.Message->Text())));
    FitHeight(*this, *_mainText);
}

// Who wants to join ------------------------------------------------------------------------------------------------------

void TeamsJoinMessageView::created() {
    // Both handlers look up _requestId when pressed. Capturing an id here would tie the buttons to
    // one request, though the row goes on to show others.
    _acceptButton->onClick.subscribe(life(), [this] {
        if (_chat) _chat->AcceptRequest.raise(_requestId);
    });
    _declineButton->onClick.subscribe(life(), [this] {
        if (_chat) _chat->DeclineRequest.raise(_requestId);
    });
}

void TeamsJoinMessageView::Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) {
    _chat = &chat;
    _requestId = entry.JoinRequest->Id();
    SetLocalizedText(_userName.get(), WrittenText(entry.JoinRequest->MemberName));
    _avatarImage->setSprite(_avatars->GetIcon(entry.JoinRequest->MemberIconId));
}

// Help -------------------------------------------------------------------------------------------------------------------

void HelpRequestSkuItemView::SetReward(const SkuItem& item) {
    _skuItem->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
}

engine::Task<void> HelpRequestSkuItemView::PlayCollect(SkuItem item, const HelpRequestSkuItemView& from,
                                                       engine::CancelToken token) {
    // Without a place to start from there is no flight, and the caller gets a task that has
    // already ended.
    if (!from._container) return engine::doneTask();
    SetReward(item);
    _container->setPosition(from._container->position());
    _container->setLocalScale(from._container->localScale());
    // The flight before this one faded the group to 0, so it has to be made opaque again before
    // the container is shown.
    _canvasGroup->setAlpha(1);
    _container->setActive(true);
    _sparksFX->setActive(true);
    engine::CompletionSource<void> ended;
    engine::Sequence flight = glide::sequence();
    flight.append(AnimationsUtils::AnimateReaction(*_container, 0.66f, 1.2f));
    flight.append(glide::moveLocalY(*_container, _container->localPosition().y + 512, 1));
    flight.join(glide::fade(*_canvasGroup, 0, 0.7f), 0.3f);
    flight.onComplete([container = _container] {
        if (container) container->setActive(false);
    });
    // The waiting task is ended by the kill and not by onComplete, so a cancelled flight releases
    // its caller too.
    flight.onKill([ended] { ended.trySetResult(); });
    // The coroutine gets all it needs as parameters, which live in its own frame; captures would
    // be gone with the lambda object after the return. The token's callback refers to that frame's
    // flight, and stop is held until the wait is over. The row behind `from` is read only above,
    // so it may be reused while the prize flies.
    return
        [](engine::Task<void> end, engine::Sequence flight, engine::CancelToken token) -> engine::Task<void> {
            const auto stop = token.onCancel([&flight] { flight.kill(); });
            co_await end;
        }(ended.task(), flight, std::move(token));
}

void TeamsHelpMessageView::created() {
    _helpButton->onClick.subscribe(life(), [this] {
        if (!_request) return;
        // A copy, because a listener of the first event may lead to another Show, which replaces
        // _request. Both events then still carry the id that was pressed.
        const std::string id = _request->Id();
        HelpClick.raise(id);
        if (_chat) _chat->HelpClick.raise(id);
    });
    _collectButton->onClick.subscribe(life(), [this] {
        if (!_request) return;
        if (_chat) _chat->CollectClick.raise(std::string(_request->Id()));
        AnimationsUtils::PlayReactionAnimation(_collectButtonContainer.get(), 0.4f);
    });
}

// The player's own request has the collect container and never the help button; a request of
// others has the help button only while CanHelp holds. Inside the container one of two looks is
// active: at 4 of 5 the disabled one, at 5 of 5 the button, provided CanCollectReward agrees. A
// request without an owner counts as somebody else's and gets an empty name.
void TeamsHelpMessageView::Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) {
    _chat = &chat;
    _request = entry.HelpRequest;
    const bool isOwn = _request->Owner() && _request->Owner()->IsPlayer();
    const IntProgress progress = _request->Progress();
    const bool canCollect = _request->CanCollectReward() && progress.Value >= progress.MaxValue;
    SetSceneNodeActive(_helpButtonContainer, !isOwn && _request->CanHelp());
    SetSceneNodeActive(_collectButtonContainer, isOwn);
    SetSceneNodeActive(_collectButton, canCollect);
    SetSceneNodeActive(_collectButtonDisabled, !canCollect);
    // PlayHelpToTeammateRewardEffect may have left it on while the row showed an earlier request.
    SetSceneNodeActive(_helpButtonRewardEffect, false);
    // There is room for one prize, so only the first item of the reward is shown.
    if (!_request->Reward().IsEmpty()) _skuItem->SetReward(*_request->Reward().begin());
    SetLocalizedText(_userName.get(),
                     WrittenText(_request->Owner() ? _request->Owner()->Name() : std::string()));
    SetCurrentProgress(progress);
    update();
}

void TeamsHelpMessageView::update() {
    if (_request) ShowTimeAgo(_timeText, _request->TimeSinceUpdate());
}

// The slider and the marks must agree, so progress is changed through here and not on the slider
// alone.
void TeamsHelpMessageView::SetCurrentProgress(IntProgress progress) {
    _progressSlider->setRange(0, static_cast<float>(progress.MaxValue));
    _progressSlider->setValue(static_cast<float>(progress.Value));
    RefreshDivisions(progress);
}

// Marks between the shares, never more than five: larger requests are shown by fifths.
void TeamsHelpMessageView::RefreshDivisions(IntProgress progress) {
    if (progress.MaxValue >= 6) {
        // 6 of 8 is 0.75, times five 3.75, and becomes 4 of 5. Halves go to the even number in the
        // default rounding mode: 5 of 10 gives 2.5 and is shown as 2 of 5.
        progress = {static_cast<std::int32_t>(std::nearbyint(progress.Normalized() * 5)), 5};
    }
    for (std::size_t i = 0; i < _divisionImage.size(); ++i) {
        if (!_divisionImage[i]) continue;
        const int mark = static_cast<int>(i);
        // The node says whether the place exists, the image whether it has been reached. At 3 of 4
        // the nodes 0 to 3 are active and the images 1, 2 and 3 enabled. Mark 0 is the start of
        // the bar and its image stays off.
        _divisionImage[i]->node().setActive(mark < progress.MaxValue);
        _divisionImage[i]->setEnabled(mark >= 1 && mark <= progress.Value);
    }
}

void TeamsHelpMessageView::PlayHelpToTeammateRewardEffect() {
    _rewardSoundEffect->Play();
    SetSceneNodeActive(_helpButtonRewardEffect, true);
    if (!_request) return;
    // Only this copy is raised, the request itself is untouched, and the next Show puts back what
    // the request says. The limit keeps a full bar full: 5 of 5 does not become 6.
    IntProgress progress = _request->Progress();
    progress.Value = std::min(progress.Value + 1, progress.MaxValue);
    SetCurrentProgress(progress);
}

void TeamsHelpMessageView::PlayCollectHelpRequestRewardEffects() {
    _rewardSoundEffect->Play();
}

void TeamsHelpMessageView::SetTutorActive(bool on) {
    _helpButtonCanvas->setOverridesSorting(on);
}

// Gifts ------------------------------------------------------------------------------------------------------------------

void TeamsGiftMessageSkuSlotView::SetSkuData(const SkuItem& item) {
    _sku->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    _regularText->setMaxFontSize(54);
    const auto place = [](const engine::Ref<engine::RectTransform>& holder, engine::Vec2 position,
                          float scale) {
        if (!holder) return;
        holder->node().setLocalPosition({position.x, position.y, 0});
        holder->node().setLocalScale({scale, scale, scale});
    };
    // The usual scale comes first, since the kinds below may override it: ExclusiveItem ends with
    // 0.85.
    _skuIconHolder->node().setLocalScale({0.9f, 0.9f, 0.9f});
    if (item.Sku == SkuId::Tile) place(_skuItemHolder, _tilePosition, 0.85f);
    if (item.Sku == SkuId::NoAds) place(_skuIconHolder, _adsItemPosition, 0.9f);
    if (item.Sku == SkuId::ExclusiveItem) {
        place(_skuItemHolder, _exclusiveItemPosition, 1);
        _skuIconHolder->node().setLocalScale({0.85f, 0.85f, 0.85f});
    }
}

void TeamsGiftMessageView::created() {
    // The press leaves both buttons as they are; SetCollected swaps them.
    _claimButton->onClick.subscribe(life(), [this] {
        if (_chat) _chat->OnCollectTeamGiftClick(_id);
    });
}

void TeamsGiftMessageView::Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) {
    const Teams::TeamGift& gift = *entry.Gift;
    _chat = &chat;
    _id = gift.Id;
    const auto* profiles = AM::Find<IUserProfiles>();
    // Must be known before ShowTexts, which chooses the wording by it. The owner's id is decoded
    // where the profile service exists and otherwise compared as it is.
    _isOwner = (profiles ? profiles->DecodeId(gift.OwnerId) : gift.OwnerId) == AM::Get<Player2>().UserId();
    SetLocalizedText(_userName.get(), WrittenText(gift.OwnerName));
    ShowTexts(gift);
    SetupSkus(gift.Gift);
    SetSceneNodeActive(_claimButton, !_isOwner && !gift.IsCollected);
    SetSceneNodeActive(_claimedButton, !_isOwner && gift.IsCollected);
}

// Exactly one of the four texts is active, by pass or not and by owner or not. The name goes on a
// line of its own: "Got the", then "Big Box!". Only the two texts for gifts other than a pass take
// the name.
void TeamsGiftMessageView::ShowTexts(const Teams::TeamGift& gift) {
    const bool isPass = gift.PaymentPageType == "Pass";
    // It may be the key of a name that each reads in his language.
    const std::string name = "\n" + WrittenText(Localized(gift.GiftName, gift.GiftName), 48) + "!";
    SetSceneNodeActive(_pipkinPassText, isPass && !_isOwner);
    SetSceneNodeActive(_pipkinPassOwnerText, isPass && _isOwner);
    SetSceneNodeActive(_pipkinPassGiftIcon, isPass);
    SetSceneNodeActive(_teamGiftIcon, !isPass);
    SetSceneNodeActive(_teamGiftText, !isPass && !_isOwner);
    SetSceneNodeActive(_teamGiftOwnerText, !isPass && _isOwner);
    SetLocalizedText(_teamGiftText.get(), Localized("team_gift.chat.team_offer", "Got the") + name);
    SetLocalizedText(_teamGiftOwnerText.get(),
                     Localized("team_gift.chat.team_offer_owner", "You have purchased the") + name);
    SetSceneNodeActive(_yourGift, !_isOwner);
    SetSceneNodeActive(_yourGiftOwner, _isOwner);
    SetSceneNodeActive(_coinsIcon, _isOwner);
}

// Items beyond the last slot are left out and slots without an item are hidden: with three slots,
// five items show the first three, and one item hides the other two.
void TeamsGiftMessageView::SetupSkus(const SkuBundle& bundle) {
    std::size_t shown = 0;
    for (const SkuItem& item : bundle) {
        if (shown == _skus.size()) break;
        if (_skus[shown]) _skus[shown]->SetSkuData(item);
        ++shown;
    }
    for (std::size_t i = 0; i < _skus.size(); ++i) SetSceneNodeActive(_skus[i], i < shown);
}

void TeamsGiftMessageView::SetCollected() {
    // The owner's row has neither button, and without this it would gain the claimed one.
    if (_isOwner) return;
    SetSceneNodeActive(_claimButton, false);
    SetSceneNodeActive(_claimedButton, true);
}

}  // namespace Kestrova::Tillwick::Presentation
