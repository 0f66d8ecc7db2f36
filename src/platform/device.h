#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace platform {

enum class Reachability { None = 0, Carrier = 1, Local = 2 };

// What the game knows of the machine and of itself. Filled once at start, so that reading it costs nothing. The
// platform's name is a setting: service addresses, content paths and segment rules test it.
struct DeviceFacts {
    std::string platformName = "Android";
    std::string productName = "Tillwick";
    std::string version = "1.0.0";
    int versionCode = 10000;
    std::string deviceId = "n/a";  // "n/a" when there is none
    std::string type = "Desktop";
    std::string model, systemName, processorName, graphicsName;
    int processorCount = 1, memoryMb = 0, graphicsMemoryMb = 0;  // 0: not known
    int screenWidth = 1080, screenHeight = 1920;
    float dpi = 0;
    std::string languageCode = "en";  // two letters, with the old codes "in", "sh" and "iw" made new
    std::string installerName, installMode = "Store";
    bool isDegraded = false;  // little memory: fewer effects, lower resolution
    bool isEditor = false;

    // Reads the machine's own facts. `idFile` keeps the id made for this installation.
    static DeviceFacts ofThisMachine(const std::string& idFile);
};

// Asks of the window system and the desktop, each with an answer that the caller can rely on.
class IDesktop {
public:
    virtual ~IDesktop() = default;
    virtual void moveToBackground() = 0;
    virtual void quit() = 0;
    virtual void keepAwake(bool on) = 0;
    // Only http, https, mailto and market links are handed on, as an argument and never through a shell. False when the
    // address isn't handled.
    virtual bool openAddress(const std::string& address) = 0;
    virtual void setClipboard(const std::string& text) = 0;
    virtual bool isAppInstalled(const std::string& id) const = 0;
    // How much of the screen its own keyboard covers from below, in pixels. Desktops have none.
    virtual float keyboardHeight() const { return 0; }
};

std::unique_ptr<IDesktop> makeDesktop();

bool isAddressAllowed(std::string_view address);

}  // namespace platform
