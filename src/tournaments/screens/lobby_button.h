#pragma once

#include <vector>

#include "cloud/api/profile_actions.h"
#include "effects/move_by_arc_effect.h"
#include "engine/base/async.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas_group.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/feature_controller.h"
#include "host/api/am.h"
#include "tournaments/screens/tournament_actions.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

// A rank that counts to a better or worse one, with arrows that say which it is.
class TournamentLobbyButtonRank final : public engine::Component {
    ENGINE_TYPE(TournamentLobbyButtonRank, engine::Component)

public:
    void UpdateRankInstantly(int rank);
    void UpdateRankAnimated(int currentRank, int newRank);
    void BounceEffect();
    bool RankIsChanging() const { return _rankIsChanging; }
    engine::Event<> EndedRank;

    void update() override;

private:
    float _animationDuration = 0.4f;  // for each rank, within these
    float _minArrowAnimationTime = 1.2f, _maxAnimationDuration = 5;
    float _arrowAnimationDuration = 0.2f;
    float _punchMagnitude = 0.22f, _punchDuration = 0.8f;
    engine::Ref<engine::CanvasGroup> _canvas;  // of the arrows
    engine::Ref<engine::Text> _rankText;
    std::vector<engine::Ref<engine::Image>> _arrows;

    std::vector<float> _arrowTimers;
    bool _rankIsChanging = false;
};

// The button on the farm: the player's rank, and the time that is left.
class TournamentLobbyButtonView : public FeatureButtonView {
    ENGINE_TYPE(TournamentLobbyButtonView, FeatureButtonView)

public:
    void SetRankText(int rank);
    // The score flies to the button, which then counts to the new rank.
    void UpdateRankAnimated(int oldRank, int newRank, int addedScore);
    // From an address; without one the button keeps its own picture.
    void SetMainIcon(const std::string& url);

private:
    engine::Ref<ImageLoader> _mainIcon;
    engine::Ref<TournamentLobbyButtonRank> _rank;
    engine::Ref<MoveByArcEffect> _flyFX;
    engine::Ref<engine::Node> _flyItem;
    engine::Ref<engine::Text> _flyText;
};

// The button of a tournament, for players or for teams. It is there while there is a tournament, and for a moment after the
// reward was collected; then the next one is joined.
template <class TFeature, class TTournament>
class TrophyButtonController : public Features::FeatureController<TFeature, TournamentLobbyButtonView> {
public:
    using Ptr = std::shared_ptr<TTournament>;
    using News = TrophyNews<TTournament>;

    // Shows what was won since the player looked, once no window lies over the farm.
    engine::Task<void> StartAwardingTrophiesAsync(engine::CancelToken token) {
        const engine::Ref self(this);
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        while (popups && popups->HasActivePopups())
            co_await engine::delay(engine::TimeSpan::fromMilliseconds(50), token);
        const Ptr tournament = self ? this->Feature()->TryGetTournament() : nullptr;
        if (!tournament || !tournament->Own()) co_return;
        News& news = News::Current();
        // Nobody sees it on a button that lies folded away.
        if (!this->View()->isActive()) news.SetScoreSeen(*tournament);
        if (news.UnseenScore > 0) {
            _isAwarding = true;
            this->View()->UpdateRankAnimated(news.LastSeenLobbyRank, tournament->Rank(), news.UnseenScore);
            news.SetScoreSeen(*tournament);
            co_await engine::delay(engine::TimeSpan::fromMilliseconds(1800));
            if (!self) co_return;
            _isAwarding = false;
        }
        UpdateView();
    }

    void OpenTournament() {
        const Ptr tournament = Shown();
        auto* placements = AM::Find<PlacementCollection>();
        if (!tournament || !placements) return;
        News::Current().IsNew = false;
        this->View()->SetNotificationBadgeActive(false);
        const Tracking::FunnelPtr funnel = IconClicked();
        this->Feature()->Analytics().SendIconClicked(funnel);
        // Others will see him there.
        if (!ProfileCreateAction::WasPopupShown()) ProfileCreateAction::ShowAvatarSelectionPopup(funnel);
        placements->Invoke(CreateStandings(tournament, funnel));
    }

protected:
    virtual ActionPtr CreateStandings(const Ptr& tournament, const Tracking::FunnelPtr& funnel) = 0;
    virtual bool EarnsReward(const TTournament&) const { return true; }

    void OnViewLoaded() override {
        this->View()->Pressed().subscribe(this->life(), [this] { OnPressed(); });
    }
    void OnUpdateState() override {
        if (this->Feature() && this->Feature()->IsInitialized() && this->View() && !_isAwarding) UpdateView();
    }

    void UpdateView() {
        const Ptr tournament = Shown();
        TournamentLobbyButtonView& view = *this->View();
        view.SetEnabled(tournament != nullptr);
        if (!tournament) return;
        News& news = News::Current();
        view.SetOffline(this->Feature()->IsHeldUp());
        if (const auto* campaign = tournament->Campaign()) view.SetMainIcon(campaign->LobbyIconImageUrl());
        // The old rank stays until the trophies have flown, but not beyond the end.
        if (news.UnseenScore == 0 || tournament->IsExpired()) news.LastSeenLobbyRank = tournament->Rank();
        if (news.LastSeenPopupRank == 0) news.LastSeenPopupRank = news.LastSeenLobbyRank;
        view.SetRankText(news.LastSeenLobbyRank);
        if (!tournament->IsExpired()) {
            view.SetTimer(tournament->TimeLeft());
        } else {
            const bool isPaid =
                tournament->CanCollectReward() && !tournament->Reward().IsEmpty() && EarnsReward(*tournament);
            view.SetText(isPaid ? Localized("tournaments_open", "Open")
                                : Localized("tournaments_finished", "Finished"));
        }
        view.SetNotificationBadgeActive(news.IsNew || tournament->CanCollectReward());
    }

    // The ended tournament stays for a moment, then the next one is joined.
    void HoldCompletedTournament() {
        UpdateView();
        engine::glide::call(*this, News::Moment, [this] {
            if (this->Feature()->IsInitializedAndEnabled() && !this->Feature()->TryGetTournament())
                this->Feature()->JoinTournamentAsync().forget();
            UpdateView();
        });
    }

private:
    Ptr Shown() const {
        const Ptr current = this->Feature() ? this->Feature()->TryGetTournament() : nullptr;
        const Ptr shown = current ? current : News::Current().Completed();
        return shown && shown->Own() ? shown : nullptr;
    }
    void OnPressed() {
        auto* placements = AM::Find<PlacementCollection>();
        if (!placements || IsTapEarly(*this, [this] { OnPressed(); })) return;
        if (!this->Feature()->IsHeldUp()) return OpenTournament();
        if (this->Feature()->IsPaused()) {
            NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(IconClicked());
        } else {
            AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
        }
    }
    Tracking::FunnelPtr IconClicked() const {
        return AppTools::CreateIconClicked(AM::Get<IAppInfo>().GameModeId(), this->Feature()->Tag());
    }

    bool _isAwarding = false;
};

class TournamentsInVistasController final
    : public TrophyButtonController<TournamentsFeature, Tournaments::Tournament> {
    ENGINE_TYPE(TournamentsInVistasController, engine::Component)

protected:
    void OnViewLoaded() override;
    ActionPtr CreateStandings(const TournamentPtr& tournament, const Tracking::FunnelPtr& funnel) override;
};

}  // namespace Kestrova::Tillwick::Presentation
