#pragma once

#include "engine/base/completion.h"
#include "engine/scene/component.h"
#include "story/api/tutorials.h"
#include "vistas/api/farm_assets.h"

namespace Kestrova::Vistas {

// Tutorials that are told as stories: each plays once for a player, and counts as seen from its start on. Their scripts
// come with the farm that is on screen, or with the game.
class TutorialController final : public engine::Component, public Tillwick::ITutorialController {
    ENGINE_TYPE(TutorialController, engine::Component)

public:
    using Script = engine::AssetPtr<engine::TextAsset>;
    static TutorialController* Current();

    bool IsTutorialRequired(const std::string& name) const override;
    bool RunTutorial(const std::string& name, std::function<void()> completed = {},
                     bool noWarnings = false) override;
    bool RunTutorialScript(const std::string& name, Script script, std::function<void()> completed,
                           bool noWarnings = false) override;
    void RunWelcome(const std::string& name, std::function<void()> completed, Script script) override;
    // `script` is played when neither farm nor game has one of that name; `force` plays it again.
    bool RunTutorial(const std::string& name, Script script, bool force, engine::Completion<> completed);
    void SetTutorialWatched(const std::string& name, bool didRun) override;

    void created() override;

private:
    Script FindScript(const std::string& name) const;
    // What is to be played now, which counts as seen then; none when there is nothing to see.
    Script TakeDue(const std::string& name, const Script& script, bool force, bool noWarnings);
    static bool Play(const std::string& name, const Script& script, engine::Completion<> completed);

    engine::Ref<Tillwick::TutorialData_SO> tutorialsList;
};

}  // namespace Kestrova::Vistas
