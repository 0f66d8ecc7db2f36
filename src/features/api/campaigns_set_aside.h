#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Features {

// The states of a feature's earlier campaigns, which stand beside its present one in the player's record. Whether one of them
// is over for good, nobody knows: the latest few are kept, however old they are.
class CampaignsSetAside {
public:
    using Test = std::function<bool(const std::string& state)>;

    CampaignsSetAside(IPlayer& player, const std::string& serializationKey);

    bool Has(const Test& test) const;
    std::optional<std::string> Take(const Test& test);
    void Add(std::string state);
    void Save() const;

private:
    IPlayer& _player;
    const std::string _key;
    std::vector<std::string> _states;  // the latest first
};

}  // namespace Kestrova::Features
