/*
 * Tells the game where its install came from, as long as the told file is absent. The two public
 * methods may be called in either order, since both end in tell, which waits until it has a start
 * and a handler.
 */
#include "platform/attribution.h"

#include <cstdlib>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace platform {

void DesktopAttribution::start(const Settings&) {
    _isStarted = true;
    tell();
}

void DesktopAttribution::setAttributionHandler(AttributionHandler handler) {
    _handler = std::move(handler);
    tell();
}

void DesktopAttribution::tell() {
    if (!_isStarted || !_handler || engine::files::exists(_toldFile)) return;
    engine::guarded("Remembering the attribution", [this] { engine::files::replace(_toldFile, ""); });
    const char* setting = std::getenv("TILLWICK_INSTALL");
    Attributes attributes;
    // "network=Friends&campaign_name=Spring" gives two text attributes; a piece without an equals
    // sign is left out.
    for (const std::string_view piece : engine::split(setting ? setting : "network=Organic", '&')) {
        const std::size_t sign = piece.find('=');
        if (sign != piece.npos)
            attributes.emplace_back(std::string(piece.substr(0, sign)), std::string(piece.substr(sign + 1)));
    }
    _handler(attributes);
}

}  // namespace platform
