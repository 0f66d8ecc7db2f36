#pragma once

#include <string>

#include "engine/base/geometry.h"
#include "story/lang/command.h"

// What a story does with the farm: its tasks, its camera and its things. Without an active farm they do nothing.

namespace Novel::NLang {

CommandPtr AddTaskCommand(std::string group, std::string task);
CommandPtr RollCameraCommand(engine::Vec2 place, float zoom);
CommandPtr ChangeObjectStateCommand(std::string object, int state, float duration);
// To a look by its name; without such a look it stays as it is.
CommandPtr ChangeObjectStateCommand(std::string object, std::string look, float duration);
CommandPtr FixRemoveCommand();
CommandPtr PlaceObjectCommand(std::string object, engine::Vec2 place, int layer);
// At one of the story's named places.
CommandPtr PlaceObjectCommand(std::string object, std::string location, int layer);

}  // namespace Novel::NLang
