#pragma once

#include <string>
#include <vector>

#include "core/api/messenger.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "ui/api/image_loader.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {
class FarmController;
}

namespace Kestrova::Tillwick {

class FarmData_SO;
class SeasonalRoom;

// The large button of the farm's next task. It only shows what its controller has decided.
class LobbyTaskButtonView final : public engine::Component {
    ENGINE_TYPE(LobbyTaskButtonView, engine::Component)

public:
    engine::Event<> TaskShovelsButtonClick;

    void SetActive(bool isActive) { node().setActive(isActive); }
    void SetLocationNumber(int number);
    void SetLocationNumberVisibility(bool isVisible);
    void SetTasksCounter(int count);
    // In red: what the player can do now.
    void SetDueCounter(int count);
    void SetShovelsCost(int cost, std::int64_t shovels);
    // One of them at a time.
    void SetLocationProgressActive(bool isActive);
    void SetNewLocationViewActive(bool isActive);
    void SetKnownLocationViewActive(bool isActive);
    void SetEndOfContentViewActive(bool isActive);
    // Pictures that the configuration names; an empty address keeps or hides what is there.
    void AssignMainBGImage(const std::string& url);
    void AssignTaskOverlayImage(const std::string& url);
    void AssignTaskFrameImage(const std::string& url);
    // In place of the usual icon; an empty address brings that back.
    void ShowIcon(const std::string& url);

    void created() override;

private:
    engine::Ref<engine::Button> _soloButton;
    engine::Ref<engine::Text> _soloButtonText, locationNumberText, _tasksCounterText, _dueCounterText;
    engine::Ref<engine::Slider> _shovelSlider;
    engine::Ref<engine::Node> _locationProgress, _newLocation, _knownLocation, _endOfContent, _tasksCounter,
        _dueCounter, _frameImage;
    engine::Ref<Presentation::ImageLoader> _mainBGLoader, _taskOverlayLoader, _taskFrameLoader, _iconLoader;
    engine::AssetPtr<engine::Sprite> _usualIcon, _usualBackground;
};

// Decides what that button stands for: the next task, a location that is still to be loaded, the next farm, or the end of
// what there is. As long as there is no answer, it looks again each second.
class LobbyTaskButtonController final : public engine::Component {
    ENGINE_TYPE(LobbyTaskButtonController, engine::Component)

public:
    ENGINE_MEMBER_ENUM(TaskStates, int, Undecided = 0, Normal = 1, OutOfFarmTasks = 2, FarmComplete = 3,
                       OutOfFarmAndSeasonalTasks = 4, NeedToLoadLocation = 5)
    TaskStates State() const { return _currentState; }

    void started() override;
    void enabled() override;
    void update() override;

private:
    static constexpr int MostCounted = 10;
    void ShowProgress();
    void ShowBadge();
    int CountWhatIsDue() const;
    void ShowCost();
    void ShowState();
    void UpdateState();
    // True when the answer is final for now.
    bool Decide(Vistas::FarmController& farm);
    Vistas::TaskInfo* FindNextTask(Vistas::FarmController& farm) const;
    int LocationNumber() const;
    void Retry();

    void OnClick();
    // Shovels are short, but videos can pay.
    bool TryOfferVideos() const;
    void TellEndOfContent();
    // Where the player goes on when all of this farm is restored.
    const FarmData_SO* NextFarm() const;
    bool TryGoToNextFarm() const;
    void DownloadLocation() const;
    // The room that runs, while it is to be offered in place of the farm's task.
    const SeasonalRoom* OptionalRoom() const;
    void ShowSeasonalPicture();

    engine::Ref<LobbyTaskButtonView> _view;
    Vistas::TaskInfoPtr _nextTaskInfo;
    int _nextTaskShovelsCost = 0;
    bool _refreshTasks = false;
    bool _isSeasonalViewActive = false;  // it leads to a room that belongs to the farm
    bool _isOptionPopupShowed = false;
    float _updateTimer = 0;
    TaskStates _currentState = TaskStates::Undecided;
    std::vector<engine::Subscription> _messages;
};

}  // namespace Kestrova::Tillwick
