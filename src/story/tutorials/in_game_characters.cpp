/*
 * Puts an avatar beside the level and lets it react to the words entered. When enabled, the
 * selector picks a character that the player knows, loads its node and instantiates it once the
 * load is done. Valid and invalid words are passed on to the avatar, which plays a random
 * animation of the fitting mood and then returns to an idle one. Disabling removes the avatar and
 * its asset, so enabling again makes a new choice.
 */
#include "story/tutorials/in_game_characters.h"

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "story/stage/characters.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InGameCharacterData_SO) {
    FIELD(characterName);
    FIELD(sceneNodeReference);
}

ENGINE_DESCRIBE(EmotionsVariants) {
    FIELD(Emotions);
    FIELD(_looped);
}

// The avatar --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameCharactersVisualWrapperComponent) {
    FIELD(_skeletonGraphics);
    FIELD(Idles);
    FIELD(Happy);
    FIELD(Sad);
    FIELD(Surprised);
    FIELD(characterType);
    OPERATION(BeSurprised);
}

void InGameCharactersVisualWrapperComponent::PlayEmotionsOnce(const EmotionsVariants& emotions) {
    // A mood that comes while the avatar is hidden is dropped, not kept for later.
    auto* state = node().isActive() ? _skeletonGraphics->state() : nullptr;
    if (!state || emotions.Emotions.empty()) return;
    const auto pick = static_cast<std::size_t>(
        engine::Random::common().range(0, static_cast<int>(emotions.Emotions.size())));
    const std::string& name = emotions.Emotions[pick];
    const auto* animation = _skeletonGraphics->data()->findAnimation(name);
    if (!animation) return;
    state->setAnimation(0, name, emotions._looped);
    _skeletonGraphics->advance(0);
    // Idles are told apart by address, so callers must pass the member itself; a copy would start
    // the timer as well.
    if (&emotions == &Idles) return;
    constexpr float afterglow = 1.3f;
    // The timer of an earlier mood would cut this one short. An animation of 2 seconds goes back
    // to idle after 2.6.
    _changeBackToIidleTween.kill();
    _changeBackToIidleTween =
        engine::glide::call(*this, afterglow * animation->length, [this] { SetToNextIdle(); });
}

// Who it is ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameCharacterSelectorComponent) {
    FIELD(_charactersViewVisible);
    FIELD(_characters);
    FIELD(avatarParent);
}

void InGameCharacterSelectorComponent::created() {
    AM::Register<IInGameCharacters>(*this);
}

CharactersEnum InGameCharacterSelectorComponent::Choose() const {
    std::vector<CharactersEnum> known;
    auto* player = AM::Find<Player>();
    const auto* cast = AM::Scene<Novel::NLCharacterController>();
    if (player && cast) {
        for (const auto& name : player->Core().KnownCharacters()) {
            // Names without a type are left out: of three known names with two types, the pick is
            // between two.
            if (const auto type = cast->CheckCharacterDeveloped(name)) known.push_back(*type);
        }
    }
    if (known.empty()) return CharactersEnum::Pipkin;
    return known[static_cast<std::size_t>(engine::Random::common().range(0, static_cast<int>(known.size())))];
}

void InGameCharacterSelectorComponent::SelectCharacter() {
    if (!_charactersViewVisible) return;
    const std::string name = engine::enumName(Choose());
    for (const auto& character : _characters) {
        // The asset's characterName must equal the name of the enum value exactly, or nobody
        // appears.
        if (!character || character->characterName != name) continue;
        currentAvatar = engine::Assets::current().load<engine::Node>(character->sceneNodeReference.key());
        currentAvatar.whenDone([self = engine::Ref(this), handle = currentAvatar] {
            // The load may end after this was disabled, or enabled again with another load.
            // Comparing handles lets only the latest one place an avatar.
            if (!self || !self->isActive() || handle != self->currentAvatar || !handle.result()) return;
            engine::Node& avatar = engine::instantiate(*handle.result(), self->avatarParent.get());
            self->_avatar = avatar.get<InGameCharactersVisualWrapperComponent>();
        });
        return;
    }
}

void InGameCharacterSelectorComponent::update() {
    const bool isThere = !IsStoryTold();
    // The node's own flag is compared, so an inactive parent doesn't cause a call in each update.
    if (_avatar && _avatar->node().isSelfActive() != isThere) _avatar->node().setActive(isThere);
}

void InGameCharacterSelectorComponent::disabled() {
    // The avatar goes before the asset that it was made from is released.
    if (_avatar) _avatar->node().destroy();
    _avatar = nullptr;
    currentAvatar.release();
}

void InGameCharacterSelectorComponent::ValidWordEntered() {
    if (_avatar) _avatar->BeHappy();
}

void InGameCharacterSelectorComponent::NonValidWordEntered() {
    if (_avatar) _avatar->BeSad();
}

}  // namespace Kestrova::Tillwick
