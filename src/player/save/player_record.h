#pragma once

#include "player/api/player2.h"
#include "player/api/player_info.h"

namespace engine {
class Json;
class JsonWriter;
}  // namespace engine

namespace Kestrova::Tillwick {

class IPlayerWorld;

// The member "player" of the save: one flat object for the core record and all that the facade keeps.
void WritePlayerRecord(engine::JsonWriter& writer, Player2& player, const PlayerInfo& info);

struct PlayerRecord {
    PlayerInfo info;
    PlayerDto player;
    // Something was of the wrong kind and has been left out.
    bool isDamaged = false;
};
// Takes every member for itself, so that one that is damaged costs no other.
PlayerRecord ReadPlayerRecord(const engine::Json& record, const IPlayerWorld& world);

}  // namespace Kestrova::Tillwick
