#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "story/api/tutorials.h"
#include "story/lang/program.h"
#include "story/lang/source.h"
#include "story/stage/characters.h"

namespace Kestrova::Novel {

// Tells stories over the farm: the scripts of tasks, tutorials and farms. One story plays at a time; a new one takes its
// place. While it does, black bars close in from above and below, and the player can hurry it on.
class NovelController final : public engine::Component, public Tillwick::INovelController {
    ENGINE_TYPE(NovelController, engine::Component)

public:
    static NovelController* Current();

    engine::Event<> ScriptSkipped;
    // Of stories that somebody waits for.
    engine::Event<> NLangProgramStarted, NLangProgramFinished;
    engine::Event<bool> ShowCurtainsAction;

    // False when there is nothing to tell; `completed` runs in any case, at once then. Whoever waits for a story that is
    // replaced goes on, too; what he tells then comes after the new one. Of a story that is told only once, the player is
    // owed the gifts and the rest when the game is closed over it.
    bool RunScript(const ::Novel::NLang::ScriptSource& script, const std::string& name, bool addExitCommand,
                   engine::Completion<> completed, bool isToldOnce = false);
    void RunScripts(const std::string& name, std::vector<engine::AssetPtr<engine::TextAsset>> scripts,
                    std::function<void()> completed) override;
    std::string UnfinishedStory() const override;
    // One that ships with the game, by its name in content/story/scripts. In place of a missing one, a button names it.
    bool RunScriptByName(const std::string& name, engine::Completion<> completed);
    // Goes on with another one.
    void LoadScript(const std::string& name, bool cancelExec, engine::Completion<> completed);

    // The player's button.
    void SkipScript();
    void SetCurtains(bool enable, engine::Completion<> completed = {});
    void FadeAll(float alpha, float duration);
    void FadeDialog(float alpha, float duration);
    void RemoveAllCharacters(bool hideAll, bool hidePrinter);
    void TranBGOnOff(bool show);
    NLCharacterController* Characters() const { return nLCharacterController.get(); }

    void Exit(bool animate) override;
    // Only when that program is the one on stage.
    void SoftExit(const ::Novel::NLang::NLangProgram& caller);
    bool IsRunning() const { return program != nullptr; }
    bool IsNovelEnabled() const override { return novel->isActive(); }

    void created() override;
    void update() override;
    void destroyed() override;

private:
    void SetStage(bool on);
    void MoveCurtains(bool in, float duration);
    void FitTopCurtain();
    void TellNext();
    void OweRest();

    engine::Ref<engine::Node> novel;
    engine::Ref<engine::Button> skipButton;
    engine::Ref<engine::CanvasGroup> canvasGroup, dialogCanvas;
    engine::Ref<NLCharacterController> nLCharacterController;
    engine::Ref<DialogManager> dialogManager;
    engine::Ref<engine::Image> blackCurtainTop, blackCurtainBottom;
    float blackCurtainAnimDuration = 0.1f, _curtainHeight = 0;
    engine::Ease animEaseEnter = engine::Ease::Linear, animEaseExit = engine::Ease::Linear;

    std::shared_ptr<::Novel::NLang::NLangProgram> program;
    engine::Completion<> _toldTo;  // of the running story
    std::deque<std::function<void()>> _next;
    bool _isReplacing = false;
    engine::Completion<> blackCurtainAnimICA;
    bool shouldDisable = true, curtainsEnabled = false;
    int skpPushedCounter = 0;  // stories that the player has skipped in this run of the game
};

}  // namespace Kestrova::Novel
