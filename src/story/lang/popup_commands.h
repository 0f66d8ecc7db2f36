#pragma once

#include <string>
#include <utility>

#include "story/lang/command.h"

// What a story asks the player, and what it shows him. The script waits until he has dealt with it.

namespace Novel::NLang {

// What he types becomes the variable's value.
CommandPtr UserVariablePopupCommand(std::string variable, std::string header, std::string button);
CommandPtr ShowConfirmationPopupCommand(std::string button);
// The value and the text of each button; that of the one he takes becomes the variable's value.
using Choice = std::pair<std::string, std::string>;
CommandPtr ShowUserChoicePopupCommand(std::string variable, std::string question, Choice first,
                                      Choice second);
CommandPtr MessageCommand(std::string header, std::string message, std::string button, int coins);

}  // namespace Novel::NLang
