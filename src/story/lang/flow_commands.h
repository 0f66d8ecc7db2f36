#pragma once

#include <string>
#include <vector>

#include "story/lang/command.h"

// What steers a script.

namespace Novel::NLang {

CommandPtr GotoCommand(std::string label);
CommandPtr LabelCommand(std::string label);
CommandPtr WaitCommand(double seconds);
// The next command isn't waited for.
CommandPtr AsyncCommand();
// Ends the program, and the story with it when it is the one on stage.
CommandPtr ExitCommand();
// Whether the next command can be skipped.
CommandPtr NoSkipCommand(bool skippable);
CommandPtr StopSkipCommand();
// Does nothing but stand there.
CommandPtr EmptyCommand(std::string name);
CommandPtr FakeCommand();
CommandPtr CallFunctionCommand(std::string name, std::vector<std::string> parameters);
// A value that begins with "$" is that of another variable.
CommandPtr AssignVarCommand(std::string varx, std::string valx);

}  // namespace Novel::NLang
