#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/record.h"
#include "engine/base/task.h"
#include "engine/draw/sprite.h"
#include "engine/scene/scene_data.h"
#include "host/api/event_args.h"

namespace Kestrova::Tillwick {

// Those who can also look on while a level is played.
ENGINE_ENUM(CharactersEnum, int, Pipkin, Rex, Smarty, Tansy, Beaver, Molly, Ben, Scarecrow, Antonia, Marcus,
            Michael)

// One expression of a face.
struct CharacterImageInfo {
    ENGINE_RECORD(CharacterImageInfo)
    std::string imageName;  // as scripts call it
    engine::AssetPtr<engine::Sprite> sprite;
};

struct CharacterDescription {
    ENGINE_RECORD(CharacterDescription)
    std::string name, about;
    std::vector<std::string> funFacts;
};

struct CharacterInfo {
    ENGINE_RECORD(CharacterInfo)
    std::string name;  // as scripts call him
    engine::AssetPtr<engine::Sprite> icon;
    float defaultScale = 1;
    float leftX = 390, leftY = -350, rightX = -300, rightY = -350;  // where he stands
    bool isIngameEmotionsDeveloped = false;
    CharactersEnum inGameCharacterType = CharactersEnum::Pipkin;
    std::vector<CharacterImageInfo> impressions;
    CharacterDescription _description;

    // The first one when there is none of that name; none without any.
    const CharacterImageInfo* GetImageInfo(std::string_view imageName) const;
};

class CharacterData_SO final : public engine::DataAsset {
    ENGINE_TYPE(CharacterData_SO, engine::DataAsset)

public:
    CharacterInfo characterData;
};

struct CharInfo {
    ENGINE_RECORD(CharInfo)
    std::string CharacterName;
    engine::AssetReference CharacterAsset;
};
// Everybody who can appear.
class CharacterSetData_SO final : public engine::DataAsset {
    ENGINE_TYPE(CharacterSetData_SO, engine::DataAsset)

public:
    // The first one of a name counts.
    std::map<std::string, engine::AssetReference> GetCharacters() const;

private:
    std::vector<CharInfo> _characters;
};

class ICharacterLoader {
public:
    virtual ~ICharacterLoader() = default;
    // None for an unknown name, and when the wait was cancelled. Each result is given back once.
    virtual engine::Task<CharacterData_SO*> LoadCharacterAsync(std::string characterName,
                                                               engine::CancelToken token) = 0;
    virtual void ReleaseCharacter(CharacterData_SO* character) = 0;

    engine::Event<const LoadContentInitiatedEventArgs&> LoadCharacterInitiated;
    engine::Event<const LoadContentCompletedEventArgs&> LoadCharacterCompleted;
};

}  // namespace Kestrova::Tillwick
