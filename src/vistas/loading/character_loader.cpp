/*
 * Finds character data by name and loads it on demand, and can fetch the content of all known
 * characters ahead of time. A character set is turned into a map from name to asset reference; the
 * loader is built with such a map, takes the keys for downloading from it and looks up each
 * requested name in it. A load that gets past the first checks announces its start and its end
 * with events that share one operation number. What a load hands out goes back through
 * ReleaseCharacter.
 */
#include "vistas/loading/character_loader.h"

#include <algorithm>

#include "data/api/assets.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(CharacterImageInfo) {
    FIELD(imageName);
    FIELD(sprite);
}
ENGINE_DESCRIBE(CharacterDescription) {
    FIELD(name);
    FIELD(about);
    FIELD(funFacts);
}
ENGINE_DESCRIBE(CharacterInfo) {
    FIELD(name);
    FIELD(icon);
    FIELD(defaultScale);
    FIELD(leftX);
    FIELD(leftY);
    FIELD(rightX);
    FIELD(rightY);
    FIELD(isIngameEmotionsDeveloped);
    FIELD(inGameCharacterType);
    FIELD(impressions);
    FIELD(_description);
}
ENGINE_DESCRIBE(CharacterData_SO) {
    FIELD(characterData);
}
ENGINE_DESCRIBE(CharInfo) {
    FIELD(CharacterName);
    FIELD(CharacterAsset);
}
ENGINE_DESCRIBE(CharacterSetData_SO) {
    FIELD(_characters);
}

// An unknown name gives the first impression, so null comes back only when there are none. The
// pointer leads into `impressions` and is valid only while that vector stays unchanged.
const CharacterImageInfo* CharacterInfo::GetImageInfo(std::string_view imageName) const {
    const auto found = std::ranges::find(impressions, imageName, &CharacterImageInfo::imageName);
    if (found != impressions.end()) return &*found;
    return impressions.empty() ? nullptr : &impressions.front();
}

std::map<std::string, engine::AssetReference> CharacterSetData_SO::GetCharacters() const {
    std::map<std::string, engine::AssetReference> characters;
    for (const CharInfo& character : _characters) {
        // Trimming serves only the test for blank names; the key keeps its spaces, so " Ann " is
        // not found as "Ann". Of two entries with the same name the first one stays.
        if (!engine::trim(character.CharacterName).empty())
            characters.try_emplace(character.CharacterName, character.CharacterAsset);
    }
    return characters;
}

namespace Infrastructure {

CharacterLoader::CharacterLoader(std::map<std::string, engine::AssetReference> characterAssets)
    : _characterAssets(std::move(characterAssets)) {}

engine::Task<void> CharacterLoader::InitializeAsync(engine::CancelToken token) {
    std::vector<std::string> keys;
    for (const auto& [name, asset] : _characterAssets) keys.push_back(asset.key());
    return Download(std::move(keys), std::move(token));
}

// Goes through the keys one at a time. A failure does not stop the others, and cancelling ends the
// task normally, without an error.
engine::Task<void> CharacterLoader::Download(std::vector<std::string> keys, engine::CancelToken token) {
    for (const std::string& key : keys) {
        if (token.isCancelled()) co_return;
        engine::AssetOperation download = engine::Assets::current().downloadDependencies(key);
        try {
            co_await Assets::ToTask(download, key, token);
        } catch (...) {
            // He is downloaded when he appears.
        }
        // Stands after the catch so that a failed download is released as well.
        download.release();
    }
}

// Gives null for a cancelled token or an unknown name, while a failed load reaches the waiting
// caller as an error.
engine::Task<CharacterData_SO*> CharacterLoader::LoadCharacterAsync(std::string characterName,
                                                                    engine::CancelToken token) {
    if (token.isCancelled()) return engine::taskOf<CharacterData_SO*>(nullptr);
    const auto found = _characterAssets.find(characterName);
    if (found == _characterAssets.end()) {
        engine::logWarning("[CharacterLoader] Character with name '" + characterName + "' not found");
        return engine::taskOf<CharacterData_SO*>(nullptr);
    }
    // Tells apart two loads of the same character that run at once.
    const int operation = ++_opIdCounter;
    LoadCharacterInitiated.raise({operation, characterName});
    const engine::CompletionSource<CharacterData_SO*> source;
    // The wait ends at once; what arrives later is given back.
    auto cancelled = std::make_shared<engine::CancelRegistration>(
        token.onCancel([source] { source.trySetResult(nullptr); }));
    const double start = engine::Session::current().clock().time();
    auto load = engine::Assets::current().load<CharacterData_SO>(found->second.key());
    load.whenDone([=, self = engine::Ref(this)]() mutable {
        cancelled->release();
        const double seconds = engine::Session::current().clock().time() - start;
        LoadContentCompletedEventArgs done{operation, characterName, static_cast<float>(seconds), {}};
        if (const engine::Error* error = load.error()) {
            done.Error = *error;
        } else if (token.isCancelled()) {
            done.Error = token.error();
            load.release();
        }
        // The loader may be gone by now; the caller's task is settled all the same.
        if (self) self->LoadCharacterCompleted.raise(done);
        // A cancellation travels in the event as an error, but is neither logged nor passed to the
        // caller as one.
        if (done.Error && !done.Cancelled()) {
            engine::logError("[CharacterLoader] Failed to load character '" + characterName +
                             "': " + done.Error->message());
            source.trySetError(*done.Error);
        } else {
            source.trySetResult(load.result());
        }
    });
    return source.task();
}

void CharacterLoader::ReleaseCharacter(CharacterData_SO* character) {
    if (character) engine::Assets::current().release(character);
}

}  // namespace Infrastructure

}  // namespace Kestrova::Tillwick
