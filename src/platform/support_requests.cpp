/*
 * Keeps on disk what players send to support, whether it comes as a packed form over the local
 * transport or as a mail that no program could take. The service unpacks the form, splits it into
 * named parts and writes them to a folder of the request's own. DesktopMail tries the system's
 * mail program first, and writes a text file below its folder only when that fails or the address
 * can't exist.
 */
#include "platform/support_requests.h"

#include <cstdlib>

#include "engine/base/async.h"
#include "engine/base/compress.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "platform/device.h"
#include "platform/mail.h"
#include "platform/services.h"

namespace platform {
namespace {

// A folder's name comes from the request, so only plain ones are taken.
std::string requestFolder(const std::string& folder, const std::string& id) {
    return engine::files::join(folder, engine::files::isPlainName(id) ? id : engine::files::randomName());
}

// The parts of a form by name.
std::map<std::string, std::string> partsOf(std::string_view form) {
    std::map<std::string, std::string> parts;
    // The form's first line is its border. With the line break before it, it marks where a text
    // ends, and the break doesn't count as part of the text.
    const std::string border = "\r\n" + std::string(form.substr(0, form.find("\r\n")));
    for (std::size_t at = 0; at < form.size();) {
        const std::size_t name = form.find("name=\"", at), text = form.find("\r\n\r\n", at);
        // A name found only after the blank line belongs to no header here, so the reading stops
        // and keeps the parts found so far.
        if (name == form.npos || text == form.npos || name > text) break;
        // Searching from text + 2 lets the blank line's own break begin the border, as in a part
        // without any text. The end then lies before text + 4, and the max below makes the length
        // 0. Without a further border the text runs to the end of the form.
        const std::size_t end = std::min(form.find(border, text + 2), form.size());
        parts[std::string(form.substr(name + 6, form.find('"', name + 6) - name - 6))] =
            form.substr(text + 4, std::max(end, text + 4) - text - 4);
        at = std::min(end + border.size(), form.size());
    }
    return parts;
}

void keepRequest(const std::string& folder, const std::string& packed) {
    // Limits the unpacked size to 16 MiB, since a small packed request can grow very large.
    constexpr std::size_t longest = 16 << 20;
    const auto parts = partsOf(engine::gunzip(packed, longest));
    const auto id = parts.find("ticketId");
    const std::string own = requestFolder(folder, id == parts.end() ? "" : id->second);
    engine::files::makeFolder(own);
    std::string facts;
    for (const auto& [name, text] : parts) {
        // Logs get a file each; everything else becomes one line in facts.txt, sorted by name as
        // the map is.
        if (name.ends_with("Log")) {
            engine::files::replace(engine::files::join(own, name + ".txt"), text);
        } else {
            facts += name + ": " + text + "\n";
        }
    }
    engine::files::replace(engine::files::join(own, "facts.txt"), facts);
}

}  // namespace

std::string supportFolder() {
    return engine::files::join(engine::Paths::current().persistent, "Support");
}

std::string shownPath(const std::string& path) {
    const char* home = std::getenv("HOME");
    // The slash keeps neighbours out: with the home "/home/me", "/home/me/a" becomes "~/a", but
    // "/home/me2/a" stays whole.
    const bool isAtHome = home && *home && path.starts_with(home + std::string("/"));
    return isAtHome ? "~" + path.substr(std::string_view(home).size()) : path;
}

engine::LocalTransport::Service makeSupportService(std::string folder) {
    return [folder](engine::HttpRequestPtr request,
                    engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        // The inner coroutine captures nothing and takes its values as parameters, which live in
        // its own frame. Captures would belong to the lambda object, which may be gone when the
        // coroutine resumes.
        return [](std::string folder,
                  engine::HttpRequestPtr request) -> engine::Task<engine::HttpResponsePtr> {
            if (!request->content) co_return engine::makeResponse(request, 400);
            // File work stays off the calling thread, and the 200 is sent only after the request
            // has been written.
            co_await engine::runOnPool([folder, request] { keepRequest(folder, request->content->data); });
            co_return engine::makeResponse(request, 200);
        }(folder, std::move(request));
    };
}

std::string DesktopMail::compose(const Mail& mail) {
    if (!mail.address.ends_with(".invalid")) {
        const std::string address = "mailto:" + engine::encodeUriPart(mail.address) +
                                    "?subject=" + engine::encodeUriPart(mail.subject) +
                                    "&body=" + engine::encodeUriPart(mail.body);
        // An empty answer means that the mail program took over; otherwise the player is shown the
        // folder where his message lies.
        if (Services::current().desktop->openAddress(address)) return {};
    }
    const std::string own = requestFolder(folder_, mail.id);
    engine::files::makeFolder(own);
    engine::files::replace(engine::files::join(own, "message.txt"),
                           "To: " + mail.address + "\nSubject: " + mail.subject + "\n\n" + mail.body);
    return shownPath(folder_);
}

}  // namespace platform
