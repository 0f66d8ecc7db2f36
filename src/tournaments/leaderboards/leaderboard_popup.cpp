/*
 * Shows one leaderboard at a time in a popup, with the player's own row kept in a sticky item. The
 * tabs set _currentTab and _currentSubTab, from which UpdateMainView derives _currentPeriod, and
 * then it lists a board from _boards, fetches it, or shows a text instead. Fetched boards go
 * through AddBoard, which corrects the player's row and ranks the members, before SetupList starts
 * the scroller. The scroller calls back into FillRow for its rows, and _locker stays on until it
 * reports that it is ready.
 */
#include "tournaments/leaderboards/leaderboard_popup.h"

#include "core/api/messenger.h"
#include "engine/base/culture.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "host/api/player_deeds.h"
#include "player/api/player.h"
#include "tournaments/leaderboards/leaderboard_button.h"
#include "tournaments/screens/main_popup.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Leaderboard::BoardPeriod;
using Leaderboard::BoardType;
using Leaderboard::LeaderboardMember;
using Leaderboard::LeaderboardStatePtr;

ENGINE_DESCRIBE(LeaderboardItemView) {
    FIELD(_container);
    FIELD(_levelGo);
    FIELD(_brillianceGo);
    FIELD(_starRankIcon);
    FIELD(_picture);
    FIELD(_starRankText);
    FIELD(_plainRankText);
    FIELD(_levelText);
    FIELD(_brilliancePointsText);
    FIELD(_nameText);
    FIELD(_tooltipButton);
}
ENGINE_DESCRIBE(LeaderboardScroller) {}
ENGINE_DESCRIBE(LeaderboardItemTooltip) {
    FIELD(_root);
    FIELD(_text);
    OPTIONAL(_showEffect);
    OPTIONAL(_hideEffect);
    FIELD(_showTime);
}
ENGINE_DESCRIBE(LeaderboardPopup) {
    FIELD(_allTimeTab);
    FIELD(_recentTab);
    FIELD(_recentTabTexts);
    FIELD(_subTabs);
    FIELD(_scroller);
    FIELD(_stickyItem);
    FIELD(_headerMonthText);
    FIELD(_headerLevelText);
    FIELD(_comingSoonText);
    FIELD(_brillianceText);
    FIELD(_listPanel);
    FIELD(_comingSoonPanel);
    FIELD(_brillianceHeader);
    FIELD(_locker);
    FIELD(_loading);
    FIELD(_itemTooltip);
    FIELD(_rankIcons);
}

namespace {

// The last rank with a star. FillRow uses it to choose an icon and passes it to the row, which
// switches the star off beyond it.
constexpr int rankLimit = 200;

// "1K", "2.5M"
std::string ShortNumber(int value) {
    if (value < 1000) return std::to_string(value);
    // Whole thousands are cut off, not rounded, so 1999 gives "1K" and 999999 gives "999K". Only
    // millions keep a decimal.
    if (value < 1000000) return std::to_string(value / 1000) + "K";
    return engine::formatShown("{0:N1}M", {value / 1000000.0});
}

// What the player has won so far, whenever that was.
bool IsOfAllTime(BoardPeriod period) {
    return period == BoardPeriod::WorldAllTime || period == BoardPeriod::RegionAllTime;
}

}  // namespace

// A place --------------------------------------------------------------------------------------------------------------

void LeaderboardItemView::created() {
    // The points are read at the moment of the tap, so a row that was filled again for another
    // member reports the new number.
    _tooltipButton->onClick.subscribe(
        life(), [this] { TooltipClicked.raise(_tooltipButton->node(), _brilliancePoints); });
}

void LeaderboardItemView::Setup(const LeaderboardMember& member, int rankLimit,
                                engine::AssetPtr<engine::Sprite> rankIcon, bool isBrilliance) {
    // Must be stored before SetRankText, which compares the rank with it.
    _rankLimit = rankLimit;
    _rank = member.Rank;
    _brilliancePoints = member.Brilliance;
    SetRankText(member.Rank);
    SetLocalizedText(_nameText.get(), WrittenText(member.Name));
    // Without an icon the image keeps its former sprite, which is why FillRow leaves it out only
    // when there are no icons or the rank is past the limit.
    if (rankIcon) _starRankIcon->setSprite(std::move(rankIcon));
    _levelGo->setActive(!isBrilliance);
    _brillianceGo->setActive(isBrilliance);
    if (isBrilliance) {
        _brilliancePointsText->setText(ShortNumber(member.Brilliance));
    } else {
        SetLocalizedText(_levelText.get(),
                         Localized("leaderboard.tab.level", "Level:") + " " + std::to_string(member.Level));
    }
}

// Changes only what is displayed and leaves _rank alone, so Rank() keeps giving the member's real
// place. With a limit of 200, rank 200 shows the star and its text, and rank 201 shows the plain
// text.
void LeaderboardItemView::SetRankText(int rank) {
    const bool hasStar = rank <= _rankLimit;
    _starRankIcon->node().setActive(hasStar);
    for (engine::Text* text : {_starRankText.get(), _plainRankText.get()}) {
        if (!text) continue;
        text->setText(std::to_string(rank));
        text->node().setActive((text == _starRankText.get()) == hasStar);
    }
}

void LeaderboardItemView::SetContainerActive(bool state) {
    _container->setActive(state);
}

void LeaderboardItemTooltip::ShowAt(const engine::Node& place, const std::string& text) {
    // A tap on any row while the tooltip is up only closes it, and a second tap is needed to see
    // the other number.
    if (_isShown) return Hide();
    _text->setText(text);
    _root->setPosition(place.position());
    _root->setActive(true);
    _isShown = true;
    if (_showEffect) _showEffect->Play();
    // The handle is kept so that Hide can stop the timer. Otherwise an old timer could close a
    // tooltip that was opened later.
    _autoHide = delayedCall(_showTime, [this] { Hide(); });
}

void LeaderboardItemTooltip::Hide() {
    stopRoutine(_autoHide);
    // Makes repeated calls harmless: OnHiding calls this whether or not the tooltip is up, and the
    // effect must not play for nothing.
    if (!std::exchange(_isShown, false)) return;
    // The root isn't switched off here when there is an effect, since that would cut the effect
    // short.
    if (_hideEffect) {
        _hideEffect->Play();
    } else {
        _root->setActive(false);
    }
}

// The board --------------------------------------------------------------------------------------------------------------

BoardPeriod LeaderboardPopup::PeriodOf(FoldoutTab tab, FoldoutSubTab subTab) {
    // The sub tab picks the group and the tab picks the time within it. Region with ThisWeek gives
    // RegionWeek, and the default branch serves World.
    switch (subTab) {
        case FoldoutSubTab::Region:
            return tab == FoldoutTab::AllTime    ? BoardPeriod::RegionAllTime
                   : tab == FoldoutTab::ThisWeek ? BoardPeriod::RegionWeek
                                                 : BoardPeriod::RegionMonth;
        case FoldoutSubTab::Teams:
            return tab == FoldoutTab::AllTime    ? BoardPeriod::TeamAllTime
                   : tab == FoldoutTab::ThisWeek ? BoardPeriod::TeamWeek
                                                 : BoardPeriod::TeamMonth;
        default:
            return tab == FoldoutTab::AllTime    ? BoardPeriod::WorldAllTime
                   : tab == FoldoutTab::ThisWeek ? BoardPeriod::WorldWeek
                                                 : BoardPeriod::WorldMonth;
    }
}

void LeaderboardPopup::created() {
    GenericPopup::created();
    const auto onChosen = [this](const engine::Ref<engine::Toggle>& toggle, std::function<void()> choose) {
        if (!toggle) return;
        toggle->onChanged.subscribe(life(), [this, choose = std::move(choose)](bool on) {
            // Choosing one tab also switches another off, and only the one going on may act.
            // Changes made while the popup isn't showing are ignored, as OnShowing sets up the
            // view itself.
            if (!on || !IsShowing()) return;
            choose();
            UpdateMainView();
        });
    };
    onChosen(_allTimeTab, [this] { _currentTab = FoldoutTab::AllTime; });
    // _secondTab is read when the tab is tapped, because SelectTabs decides at each showing
    // whether this toggle means the week or the month.
    onChosen(_recentTab, [this] { _currentTab = _secondTab; });
    for (std::size_t i = 0; i < _subTabs.size(); ++i) {
        // The position in the list is the value of the enum, so 0 is World, 1 is Region and 2 is
        // Teams. Reordering either one alone would mix up the tabs.
        onChosen(_subTabs[i], [this, i] { _currentSubTab = static_cast<FoldoutSubTab>(i); });
    }
    _scroller->ItemGenerated.subscribe(life(), [this](int index, LeaderboardItemView* row) {
        if (row) FillRow(index, *row);
    });
    // The lock set by UpdateMainView ends here, and the tutorial starts only now because it needs
    // the sticky item and a neighbouring row in place.
    _scroller->ScrollInitialized.subscribe(life(), [this] {
        _locker->setActive(false);
        UserProfileTutorial::Run(*this);
    });
}

// Null while the current period has no board, as the sticky item would have nothing valid to point
// at.
IUserProfileTutorialItem* LeaderboardPopup::GetTutorialItem(bool isPlayer) {
    if (!Board()) return nullptr;
    return isPlayer ? &_stickyItem->Picture() : NeighbourOf(_stickyItem->Rank(), *_scroller);
}

void LeaderboardPopup::OnShowing(const LeaderboardPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const int month = engine::Session::current().clock().localNow().month();
    SetLocalizedText(_headerMonthText.get(),
                     engine::Culture::current().dateNames().months[static_cast<std::size_t>(month - 1)]);
    // Each showing starts without boards, which leaves it to the feature's store to decide whether
    // an older one is still recent enough.
    _boards.clear();
    _currentTab = FoldoutTab::AllTime;
    _currentSubTab = FoldoutSubTab::World;
    _currentType = LeaderboardButtonController::GetLeaderboardType();
    // A board that was handed over wins over the popup's name, and the name wins over the
    // requested period. The button hands over the WorldAllTime board, which fits the tabs chosen
    // just above.
    if (data && data->State) {
        AddBoard(data->State);
    } else if (ID() == Marrowtap::PopupID::leaderboard_popup_teams) {
        // Messages lead here by this name.
        if (LeaderboardButtonController::HasTeam()) _currentSubTab = FoldoutSubTab::Teams;
    } else if (data && data->Period >= BoardPeriod::TeamWeek) {
        // The comparisons rely on the numeric order of BoardPeriod. Only the sub tab is taken from
        // the period, and the main tab stays on AllTime.
        _currentSubTab = FoldoutSubTab::Teams;
    } else if (data && data->Period >= BoardPeriod::RegionWeek && data->Period <= BoardPeriod::RegionMonth) {
        _currentSubTab = FoldoutSubTab::Region;
    }
    SelectTabs();
    UpdateMainView();
}

void LeaderboardPopup::SelectTabs() {
    const bool isWeek = LeaderboardButtonController::IsWeekEnable();
    _secondTab = isWeek ? FoldoutTab::ThisWeek : FoldoutTab::ThisMonth;
    const std::string text = isWeek ? Localized("leaderboard_popup.tab.this_week", "This Week")
                                    : Localized("leaderboard_popup.tab.this_month", "This Month");
    for (const auto& label : _recentTabTexts) SetLocalizedText(label.get(), text);
    // The toggles are set silently because OnShowing calls UpdateMainView itself right afterwards.
    _allTimeTab->setSilently(true);
    _recentTab->setSilently(false);
    for (std::size_t i = 0; i < _subTabs.size(); ++i) {
        if (_subTabs[i]) _subTabs[i]->setSilently(static_cast<FoldoutSubTab>(i) == _currentSubTab);
    }
}

// The game knows the player's row better than the service.
void LeaderboardPopup::AddBoard(const LeaderboardStatePtr& board) {
    LeaderboardMember* row = board ? board->Player() : nullptr;
    const auto* player = AM::Find<Player>();
    // Without a row for the player nothing is stored, and Board() stays null for that period.
    if (!row || !player) return;
    row->Name = player->UserName();
    row->AvatarIndex = player->Core().AvatarIndex();
    // The service adds an empty row for a player who isn't on the list, and its zero level is
    // replaced here. A weekly or monthly level above zero is kept.
    if (row->Level == 0 || IsOfAllTime(board->Period)) row->Level = player->LastLevelWon();
    // The service guesses how many of them are recent.
    const auto points = static_cast<int>(player->GetSkuFromInventory(SkuId::Brilliance).Amount);
    // Recent points can't exceed what the player owns. With 120 owned, 150 from the service
    // becomes 120, 80 stays 80, and 0 becomes 120.
    if (row->Brilliance == 0 || row->Brilliance > points || IsOfAllTime(board->Period))
        row->Brilliance = points;
    // The player's values may have changed, so the order is worked out again, and this is also
    // where the members get their ranks.
    board->UpdateRanks();
    _currentType = board->Type;
    _boards[board->Period] = board;
}

LeaderboardStatePtr LeaderboardPopup::Board() const {
    const auto found = _boards.find(_currentPeriod);
    return found == _boards.end() ? nullptr : found->second;
}

void LeaderboardPopup::UpdateMainView() {
    _headerMonthText->node().setActive(_currentTab != FoldoutTab::AllTime);
    // Board() looks up _currentPeriod, so this has to be set before anything below asks for a
    // board.
    _currentPeriod = PeriodOf(_currentTab, _currentSubTab);
    // An earlier fetch may have left the loading sign on. Once the period has changed, that fetch
    // no longer touches the sign when it returns.
    _loading->SetVisible(false);
    if (_currentSubTab == FoldoutSubTab::Teams && !LeaderboardButtonController::HasTeam()) {
        return ShowText(LeaderboardButtonController::AreTeamsThere()
                            ? Localized("leaderboard_popup.tab.please_join_team", "Please join to a team")
                            : Localized("leaderboard_popup.tab.coming_soon", "Coming soon"));
    }
    _listPanel->setActive(true);
    _comingSoonPanel->setActive(false);
    // Input stays locked until the scroller is ready or ShowText takes the place of the list.
    _locker->setActive(true);
    if (Board()) return SetupList();
    _scroller->Clear();
    FetchBoard(_currentPeriod).forget();
}

void LeaderboardPopup::ShowText(const std::string& text) {
    _listPanel->setActive(false);
    _comingSoonPanel->setActive(true);
    SetLocalizedText(_comingSoonText.get(), text);
    // No ScrollInitialized follows when there is only a text, so the lock has to be lifted here.
    _locker->setActive(false);
}

engine::Task<void> LeaderboardPopup::FetchBoard(BoardPeriod period) {
    const engine::CancelToken showing = whileShowing().token();
    _loading->SetVisible(true);
    const LeaderboardStatePtr board =
        co_await LeaderboardButtonController::GetLeaderboardAsync(_currentType, period, showing);
    // The popup may have been closed during the wait, and a late answer must not change the boards
    // or tabs of a later showing.
    if (showing.isCancelled()) co_return;
    // The player may be looking at another one by now.
    const bool isAwaited = period == _currentPeriod;
    if (isAwaited) _loading->SetVisible(false);
    if (!board) {
        // A failure for a tab that the player has left is passed over in silence, and choosing
        // that tab again starts a new fetch.
        if (!isAwaited) co_return;
        ShowText(LeaderboardButtonController::ErrorMessage());
        LeaderboardButtonController::ShowClaimErrorMessage();
        co_return;
    }
    // A board that comes too late for its tab is stored all the same, so going back to that tab
    // shows it without another fetch.
    AddBoard(board);
    Messaging::Messenger::Send(Leaderboard::LeaderboardStateReceivedMessage(board));
    // Has to follow AddBoard, which sets the ranks.
    if (period == BoardPeriod::RegionMonth)
        Messaging::Messenger::Send(PlayerRankedMessage(PlayerRanking::MonthInRegion, board->Player()->Rank));
    if (isAwaited) SetupList();
}

void LeaderboardPopup::SetupList() {
    const LeaderboardStatePtr board = Board();
    const int playerIndex = board ? board->PlayerIndex() : -1;
    if (playerIndex < 0) return;
    _scroller->Clear();
    FillRow(playerIndex, *_stickyItem);
    const LeaderboardMember& own = *board->Player();
    const Player& player = AM::Get<Player>();
    const bool isBrilliance = board->Type == BoardType::Brilliance;
    const bool isAllTime = _currentTab == FoldoutTab::AllTime;
    _brillianceHeader->setActive(isBrilliance);
    // For all time the header takes the player's own totals, and for a week or month it takes the
    // values of his row.
    _brillianceText->setText(engine::formatShown(
        "{0:n0}", {isAllTime ? player.GetSkuFromInventory(SkuId::Brilliance).Amount : own.Brilliance}));
    _headerLevelText->setText(std::to_string(isAllTime ? player.LastLevelWon() : own.Level));
    const int previous = LeaderboardPlayerVars::GetLastRank(board->Type, board->Period);
    // The scroller gets the rank the player saw last time along with his present index. If he was
    // 57th and is now 42nd, it gets 57 and index 41. On a first visit it gets index + 1, which is
    // his present rank, so there is no difference to show.
    _scroller->Initialize(static_cast<int>(board->Members.size()), _stickyItem.get(), playerIndex,
                          previous == LeaderboardPlayerVars::None ? playerIndex + 1 : previous, 0.5f);
    // Stored only after the former rank was read above, or the change would be lost.
    LeaderboardPlayerVars::SetLastRank(board->Type, board->Period, own.Rank);
}

void LeaderboardPopup::FillRow(int index, LeaderboardItemView& row) {
    const LeaderboardStatePtr board = Board();
    if (!board || index < 0 || index >= static_cast<int>(board->Members.size())) return;
    const LeaderboardMember& member = board->Members[static_cast<std::size_t>(index)];
    engine::AssetPtr<engine::Sprite> icon;
    if (!_rankIcons.empty() && member.Rank <= rankLimit) {
        // With four icons, rank 2 takes the second and rank 150 the fourth. With three or fewer,
        // every rank within the limit shares the last one.
        const bool hasOwn = _rankIcons.size() > 3 && member.Rank >= 1 && member.Rank <= 3;
        icon = hasOwn ? _rankIcons[static_cast<std::size_t>(member.Rank - 1)] : _rankIcons.back();
    }
    row.Setup(member, rankLimit, std::move(icon), _currentType == BoardType::Brilliance);
    // Rows are filled again and again, and listen once.
    if (!row.TooltipClicked.hasListeners()) {
        row.TooltipClicked.subscribe(life(), [this](engine::Node& place, int points) {
            _itemTooltip->ShowAt(place, engine::formatShown("{0:n0}", {points}));
        });
    }
    row.Picture().Show(member.Id, member.AvatarIndex, "leaderboard_popup", _scroller->Scroll());
}

void LeaderboardPopup::OnHiding() {
    // Clears the shown state and the timer, since otherwise the first tap at the next showing
    // would only close the tooltip.
    _itemTooltip->Hide();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation
