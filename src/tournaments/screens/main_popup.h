#pragma once

#include <cstdlib>
#include <functional>
#include <vector>

#include "cloud/api/player_picture.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "tournaments/api/tournament_views.h"
#include "tournaments/screens/tournament_actions.h"
#include "ui/api/image_loader.h"
#include "ui/api/tooltips.h"
#include "ui/api/written_text.h"
#include "ui/toolkit/sticky_scroller.h"

namespace Kestrova::Tillwick::Presentation {

// Pictures for the first three places, and for all others.
struct TournamentRankPictures {
    ENGINE_RECORD(TournamentRankPictures)
    const engine::AssetPtr<engine::Sprite>& Of(int rank) const;

    std::vector<engine::AssetPtr<engine::Sprite>> _sprites;
};

// A place in the standings.
class TournamentItemView final : public engine::Component, public IStickyScrollItem {
    ENGINE_TYPE(TournamentItemView, engine::Component)

public:
    void SetUserData(const Tournaments::TournamentMember& member, bool isPlayer,
                     const engine::AssetPtr<engine::Sprite>& rankPicture,
                     const engine::AssetPtr<engine::Sprite>& prizePicture);
    PlayerPicture& Picture() { return *_picture; }
    // The first places of some tournaments stand out, and tell why.
    void ShowTopState(bool isTop);

    int Rank() const override { return _rank; }
    void SetRankText(int rank) override;
    void SetContainerActive(bool state) override;

    // What a tap on the prize, which is given, and one on the sign beside it, does.
    std::function<void(engine::Node&)> PrizePressed;
    std::function<void()> InfoPressed;

    void created() override;

private:
    engine::Ref<engine::Node> _container, _ownBackground, _topBackground, _topFiveText;
    engine::Ref<engine::Image> _starRankIcon, _giftIcon;
    engine::Ref<PlayerPicture> _picture;
    engine::Ref<engine::TextGraphic> _playerName;
    engine::Ref<engine::Text> _starRank, _trophyValue;
    engine::Ref<engine::Button> _giftButton, _infoButton;
    int _rank = 0;
};

class TournamentsScroll final : public StickyScroller<TournamentItemView> {
    ENGINE_TYPE(TournamentsScroll, StickyScrollerBase)
};

// Of the rows in the list, the one whose player stands next to this rank.
template <class TScroller>
IUserProfileTutorialItem* NeighbourOf(int rank, const TScroller& list) {
    for (auto* row : list.GetAllDisplayedUsers()) {
        if (row && std::abs(row->Rank() - rank) == 1) return &row->Picture();
    }
    return nullptr;
}

// Explains the tournament above one of its windows.
class TournamentsInfoPopup final : public engine::Component {
    ENGINE_TYPE(TournamentsInfoPopup, engine::Component)

public:
    void Show(const std::shared_ptr<const Tournaments::TrophyTournament>& tournament, bool isRegular,
              const std::string& backgroundUrl = {});
    void Hide();
    // The way back leads out of an open explanation first. False when none was open.
    static bool HideOpen(std::initializer_list<engine::Ref<TournamentsInfoPopup>> explanations);
    engine::Event<> PlayClicked;

    void created() override;

private:
    engine::Ref<engine::Button> _playButton, _exitButton;
    engine::Ref<engine::Node> _soloLabel, _teamLabel;
    engine::Ref<TeamsTournamentTimerController> _timer;
    engine::Ref<ImageLoader> _background;
};

// How a tournament of one design looks.
struct TournamentSkin {
    ENGINE_RECORD(TournamentSkin)
    int SkinID = 0;
    engine::AssetPtr<engine::Sprite> Background, Banner, SliderBackground;
};
class TournamentSkinView final : public engine::Component {
    ENGINE_TYPE(TournamentSkinView, engine::Component)

public:
    // "top" has one of its own; everything else looks simple.
    static bool IsTop(const std::string& designType);
    void SetSkin(const std::string& designType);

private:
    engine::Ref<engine::Image> _backgroundSlot, _bannerSlot, _sliderBackgroundSlot;
    std::vector<TournamentSkin> _skins;
};

// A text with the tournaments' title, above the window, which stays until it was read: nothing else opens meanwhile.
engine::Task<void> ShowTournamentMessage(std::string text);
// The player sees that something is loading, for 15 seconds at most; then, or when it fails, he is told so. The reward
// comes with the answer, however late that is.
engine::Task<bool> ShowCollecting(std::function<engine::Task<bool>()> collect, std::string tag,
                                  engine::Ref<TournamentsLoadingPopup> loading);

// The standings. When the tournament is over, the reward is collected here.
class TournamentsMainPopup final : public Marrowtap::GenericPopup<TournamentsPopupInData>,
                                   public IUserProfileTutorialPopup {
    ENGINE_TYPE(TournamentsMainPopup, Marrowtap::APopup)

public:
    IUserProfileTutorialItem* GetTutorialItem(bool isPlayer) override;
    void OnHideButton() override;

protected:
    void OnShowing(const TournamentsPopupInData* data, engine::Completion<> completionAware) override;

private:
    void SetupButtons();
    void SetupPlayer();
    void SetupList(int previousRank);
    void FillRow(const Tournaments::TournamentMember& member, TournamentItemView& row);
    void ShowInfo(bool isAboutTop);
    void OnContinueClick();
    static engine::Task<void> Collect(engine::Ref<TournamentsMainPopup> self);

    engine::Ref<engine::Button> _continueButton, _infoButton, _playerPrizeButton;
    engine::Ref<engine::Text> _continueButtonText, _playerRank;
    engine::Ref<engine::Image> _playerRankIcon, _playerPrizeIcon;
    engine::Ref<engine::Node> _pipkinContainer, _rewardContainer, _locker;
    engine::Ref<ImageLoader> _headerImage;  // of some tournaments, in place of the player's
    engine::Ref<TeamsTournamentTimerController> _timer;
    engine::Ref<TournamentsScroll> _scroll;
    engine::Ref<TournamentItemView> _stickyScrollItem;
    engine::Ref<engine::RectTransform> _listArea;
    float _listBottom = 24, _listBottomWithButton = 190;
    engine::Ref<TournamentsLoadingPopup> _loadingPopup;
    engine::Ref<GenericPrizeTooltip> _prizeBundleHint;
    engine::Ref<TournamentSkinView> _skinView;
    engine::Ref<TournamentsInfoPopup> _infoPopup, _topInfoPopup;
    TournamentRankPictures _rankIcons, _rewardIcons;

    TournamentPtr _tournament;
    bool _canCollectReward = false;
};

}  // namespace Kestrova::Tillwick::Presentation
