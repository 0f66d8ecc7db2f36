/*
 * Provides what scripts share while they are compiled and told, and turns their lines into the
 * text that is shown. Initialize compiles the globals script, whose functions thereby become known
 * to later scripts; its program isn't run here. FormatString translates a line, fills in its
 * variables and then resolves its escapes.
 */
#include "story/lang/environment.h"

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/draw/text_block.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/lang/compiler.h"
#include "story/lang/program.h"
#include "ui/api/localization.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Novel::NLang {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Player;

namespace {

std::string_view TrimOf(std::string_view text, std::string_view characters) {
    const std::size_t first = text.find_first_not_of(characters);
    // Text of nothing but these characters ends here, before npos could get into the subtraction
    // below.
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(characters) - first + 1);
}

}  // namespace

std::string NLUtil::Strip(std::string_view text) {
    return std::string(TrimOf(text, "\" \t"));
}

Player* FindPlayer() {
    return AM::Find<Player>();
}

NLangEnvPtr NLangEnv::Create() {
    auto env = std::make_shared<NLangEnv>();
    env->vistas = Kestrova::Vistas::VistasSwitchController::ActiveFarm();
    return env;
}

void NLangEnv::Initialize() {
    // Marked before the work starts, so a further call returns at once, even when the file wasn't
    // found.
    if (std::exchange(All().initialized, true)) return;
    const auto script = engine::Assets::current().find<engine::TextAsset>(GlobalsPath);
    if (!script) {
        engine::logWarning("Globals file not found " + std::string(GlobalsPath));
        return;
    }
    const auto program = NLangCompiler::Compile({script->text(), GlobalsPath});
    program->name = "GLOBAL";
    engine::logInfo(engine::format("GLOBALS :: Program has {0} commands", {program->CommandCount()}));
}

std::string NLangEnv::AddVarsToString(std::string_view text) const {
    std::string filled;
    const Player* player = FindPlayer();
    while (!text.empty()) {
        const std::size_t open = text.find('{');
        // Without an opening brace this is npos too, so one test ends the loop for both; the rest
        // is appended unchanged.
        const std::size_t close = open == std::string_view::npos ? open : text.find('}', open);
        if (close == std::string_view::npos) break;
        const std::string name(text.substr(open + 1, close - open - 1));
        filled += text.substr(0, open);
        // The player's variables go before those of the environment, and an unknown name stays as
        // written: with only name = Ann, "Hi {name}, {pet}" becomes "Hi Ann, {pet}". Filled-in
        // values aren't searched for braces again.
        if (player && player->HasVar(name)) {
            filled += engine::TextBlock::withoutTags(player->GetVar(name));
        } else if (const auto found = Vars.find(name); found != Vars.end()) {
            filled += found->second;
        } else {
            filled += text.substr(open, close - open + 1);
        }
        text.remove_prefix(close + 1);
    }
    filled += text;
    return std::string(TrimOf(filled, "\""));
}

namespace {

std::string Translated(const std::string& text) {
    const auto* texts = Kestrova::Localization::LocalizationProvider::Shared();
    if (!texts || text.empty()) return text;
    if (auto translation = texts->TryGetString(text)) return *translation;
    const std::string language = texts->Culture().twoLetterCode();
    // The insertion succeeds only the first time, so a text is warned about once, however often it
    // is shown.
    if (language != "en" && NLangEnv::All().Untranslated.insert(text).second)
        engine::logWarning("A story is told in English, because " + language + " has no text for: " + text);
    return text;
}

}  // namespace

std::string FormatString(std::string_view text) {
    // Translation comes first, while the braces are still in the text, so one entry serves
    // whatever the variables hold.
    std::string shown = NLangEnv::All().GlobalEnv->AddVarsToString(Translated(std::string(text)));
    shown = engine::replaceAll(std::move(shown), "\\\"", "\"");
    return engine::replaceAll(std::move(shown), "\\n", "\n");
}

}  // namespace Novel::NLang
