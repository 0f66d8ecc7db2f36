#pragma once

#include <string>

namespace Novel::NLang {

class NLangCompiler;

// Reads the script and hands its statements to the compiler. A strict reader stops at the first mistake and returns what
// it is; the other one reports it, and goes on behind it. Empty: all is well.
std::string Parse(const std::string& source, NLangCompiler& compiler, bool isStrict);

}  // namespace Novel::NLang
