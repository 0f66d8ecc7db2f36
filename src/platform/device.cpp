/*
 * Gathers facts about the machine from environment variables, /proc, uname and SDL, and turns
 * wishes of the game into SDL calls. A query that fails leaves the field's default in place. An
 * address to open must pass isAddressAllowed first, and only then can it be swapped for the file
 * of a shipped page. Whether a program is installed is judged by its menu entry on disk.
 */
#include "platform/device.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/http/uri.h"

namespace platform {
namespace {

// Takes the value of the first "key : value" line: "model name\t: X1\n" gives "X1". A newline
// isn't among the skipped characters, so an empty value stays empty instead of running into the
// next line.
std::string firstLineAfter(const std::string& text, std::string_view key) {
    const std::size_t start = text.find(key);
    if (start == std::string::npos) return {};
    const std::size_t value = text.find_first_not_of(": \t", start + key.size());
    // Without a closing newline the count is huge, and substr cuts it to the end of the text.
    return value == std::string::npos ? std::string() : text.substr(value, text.find('\n', value) - value);
}

// The first two letters of the locale decide: "de_DE.UTF-8" gives "de" and "iw_IL" gives "he". "C"
// is too short and "POSIX" starts with capitals, so both end as "en". An empty LC_ALL counts as
// unset and leaves the choice to LANG.
std::string systemLanguage() {
    const char* locale = std::getenv("LC_ALL");
    if (!locale || !*locale) locale = std::getenv("LANG");
    const std::string code = std::string(locale ? locale : "").substr(0, 2);
    if (code == "iw") return "he";
    if (code == "in") return "id";
    if (code == "sh") return "sr";
    const bool isCode =
        code.size() == 2 && code[0] >= 'a' && code[0] <= 'z' && code[1] >= 'a' && code[1] <= 'z';
    return isCode ? code : "en";
}

std::string environment(const char* name, const std::string& otherwise) {
    const char* value = std::getenv(name);
    return value && *value ? value : otherwise;
}

// Whatever is installed for a user or for all of them has an entry in the menu.
bool hasDesktopEntry(const std::string& id) {
    // A slash would turn the id into a path that leads elsewhere than to an entry of the folder.
    if (id.find('/') != std::string::npos) return false;
    std::istringstream folders(environment("XDG_DATA_HOME", environment("HOME", "") + "/.local/share") + ":" +
                               environment("XDG_DATA_DIRS", "/usr/local/share:/usr/share"));
    for (std::string folder; std::getline(folders, folder, ':');) {
        // With an error code, a folder that can't be read counts as one without the entry, and the
        // search goes on.
        std::error_code failure;
        if (std::filesystem::exists(folder + "/applications/" + id + ".desktop", failure)) return true;
    }
    return false;
}

}  // namespace

DeviceFacts DeviceFacts::ofThisMachine(const std::string& idFile) {
    DeviceFacts facts;
    std::string id;
    engine::guarded("Device id", [&] { id = engine::files::tryReadAll(idFile).value_or(""); });
    // The length is the only test of a stored id. Text of another length, such as the empty one
    // when nothing could be read, is replaced, and the new id is written back for later starts.
    if (id.size() != 32) {
        id = engine::newId32();
        engine::guarded("Device id", [&] { engine::files::replace(idFile, id); });
    }
    facts.deviceId = id;

    utsname system{};
    if (uname(&system) == 0) {
        facts.systemName = std::string(system.sysname) + " " + system.release;
        facts.model = system.machine;
    }
    const std::string processor = engine::files::tryReadAll("/proc/cpuinfo").value_or("");
    facts.processorName = firstLineAfter(processor, "model name");
    facts.processorCount = SDL_GetCPUCount();
    facts.memoryMb = SDL_GetSystemRAM();
    // The first driver in SDL's list, which can be asked for without a window; it needn't be the
    // one that draws.
    SDL_RendererInfo renderer{};
    if (SDL_GetRenderDriverInfo(0, &renderer) == 0) facts.graphicsName = renderer.name;
    // 0 means unknown and mustn't lower the quality: 2047 MB is degraded, 2048 MB and 0 aren't.
    facts.isDegraded = facts.memoryMb > 0 && facts.memoryMb < 2048;
    facts.languageCode = systemLanguage();
    SDL_DisplayMode mode{};
    // Before SDL's video part runs there is no display to ask, and the screen keeps its default
    // size.
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDesktopDisplayMode(0, &mode) == 0) {
        facts.screenWidth = mode.w;
        facts.screenHeight = mode.h;
        SDL_GetDisplayDPI(0, &facts.dpi, nullptr, nullptr);
    }
    return facts;
}

bool isAddressAllowed(std::string_view address) {
    static constexpr std::array<std::string_view, 4> schemes = {"https://", "http://",
                                                                "mailto:", "market://"};
    for (const char c : address) {
        // The cast keeps bytes from 0x80 on, as in UTF-8 text, from being negative and so refused
        // as control characters.
        if (static_cast<unsigned char>(c) <= ' ' || c == 0x7f) return false;
    }
    for (const std::string_view scheme : schemes) {
        if (address.starts_with(scheme) && address.size() > scheme.size()) return true;
    }
    return false;
}

// The file of a page that ships with the game, because its host is one that no network knows.
static std::string shippedPage(const std::string& address) {
    const auto uri = engine::Uri::tryParse(address);
    if (!uri || !uri->host.ends_with(".invalid")) return {};
    // The parts are joined as they are: host "a.invalid" with path "/terms/" looks for
    // "web/a.invalid/terms/index.html". A page that isn't found gives an empty string, and the
    // caller keeps the address.
    const auto page = engine::Paths::current().findShipped("web/" + uri->host + uri->path + "index.html");
    return page ? "file://" + std::filesystem::absolute(*page).string() : std::string();
}

// The window system's side of it. SDL hands an address to the desktop's opener as an argument of its own.
class SdlDesktop final : public IDesktop {
public:
    void moveToBackground() override {
        // Without a focused window there is nothing to minimize, and the call does nothing.
        if (SDL_Window* window = SDL_GetKeyboardFocus()) SDL_MinimizeWindow(window);
    }
    void quit() override {
        // Only queues the event, so the game goes on until its event loop reads it.
        SDL_Event event{};
        event.type = SDL_QUIT;
        SDL_PushEvent(&event);
    }
    void keepAwake(bool on) override { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    bool openAddress(const std::string& address) override {
        if (!isAddressAllowed(address)) return false;
        const std::string page = shippedPage(address);
        return SDL_OpenURL((page.empty() ? address : page).c_str()) == 0;
    }
    void setClipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
    bool isAppInstalled(const std::string& id) const override { return !id.empty() && hasDesktopEntry(id); }
};

std::unique_ptr<IDesktop> makeDesktop() {
    return std::make_unique<SdlDesktop>();
}

}  // namespace platform
