/*
 * Answers requests for word meanings from a shipped JSON file. The first request of a session
 * reads and parses the file on the pool and keeps the result in the session, so later requests go
 * straight to the lookup. The query is then split into words, and the answer lists the meanings in
 * the order of the question.
 */
#include "hud/popups/definition_service.h"

#include "engine/base/async.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/http/transports.h"

namespace Kestrova::Tillwick {

using engine::Json;

namespace {

struct Dictionary {
    std::shared_ptr<const Json> words;  // none before the first question
};

}  // namespace

engine::Task<engine::HttpResponsePtr> AnswerWordDefinitions(engine::HttpRequestPtr request,
                                                            engine::CancelToken token) {
    auto& words = engine::Session::current().get<Dictionary>().words;
    if (!words) {
        const auto file = engine::Paths::current().findShipped("definitions/en.json");
        const auto read = co_await engine::runOnPool([file] {
            // A missing file gives an empty object, so the answer is an empty array and not an
            // error.
            return std::make_shared<const Json>(file ? Json::parse(engine::files::readAll(*file))
                                                     : Json::object());
        });
        // Cancelling throws before the result is stored, so the next request reads the file again.
        token.throwIfCancelled();
        words = read;
    }
    Json answer = Json::array();
    const std::string_view query = request->uri->query;
    if (query.starts_with("w=")) {
        for (const std::string_view part : engine::split(query.substr(2), ',')) {
            // Decoded after the split, so an encoded comma stays inside its word.
            const std::string word = engine::toLowerInvariant(engine::decodeUriPart(part));
            const std::string meaning = (*words)[std::string_view(word)].text();
            if (meaning.empty()) continue;
            Json definition = Json::object();
            definition.set("w", word);
            definition.set("def", meaning);
            answer.add(std::move(definition));
        }
    }
    co_return engine::makeResponse(std::move(request), 200, answer.write());
}

}  // namespace Kestrova::Tillwick
