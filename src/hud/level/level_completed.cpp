#include "hud/level/level_completed.h"

#include "app/api/am.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "ui/api/audio.h"
#include "ui/api/localization.h"
#include "ui/toolkit/animations_utils.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(LevelCompletedPanel) {
    FIELD(_title);
    FIELD(_coins);
    FIELD(_shovels);
    FIELD(_panel);
    FIELD(_next);
}

engine::Task<void> LevelCompletedPanel::Show(const TillwickShared::Game::WordGameResult& result) {
    _title->setText(
        engine::formatShown(Localized("level.completed", "Level {0} done!"), {result.levelConfigId}));
    _coins->setText(engine::formatShown("+{0:N0}", {result.levelCoinsAmount}));
    _shovels->setText(engine::formatShown("+{0:N0}", {result.shovelsReward}));
    _next->onClick.add([this] { Close(); });
    _panel->setLocalScale({});
    AnimationsUtils::PlayScalarShow(_panel.get(), 0.35f);
    if (auto* audio = AM::Find<Sound::IAudioController>())
        audio->PlaySound(Sound::AudioIndex::game_end_level_v2);
    return _closed.task();
}

void LevelCompletedPanel::Close() {
    _next->setInteractable(false);
    AnimationsUtils::PlayScalarHide(_panel.get(), 0.2f, 0, [self = engine::Ref(this)] {
        if (self) self->node().destroy();
    });
}

engine::Task<void> LevelCompletedAction::InvokeAsync(engine::CancelToken token) {
    engine::Node* panel = engine::findTemplate("level/completed");
    if (!panel || !_view) return engine::doneTask();
    auto* shown = engine::instantiate(*panel, _view.get()).get<LevelCompletedPanel>();
    return engine::withCancellation(shown->Show(_result), std::move(token));
}

}  // namespace Kestrova::Tillwick::Presentation
