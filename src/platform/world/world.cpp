/*
 * Puts local services under the addresses of a transport and answers requests for configuration
 * archives itself. A request to an added service first passes misbehave(), which delays, replaces
 * or passes on the answer according to the fault that is set at that moment. For the
 * configuration, the archive is found or packed for the present time, tagged by its content, and
 * left out of the answer when the client already has it.
 */
#include "platform/world/world.h"

#include <utility>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/files/zip.h"
#include "platform/world/recurring.h"

namespace platform {
namespace {

using engine::CancelToken;
using engine::HttpRequestPtr;
using engine::HttpResponsePtr;
using engine::Json;
using engine::LocalTransport;
using engine::Task;
using engine::TimeSpan;

// The parameters are taken by value because the coroutine outlives the call: it still needs them
// after a delay.
Task<HttpResponsePtr> misbehave(WorldFault fault, LocalTransport::Service service, HttpRequestPtr request,
                                CancelToken token) {
    switch (fault) {
        case WorldFault::None:
            break;
        case WorldFault::Slow:
            // Goes on to the ordinary call at the end, so the service does its work after the
            // wait.
            co_await engine::delay(TimeSpan::fromSeconds(5), token);
            break;
        case WorldFault::Refusing:
            // Here, as with Garbage, the service isn't called, so nothing that was asked for is
            // done.
            co_return engine::makeResponse(request, 503);
        case WorldFault::Garbage:
            co_return engine::makeResponse(request, 200, "<html>Please sign in to this Wi-Fi</html>");
        case WorldFault::Late: {
            // A fresh token keeps the service working when the client gives up; just the wait that
            // follows can be cancelled by it.
            HttpResponsePtr response = co_await service(request, CancelToken());
            co_await engine::delay(TimeSpan::fromMinutes(5), token);
            co_return response;
        }
    }
    co_return co_await service(request, token);
}

// The archive of a day. What ships stays as it is, byte for byte, but for the sections with events.
std::string packConfiguration(const std::string& shipped, const std::string& events, engine::DateTime now) {
    const auto archive = engine::ZipArchive::open(shipped);
    const Json sections = Json::parse(engine::files::readAll(events));
    engine::ZipWriter dated;
    for (const engine::ZipArchive::Entry& entry : archive->entries()) {
        // Sections named in the events file are skipped here and added below, so that no name is
        // in the archive twice.
        if (!sections.has(entry.name)) dated.add(entry.name, archive->read(entry.name));
    }
    // Also adds sections that the shipped archive doesn't have.
    for (const auto& [name, section] : sections.members())
        dated.add(name, Recurring::dated(section, now).write());
    return dated.pack(1);
}

// By the name that it has in every version's folder.
std::optional<std::string> findArchive(const std::string& name) {
    const engine::Paths& paths = engine::Paths::current();
    // A name such as "farm7.zip" loses its ending and is looked up as
    // "VistasLocalizationZip/farm7.bytes".
    if (name != "content.zip") {
        // The texts of a farm are those that ship.
        const auto farmTexts =
            paths.findShipped("VistasLocalizationZip/" + name.substr(0, name.rfind('.')) + ".bytes");
        return farmTexts ? std::optional(engine::files::readAll(*farmTexts)) : std::nullopt;
    }
    const auto shipped = paths.findShipped("Configuration.zip"),
               events = paths.findShipped("world/events.json");
    // Both files are needed; without either one the client gets a 404.
    if (!shipped || !events) return std::nullopt;
    // A few milliseconds, and the game waits for it: nothing is won by another thread.
    return packConfiguration(*shipped, *events, engine::utcNow());
}

Task<HttpResponsePtr> answerConfiguration(HttpRequestPtr request, CancelToken) {
    const std::string& path = request->uri->path;
    std::optional<std::string> archive = findArchive(path.substr(path.rfind('/') + 1));
    if (!archive) co_return engine::makeResponse(request, 404);
    // Made from the bytes, so it changes when the dated events do. It must be computed before the
    // archive is moved into the response. The quotes are part of an ETag.
    const std::string tag = '"' + engine::md5Hex(*archive) + '"';
    // Compares the whole header, so a list of several tags doesn't match and gets the full
    // archive.
    const bool isKnown = request->headers.joined("If-None-Match") == tag;
    HttpResponsePtr response =
        isKnown ? engine::makeResponse(request, 304)
                : engine::makeResponse(request, 200, std::move(*archive), "application/zip");
    response->headers.add("ETag", tag);
    co_return response;
}

}  // namespace

void World::add(LocalTransport& transport, std::string address, LocalTransport::Service service) const {
    // Shares the fault instead of copying it, so setFault() also reaches services added earlier.
    // It's read when a request comes in; one already under way keeps the fault that it began with.
    transport.addService(std::move(address), [fault = fault_, service = std::move(service)](
                                                 HttpRequestPtr request, CancelToken token) {
        return misbehave(*fault, service, std::move(request), std::move(token));
    });
}

void World::addConfiguration(LocalTransport& transport, const std::string& address) const {
    // Goes through add(), so the faults apply to the configuration too.
    add(transport, address, answerConfiguration);
}

}  // namespace platform
