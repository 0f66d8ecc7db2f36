/*
 * Drives the teams window: decides which tabs it offers, shows the page of the chosen one, and
 * rebuilds both when the player gains or loses a team. Opening and a change of team go through
 * UpdateTabsBasedOnTeamStatus, which ends in UpdateMainView; a click on a tab goes there directly.
 * The shared tutorial flag is set before the page is initialized, because the join page reads it
 * at once.
 */
#include "teams/tabs/teams_main_popup.h"

#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "teams/api/teams_feature.h"
#include "teams/teams_texts.h"
#include "ui/texts/text_looks.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsMainPopup) {
    FIELD(_tabs);
    FIELD(_tabController);
}

void TeamsMainPopup::created() {
    GenericPopup::created();
    for (std::size_t i = 0; i < _tabs.size(); ++i) {
        if (!_tabs[i]) continue;
        _tabs[i]->onChanged.subscribe(life(), [this, i](bool on) {
            const auto tab = static_cast<FoldoutTab>(i);
            // The toggle that goes off is ignored, and so is the one already chosen, so a page is
            // not initialized twice for one switch.
            if (!on || !IsShowing() || tab == _currentTab) return;
            _currentTab = tab;
            UpdateMainView();
        });
    }
}

void TeamsMainPopup::OnShowing(const TeamsMainPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto& feature = AM::Get<Teams::TeamsFeature>();
    _hasTeam = feature.HasTeam();
    _forceJoin = data && data->ForceJoin;
    UpdateTabsBasedOnTeamStatus();
    CheckWasKicked();
    // Subscribed last, so a change raised by the steps above does not rebuild the tabs during
    // opening.
    feature.Changed.subscribe(whileShowing(), [this] { OnFeatureChanged(); });
}

void TeamsMainPopup::OnHiding() {
    TeamsPlayerVars::Current().IsTutorialActive = false;
    GenericPopup::OnHiding();
}

void TeamsMainPopup::UpdateTabsBasedOnTeamStatus() {
    Player& player = AM::Get<Player>();
    auto& preferences = engine::Preferences::current();
    if (_hasTeam) {
        player.SetUserWatchedTutorial(TutorialName);
        preferences.setInt(JoinAttempts, 0);
    }
    // A forced join brings the single page back even for a player who has seen the tutorial; a
    // team rules it out in either case.
    _tutorJoinViewShown = !_hasTeam && (_forceJoin || !player.DidUserWatchTutorial(TutorialName));
    TeamsPlayerVars::Current().IsTutorialActive = _tutorJoinViewShown;
    if (_tutorJoinViewShown) {
        player.SetUserWatchedTutorial(TutorialName);
        preferences.setInt(JoinAttempts, 1);
    }
    // Without a team, Join, Create and Search are shown: for Create true != false holds, for Chat
    // false != false does not. With a team the comparison turns round and gives Chat, MyTeam and
    // Search.
    const auto isShown = [this](FoldoutTab tab) {
        if (tab == FoldoutTab::Join) return !_hasTeam;
        if (_tutorJoinViewShown) return false;
        return tab == FoldoutTab::Search || (tab == FoldoutTab::Create) != _hasTeam;
    };
    _currentTab = _hasTeam ? FoldoutTab::Chat : FoldoutTab::Join;
    _pulse.kill();
    for (std::size_t i = 0; i < _tabs.size(); ++i) {
        if (!_tabs[i]) continue;
        const auto tab = static_cast<FoldoutTab>(i);
        _tabs[i]->node().setActive(isShown(tab));
        // A pulse that was killed halfway leaves its tab larger than normal, so the scale is put
        // back.
        _tabs[i]->node().setLocalScale({1, 1, 1});
        _tabs[i]->setSilently(tab == _currentTab);
        const bool isPointedAt = _tutorJoinViewShown && tab == _currentTab;
        if (auto* letters = _tabs[i]->node().getInChildren<InklineWaveAnimation>(true))
            letters->Play(isPointedAt);
        if (isPointedAt) {
            _pulse = engine::glide::scale(_tabs[i]->node(), 1.1f, 0.66f)
                         .ease(engine::Ease::InOutSine)
                         .loops(-1, engine::LoopType::Yoyo);
        }
    }
    UpdateMainView();
}

void TeamsMainPopup::UpdateMainView() {
    for (const auto& tab : _tabController) {
        if (tab) tab->ShowTab(false);
    }
    const auto index = static_cast<std::size_t>(_currentTab);
    // A tab without a page leaves the window empty rather than reading past the list.
    if (index >= _tabController.size() || !_tabController[index]) return;
    _tabController[index]->ShowTab(true);
    _tabController[index]->Initialize();
}

void TeamsMainPopup::CheckWasKicked() {
    auto& feature = AM::Get<Teams::TeamsFeature>();
    if (!feature.WasPlayerKickedFromTeam()) return;
    // Dismissed before the notice is shown, so the next change does not announce it again.
    feature.DismissKickedFromTeamState();
    TeamsTexts::ShowNotification(TeamsTexts::YouAreKicked(), "kicked_from_team");
}

void TeamsMainPopup::OnFeatureChanged() {
    const bool hasTeam = AM::Get<Teams::TeamsFeature>().HasTeam();
    // Nothing could be suggested.
    const bool gaveUp = _tutorJoinViewShown && !TeamsPlayerVars::Current().IsTutorialActive;
    // That he was thrown out may be known only later than that his team is gone.
    if (hasTeam == _hasTeam && !gaveUp) return CheckWasKicked();
    _hasTeam = hasTeam;
    // Were it kept, a join page that gave up its tutorial would be forced straight into it again,
    // and Create and Search would stay hidden.
    _forceJoin = false;
    UpdateTabsBasedOnTeamStatus();
    CheckWasKicked();
}

}  // namespace Kestrova::Tillwick::Presentation
