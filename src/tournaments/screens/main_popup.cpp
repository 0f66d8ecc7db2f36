/*
 * Runs the standings window of a tournament, from the ladder and the player's own pinned row to
 * the collecting of the reward. On opening it takes the tournament and then settles whether a
 * reward can be collected; buttons, header and list are built from these two, so they have to come
 * first. With a reward waiting, the window is left through the continue button, otherwise through
 * the close button. Collecting clears that flag, waits for the answer for a limited time, tells
 * the player of a failure if he is still waiting, and then closes the window if it still exists.
 */
#include "tournaments/screens/main_popup.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

using Tournaments::TournamentMember;

// A place ------------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentRankPictures) {
    FIELD(_sprites);
}

// With four pictures, ranks 1 to 3 take the first three, and rank 4 and rank 50 both take the
// last. A rank below 1 takes the last one as well.
const engine::AssetPtr<engine::Sprite>& TournamentRankPictures::Of(int rank) const {
    // The result is a reference, so the empty picture has to outlive the call.
    static const engine::AssetPtr<engine::Sprite> none;
    if (_sprites.empty()) return none;
    const std::size_t last = _sprites.size() - 1;
    return _sprites[rank >= 1 ? std::min(static_cast<std::size_t>(rank - 1), last) : last];
}

ENGINE_DESCRIBE(TournamentItemView) {
    FIELD(_container);
    FIELD(_ownBackground);
    FIELD(_topBackground);
    FIELD(_topFiveText);
    FIELD(_starRankIcon);
    FIELD(_giftIcon);
    FIELD(_picture);
    FIELD(_starRank);
    FIELD(_playerName);
    FIELD(_trophyValue);
    FIELD(_giftButton);
    FIELD(_infoButton);
}
ENGINE_DESCRIBE(TournamentsScroll) {}

// The buttons are bound once for the life of the row and look up the two functions at the moment
// of the tap. A row that is filled again for another member therefore needs new functions, not new
// subscriptions.
void TournamentItemView::created() {
    _giftButton->onClick.subscribe(life(), [this] {
        if (PrizePressed) PrizePressed(_giftButton->node());
    });
    _infoButton->onClick.subscribe(life(), [this] {
        if (InfoPressed) InfoPressed();
    });
}

void TournamentItemView::SetUserData(const TournamentMember& member, bool isPlayer,
                                     const engine::AssetPtr<engine::Sprite>& rankPicture,
                                     const engine::AssetPtr<engine::Sprite>& prizePicture) {
    // Kept apart from the text: SetRankText changes what is written, while Rank(), by which
    // NeighbourOf searches, goes on giving the member's place.
    _rank = member.Rank;
    SetRankText(member.Rank);
    _playerName->setText(WrittenText(member.Name));
    _trophyValue->setText(engine::formatShown("{0:n0}", {member.Score}));
    _starRankIcon->setSprite(rankPicture);
    _giftIcon->setSprite(prizePicture);
    // A member without a reward has no gift to tap, so no empty hint is opened from his row.
    _giftButton->node().setActive(!member.Reward.IsEmpty());
    _ownBackground->setActive(isPlayer);
}

void TournamentItemView::ShowTopState(bool isTop) {
    _topBackground->setActive(isTop);
    _topFiveText->setActive(isTop);
    _infoButton->node().setActive(isTop);
}

void TournamentItemView::SetRankText(int rank) {
    _starRank->setText(std::to_string(rank));
}

void TournamentItemView::SetContainerActive(bool state) {
    _container->setActive(state);
}

// The explanation ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentsInfoPopup) {
    FIELD(_playButton);
    FIELD(_exitButton);
    FIELD(_soloLabel);
    FIELD(_teamLabel);
    FIELD(_timer);
    FIELD(_background);
}

void TournamentsInfoPopup::created() {
    _exitButton->onClick.subscribe(life(), [this] { Hide(); });
    _playButton->onClick.subscribe(life(), [this] {
        // The explanation closes before the listeners run, as the one in the standings hides the
        // whole window and may start a game.
        Hide();
        PlayClicked.raise();
    });
}

void TournamentsInfoPopup::Show(const std::shared_ptr<const Tournaments::TrophyTournament>& tournament,
                                bool isRegular, const std::string& backgroundUrl) {
    node().setActive(true);
    _timer->Init(tournament);
    _soloLabel->setActive(isRegular);
    _teamLabel->setActive(!isRegular);
    // Switched off when there is no address, so a picture from an earlier call doesn't stay behind
    // the text.
    _background->node().setActive(!backgroundUrl.empty());
    if (!backgroundUrl.empty()) _background->SetImageUrl(backgroundUrl);
}

void TournamentsInfoPopup::Hide() {
    node().setActive(false);
}

// Stops at the first open one, so a single press of back closes a single explanation. Missing ones
// are skipped.
bool TournamentsInfoPopup::HideOpen(std::initializer_list<engine::Ref<TournamentsInfoPopup>> explanations) {
    for (const auto& explanation : explanations) {
        if (!explanation || !explanation->node().isActive()) continue;
        explanation->Hide();
        return true;
    }
    return false;
}

// The design ---------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentSkin) {
    FIELD(SkinID);
    FIELD(Background);
    FIELD(Banner);
    FIELD(SliderBackground);
}
ENGINE_DESCRIBE(TournamentSkinView) {
    OPTIONAL(_backgroundSlot);
    FIELD(_bannerSlot);
    FIELD(_sliderBackgroundSlot);
    FIELD(_skins);
}

bool TournamentSkinView::IsTop(const std::string& designType) {
    // Upper and lower case don't matter: "Top" and "TOP" count too.
    return engine::toLowerInvariant(designType) == "top";
}

// Looks for skin 1 for the top design and skin 0 for every other, an empty one included. If the
// list has no skin with that number, the pictures stay as they are.
void TournamentSkinView::SetSkin(const std::string& designType) {
    const int id = IsTop(designType) ? 1 : 0;
    const auto put = [](const engine::Ref<engine::Image>& slot,
                        const engine::AssetPtr<engine::Sprite>& sprite) {
        // A design may lack a picture, and a window may lack a slot; in both cases what is there
        // now remains.
        if (slot && sprite) slot->setSprite(sprite);
    };
    for (const TournamentSkin& skin : _skins) {
        // The search goes on after a match, so of two skins with the same number the later one
        // wins in each slot for which it has a picture.
        if (skin.SkinID != id) continue;
        put(_backgroundSlot, skin.Background);
        put(_bannerSlot, skin.Banner);
        put(_sliderBackgroundSlot, skin.SliderBackground);
    }
}

// The standings ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentsMainPopup) {
    FIELD(_continueButton);
    FIELD(_infoButton);
    FIELD(_playerPrizeButton);
    FIELD(_continueButtonText);
    FIELD(_playerRank);
    FIELD(_playerRankIcon);
    FIELD(_playerPrizeIcon);
    FIELD(_pipkinContainer);
    FIELD(_rewardContainer);
    FIELD(_locker);
    FIELD(_headerImage);
    FIELD(_timer);
    FIELD(_scroll);
    FIELD(_stickyScrollItem);
    FIELD(_listArea);
    FIELD(_listBottom);
    FIELD(_listBottomWithButton);
    FIELD(_loadingPopup);
    FIELD(_prizeBundleHint);
    FIELD(_skinView);
    FIELD(_infoPopup);
    FIELD(_topInfoPopup);
    FIELD(_rankIcons);
    FIELD(_rewardIcons);
}

void TournamentsMainPopup::OnShowing(const TournamentsPopupInData* data,
                                     engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The methods called below use the tournament and its player without testing them, so this
    // check has to stay ahead of them.
    if (!data || !data->Tournament || !data->Tournament->Player()) return;
    _tournament = data->Tournament;
    if (_tournament->Campaign()) _skinView->SetSkin(_tournament->Campaign()->DesignType());
    // Settled once for this showing and read by all three setup steps. Offline it is false even
    // for a finished tournament, and the window then opens in its ordinary form, with a close
    // button.
    _canCollectReward = _tournament->CanCollectReward() && HasInternet();
    _timer->Init(_tournament);
    SetupButtons();
    SetupPlayer();
    SetupList(data->PreviousRank);
}

// Runs at each showing, which is why the handlers are bound to whileShowing(). With a longer bond
// they would pile up, and one tap would act several times.
void TournamentsMainPopup::SetupButtons() {
    _continueButton->node().setActive(_canCollectReward);
    _continueButton->onClick.subscribe(whileShowing(), [this] { OnContinueClick(); });
    // Close and continue exclude each other, so the player can't pass by a waiting reward.
    if (_closeButton) _closeButton->node().setActive(!_canCollectReward);
    _infoButton->node().setActive(!_canCollectReward);
    _infoButton->onClick.subscribe(whileShowing(), [this] { ShowInfo(false); });
    // An empty reward is still collected by the same button; just the label differs.
    if (_tournament->Reward().IsEmpty()) {
        SetLocalizedTextId(_continueButtonText.get(), "tournament_main.finish", "Finish");
    } else {
        SetLocalizedTextId(_continueButtonText.get(), "tournament_main.get_reward", "Get reward");
    }
    // Lifts the lower edge of the list to make room for the continue button, by default from 24 to
    // 190. The left edge keeps its value.
    _listArea->setOffsetMin(
        {_listArea->offsetMin().x, _canCollectReward ? _listBottomWithButton : _listBottom});
    _infoPopup->PlayClicked.subscribe(whileShowing(), [this] {
        Hide(false);
        auto* farms = AM::Scene<Vistas::VistasSwitchController>();
        // Away from the farm, or without its controller, Play does no more than close the window.
        if (farms && IsOnFarm()) farms->PlayGame();
    });
}

void TournamentsMainPopup::SetupPlayer() {
    auto& player = AM::Get<Player>();
    // A new tournament begins with a word of its host.
    const bool isNew = player.GetVar("is_new_tournament") == "true" && !_canCollectReward;
    // Cleared at every opening that gets this far, so the greeting is shown once at most. It has
    // to be read first, and it is used up even when a waiting reward kept the greeting away.
    player.SetVarSafe("is_new_tournament", "false");
    const auto* campaign = _tournament->Campaign();
    const std::string header = campaign && _tournament->IsActive() ? campaign->HeaderImageUrl() : "";
    // Exactly one of these three is on: the greeting if the tournament is new, otherwise the
    // campaign's picture if it has an address, otherwise the reward. A tournament that is no
    // longer active counts as having no picture.
    _pipkinContainer->setActive(isNew);
    _rewardContainer->setActive(!isNew && header.empty());
    _headerImage->node().setActive(!isNew && !header.empty());
    if (!header.empty()) _headerImage->SetImageUrl(header);
    const TournamentMember& own = *_tournament->Player();
    _playerRank->setText(std::to_string(own.Rank));
    _playerRankIcon->setSprite(_rankIcons.Of(own.Rank));
    _playerPrizeIcon->setSprite(_rewardIcons.Of(own.Rank));
    _playerPrizeButton->node().setActive(!own.Reward.IsEmpty());
    _playerPrizeButton->onClick.subscribe(whileShowing(), [this] {
        _prizeBundleHint->ShowAt(_tournament->Reward(), _playerPrizeButton->node().position());
    });
}

void TournamentsMainPopup::SetupList(int previousRank) {
    const auto& members = _tournament->Members();
    // The index in the list, counted from 0. If the player's id is not among 30 members, the
    // search ends at 30, which is the size, and isThere below becomes false.
    const int place = static_cast<int>(
        std::ranges::find(members, _tournament->Player()->Id, &TournamentMember::Id) - members.begin());
    _scroll->Clear();
    // Both handlers are bound before Initialize is called, so that no row and no signal from it is
    // missed. The ladder is read anew for each row and the index tested against its present size.
    _scroll->ItemGenerated.subscribe(whileShowing(), [this](int index, TournamentItemView* row) {
        const auto& ladder = _tournament->Members();
        if (row && index < static_cast<int>(ladder.size()))
            FillRow(ladder[static_cast<std::size_t>(index)], *row);
    });
    _locker->setActive(true);
    _scroll->ScrollInitialized.subscribe(whileShowing(), [this] {
        _locker->setActive(false);
        // The tutorial waits for this signal because GetTutorialItem looks for a neighbour among
        // the rows on display, and before that there may be none.
        if (!_canCollectReward && _tournament->IsActive()) UserProfileTutorial::Run(*this);
    });
    FillRow(*_tournament->Player(), *_stickyScrollItem);
    // Without a place of his own there is nothing to keep in sight.
    const bool isThere = place < static_cast<int>(members.size());
    _scroll->Initialize(static_cast<int>(members.size()), _stickyScrollItem.get(), isThere ? place : 0,
                        isThere ? previousRank : 0, 0.5f);
}

void TournamentsMainPopup::FillRow(const TournamentMember& member, TournamentItemView& row) {
    const bool isPlayer = member.Id == _tournament->Player()->Id;
    // Copied because the member belongs to the tournament and just the shown name may differ from
    // it.
    TournamentMember shown = member;
    // The service learns of a new name later.
    if (isPlayer) shown.Name = AM::Get<Player>().UserName();
    row.SetUserData(shown, isPlayer, _rankIcons.Of(member.Rank), _rewardIcons.Of(member.Rank));
    const auto& player = AM::Get<Player>().Core();
    // The player's own picture comes from his local profile, like his name, so a change is seen
    // here at once.
    row.Picture().Show(isPlayer ? player.UserId() : member.Id,
                       isPlayer ? player.AvatarIndex() : member.AvatarIndex, "tournaments_main_popup",
                       _scroll->Scroll());
    const auto* campaign = _tournament->Campaign();
    // Both have to hold: in a top tournament rank 5 stands out and rank 6 doesn't, and in any
    // other no row does.
    row.ShowTopState(campaign && TournamentSkinView::IsTop(campaign->DesignType()) && member.Rank <= 5);
    // The lambda holds its own copy of the reward, since a tap may come long after this call and
    // the member is just a reference.
    row.PrizePressed = [this, reward = member.Reward](engine::Node& gift) {
        _prizeBundleHint->ShowAt(reward, gift.position());
    };
    row.InfoPressed = [this] { ShowInfo(true); };
}

// Back is tried in order: an open explanation, then a waiting reward, then the ordinary way out.
// While the reward is being collected the flag is already down, so a second press closes the
// window.
void TournamentsMainPopup::OnHideButton() {
    if (TournamentsInfoPopup::HideOpen({_infoPopup, _topInfoPopup})) return;
    // The finished one is left by its prize: until then the player can't win anything in the next.
    if (_canCollectReward) return OnContinueClick();
    GenericPopup::OnHideButton();
}

IUserProfileTutorialItem* TournamentsMainPopup::GetTutorialItem(bool isPlayer) {
    if (!_tournament || !_tournament->Player()) return nullptr;
    // For rank 7 this is the first displayed row with rank 6 or 8. It is null when neither is on
    // display, so the caller has to expect that.
    return isPlayer ? &_stickyScrollItem->Picture() : NeighbourOf(_tournament->Rank(), *_scroll);
}

void TournamentsMainPopup::ShowInfo(bool isAboutTop) {
    const auto* campaign = _tournament->Campaign();
    const engine::Ref<TournamentsInfoPopup>& panel = isAboutTop ? _topInfoPopup : _infoPopup;
    // The solo label is chosen for both panels. Just the top one gets a background, and an empty
    // address hides it.
    if (panel) panel->Show(_tournament, true, isAboutTop && campaign ? campaign->TopInfoBackgroundUrl() : "");
}

void TournamentsMainPopup::OnContinueClick() {
    // Once, however often it is pressed.
    if (!_canCollectReward) return;
    // Cleared before the work starts, so a second tap during the wait finds nothing to do. It is
    // worked out again at the next showing.
    _canCollectReward = false;
    Collect(this).forget();
}

// Static, and given a reference, because the window may be gone after any wait. The tournament is
// held by its own pointer for the same reason. The reference must be valid at the start, as it is
// used before the first wait.
engine::Task<void> TournamentsMainPopup::Collect(engine::Ref<TournamentsMainPopup> self) {
    auto& feature = AM::Get<TournamentsFeature>();
    const TournamentPtr tournament = self->_tournament;
    const bool isCollected = co_await ShowCollecting(
        [&feature] { return feature.CollectRewardAsync(feature.CreateFunnel("popup", "button_clicked")); },
        feature.Tag(), self->_loadingPopup);
    // Others may have overtaken him since the standings were fetched.
    if (isCollected && tournament->Reward().IsEmpty())
        co_await ShowTournamentMessage(
            Localized("tournaments_better_luck_message", "Better luck next time!"));
    // Closes after a failure too. If the reward is still there, the next opening offers it again.
    if (self) self->Hide(false);
}

engine::Task<bool> ShowCollecting(std::function<engine::Task<bool>()> collect, std::string tag,
                                  engine::Ref<TournamentsLoadingPopup> loading) {
    if (loading) loading->SetVisible(true);
    // Held outside the try, so that its answer can still be asked for once the wait has been cut
    // short.
    engine::Task<bool> collecting;
    // The order of the tests matters. If collect() throws, the task stays empty and stops at the
    // first one, and the result is read just after isOk() has agreed.
    const auto isCollected = [&collecting] { return collecting && collecting.isOk() && collecting.result(); };
    try {
        collecting = collect();
        const engine::CancelSource limit;
        limit.cancelAfter(engine::TimeSpan::fromSeconds(15));
        co_await engine::withCancellation(collecting, limit.token());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        auto* session = AM::Find<IGameSession>();
        // Errors end here, so the player can still be told. A cancelled wait is reported to the
        // game session, if there is one, as a timeout; anything else goes to the log.
        if (error.isCancelled() && session)
            session->LogErrorEvent(8, "[" + tag + "] CollectRewardAsync timeout");
        if (!error.isCancelled()) engine::logError("[" + tag + "] CollectRewardAsync: " + error.text());
    }
    // Whoever has left hears of it when the standings open again.
    const bool isWaiting = loading && loading->node().isActive();
    // Whether the loading window is active has to be read before this line, as hiding it would
    // spoil the answer. With no such window nobody counts as waiting, and a failure is returned
    // without a message.
    if (loading) loading->SetVisible(false);
    if (!isCollected() && isWaiting) {
        // Started but not awaited yet, so that the loop can watch the message and the late answer
        // side by side.
        const engine::Task<void> reading = ShowTournamentMessage(Localized(
            "tournaments_claim_error_message", "Oops! Something went wrong!. Please try again later."));
        // An answer that comes while he reads it takes it back.
        while (!reading.isDone() && !isCollected()) co_await engine::nextFrame();
        // If the answer comes at second 20 with the message still open, the loop ends, the message
        // is taken away and the method returns true.
        if (!reading.isDone())
            AM::Get<Marrowtap::IPopupManager>().HidePopupByID(Marrowtap::PopupID::message, false);
        // Awaited even when it was just hidden, so the caller goes on after the message has
        // finished.
        co_await reading;
    }
    // Asked again here, since the answer may have changed while the message was open.
    co_return isCollected();
}

// The text is taken by value, so the coroutine owns it while it waits; a reference to a caller's
// temporary would dangle. Callers can await this without handling an engine::Error, but other
// exceptions pass through.
engine::Task<void> ShowTournamentMessage(std::string text) {
    try {
        co_await Marrowtap::PopupAction::ShowMessageAsync(std::move(text),
                                                          Localized("tournament_main.title", "Tournament"));
    } catch (const engine::Error&) {
        // It can't be shown now. The window behind it, which has no other way out, closes all the same.
    }
}

}  // namespace Kestrova::Tillwick::Presentation
