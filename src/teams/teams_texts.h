#pragma once

#include <string>

#include "engine/base/datetime.h"

// What all windows around teams say, in the player's language.

namespace Kestrova::Tillwick::TeamsTexts {

std::string LockedTooltip(int unlockLevel);
std::string Error();
std::string OnlineMembers(int online, int total);
std::string TimeAgo(engine::TimeSpan span);
// Of messages that no member has written; empty for keys that this version doesn't know.
std::string Status(const std::string& localizationKey, const std::string& name);
std::string YouAreKicked();
std::string JoinRequestSent();
std::string JoinRequestCancelled();
std::string MessageInvalid();
std::string JoinType(bool isPrivate);

// The device knows at once, the game after the first question without an answer.
bool IsOffline();
// That something has failed: it's the connection's fault when there is none.
void ShowError();
// A text that the player closes.
void ShowNotification(std::string text, std::string eventName = {});

}  // namespace Kestrova::Tillwick::TeamsTexts
