#pragma once

#include <utility>

#include "story/lang/command.h"

// Shorthands for the files that define commands.

namespace Novel::NLang {

inline CommandPtr Command(CommandTraits traits, CallCommand::Call call, CallCommand::Call inSkipMode = {}) {
    return std::make_shared<CallCommand>(std::move(traits), std::move(call), std::move(inSkipMode));
}

}  // namespace Novel::NLang
