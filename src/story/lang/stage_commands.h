#pragma once

#include <optional>
#include <string>

#include "engine/base/geometry.h"
#include "story/lang/command.h"

// What happens on the stage of a story: its layer, its characters and what they say. Durations in seconds; the script
// waits for them.

namespace Novel::NLang {

CommandPtr FadeNovelCommand(float alpha, float duration);
CommandPtr FadeDialogCommand(float alpha, float duration);
// At the place that the character has on that side.
CommandPtr ShowCharacterCommand(std::string name, std::string impression, float duration, bool right);
CommandPtr ShowCharacterCommand(std::string name, std::string impression, engine::Vec2 place, float scale,
                                float duration, bool flipx, bool flipy);
CommandPtr RemoveCharacterCommand(std::string name);
CommandPtr RemoveAllCharactersCommand(bool hideAll, bool hidePrinter);
CommandPtr FadeCharacterCommand(std::string command, std::string name, float alpha, float duration);
CommandPtr MoveCharCommand(std::string name, engine::Vec2 place, float duration);
CommandPtr MoveCharacterZCommand(std::string name, bool front);
CommandPtr ImpressionCharCommand(std::string name, std::string impression, bool flipx, bool flipy,
                                 float duration);
// Waits until the player has read it. A line before a confirmation stays there and leaves the waiting to that.
CommandPtr SayCommand(std::string name, std::string text);
CommandPtr ShowCurtainsCommand(bool on);
CommandPtr TranBGOnOffCommand(bool show);
// Whether the player gets no stories from now on; without a value it is turned over.
CommandPtr SetStoryActiveCommand(std::optional<bool> skips);
// Goes on with another script.
CommandPtr LoadScriptCommand(std::string scriptName, bool cancelExec);

}  // namespace Novel::NLang
