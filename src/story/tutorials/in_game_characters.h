#pragma once

#include <string>
#include <vector>

#include "engine/anim/ossa_view.h"
#include "engine/assets/assets.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/tween.h"
#include "story/api/characters.h"
#include "story/api/tutorials.h"

namespace Kestrova::Tillwick {

// How somebody looks on in levels.
class InGameCharacterData_SO final : public engine::DataAsset {
    ENGINE_TYPE(InGameCharacterData_SO, engine::DataAsset)

public:
    std::string characterName;
    engine::AssetReference sceneNodeReference;
};

// The animations that show one mood; one of them is picked each time.
struct EmotionsVariants {
    ENGINE_RECORD(EmotionsVariants)
    std::vector<std::string> Emotions;
    bool _looped = false;
};

// On an avatar: shows a mood, and goes back to looking on after it.
class InGameCharactersVisualWrapperComponent final : public engine::Component {
    ENGINE_TYPE(InGameCharactersVisualWrapperComponent, engine::Component)

public:
    CharactersEnum CharacterType() const { return characterType; }
    void BeHappy() { PlayEmotionsOnce(Happy); }
    void BeSad() { PlayEmotionsOnce(Sad); }
    void BeSurprised() { PlayEmotionsOnce(Surprised); }
    void SetToNextIdle() { PlayEmotionsOnce(Idles); }

    void started() override { SetToNextIdle(); }

private:
    void PlayEmotionsOnce(const EmotionsVariants& emotions);

    engine::Ref<engine::OssaGraphic> _skeletonGraphics;
    EmotionsVariants Idles, Happy, Sad, Surprised;
    CharactersEnum characterType = CharactersEnum::Pipkin;
    engine::Tween _changeBackToIidleTween;
};

// Puts somebody beside the level whom the player knows from the story; the chick until he knows anybody who does that.
class InGameCharacterSelectorComponent final : public engine::Component, public IInGameCharacters {
    ENGINE_TYPE(InGameCharacterSelectorComponent, engine::Component)

public:
    void ValidWordEntered() override;
    void NonValidWordEntered() override;

    void created() override;
    void enabled() override { SelectCharacter(); }
    // While a story is told he is out of sight: he may be on its stage.
    void update() override;
    void disabled() override;

private:
    void SelectCharacter();
    CharactersEnum Choose() const;

    bool _charactersViewVisible = true;
    std::vector<engine::Ref<InGameCharacterData_SO>> _characters;
    engine::Ref<engine::Node> avatarParent;
    engine::AssetHandle<engine::Node> currentAvatar;
    engine::Ref<InGameCharactersVisualWrapperComponent> _avatar;
};

}  // namespace Kestrova::Tillwick
