/*
 * Brings characters onto the stage of a story, moves them, changes their faces and lets them
 * speak. A Show fetches the character's data, which may take a while, then builds a Character from
 * the prefab, enters it in displayedCharacters and slides it to its place. The other methods find
 * it there by name. Since the stage can be cleared or destroyed during a fetch,
 * RemoveAllCharacters raises _scene, and a Show that comes back to another number gives up. Each
 * Character has two images that take turns, so that one face can fade into the next.
 */
#include "story/stage/characters.h"

#include <algorithm>
#include <cmath>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "host/api/am.h"
#include "player/api/player.h"

namespace Kestrova::Novel {

namespace glide = engine::glide;
using Tillwick::AM;

// One character -----------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(Character) {
    FIELD(image1);
    FIELD(image2);
    FIELD(scaleWhenTalking);
    FIELD(scaleDuration);
}

namespace {

const engine::Color talkingColor{1, 1, 1, 1};
const engine::Color normalColor{0.7f, 0.7f, 0.7f, 1};  // who listens steps back a little, with the same skin

// Strips the '@' at both ends and keeps those inside: "@cook@" gives "cook", and "@" alone gives
// an empty name.
std::string WithoutAt(std::string_view name) {
    while (name.starts_with('@')) name.remove_prefix(1);
    while (name.ends_with('@')) name.remove_suffix(1);
    return std::string(name);
}

// Changes the colour but keeps the image's own alpha. Otherwise tinting would bring back the
// hidden one of the two pictures.
void Tint(const engine::Ref<engine::Image>& image, engine::Color color) {
    if (!image) return;
    color.a = image->alpha();
    image->setColor(color);
}

}  // namespace

// Has to come before any other call: it sets the data, the two pictures and the dialog that the
// rest relies on. Both pictures start transparent, so nothing is seen until ChangeImpression
// raises one.
void Character::InitCharacter(const CharacterInfo& data, DialogController* dialog) {
    info = data;
    activeImage = image1;
    nonActiveImage = image2;
    for (const auto& image : {image1, image2}) {
        if (image) image->setColor({talkingColor.r, talkingColor.g, talkingColor.b, 0});
    }
    dialogController = dialog;
}

void Character::Show(const std::string& impression, bool flipx, bool flipy, float duration, bool nativeFlip) {
    // Set first, because ChangeImpression reads it to decide on the mirroring.
    natixeXScale = nativeFlip ? -1.0f : 1.0f;
    ChangeImpression(impression, flipx, flipy, duration);
}

// Prepares the new face on the hidden picture, crosses the two over and swaps their roles. An
// unknown impression leaves the present face as it is.
void Character::ChangeImpression(const std::string& impression, bool flipx, bool flipy, float duration) {
    const auto* picture = info.GetImageInfo(impression);
    if (!picture || !activeImage || !nonActiveImage) return;
    nonActiveImage->setSprite(picture->sprite);
    nonActiveImage->setNativeSize();
    const engine::Vec3 scale = activeImage->node().localScale();
    // Depends on the present x scale too. With natixeXScale at 1 and flipx set, a picture at 1
    // turns to -1 and one at -1 turns back to 1. With natixeXScale at -1, flipx at 1 cancels the
    // mirroring, and without flipx the picture is mirrored.
    const bool isMirrored = (natixeXScale < 0) != (flipx && scale.x >= 0);
    nonActiveImage->node().setLocalScale({std::copysign(scale.x, isMirrored ? -1.0f : 1.0f),
                                          std::copysign(scale.y, flipy ? -1.0f : 1.0f), scale.z});
    // The new face takes over the tint of the old one, so a listener who changes his expression
    // stays dim.
    Tint(nonActiveImage, activeImage->color());
    if (duration > 0) {
        glide::fade(*activeImage, 0, duration);
        glide::fade(*nonActiveImage, 1, duration);
    } else {
        // A fade still running would go on changing the alpha after it is set here.
        glide::killAll(*activeImage);
        glide::killAll(*nonActiveImage);
        activeImage->setAlpha(0);
        nonActiveImage->setAlpha(1);
    }
    // From here on activeImage is the picture that is shown or fading in; Fade and the next
    // ChangeImpression rely on that.
    std::swap(activeImage, nonActiveImage);
}

void Character::Fade(float alpha, float duration) {
    // The other picture is on its way out, whatever comes.
    if (activeImage) glide::fade(*activeImage, alpha, duration);
    if (nonActiveImage) glide::fade(*nonActiveImage, 0, duration);
}

void Character::Say(const std::string& text, bool waitForUserClick, engine::Completion<> completed) {
    // Without a printer the line counts as said, so that whoever waits for it can go on.
    if (!dialogController || !dialogController->Printer()) return completed();
    ShowName();
    Tint(activeImage, talkingColor);
    // The hidden picture is tinted as well, since it may still be fading out after a change of
    // face.
    Tint(nonActiveImage, talkingColor);
    dialogController->Printer()->SetText(text, waitForUserClick, std::move(completed));
    ScaleTo(scaleWhenTalking);
}

void Character::ShowName() {
    if (dialogController)
        dialogController->SetName(info._description.name.empty() ? info.name : info._description.name);
}

void Character::ScaleBack() {
    Tint(activeImage, normalColor);
    Tint(nonActiveImage, normalColor);
    ScaleTo(1);
}

// Scales the pictures and not the node, so the size from ChangeScale stays untouched. The signs
// are kept because they carry the mirroring: with size 1.2 an x scale of -1 becomes -1.2.
void Character::ScaleTo(float size) {
    for (const auto& image : {image1, image2}) {
        if (!image) continue;
        const engine::Vec3 scale = image->node().localScale();
        glide::scale(image->node(), {std::copysign(size, scale.x), std::copysign(size, scale.y), 1},
                     scaleDuration);
    }
}

// An empty text without a click or completion clears the box; nobody waits for it.
void Character::ResetPrinter(bool resetName) {
    if (!dialogController) return;
    if (dialogController->Printer()) dialogController->Printer()->SetText("", false, {});
    if (resetName) dialogController->SetName("");
}

void Character::ResetPosition(engine::Vec2 place, bool nativeFlip) {
    natixeXScale = nativeFlip ? -1.0f : 1.0f;
    // Starts far out on the side of its place and at the same height, from where MoveCharacter
    // brings it in. An x of 0 counts as left.
    node().setLocalPosition({place.x > 0 ? 1470.0f : -1470.0f, place.y, 0});
}

void Character::ChangeScale(float scale) {
    // NaN means that no scale was given: the present one stays.
    if (std::isnan(scale)) return;
    normalScale = scale;
    node().setLocalScale({scale, scale, 1});
}

// The stage ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(NLCharacterController) {
    FIELD(characterPrefab);
    FIELD(charactersCanvas);
    FIELD(rightDialogController);
    FIELD(leftDialogController);
    FIELD(dialogManager);
    FIELD(defaultCharacterInfos);
    FIELD(usePercent);
}

void NLCharacterController::created() {
    AM::Register<NLCharacterController>(*this);
}

void NLCharacterController::destroyed() {
    RemoveAllCharacters();
}

// Names are the keys under which Show entered them, with any '@' they had; WithoutAt is for
// looking up data only.
Character* NLCharacterController::Find(const std::string& name) const {
    const auto found = displayedCharacters.find(name);
    return found == displayedCharacters.end() ? nullptr : found->second.get();
}

// Searches only the characters that ship with the game; those fetched by the loader aren't among
// them.
const CharacterInfo* NLCharacterController::Known(std::string_view name) const {
    for (const auto& data : defaultCharacterInfos) {
        if (data && data->characterData.name == name) return &data->characterData;
    }
    return nullptr;
}

// Those who ship with the game, then those who have to be fetched; anybody else looks like the first one.
engine::Task<std::optional<CharacterInfo>> NLCharacterController::GetCharacterInfoAsync(Stage self,
                                                                                        std::string name) {
    if (const CharacterInfo* known = self->Known(name)) co_return *known;
    // Remembered before the wait, to tell afterwards whether the stage was cleared in the
    // meantime.
    const int scene = self->_scene;
    if (auto* loader = AM::Find<Tillwick::ICharacterLoader>(); loader && !name.empty()) {
        engine::CancelSource patience;
        // After two seconds the loader is told to stop. An error is logged, and without data the
        // code below falls back on the default character.
        patience.cancelAfter(engine::TimeSpan::fromSeconds(2));
        CharacterData_SO* data = nullptr;
        try {
            data = co_await loader->LoadCharacterAsync(name, patience.token());
        } catch (const engine::Error& error) {
            engine::logException(error, "Loading of a character");
        }
        // The clearing that would have released this data is already over, so it is given back
        // here.
        if (data && (!self || self->_scene != scene)) {
            loader->ReleaseCharacter(data);
            co_return std::nullopt;
        }
        if (data) {
            // Kept for RemoveAllCharacters, which releases each entry; until then the character
            // may use what was loaded.
            self->loadedCharactersData.push_back(data);
            co_return data->characterData;
        }
    }
    if (!self) co_return std::nullopt;
    engine::logWarning("GetCharacterInfo : Character " + name +
                       " is not found. Shownig a default character emotion ");
    if (self->defaultCharacterInfos.empty() || !self->defaultCharacterInfos.front()) co_return std::nullopt;
    co_return self->defaultCharacterInfos.front()->characterData;
}

void NLCharacterController::ShowCharacter(std::string name, std::string impression, float duration,
                                          bool right) {
    // Callers don't wait: the task runs on by itself and checks its stage after each fetch.
    Show(this, std::move(name), std::move(impression), duration, right).forget();
}

void NLCharacterController::ShowCharacter(std::string name, std::string impression, engine::Vec2 place,
                                          float scale, float duration, bool flipx, bool flipy) {
    Show(this, std::move(name), std::move(impression), place, scale, duration, flipx, flipy).forget();
}

engine::Task<void> NLCharacterController::Show(Stage self, std::string name, std::string impression,
                                               float duration, bool right) {
    const int scene = self->_scene;
    const std::optional<CharacterInfo> info = co_await GetCharacterInfoAsync(self, WithoutAt(name));
    // The stage is tested before its _scene is read, as it may have been destroyed during the
    // wait.
    if (!info || !self || self->_scene != scene) co_return;
    const engine::Vec2 place =
        right ? engine::Vec2{info->rightX, info->rightY} : engine::Vec2{info->leftX, info->leftY};
    // `right` is passed as flipx, while a place with x above 0 sets the native flip. For a new
    // picture at scale 1 the two cancel out, so it isn't mirrored on the right either.
    co_await Show(self, std::move(name), std::move(impression), place, info->defaultScale, duration, right,
                  false);
}

engine::Task<void> NLCharacterController::Show(Stage self, std::string name, std::string impression,
                                               engine::Vec2 place, float scale, float duration, bool flipx,
                                               bool flipy) {
    const bool nativeFlip = place.x > 0;
    // Whoever is already on the stage only changes face at once and moves; the scale given is not
    // applied to him.
    if (Character* character = self->Find(name)) {
        character->Show(impression, flipx, flipy, 0, nativeFlip);
        self->MoveCharacter(name, place, duration);
        co_return;
    }
    const int scene = self->_scene;
    const std::optional<CharacterInfo> info = co_await GetCharacterInfoAsync(self, WithoutAt(name));
    // Another Show of the same name may have finished during the fetch. Without the last test the
    // character would stand there twice, and the first could no longer be found.
    if (!info || !self || self->_scene != scene || self->Find(name)) co_return;
    if (auto* player = AM::Find<Tillwick::Player>()) player->AddKnownCharacter(name);

    engine::Node& view = engine::instantiate(*self->characterPrefab, self->charactersCanvas.get());
    auto* character = view.get<Character>();
    if (!character) co_return;
    character->InitCharacter(
        *info, place.x > 0 ? self->rightDialogController.get() : self->leftDialogController.get());
    // Order matters: InitCharacter supplies the pictures and ResetPosition the native flip, and
    // ChangeImpression uses both. The view is activated only when all is set.
    character->ResetPosition(place, nativeFlip);
    character->ChangeScale(scale);
    character->ChangeImpression(impression, flipx, flipy, 0);
    view.setActive(true);
    // From now on the name can be found, which is what SayWhenThere waits for.
    self->displayedCharacters[name] = character;
    // Whoever opens the scene walks in behind the box.
    auto& box = place.x > 0 ? self->rightDialogController : self->leftDialogController;
    if (box && !self->dialogManager->IsShown()) {
        character->ShowName();
        self->dialogManager->ShowPrinterDialog(*box);
    }
    self->MoveCharacter(name, place, duration);
}

void NLCharacterController::MoveCharacter(const std::string& name, engine::Vec2 place, float duration) {
    Character* character = Find(name);
    // A place with NaN in it leaves the character where it stands.
    if (!character || std::isnan(place.x) || std::isnan(place.y)) return;
    if (const auto* canvas = usePercent ? engine::Canvas::of(node()) : nullptr) {
        // The place is in percent of the screen, and local positions are in canvas units. On a
        // screen 2000 wide with a scale factor of 2, one percent is 2000 / 200 = 10 units, so an x
        // of 30 becomes 300.
        const engine::Vec2 percent = engine::Screen::current().size() / (100 * canvas->scaleFactor());
        place = place * percent;
    }
    const engine::Vec3 target{place.x, place.y, 0};
    if (duration > 0) {
        glide::moveLocal(character->node(), target, duration).ease(engine::Ease::OutCubic);
    } else {
        // A move still under way would pull the character off the place set here.
        glide::killAll(character->node());
        character->node().setLocalPosition(target);
    }
}

void NLCharacterController::MoveCharacterZ(const std::string& name, bool front) {
    Character* character = Find(name);
    if (!character) return;
    // Siblings on a canvas are drawn in order, so the last one stands in front.
    front ? character->node().setAsLastSibling() : character->node().setAsFirstSibling();
}

void NLCharacterController::ChangeImpression(const std::string& name, const std::string& impression,
                                             bool flipx, bool flipy, float duration) {
    if (Character* character = Find(name)) character->ChangeImpression(impression, flipx, flipy, duration);
}

void NLCharacterController::FadeCharacter(const std::string& name, float alpha, float duration) {
    if (Character* character = Find(name)) character->Fade(alpha, duration);
}

void NLCharacterController::Say(std::string name, std::string text, bool waitForUserClick,
                                engine::Completion<> completed) {
    // Somebody who neither ships with the game nor stands on the stage isn't waited for. The line
    // is completed at once, and the script goes on.
    if (!Known(WithoutAt(name)) && !Find(name)) {
        engine::logError("[CHARACTER IS MISSING] There is no " + WithoutAt(name) +
                         " character or there is a typo ");
        return completed();
    }
    startRoutine(SayWhenThere(std::move(name), std::move(text), waitForUserClick, std::move(completed)));
}

// He may still be on his way. Somebody whom the script has never called doesn't come.
engine::Routine NLCharacterController::SayWhenThere(std::string name, std::string text, bool waitForUserClick,
                                                    engine::Completion<> completed) {
    // Longer than the two seconds a fetch may take, so a character who is being loaded can still
    // arrive in time.
    constexpr double patience = 5;
    const double start = engine::Session::current().clock().realtime();
    while (!Find(name)) {
        if (engine::Session::current().clock().realtime() - start > patience) {
            engine::logError(name + " has something to say, but isn't on the stage");
            completed();
            co_return;
        }
        co_await engine::waitFrame();
    }
    Character* speaker = Find(name);
    // The others go back first, so that only the speaker is bright and enlarged.
    for (const auto& [other, character] : displayedCharacters) {
        if (character && character.get() != speaker) character->ScaleBack();
    }
    // Chosen by where the speaker is now. This holds during the walk in too, since ResetPosition
    // starts him on the side of his place.
    const auto& dialog = speaker->node().localPosition().x > 0 ? rightDialogController : leftDialogController;
    if (dialog) dialogManager->ShowPrinterDialog(*dialog);
    speaker->Say(text, waitForUserClick, std::move(completed));
}

void NLCharacterController::RemoveCharacter(const std::string& name) {
    Character* character = Find(name);
    // Erased before the test, so that an entry whose character is already gone disappears as well.
    displayedCharacters.erase(name);
    if (!character) return;
    character->ResetPrinter(true);
    character->node().destroy();
}

void NLCharacterController::RemoveAllCharacters() {
    // Raised before anything is removed: each Show still waiting for its data then sees another
    // number and brings nobody onto the cleared stage.
    ++_scene;
    // The map is emptied first, so nothing that runs during the destruction finds a character on
    // his way out.
    for (const auto& [name, character] : std::exchange(displayedCharacters, {})) {
        if (character) character->node().destroy();
    }
    auto* loader = AM::Find<Tillwick::ICharacterLoader>();
    // Comes after the views are destroyed, as they use the loaded data. The list is emptied even
    // if there is no loader left to take it back.
    for (const auto& data : std::exchange(loadedCharactersData, {})) {
        if (loader && data) loader->ReleaseCharacter(data.get());
    }
}

std::optional<Tillwick::CharactersEnum> NLCharacterController::CheckCharacterDeveloped(
    const std::string& name) const {
    // Only characters that ship with the game can give a type; a fetched one gives none, even
    // while on the stage.
    const CharacterInfo* info = Known(name);
    if (!info || !info->isIngameEmotionsDeveloped) return std::nullopt;
    return info->inGameCharacterType;
}

}  // namespace Kestrova::Novel
