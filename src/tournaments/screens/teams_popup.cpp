/*
 * Runs the standings popup of a team tournament and the two popups that announce its result.
 * OnShowing accepts a tournament that has the player's team, and ShowTab then builds each list
 * when its tab is first seen. The scrollers hand out rows through ItemGenerated, and FillTeam and
 * FillTeammate fill them from _tournament, as they do the player's own rows. Refresh replaces
 * _tournament and has both lists built again. Once a reward can be collected, the popup is left
 * through Collect.
 */
#include "tournaments/screens/teams_popup.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "player/api/player_interfaces.h"
#include "ui/api/localized_text.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

using TeamsTournaments::TeamTournament, TeamsTournaments::TournamentTeam,
    TeamsTournaments::TournamentTeammate;

// Places ---------------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TeamsTournamentRankingItemView) {
    FIELD(_container);
    FIELD(_ownBackground);
    FIELD(_topBackground);
    FIELD(_topFiveText);
    FIELD(_teamIcon);
    FIELD(_starRankIcon);
    FIELD(_starRank);
    FIELD(_teamName);
    FIELD(_score);
    FIELD(_reward);
    FIELD(_chest);
    FIELD(_chestButton);
    FIELD(_infoButton);
}
ENGINE_DESCRIBE(TeamsTournamentTeammateItemView) {
    FIELD(_container);
    FIELD(_ownBackground);
    FIELD(_picture);
    FIELD(_starRankIcon);
    FIELD(_starRank);
    FIELD(_playerName);
    FIELD(_score);
}
ENGINE_DESCRIBE(TeamsTournamentRankingScroller) {}
ENGINE_DESCRIBE(TeamsTournamentTeammateScroller) {}

void TeamsTournamentRankingItemView::created() {
    _chestButton->onClick.subscribe(life(), [this] {
        // FillTeam sets the callbacks after the row has been created, so each press checks that
        // there is one.
        if (ChestPressed) ChestPressed(_chestButton->node());
    });
    _infoButton->onClick.subscribe(life(), [this] {
        if (InfoPressed) InfoPressed();
    });
}

void TeamsTournamentRankingItemView::Setup(const TournamentTeam& team, bool isOwn,
                                           const engine::AssetPtr<engine::Sprite>& rankPicture,
                                           const std::string& chestUrl) {
    SetRankText(team.Rank);
    _starRankIcon->setSprite(rankPicture);
    _teamIcon->SetIcon(team.AvatarIndex, "");
    _teamName->setText(WrittenText(team.Name, LongestTeamName));
    _score->setText(engine::formatShown("{0:n0}", {team.Score}));
    _ownBackground->setActive(isOwn);
    // The prize is shown in one of three ways: a single item in _reward, two or more behind the
    // chest button, and none with both hidden. Both nodes are set each time, because a row may
    // have shown another team before.
    const bool isSingle = team.Reward.Count() == 1;
    _reward->node().setActive(isSingle);
    const SkuItem item = team.Reward.FirstOrDefault();
    if (isSingle) _reward->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    _chestButton->node().setActive(team.Reward.Count() > 1);
    // With no address for a picture the chest keeps the one it has.
    if (team.Reward.Count() > 1 && !chestUrl.empty()) _chest->SetImageUrl(chestUrl);
}

void TeamsTournamentRankingItemView::ShowTopState(bool isTop) {
    _topBackground->setActive(isTop);
    _topFiveText->setActive(isTop);
    _infoButton->node().setActive(isTop);
}

void TeamsTournamentRankingItemView::SetRankText(int rank) {
    _rank = rank;
    _starRank->setText(std::to_string(rank));
}

void TeamsTournamentRankingItemView::SetContainerActive(bool state) {
    _container->setActive(state);
}

void TeamsTournamentTeammateItemView::Setup(const TournamentTeammate& teammate, bool isPlayer,
                                            const engine::AssetPtr<engine::Sprite>& rankPicture) {
    SetRankText(teammate.Rank);
    _starRankIcon->setSprite(rankPicture);
    _playerName->setText(WrittenText(teammate.Name));
    _score->setText(engine::formatShown("{0:n0}", {teammate.Score}));
    _ownBackground->setActive(isPlayer);
}

void TeamsTournamentTeammateItemView::SetRankText(int rank) {
    _rank = rank;
    _starRank->setText(std::to_string(rank));
}

void TeamsTournamentTeammateItemView::SetContainerActive(bool state) {
    _container->setActive(state);
}

// The standings --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TeamsTournamentPopup) {
    FIELD(_rankingTab);
    FIELD(_teammatesTab);
    FIELD(_listArea);
    FIELD(_rankingArea);
    FIELD(_teammatesArea);
    FIELD(_listBottom);
    FIELD(_listBottomWithButton);
    FIELD(_ranking);
    FIELD(_ownTeam);
    FIELD(_teammates);
    FIELD(_ownRow);
    FIELD(_continueButton);
    FIELD(_refreshButton);
    FIELD(_infoButton);
    FIELD(_continueButtonText);
    FIELD(_locker);
    FIELD(_headerImage);
    FIELD(_timer);
    FIELD(_loadingPopup);
    FIELD(_prizeBundleHint);
    FIELD(_skinView);
    FIELD(_infoPopup);
    FIELD(_topInfoPopup);
    FIELD(_rankIcons);
}

void TeamsTournamentPopup::created() {
    GenericPopup::created();
    for (const auto& tab : {_rankingTab, _teammatesTab}) {
        tab->onChanged.subscribe(life(), [this](bool on) {
            // The change to off is ignored, so one switch of tabs builds one list. Before a
            // tournament is set, or while the popup is hidden, nothing is built at all.
            if (on && _tournament && IsShowing()) ShowTab();
        });
    }
    _ranking->ItemGenerated.subscribe(life(), [this](int index, TeamsTournamentRankingItemView* row) {
        if (row) FillTeam(index, *row);
    });
    _teammates->ItemGenerated.subscribe(life(), [this](int index, TeamsTournamentTeammateItemView* row) {
        if (row) FillTeammate(index, *row);
    });
    // BuildRanking and BuildTeammates put up the locker before they start a scroller; it comes
    // down when that scroller reports that it is initialized.
    const auto unlock = [this] { _locker->setActive(false); };
    _ranking->ScrollInitialized.subscribe(life(), unlock);
    _teammates->ScrollInitialized.subscribe(life(), [this, unlock] {
        unlock();
        // The tutorial points at pictures in the teammates' rows, so it can't start before that
        // list is there. It is left out when a reward can be collected.
        if (_tournament && !CanCollect()) UserProfileTutorial::Run(*this);
    });
    _continueButton->onClick.subscribe(life(), [this] { OnContinueClick(); });
    _refreshButton->onClick.subscribe(life(), [this] { Refresh(this).forget(); });
    _infoButton->onClick.subscribe(life(), [this] {
        if (_tournament) _infoPopup->Show(_tournament, false);
    });
    _infoPopup->PlayClicked.subscribe(life(), [this] {
        Hide(false);
        auto* farms = AM::Scene<Vistas::VistasSwitchController>();
        // Away from the farm the popup just closes and no game starts.
        if (farms && IsOnFarm()) farms->PlayGame();
    });
}

void TeamsTournamentPopup::OnShowing(const TeamsTournamentPopupInData* data,
                                     engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // A tournament without the player's team counts as none. _tournament is then null, and the
    // handlers that depend on it check for that.
    _tournament = data && data->Tournament && data->Tournament->MyTeam() ? data->Tournament : nullptr;
    if (!_tournament) return;
    // Zero in the data means that no earlier rank was given, and the saved one steps in: 0 in the
    // data and 4 in TeamTournamentNews gives 4.
    _previousTeamRank = data->PreviousTeamRank != 0 ? data->PreviousTeamRank
                                                    : TeamTournamentNews::Current().LastSeenPopupRank;
    _previousPlayerRank = data->PreviousPlayerRank;
    // The popup may be shown more than once, so what the last showing built or began to collect
    // must not count for this one.
    _isRankingBuilt = _areTeammatesBuilt = _isCollecting = false;
    const auto* campaign = _tournament->Campaign();
    if (campaign) _skinView->SetSkin(campaign->DesignType());
    // The campaign's header picture is for a tournament that is still active; otherwise the string
    // is empty and the node is hidden.
    const std::string header = campaign && _tournament->IsActive() ? campaign->HeaderImageUrl() : "";
    _headerImage->node().setActive(!header.empty());
    if (!header.empty()) _headerImage->SetImageUrl(header);
    _timer->Init(_tournament);
    AM::Get<Player>().SetVarSafe("is_new_team_tournament", "false");
    SetupButton(CanCollect());
    // Both tabs are set silently, so that their onChanged handlers don't run. The call of ShowTab
    // below is what builds the ranking.
    _teammatesTab->setSilently(false);
    _rankingTab->setSilently(true);
    ShowTab();
}

// Needs _tournament to be set, which the callers make sure of. Offline the answer is false even if
// a reward is waiting.
bool TeamsTournamentPopup::CanCollect() const {
    return _tournament->CanCollectReward() && HasInternet();
}

void TeamsTournamentPopup::SetupButton(bool canCollect) {
    // The bottom edge of the list moves to suit the continue button. That button and the close
    // button are never active together, so a finished tournament is left by collecting.
    _listArea->setOffsetMin({_listArea->offsetMin().x, canCollect ? _listBottomWithButton : _listBottom});
    _continueButton->node().setActive(canCollect);
    if (_closeButton) _closeButton->node().setActive(!canCollect);
    // The text promises a reward only if there is one and the player has contributed. A team that
    // won while he scored nothing gives him "Finish".
    if (!_tournament->Reward().IsEmpty() && _tournament->HasContributed()) {
        SetLocalizedTextId(_continueButtonText.get(), "tournament_main.get_reward", "Get reward");
    } else {
        SetLocalizedTextId(_continueButtonText.get(), "tournament_main.finish", "Finish");
    }
}

void TeamsTournamentPopup::ShowTab() {
    const bool isRanking = _rankingTab->isOn();
    _rankingArea->setActive(isRanking);
    _teammatesArea->setActive(!isRanking);
    isRanking ? BuildRanking() : BuildTeammates();
}

void TeamsTournamentPopup::BuildRanking() {
    // Built once for each showing or refresh; going back to the tab finds the list as it was left.
    if (std::exchange(_isRankingBuilt, true)) return;
    const auto& teams = _tournament->Teams();
    const auto own = std::ranges::find(teams, _tournament->MyTeam()->Id, &TournamentTeam::Id);
    _ranking->Clear();
    // Without a place of its own there is nothing to keep in sight.
    const bool isThere = own != teams.end();
    // A position in the vector, counted from 0. If the player's team is the third entry, place is
    // 2, and _ownTeam is filled from the same entry as that row in the list.
    const int place = isThere ? static_cast<int>(own - teams.begin()) : 0;
    _ownTeam->node().setActive(isThere);
    if (isThere) FillTeam(place, *_ownTeam);
    _locker->setActive(true);
    _ranking->Initialize(static_cast<int>(teams.size()), isThere ? _ownTeam.get() : nullptr, place,
                         isThere ? _previousTeamRank : 0, 0.5f);
    // The rank now on screen becomes the starting point for the next build. If the player last saw
    // rank 8 and the team is now at 5, Initialize gets 8 this time and 5 when Refresh has the list
    // built again.
    _previousTeamRank = _tournament->Rank();
}

void TeamsTournamentPopup::BuildTeammates() {
    if (std::exchange(_areTeammatesBuilt, true)) return;
    const auto& mates = _tournament->Teammates();
    const TournamentTeammate* player = _tournament->Player();
    // Without a player the search gives end(), so isThere is false and the null pointer isn't used
    // further down.
    const auto own = player ? std::ranges::find(mates, player->Id, &TournamentTeammate::Id) : mates.end();
    _teammates->Clear();
    const bool isThere = own != mates.end();
    const int place = isThere ? static_cast<int>(own - mates.begin()) : 0;
    _ownRow->node().setActive(isThere);
    if (isThere) FillTeammate(place, *_ownRow);
    _locker->setActive(true);
    _teammates->Initialize(static_cast<int>(mates.size()), isThere ? _ownRow.get() : nullptr, place,
                           isThere ? _previousPlayerRank : 0, 0.5f);
    // Teammates' ranks are kept apart from the team's: this one is remembered in the popup alone
    // and starts from the data at each showing.
    _previousPlayerRank = isThere ? player->Rank : 0;
}

void TeamsTournamentPopup::FillTeam(int index, TeamsTournamentRankingItemView& row) {
    const auto& teams = _tournament->Teams();
    // An index past the end leaves the row as it is.
    if (index >= static_cast<int>(teams.size())) return;
    const TournamentTeam& team = teams[static_cast<std::size_t>(index)];
    const auto* campaign = _tournament->Campaign();
    row.Setup(team, team.Id == _tournament->MyTeam()->Id, _rankIcons.Of(team.Rank),
              campaign ? campaign->BundleImageUrl(team.Rank) : std::string());
    // The top state goes by position and not by rank: indexes 0 to 4, the first five rows, have
    // it, provided that the campaign's design has a top.
    row.ShowTopState(campaign && TournamentSkinView::IsTop(campaign->DesignType()) && index < 5);
    // Set again at each filling, so a reused row answers for its present team. The reward is
    // copied into the callback and doesn't depend on the list of teams staying the same.
    row.ChestPressed = [this, reward = team.Reward](engine::Node& chest) {
        _prizeBundleHint->ShowAt(reward, chest.position());
    };
    row.InfoPressed = [this, campaign] {
        if (campaign) _topInfoPopup->Show(_tournament, false, campaign->TopInfoBackgroundUrl());
    };
}

void TeamsTournamentPopup::FillTeammate(int index, TeamsTournamentTeammateItemView& row) {
    const auto& mates = _tournament->Teammates();
    if (index >= static_cast<int>(mates.size())) return;
    // A copy, because the player's name and avatar are replaced by those of his profile, and the
    // tournament's own entry must stay as it is.
    TournamentTeammate mate = mates[static_cast<std::size_t>(index)];
    const bool isPlayer = _tournament->Player() && mate.Id == _tournament->Player()->Id;
    if (isPlayer) {
        mate.Name = AM::Get<Player>().UserName();
        mate.AvatarIndex = AM::Get<Player>().Core().AvatarIndex();
    }
    row.Setup(mate, isPlayer, _rankIcons.Of(mate.Rank));
    // The picture needs the scroll view to hold the list still during a tutorial.
    row.Picture().Show(isPlayer ? AM::Get<Player>().Core().UserId() : mate.Id, mate.AvatarIndex,
                       "teams_tournament_main_popup", _teammates->Scroll());
}

// An open info window takes the press first. After that an active continue button turns it into
// collecting, and only then does the popup close in the ordinary way.
void TeamsTournamentPopup::OnHideButton() {
    if (TournamentsInfoPopup::HideOpen({_infoPopup, _topInfoPopup})) return;
    // The finished one is left by its prize: until then the player can't win anything in the next.
    if (_continueButton->node().isActive() && !_isCollecting) return OnContinueClick();
    // Also reached while the reward is being collected, so a slow answer doesn't trap the player
    // here.
    GenericPopup::OnHideButton();
}

// For the player himself this is the picture in his pinned row, for the other case a neighbour of
// his rank in the teammates' list. Without a player in the tournament there is neither.
IUserProfileTutorialItem* TeamsTournamentPopup::GetTutorialItem(bool isPlayer) {
    if (!_tournament || !_tournament->Player()) return nullptr;
    return isPlayer ? &_ownRow->Picture() : NeighbourOf(_tournament->Player()->Rank, *_teammates);
}

// Nothing but the next OnShowing clears _isCollecting, so the button stays spent after Collect has
// ended.
void TeamsTournamentPopup::OnContinueClick() {
    // Once, however often it is pressed.
    if (_tournament && !std::exchange(_isCollecting, true)) Collect(this).forget();
}

// Takes a Ref and not a bare pointer, since the popup may be gone by the time the reward is
// collected; self is tested before Hide for that reason.
engine::Task<void> TeamsTournamentPopup::Collect(engine::Ref<TeamsTournamentPopup> self) {
    auto& feature = AM::Get<TeamsTournamentsFeature>();
    // What the player has got is told by windows of its own.
    co_await ShowCollecting(
        [&feature] { return feature.CollectRewardAsync(feature.CreateFunnel("popup", "button_clicked")); },
        feature.Tag(), self->_loadingPopup);
    if (self) self->Hide(false);
}

// Asks for the tournament again and rebuilds the popup from whatever the feature holds afterwards,
// even if the request failed.
engine::Task<void> TeamsTournamentPopup::Refresh(engine::Ref<TeamsTournamentPopup> self) {
    auto& feature = AM::Get<TeamsTournamentsFeature>();
    if (!feature.TryGetTournament()) co_return;
    self->_loadingPopup->SetVisible(true);
    try {
        const engine::CancelSource limit;
        // The wait is limited to five seconds. A cancelled wait passes in silence, other errors
        // are logged, and both go on below the catch.
        limit.cancelAfter(engine::TimeSpan::fromSeconds(5));
        co_await engine::withCancellation(feature.GetTournamentAsync(), limit.token());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (!error.isCancelled()) engine::logError("[TeamsTournaments] GetTournamentAsync: " + error.text());
    }
    // The popup may have been destroyed or hidden during the wait, and then it is left alone.
    if (!self || !self->IsShowing()) co_return;
    self->_loadingPopup->SetVisible(false);
    const TeamTournamentPtr tournament = feature.TryGetTournament();
    // If the feature has no tournament with the player's team any more, the old standings stay on
    // screen.
    if (!tournament || !tournament->MyTeam()) co_return;
    // Must come first: SetupButton, CanCollect and the fill methods read _tournament.
    self->_tournament = tournament;
    self->SetupButton(self->CanCollect());
    self->_timer->Init(tournament);
    // ShowTab rebuilds the open tab at once; the other one follows when the player switches to it.
    self->_isRankingBuilt = self->_areTeammatesBuilt = false;
    self->ShowTab();
}

// The end --------------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TeamsTournamentWinPopup) {
    FIELD(_description);
    FIELD(_rankItems);
    FIELD(_rankTexts);
}
ENGINE_DESCRIBE(TeamsTournamentLosePopup) {
    FIELD(_rankIcon);
    FIELD(_rankText);
    FIELD(_rankIcons);
}

void TeamsTournamentWinPopup::OnShowing(const TeamsTournamentWinPopupInData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can't be closed by its button until the delayed call runs after animDuration, so a
    // touch meant for the screen before doesn't dismiss the result unseen.
    _closeButton->setInteractable(false);
    delayedCall(animDuration, [this] { _closeButton->setInteractable(true); });
    if (!data) return;
    struct Place {
        const char *textId, *text;
    };
    constexpr Place places[] = {{"teams.tournaments.win.first", "You won first place"},
                                {"teams.tournaments.win.second", "You won second place"},
                                {"teams.tournaments.win.third", "You won third place"},
                                {"teams.tournaments.win.top_places", "Top places"}};
    // Ranks 1 to 3 become indexes 0 to 2, the others share index 3: rank 2 picks the text for
    // second place and _rankItems[1], rank 12 picks "Top places" and _rankItems[3].
    const std::size_t place =
        data->Rank >= 1 && data->Rank <= 3 ? static_cast<std::size_t>(data->Rank - 1) : 3;
    SetLocalizedTextId(_description.get(), places[place].textId, places[place].text);
    for (std::size_t i = 0; i < _rankItems.size(); ++i) _rankItems[i]->setActive(i == place);
    // _rankTexts may have fewer entries than there are places; the number is then left out.
    if (place < _rankTexts.size()) _rankTexts[place]->setText(std::to_string(data->Rank));
}

void TeamsTournamentLosePopup::OnShowing(const TeamsTournamentLosePopupInData* data,
                                         engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _closeButton->setInteractable(false);
    delayedCall(animDuration, [this] { _closeButton->setInteractable(true); });
    if (!data) return;
    // An icon that comes with the data goes before the one _rankIcons has for the rank.
    _rankIcon->setSprite(data->Icon ? data->Icon : _rankIcons.Of(data->Rank));
    _rankText->setText(std::to_string(data->Rank));
}

}  // namespace Kestrova::Tillwick::Presentation
