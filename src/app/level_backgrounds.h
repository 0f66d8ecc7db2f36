#pragma once

#include <memory>

#include "data/api/images.h"
#include "engine/assets/asset.h"
#include "engine/base/cancel.h"
#include "engine/base/geometry.h"
#include "engine/base/task.h"
#include "engine/draw/sprite.h"

namespace Kestrova {

// The pictures behind the levels. That of the main levels changes as the player gets further; as long as the one that is
// due isn't on the device, the last one stays, and at first the picture of the place where the player works on his farm.
class LevelBackgrounds final {
public:
    void Begin(engine::CancelToken life) { _life = std::move(life); }
    void End();

    // Gets ready what the next level is played in front of. What goes wrong is logged; it is cancelled only with the game.
    engine::Task<void> ChangeAsync();
    // The saga's is fetched at the first call, and there from a later one on.
    engine::Task<void> PreloadSagaAsync();
    // One of the two runs.
    bool IsChanging() const { return !_change.expired(); }

    // None when there is none yet.
    engine::AssetPtr<engine::Sprite> WordGame() const { return SpriteOf(_wordGameBackground); }
    engine::AssetPtr<engine::Sprite> Saga() const { return SpriteOf(_sagaBackground); }

private:
    using Picture = Assets::SpriteReferencePtr;
    static engine::AssetPtr<engine::Sprite> SpriteOf(const Picture& picture);
    static engine::Task<Picture> LoadDefaultBackground(engine::CancelToken token);
    static engine::Task<void> Change(LevelBackgrounds* self, engine::CancelToken token);
    static engine::Task<void> PreloadSaga(LevelBackgrounds* self, std::string address,
                                          engine::CancelToken token);
    // From one to the other, and ends when the new one is on show.
    static engine::Task<void> ShowTransition(Picture from, Picture to, engine::Color color,
                                             engine::CancelToken token);
    static void Replace(Picture& shown, Picture next);

    engine::CancelToken _life;
    std::weak_ptr<void> _change;  // held as long as it runs
    Picture _wordGameBackground, _sagaBackground;
};

}  // namespace Kestrova
