#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/completion.h"
#include "engine/base/task.h"
#include "engine/draw/image.h"
#include "level/object_pool.h"
#include "story/api/characters.h"
#include "story/stage/dialogs.h"

namespace Kestrova::Novel {

using Tillwick::CharacterData_SO;
using Tillwick::CharacterInfo;

// Somebody on the stage. Two pictures lie over each other, so that one expression fades into the next.
class Character final : public engine::Component {
    ENGINE_TYPE(Character, engine::Component)

public:
    const std::string& CharacterName() const { return info.name; }
    void InitCharacter(const CharacterInfo& data, DialogController* dialog);
    void Show(const std::string& impression, bool flipx, bool flipy, float duration, bool nativeFlip);
    void ChangeImpression(const std::string& impression, bool flipx, bool flipy, float duration);
    void Fade(float alpha, float duration);
    void Say(const std::string& text, bool waitForUserClick, engine::Completion<> completed);
    // Somebody else speaks.
    void ScaleBack();
    // On the box in which he speaks.
    void ShowName();
    void ResetPrinter(bool resetName);
    // Out of sight, on the side of where he will stand.
    void ResetPosition(engine::Vec2 place, bool nativeFlip);
    void ChangeScale(float scale);

private:
    void ScaleTo(float size);

    engine::Ref<engine::Image> image1, image2;
    float scaleWhenTalking = 1.05f, scaleDuration = 0.4f;

    CharacterInfo info;
    engine::Ref<engine::Image> activeImage, nonActiveImage;
    engine::Ref<DialogController> dialogController;
    float normalScale = 1, natixeXScale = 1;
};

// Who is on the stage. Characters are called by name; what isn't known of them yet is loaded when they appear.
class NLCharacterController final : public engine::Component {
    ENGINE_TYPE(NLCharacterController, engine::Component)

public:
    // On the side and at the size of his own.
    void ShowCharacter(std::string name, std::string impression, float duration, bool right);
    void ShowCharacter(std::string name, std::string impression, engine::Vec2 place, float scale,
                       float duration, bool flipx, bool flipy);
    void MoveCharacter(const std::string& name, engine::Vec2 place, float duration);
    void MoveCharacterZ(const std::string& name, bool front);
    void ChangeImpression(const std::string& name, const std::string& impression, bool flipx, bool flipy,
                          float duration);
    void FadeCharacter(const std::string& name, float alpha, float duration);
    void Say(std::string name, std::string text, bool waitForUserClick, engine::Completion<> completed);
    void RemoveCharacter(const std::string& name);
    void RemoveAllCharacters();
    bool IsCharacterDisplayed(const std::string& name) const { return Find(name) != nullptr; }
    // Who looks on in levels for him; none when he doesn't.
    std::optional<Tillwick::CharactersEnum> CheckCharacterDeveloped(const std::string& name) const;

    void created() override;
    void destroyed() override;

private:
    using Stage = engine::Ref<NLCharacterController>;
    static engine::Task<std::optional<CharacterInfo>> GetCharacterInfoAsync(Stage self, std::string name);
    static engine::Task<void> Show(Stage self, std::string name, std::string impression, float duration,
                                   bool right);
    static engine::Task<void> Show(Stage self, std::string name, std::string impression, engine::Vec2 place,
                                   float scale, float duration, bool flipx, bool flipy);
    engine::Routine SayWhenThere(std::string name, std::string text, bool waitForUserClick,
                                 engine::Completion<> completed);
    Character* Find(const std::string& name) const;
    const CharacterInfo* Known(std::string_view name) const;

    engine::Ref<engine::Node> characterPrefab, charactersCanvas;
    engine::Ref<DialogController> rightDialogController, leftDialogController;
    engine::Ref<DialogManager> dialogManager;
    std::vector<engine::Ref<CharacterData_SO>> defaultCharacterInfos;
    bool usePercent = false;  // places are parts of the screen

    std::vector<engine::Ref<CharacterData_SO>> loadedCharactersData;
    std::map<std::string, engine::Ref<Character>> displayedCharacters;  // as the script calls them
    int _scene = 0;  // changes when the stage is cleared: who was on his way then doesn't appear
};

}  // namespace Kestrova::Novel
