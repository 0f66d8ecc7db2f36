#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ref.h"
#include "engine/base/session.h"
#include "story/lang/command.h"

namespace Kestrova::Tillwick {
class Player;
}
namespace Kestrova::Vistas {
class FarmController;
}

namespace Novel::NLang {

class NLangProgram;

namespace NLUtil {
// Without the quotation marks and blanks at both ends.
std::string Strip(std::string_view text);
}  // namespace NLUtil

struct NLangFunction {
    std::string name;
    std::vector<std::string> paramNames;
    std::shared_ptr<CommandList> commands = std::make_shared<CommandList>();
};

// What a running script sees of the game: the farm that was active when it began, and variables. The global one lives as
// long as the session; texts take their values from it.
class NLangEnv {
public:
    static constexpr const char* GlobalsPath = "story/scripts/Global";

    // What all scripts have in common.
    struct Shared {
        std::shared_ptr<NLangEnv> GlobalEnv = std::make_shared<NLangEnv>();
        std::map<std::string, std::shared_ptr<NLangFunction>> KnownFunctions;
        std::set<std::string> Untranslated;  // lines that have been told in English for want of another
        bool initialized = false;
    };
    static Shared& All() { return engine::Session::current().get<Shared>(); }
    static NLangEnvPtr Create();
    // Makes the functions of the global script known, once.
    static void Initialize();

    std::map<std::string, std::string> Vars;
    engine::Ref<Kestrova::Vistas::FarmController> vistas;
    NLangProgram* application = nullptr;  // that runs in it; none at its end

    // Fills "{name}" with the player's variable of that name, or with one of this environment.
    std::string AddVarsToString(std::string_view text) const;
};

// A text for the player as he shall read it now: in his language, which knows it by its English words, with its variables,
// quotation marks and line breaks.
std::string FormatString(std::string_view text);
// None in tests of the language alone.
Kestrova::Tillwick::Player* FindPlayer();

}  // namespace Novel::NLang
