/*
 * Fetches the meanings of a level's words over HTTP and answers questions about them from memory;
 * a small component beside it notes the time of the last touch. GetWordDefinitions() empties the
 * list, numbers the request and starts Fetch(), which stores the answer only if no newer request
 * was made. TryGetWordDefinition() never waits, so it finds nothing until the answer is there.
 */
#include "level/a_game.h"

#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WordDefinitionDto) {
    FIELD(w);
    FIELD(def);
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::TillwickShared::Game {

using Tillwick::AM;
using Tillwick::WordDefinitionDto;

ENGINE_DESCRIBE(AGame) {}

const WordDefinitionDto* AGame::TryGetWordDefinition(const std::string& word) const {
    const engine::Culture* culture = Localization::LocalizationProvider::Culture();
    // Without a known culture the search goes on as for English.
    if (culture && culture->twoLetterCode() != "en") return nullptr;
    for (const WordDefinitionDto& definition : WordDefinitions) {
        // Points into the list, so the result must not be kept across the next
        // GetWordDefinitions(), which empties it.
        if (engine::equalsIgnoreCase(definition.w, word)) return &definition;
    }
    return nullptr;
}

void AGame::GetWordDefinitions(std::vector<std::string> words, std::function<void()> completed) {
    WordDefinitions.clear();
    // Counted even without a network, so an older answer still under way is dropped. If request 1
    // is waiting when the next call makes the count 2, its answer finds 1 != 2 and is ignored.
    const int request = ++_definitionRequests;
    if (!Tillwick::HasInternet()) return;
    Fetch(engine::Ref(this), std::move(words), request, std::move(completed)).forget();
}

engine::Task<void> AGame::Fetch(engine::Ref<AGame> self, std::vector<std::string> words, int request,
                                std::function<void()> completed) {
    std::vector<WordDefinitionDto> definitions = co_await GetWordDefinitionsAsync(std::move(words));
    // An answer for words of an earlier level comes too late.
    if (!self || self->_definitionRequests != request) co_return;
    self->WordDefinitions = std::move(definitions);
    // Also runs after a failed request, with an empty list.
    if (completed) completed();
}

engine::Task<std::vector<WordDefinitionDto>> AGame::GetWordDefinitionsAsync(std::vector<std::string> words) {
    struct Client {
        std::shared_ptr<engine::HttpClient> http;
    };
    std::vector<WordDefinitionDto> definitions;
    auto* factory = AM::Find<Http::IHttpClientFactory>();
    const auto* configuration = AM::Find<IConfiguration>();
    if (words.empty() || !factory || !configuration) co_return definitions;
    try {
        // Made at the first request and kept in the session, so later requests share the client
        // and its timeout of 10 seconds.
        auto& client = engine::Session::current().get<Client>().http;
        if (!client) {
            client = factory->CreateClient("WordDefinitions");
            client->timeout = engine::TimeSpan::fromSeconds(10);
        }
        std::string list;
        // Each word is encoded by itself, so the commas between them stay separators: "cat" and
        // "dog" give "cat,dog".
        for (const std::string& word : words) list += (list.empty() ? "" : ",") + engine::encodeUriPart(word);
        const engine::Uri address =
            engine::Uri::parse(Tillwick::GetWordDefinitionsUrl(*configuration).value_or("") + "?w=" + list);
        definitions = co_await Http::GetAsync<std::vector<WordDefinitionDto>>(
            *client, address, Http::HttpRequestPriority::Foreground);
    } catch (...) {
        engine::logWarning("[WordDefinitions] Failed to get word definitions: " +
                           engine::Error::current().message());
    }
    co_return definitions;
}

ENGINE_DESCRIBE(TouchTimeTracker) {}

// Being enabled counts as a touch, so the idle time starts from here and not from the start of the
// program.
void TouchTimeTracker::enabled() {
    LastTouchTime = static_cast<float>(engine::Session::current().clock().time());
}

void TouchTimeTracker::update() {
    const engine::Input& input = engine::Input::current();
    if (!input.touches().empty() || input.wasButtonPressed()) enabled();
}

}  // namespace Kestrova::TillwickShared::Game
