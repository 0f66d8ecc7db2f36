#include "debug/console_view.h"

#include <algorithm>
#include <cmath>

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "story/stage/novel_controller.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {
namespace {

GameMode CurrentMode() {
    const auto* manager = AM::Find<IGameManager>();
    return manager ? manager->CurrentGameMode() : GameMode::None;
}

// The screen of the running level; none elsewhere.
TillwickShared::Game::WordGame* RunningLevel() {
    auto* level = IsInLevel() ? CurrentLevel() : nullptr;
    return level && level->Game() ? level : nullptr;
}

void Click(const engine::Ref<engine::Button>& button, engine::Scope& scope, std::function<void()> call) {
    if (button) button->onClick.subscribe(scope, std::move(call));
}

}  // namespace

ENGINE_DESCRIBE(LevelDebugInfo) {
    FIELD(_infoText);
}
ENGINE_DESCRIBE(MovesCounterDebug) {
    FIELD(_counterText);
    FIELD(_addMove);
    FIELD(_reduceMove);
}
ENGINE_DESCRIBE(FPSCounter) {
    FIELD(_fpsText);
    FIELD(updateRate);
}
ENGINE_DESCRIBE(ChangeSpeedHelper) {
    FIELD(_slowest);
    FIELD(_slow);
    FIELD(_normal);
    FIELD(_faster);
}
ENGINE_DESCRIBE(MovableObject) {
    FIELD(_dragDelaySeconds);
    FIELD(_targetRect);
}
ENGINE_DESCRIBE(ContentToggle) {
    OPTIONAL(_target);
    OPTIONAL(_toggle);
    OPTIONAL(_image);
}
ENGINE_DESCRIBE(ColorTintedToggle) {
    FIELD(IsOnTrueTintColor);
    FIELD(IsOnFalseTintColor);
}
ENGINE_DESCRIBE(DebugConsoleView) {
    FIELD(_toggleButton);
    FIELD(_runButton);
    FIELD(_prevLevel);
    FIELD(_nextLevel);
    FIELD(_winLevel);
    FIELD(_loseLevel);
    FIELD(_restartLevel);
    FIELD(_levelDebugObjects);
    FIELD(_levelToggleButton);
    FIELD(_levelInfo);
    FIELD(_levelInfoHandler);
    FIELD(_levelWordGameMovesHandler);
    FIELD(_disableAppLoadedPlacements);
    FIELD(_disableBackToLobbyPlacements);
    FIELD(_disableAllPlacements);
    FIELD(_input);
    FIELD(_consoleCanvas);
    FIELD(_wordGameModes);
    OPERATION(CloseConsole);
}

void LevelDebugInfo::enabled() {
    auto* manager = AM::Find<IGameManager>();
    if (!manager) return;
    manager->GameModSwitched.subscribe(
        whileEnabled(), [this](GameMode previous, GameMode now) { UpdateLevelText(previous, now); });
    const bool isInLevel = manager->CurrentGameMode() == GameMode::Word;
    _infoText->node().setActive(isInLevel);
    if (isInLevel) UpdateLevelText(GameMode::None, GameMode::Word);
}

void LevelDebugInfo::UpdateLevelText(GameMode, GameMode current) {
    const auto* level = current == GameMode::Word ? RunningLevel() : nullptr;
    if (!level) return;
    const auto& game = *level->Game();
    _infoText->setText("L:" + std::to_string(GetConfigId(game)) +
                       " D:" + std::to_string(GetConfig(game).Difficulty()) +
                       " DG:" + AM::Get<Player>().Core().DiffGroup());
}

void MovesCounterDebug::enabled() {
    Click(_addMove, whileEnabled(), [this] { AddMove(); });
    Click(_reduceMove, whileEnabled(), [this] { ReduceMove(); });
}

void MovesCounterDebug::update() {
    if (const auto* level = RunningLevel()) _counterText->setText(std::to_string(level->Game()->TurnsLeft()));
}

void MovesCounterDebug::AddMove() {
    if (auto* level = RunningLevel()) level->AddMoves(1);
}

void MovesCounterDebug::ReduceMove() {
    auto* level = RunningLevel();
    if (!level || !level->Game()->ActivePlayer()) return;
    level->Game()->ActivePlayer()->DecreaseMaxTurns(1);
    level->UpdateRemainingMovesUI();
}

void FPSCounter::update() {
    ++frameCount;
    dt += engine::Session::current().clock().deltaTime();
    if (dt <= 1 / updateRate) return;
    fps = static_cast<float>(frameCount) / dt;
    frameCount = 0;
    dt -= 1 / updateRate;
    _fpsText->setText("FPS: " + engine::format("{0:F1}", {fps}));
}

void ChangeSpeedHelper::SetTimeScale(float scale) {
    engine::Session::current().clock().setTimeScale(scale);
}

void ChangeSpeedHelper::enabled() {
    Click(_slowest, whileEnabled(), [this] { SetTimeScale(0.1f); });
    Click(_slow, whileEnabled(), [this] { SetTimeScale(0.5f); });
    Click(_normal, whileEnabled(), [this] { SetTimeScale(1); });
    Click(_faster, whileEnabled(), [this] { SetTimeScale(5); });
}

void MovableObject::pointerDown(const engine::PointerEvent&) {
    stopAllRoutines();
    startRoutine(Drag());
}

void MovableObject::pointerUp(const engine::PointerEvent&) {
    stopAllRoutines();
    _dragState = DragStates::None;
}

void MovableObject::pointerExit(const engine::PointerEvent&) {
    if (_dragState != DragStates::DragActivatorDelay) return;
    stopAllRoutines();
    _dragState = DragStates::None;
}

engine::Routine MovableObject::Drag() {
    _dragState = DragStates::DragActivatorDelay;
    co_await engine::waitSeconds(_dragDelaySeconds);
    _dragState = DragStates::Dragging;
    for (;;) {
        const engine::Vec2 size = engine::Screen::current().size();
        const engine::Vec2 middle{std::floor(size.x / 2), std::floor(size.y / 2)};
        const engine::Vec2 place = (engine::Input::current().pointerPosition() - middle) /
                                   engine::Canvas::of(*_targetRect)->scaleFactor();
        _targetRect->setLocalPosition({place.x, place.y, 0});
        co_await engine::waitFrame();
    }
}

void ContentToggle::started() {
    if (!_toggle) _toggle = node().get<engine::Toggle>();
    if (_toggle) _toggle->onChanged.subscribe(life(), [this](bool on) { ToggleTarget(on); });
}

void ContentToggle::ToggleTarget(bool on) {
    if (_target) _target->setActive(on);
    if (_image) _image->setColor(on ? engine::Color{0.5f, 0.5f, 0.5f, 1} : engine::Color{1, 1, 1, 1});
}

void ColorTintedToggle::created() {
    auto* toggle = node().get<engine::Toggle>();
    if (!toggle) return;
    toggle->onChanged.subscribe(life(), [this](bool on) { TintMainGraphic(on); });
    TintMainGraphic(toggle->isOn());
}

void ColorTintedToggle::TintMainGraphic(bool on) {
    if (auto* image = node().get<engine::Toggle>()->image())
        image->setColor(on ? IsOnTrueTintColor : IsOnFalseTintColor);
}

void DebugConsoleView::enabled() {
    Click(_toggleButton, whileEnabled(), [this] { ToggleConsole(); });
    Click(_runButton, whileEnabled(), [this] { RunCommand(); });
    Click(_prevLevel, whileEnabled(), [this] { PrevLevel(); });
    Click(_nextLevel, whileEnabled(), [this] { NextLevel(); });
    Click(_winLevel, whileEnabled(), [this] { WinLevel(); });
    Click(_loseLevel, whileEnabled(), [this] { LoseLevel(); });
    Click(_restartLevel, whileEnabled(), [this] { RestartLevel(); });
    AM::Get<IGameManager>().GameModSwitched.subscribe(
        whileEnabled(), [this](GameMode previous, GameMode now) { OnGameModeSwitch(previous, now); });
    BindPlacementSwitches();
    ToggleLevelButtons();
}

void DebugConsoleView::update() {
    if (engine::Input::current().wasPressed(engine::Key::Console)) ToggleConsole();
}

void DebugConsoleView::BindPlacementSwitches() {
    auto& placements = AM::Get<PlacementCollection>();
    const auto bind = [&](const engine::Ref<engine::Toggle>& toggle, bool isEnabled,
                          std::function<void(bool)> enable) {
        if (!toggle) return;
        toggle->setOn(!isEnabled);
        toggle->onChanged.subscribe(whileEnabled(), [enable = std::move(enable)](bool on) { enable(!on); });
    };
    for (const auto& [toggle, id] : {std::pair(_disableAppLoadedPlacements, "AppLoaded"),
                                     std::pair(_disableBackToLobbyPlacements, "BackToLobby")}) {
        Placement& placement = placements[id];
        bind(toggle, placement.Enabled(), [&placement](bool on) { placement.SetEnabled(on); });
    }
    bind(_disableAllPlacements, placements.Enabled(), [&placements](bool on) { placements.SetEnabled(on); });
}

void DebugConsoleView::ToggleConsole() {
    _consoleCanvas->setActive(!_consoleCanvas->isSelfActive());
    ToggleLevelButtons();
}

void DebugConsoleView::CloseConsole() {
    if (_consoleCanvas->isSelfActive()) ToggleConsole();
}

void DebugConsoleView::ToggleLevelButtons() {
    const GameMode mode = CurrentMode();
    const bool isInLevel = std::ranges::count(_wordGameModes, mode) > 0;
    for (const auto& part : {_levelDebugObjects, _levelToggleButton, _levelInfoHandler})
        if (part) part->setActive(isInLevel);
    _levelWordGameMovesHandler->setActive(mode == GameMode::Word);
}

void DebugConsoleView::RunCommand() {
    auto* story = Novel::NovelController::Current();
    if (story && !_input->text().empty()) story->RunScript(_input->text(), "RunCommands", true, {});
}

void DebugConsoleView::StartLevel(LevelType type, int index) {
    // The caption names the level that has come, not the one that has left.
    const auto start = [](engine::Ref<DebugConsoleView> self, LevelType type,
                          int index) -> engine::Task<void> {
        if (auto* level = RunningLevel()) co_await level->StartLevelAsync(type, index, false, false);
        if (self) self->RefreshInfo();
    };
    start(engine::Ref(this), type, index).forget();
}

void DebugConsoleView::RefreshInfo() {
    _levelInfo->UpdateLevelText(GameMode::None, CurrentMode());
}

void DebugConsoleView::PrevLevel() {
    const auto* level = RunningLevel();
    if (level && GetLevelType(*level->Game()) == LevelType::Main) {
        const int number = GetConfigId(*level->Game());
        AM::Get<Player>().SetLastLevelWon(std::max(number - 2, 0));
        StartLevel(LevelType::Main, std::max(number - 1, 1));
    }
    RefreshInfo();
}

void DebugConsoleView::NextLevel() {
    if (auto* placements = AM::Find<PlacementCollection>()) placements->Reset();
    const auto* level = RunningLevel();
    if (level && GetLevelType(*level->Game()) == LevelType::Main) {
        const int next = GetConfigId(*level->Game()) + 1;
        AM::Get<Player>().SetLastLevelWon(next);
        StartLevel(LevelType::Main, next);
    }
    RefreshInfo();
}

void DebugConsoleView::WinLevel() {
    if (auto* level = RunningLevel()) level->WinGameCheat();
}

void DebugConsoleView::LoseLevel() {
    auto* level = RunningLevel();
    if (!level || !level->Game()->ActivePlayer()) return;
    level->Game()->ActivePlayer()->Lose();
    level->UpdateRemainingMovesUI();
    level->CheckLevelFailed();
}

void DebugConsoleView::RestartLevel() {
    if (const auto* level = RunningLevel())
        StartLevel(GetLevelType(*level->Game()), GetConfigId(*level->Game()));
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
