#pragma once

#include "engine/base/ref.h"
#include "story/api/characters.h"

namespace Kestrova::Tillwick::Infrastructure {

// Loads the characters of the story by their names.
class CharacterLoader final : public engine::Referable, public ICharacterLoader {
public:
    explicit CharacterLoader(std::map<std::string, engine::AssetReference> characterAssets);

    // Brings all of them onto the device, one after the other, so that no scene of the story waits for the network.
    engine::Task<void> InitializeAsync(engine::CancelToken token);

    engine::Task<CharacterData_SO*> LoadCharacterAsync(std::string characterName,
                                                       engine::CancelToken token) override;
    void ReleaseCharacter(CharacterData_SO* character) override;

private:
    static engine::Task<void> Download(std::vector<std::string> keys, engine::CancelToken token);

    const std::map<std::string, engine::AssetReference> _characterAssets;
    int _opIdCounter = 0;
};

}  // namespace Kestrova::Tillwick::Infrastructure
