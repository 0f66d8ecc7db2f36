/*
 * Runs one story script at a time and sets the stage for it: curtains, skip button, characters and
 * dialogs. RunScript() ends the story before, compiles the new one and starts it as a routine;
 * Exit() clears the program, and TellNext() then starts a story that had to wait. Stories that are
 * told once also keep a bookmark and a list of owed gifts, so that they can go on after an
 * interruption. The order in which listeners join the program's Finished event matters, as the
 * saved state has to be settled before others react.
 */
#include "story/stage/novel_controller.h"

#include "core/api/analytics_event.h"
#include "data/api/configuration.h"
#include "engine/base/finish_later.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/window_pause.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "story/lang/bookmark.h"
#include "story/lang/compiler.h"
#include "story/lang/environment.h"
#include "story/lang/gifts.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/camera/pinch_zoom.h"

namespace Kestrova::Novel {

namespace glide = engine::glide;
using ::Novel::NLang::NLangCompiler;
using ::Novel::NLang::NLangEnv;
using ::Novel::NLang::NLangProgram;
using ::Novel::NLang::ScriptSource;
using Tillwick::AM;
using Tillwick::Event;

ENGINE_DESCRIBE(NovelController) {
    FIELD(novel);
    FIELD(skipButton);
    FIELD(canvasGroup);
    FIELD(dialogCanvas);
    FIELD(nLCharacterController);
    FIELD(dialogManager);
    FIELD(blackCurtainTop);
    FIELD(blackCurtainBottom);
    FIELD(blackCurtainAnimDuration);
    FIELD(animEaseEnter);
    FIELD(animEaseExit);
    OPERATION(SkipScript);
}

NovelController* NovelController::Current() {
    return AM::Scene<NovelController>();
}

void NovelController::created() {
    AM::Register<NovelController>(*this);
    // Taken before FitTopCurtain() changes the height. That method adds the notch to this value,
    // so repeated calls don't make the curtain grow.
    _curtainHeight = blackCurtainTop->node().rectangle()->height();
    // The function is kept outside this controller, so it checks that the controller still exists.
    Tillwick::WindowPause::Current().IsStoryTold = [self = engine::Ref(this)] {
        return self && self->IsRunning() && self->IsNovelEnabled();
    };
    MoveCurtains(false, 0);
}

// Whoever still waits for the story or the curtains is told, even though neither will come to its
// end.
void NovelController::destroyed() {
    engine::finishLater(_toldTo);
    engine::finishLater(blackCurtainAnimICA);
}

namespace {

engine::AssetPtr<engine::TextAsset> FindScript(const std::string& name) {
    auto script = engine::Assets::current().find<engine::TextAsset>("story/scripts/" + name);
    if (!script) engine::logWarning("Script info " + name + " not found");
    return script;
}

}  // namespace

// Scripts -----------------------------------------------------------------------------------------------------------

bool NovelController::RunScript(const ScriptSource& script, const std::string& name, bool addExitCommand,
                                engine::Completion<> completed, bool isToldOnce) {
    NLangEnv::Initialize();
    // Nothing to tell: the caller hears of the end at once, and a story that is running goes on
    // untouched.
    if (script.IsEmpty()) {
        completed();
        return false;
    }
    // We are inside the completion of the story being replaced, called further down. A story
    // started from there has to wait, or it would be overwritten when the outer call goes on;
    // TellNext() starts it later.
    if (_isReplacing) {
        _next.push_back([=, this] { RunScript(script, name, addExitCommand, completed, isToldOnce); });
        return true;
    }
    stopAllRoutines();
    // A story that is replaced midway counts as done with, so it must not be offered as
    // unfinished.
    if (program && program->IsRunning()) ::Novel::NLang::RemoveBookmark();
    _isReplacing = true;
    engine::guarded("The end of a replaced story", [this] { std::exchange(_toldTo, {})(); });
    _isReplacing = false;
    _toldTo = completed;
    ScriptSource source = script;
    if (addExitCommand) source.Add("@@exit\n", name);
    program = NLangCompiler::Compile(source);
    program->name = name;
    engine::logInfo(engine::format("SCRIPT :: {0} has {1} commands", {name, program->CommandCount()}));
    shouldDisable = false;
    SetStage(true);
    // Skipping fades the group to 0, and that fade may still be running. It is stopped first so
    // that it can't darken the new story.
    glide::killAll(*canvasGroup);
    canvasGroup->setAlpha(1);
    const auto* player = AM::Find<Tillwick::Player>();
    // The curtains stay away only if the player skips stories and this one has no command that he
    // must see.
    if (!player || !player->ShouldSkipStory() || program->HasNonSkippableCommands()) SetCurtains(true);
    if (isToldOnce) OweRest();
    // Without a completion neither the started nor the finished event of this controller is
    // raised.
    if (completed) {
        program->ExecutionStartedEvent.subscribe(life(), [this] { NLangProgramStarted.raise(); });
        program->Finished.subscribe(life(), [this, completed](bool) {
            completed();
            NLangProgramFinished.raise();
        });
    }
    // Joined last, so that a waiting story starts after the listeners above have been given their
    // turn.
    program->Finished.subscribe(life(), [this](bool) { TellNext(); });
    startRoutine(NLangProgram::Run(program, nullptr));
    return true;
}

// Before anybody else hears of the story's end: what follows from it is saved with it.
void NovelController::OweRest() {
    using namespace ::Novel::NLang;
    // With a bookmark at 12 the story goes on behind its first 12 commands, and its gifts aren't
    // owed a second time. Without one, the gifts of all commands are owed from the start.
    const std::optional<int> told = BookmarkIn(program->name);
    if (told) {
        program->GoOnBehind(*told);
    } else {
        OweGifts(program->Commands());
    }
    // Set even at 0, so that a story broken off in its first scene is known as unfinished.
    SetBookmark(program->name, told.value_or(0));
    // The name is copied, because the program may be replaced or cleared while this listener
    // lives.
    program->SceneEnded.subscribe(life(),
                                  [name = program->name](int commands) { SetBookmark(name, commands); });
    program->Finished.subscribe(life(), [](bool) {
        RemoveBookmark();
        ForgetGifts();
    });
}

std::string NovelController::UnfinishedStory() const {
    return ::Novel::NLang::BookmarkedStory();
}

void NovelController::TellNext() {
    // A program that is still set, perhaps one started by another listener, goes first; the queue
    // then waits for its end.
    if (program || _next.empty()) return;
    const auto next = std::move(_next.front());
    // Taken out before it is called, as the call may itself put stories into the queue.
    _next.pop_front();
    next();
}

void NovelController::RunScripts(const std::string& name,
                                 std::vector<engine::AssetPtr<engine::TextAsset>> scripts,
                                 std::function<void()> completed) {
    ScriptSource source;
    // Missing assets are left out. If none remains, RunScript() gets an empty source and completes
    // at once.
    for (const auto& script : scripts) {
        if (script) source.Add(script->text(), script->name());
    }
    RunScript(source, name, true,
              completed ? engine::Completion<>(std::move(completed)) : engine::Completion<>(), true);
}

bool NovelController::RunScriptByName(const std::string& name, engine::Completion<> completed) {
    const auto script = FindScript(name);
    // Whoever tests the game reads what is missing.
    return RunScript(script ? ScriptSource(script->text(), script->name())
                            : ScriptSource("confirm \"Script resource not found " + name + "\"\n"),
                     name, true, std::move(completed));
}

// Without a completion of its own, the new story takes over the one of the story before.
// RunScript() then finds none to call when it replaces that story.
void NovelController::LoadScript(const std::string& name, bool cancelExec, engine::Completion<> completed) {
    if (cancelExec && program) program->CancelExecution = true;
    // Who waits for the first story waits for what it leads to.
    if (!completed) completed = std::exchange(_toldTo, {});
    RunScriptByName(name, std::move(completed));
}

namespace {

// Asks whether he wants any stories at all.
constexpr std::int32_t skipQuestion = 12369;

// So many skipped stories lead to it. "[7,3][9,1]" has the number for each segment of players.
int SkipsUntilQuestion() {
    constexpr int usual = 2;
    const auto* configuration = AM::Find<IConfiguration>();
    auto* player = AM::Find<Segments::ISegmentQueryable>();
    if (!configuration || !player) return usual;
    // Without the closing brackets, "[7,3][9,1]" becomes "[7,3[9,1", which splits into "7,3" and
    // "9,1". A player in segment 9 but not in 7 gets 1. The first segment that fits wins, and
    // groups that aren't two numbers are passed over.
    const std::string groups =
        engine::replaceAll(configuration->GetString("skips_per_segment_for_dialogue_skips"), "]", "");
    for (const std::string_view group : engine::split(groups, '[')) {
        const auto parts = engine::split(group, ',');
        if (parts.size() != 2) continue;
        const auto segment = engine::parseInt(parts[0]), skips = engine::parseInt(parts[1]);
        if (segment && skips && player->Query()->Contains(*segment)) return *skips;
    }
    return usual;
}

}  // namespace

void NovelController::SkipScript() {
    if (!program || !program->IsRunning()) return;
    program->SetSkip();
    FadeAll(0, 0.5f);
    ScriptSkipped.raise();
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->HidePopupByID(Marrowtap::PopupID::single_choice, false);
    }
    Event("user_novel_skip").AddParameter("script_name", program->name).Send();
    // Equal, not at least: with a limit of 2 the count asks when it reaches 2, and at 3 it doesn't
    // ask again.
    if (++skpPushedCounter != SkipsUntilQuestion()) return;
    // What the story still shows, such as something that was found, comes first.
    program->Finished.subscribe(life(), [](bool) {
        if (auto* messages = AM::Find<Tillwick::IInAppMessages>())
            messages->Run(skipQuestion, std::make_shared<Tracking::Funnel>(), {});
    });
}

// The player's button is gray while the story waits for an answer, which can't be skipped, and once he has tapped it.
void NovelController::update() {
    if (!program) return;
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const bool isAsked = popups && popups->HasActivePopups() && !program->IsAtSkippable();
    skipButton->setInteractable(!program->IsSkipping() && !isAsked);
}

// A program that has been replaced can't clear the stage of the one that came after it.
void NovelController::SoftExit(const NLangProgram& caller) {
    if (&caller == program.get()) Exit(true);
}

void NovelController::Exit(bool animate) {
    if (auto* camera = AM::Scene<Vistas::PinchZoom>()) camera->SetIsPinchOn(true);
    if (animate) {
        SetCurtains(false);
        shouldDisable = true;
    }
    // Without animation the stage stays up unless an animated exit has come before, since
    // RunScript() resets the flag.
    if (shouldDisable) {
        RemoveAllCharacters(true, true);
        SetStage(false);
    }
    // Cleared at the end, as TellNext() starts nothing while a program is set.
    program = nullptr;
}

void NovelController::SetStage(bool on) {
    novel->setActive(on);
    skipButton->node().setActive(on);
}

// The stage ---------------------------------------------------------------------------------------------------------

void NovelController::SetCurtains(bool enable, engine::Completion<> completed) {
    blackCurtainAnimICA = std::move(completed);
    // The curtains are already there or on their way, so the caller is answered at once and no
    // event is raised.
    if (enable == curtainsEnabled) return std::exchange(blackCurtainAnimICA, {})();
    curtainsEnabled = enable;
    ShowCurtainsAction.raise(enable);
    MoveCurtains(enable, blackCurtainAnimDuration);
}

// What a notch takes of the upper one comes on top: the player's button lies on it.
void NovelController::FitTopCurtain() {
    const engine::Canvas* canvas = engine::Canvas::of(node());
    if (!canvas) return;
    const engine::Screen& screen = engine::Screen::current();
    // Screen pixels, turned into canvas units below: with a height of 2400, a safe area up to 2300
    // and a scale of 2, the curtain grows by 100 / 2 = 50.
    const float notch = screen.size().y - screen.safeArea().max().y;
    blackCurtainTop->node().rectangle()->setHeight(_curtainHeight + notch / canvas->scaleFactor());
}

// The bars hang on the screen's edges; out of sight they are just beyond them.
void NovelController::MoveCurtains(bool in, float duration) {
    // Fitted before the positions are worked out. On the way out the curtain keeps the added
    // height, so that it still leaves the screen entirely.
    if (in) FitTopCurtain();
    const auto move = [&](const engine::Ref<engine::Image>& curtain, float sign) {
        auto* rectangle = curtain ? curtain->node().rectangle() : nullptr;
        if (!rectangle) return engine::Tween();
        // Curtains 200 high rest at 0 when they are in; out of sight the lower one is at -200 and
        // the upper one at 200.
        const float y = in ? 0 : sign * rectangle->rect().height;
        // An earlier move would go on pulling at the same position.
        glide::killAll(*rectangle);
        if (duration <= 0) {
            rectangle->setAnchoredPosition({0, y});
            return engine::Tween();
        }
        return glide::moveAnchoredY(*rectangle, y, duration).ease(in ? animEaseEnter : animEaseExit);
    };
    move(blackCurtainBottom, -1);
    engine::Tween top = move(blackCurtainTop, 1);
    // The upper curtain alone decides when the move is over. If it is missing or was placed
    // without animation, the completion is called right away.
    if (top.isActive()) {
        top.onComplete([this] { std::exchange(blackCurtainAnimICA, {})(); });
    } else {
        std::exchange(blackCurtainAnimICA, {})();
    }
}

void NovelController::FadeAll(float alpha, float duration) {
    glide::fade(*canvasGroup, alpha, duration);
}

void NovelController::FadeDialog(float alpha, float duration) {
    glide::fade(*dialogCanvas, alpha, duration);
}

void NovelController::RemoveAllCharacters(bool hideAll, bool hidePrinter) {
    nLCharacterController->RemoveAllCharacters();
    if (hideAll) dialogManager->FadeAway();
    // FadeAway() has already hidden everything when hideAll is set, so only the texts are cleared
    // then. That also completes a line still waiting.
    dialogManager->ClearText(hidePrinter && !hideAll);
}

void NovelController::TranBGOnOff(bool show) {
    dialogManager->TranBGOnOff(show);
}

}  // namespace Kestrova::Novel
