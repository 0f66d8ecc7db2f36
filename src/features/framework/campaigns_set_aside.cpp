/*
 * Keeps a short list of serialized campaign states, newest first, under a player feature key
 * ending in ".aside". The constructor loads the list, and later changes stay in memory until Save
 * writes the whole list back, so callers must follow Take or Add with Save to make them last.
 */
#include "features/api/campaigns_set_aside.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/record.h"
#include "player/api/player_collections.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Features {

CampaignsSetAside::CampaignsSetAside(IPlayer& player, const std::string& serializationKey)
    : _player(player), _key(serializationKey + ".aside") {
    engine::guarded("Campaigns set aside", [&] {
        if (const auto saved = player.Features().TryGetValue(_key)) engine::overlayJson(_states, *saved);
    });
}

bool CampaignsSetAside::Has(const Test& test) const {
    return std::ranges::any_of(_states, test);
}

std::optional<std::string> CampaignsSetAside::Take(const Test& test) {
    const auto found = std::ranges::find_if(_states, test);
    if (found == _states.end()) return std::nullopt;
    std::string state = std::move(*found);
    _states.erase(found);
    return state;
}

void CampaignsSetAside::Add(std::string state) {
    constexpr std::size_t most = 4;
    _states.insert(_states.begin(), std::move(state));
    // With four states held, a fifth goes in front and the resize drops the last one, the oldest.
    if (_states.size() > most) _states.resize(most);
}

void CampaignsSetAside::Save() const {
    _player.Features().SetState(_key, _states.empty() ? std::string() : engine::toJson(_states));
}

}  // namespace Kestrova::Features
