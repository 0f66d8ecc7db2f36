/*
 * Collects the commands of a script into a list that becomes the program. For each statement an
 * Add operation builds a command, through the vocabulary or a factory, and hands it to AddCommand,
 * which appends it to the current list. That is the main list, except from the declaration of a
 * new function up to its "endf", when it is the function's own. Functions are kept in the shared
 * environment and outlive the compiler. Compile reads strictly first and, after an error, a second
 * time with a fresh compiler that leaves out what can't be read.
 */
#include "story/lang/compiler.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "story/lang/farm_commands.h"
#include "story/lang/flow_commands.h"
#include "story/lang/parsing.h"
#include "story/lang/popup_commands.h"
#include "story/lang/program.h"
#include "story/lang/stage_commands.h"
#include "story/lang/vocabulary.h"

namespace Novel::NLang {

std::shared_ptr<NLangProgram> NLangCompiler::Compile(const ScriptSource& source, std::string* errorMessage) {
    NLangCompiler strict, forgiving;
    // The parser's reader takes nothing else.
    const std::string text = engine::toUtf8(engine::toCharacters(source.Text()));
    // Bytes that aren't valid UTF-8 don't survive the conversion there and back, so a difference
    // gives them away. Compiling goes on with the converted text.
    if (text != source.Text()) engine::logError(source.PlaceOf(1) + ": the script isn't written in UTF-8");
    const std::string error = Parse(text, strict, true);
    // Also written on success, as an empty string, so the caller can tell the two cases apart by
    // it.
    if (errorMessage) *errorMessage = error;
    // The strict compiler still knows the line it had reached, which places the error. Its
    // commands and problems are then dropped, so nothing from the broken reading gets into the
    // program twice.
    if (!error.empty()) {
        engine::logError(source.PlaceOf(strict._line) + ": " + error);
        Parse(text, forgiving, false);
    }
    const NLangCompiler& compiler = error.empty() ? strict : forgiving;
    compiler.LogProblems(source);
    return std::make_shared<NLangProgram>(compiler._main);
}

// Problems are gathered and not logged at once, because a script with an error is read twice; only
// those of the reading that is kept reach the log.
void NLangCompiler::ReportUnknown(const std::string& word) {
    _problems.emplace_back(_line, "there is no word \"" + word + "\"; the statement is left out");
}

void NLangCompiler::LogProblems(const ScriptSource& source) const {
    for (const auto& [line, problem] : _problems) engine::logWarning(source.PlaceOf(line) + ": " + problem);
}

// Values ------------------------------------------------------------------------------------------------------------

float NLangCompiler::ParseF(std::string_view text, float defaultValue) {
    if (const auto value = engine::parseDouble(text)) return static_cast<float>(*value);
    engine::logWarning("Float parsing failed: " + std::string(text));
    // NoNumber as the default becomes 0 here, so unreadable text never gives NaN: ParseF("abc",
    // NoNumber) is 0, ParseF("abc", 2) is 2.
    return std::isnan(defaultValue) ? 0 : defaultValue;
}

int NLangCompiler::ParseI(std::string_view text, int defaultValue) {
    if (const auto value = engine::parseInt(text)) return *value;
    engine::logWarning("Int parsing failed: " + std::string(text));
    return defaultValue;
}

// Empty text gives the default without a warning. A number is true only when it is 1, so "2" is
// false whatever the default; a word such as "maybe" is logged and gives the default.
bool NLangCompiler::ParseB(std::string_view text, bool defaultValue) {
    if (text.empty()) return defaultValue;
    const std::string word = engine::toLowerInvariant(engine::trim(text));
    if (word == "yes" || word == "y" || word == "true") return true;
    if (word == "no" || word == "n" || word == "false") return false;
    if (const auto number = engine::parseInt(word)) return *number == 1;
    engine::logWarning("bool parsing failed: " + std::string(text));
    return defaultValue;
}

// Differs from ParseB: "on" counts as true, spaces aren't trimmed, and everything else is false
// without a word in the log.
bool NLangCompiler::IsTrue(std::string_view text) {
    const std::string word = engine::toLowerInvariant(text);
    return word == "yes" || word == "1" || word == "on" || word == "true" || word == "y";
}

// Only the first colon separates, so "time:10:30" gives "time" and "10:30". Quotes, spaces and
// tabs around both parts are stripped.
std::pair<std::string, std::string> NLangCompiler::SplitParam(std::string_view text) {
    const std::size_t colon = text.find(':');
    if (colon == std::string_view::npos) {
        engine::logWarning("SplitParam - param is invalid given: " + std::string(text));
        return {};
    }
    return {NLUtil::Strip(text.substr(0, colon)), NLUtil::Strip(text.substr(colon + 1))};
}

namespace {

// Reads the mirroring from a word: "flipx" sets x, "FlipXY" sets both. Without "flip" in it the
// letters don't count, so "x" alone mirrors nothing, and neither does plain "flip".
struct Flips {
    explicit Flips(std::string_view text) {
        const std::string word = engine::toLowerInvariant(text);
        if (!engine::containsIgnoreCase(word, "flip")) return;
        x = word.find('x') != std::string::npos;
        y = word.find('y') != std::string::npos;
    }
    bool x = false, y = false;
};

// The form in which the vocabulary is searched: "@@Wait" becomes "wait". Messages about unknown
// words use the written form instead.
std::string WordOf(std::string_view written) {
    while (written.starts_with('@')) written.remove_prefix(1);
    return engine::toLowerInvariant(written);
}

}  // namespace

// Commands and functions --------------------------------------------------------------------------------------------

void NLangCompiler::AddCommand(CommandPtr command) {
    // Every command passes through here, so this is the one place that gives it its line. A null
    // command is ignored, which lets callers pass on what a factory returned without a check.
    if (!command) return;
    command->LineNo = _line;
    if (_isInFunction && !_functionSkippable) command->Skippable = false;
    _current->push_back(std::move(command));
}

void NLangCompiler::AddExecuteCommand(const std::string& written, std::string value) {
    const std::string word = WordOf(written);
    // The function is closed first, so the marker command lands in the main list and not at the
    // end of the function's.
    if (word == "endf") {
        EndFunction();
        return AddCommand(EmptyCommand(word));
    }
    // The function is forgotten while the script is compiled, not when the program plays, so a
    // declaration further down can use the name again.
    if (word == "remf") {
        NLangEnv::All().KnownFunctions.erase(value);
        return AddCommand(EmptyCommand(word));
    }
    if (word == "fnoskip") {
        if (value.empty()) return;
        // The marker goes in before the flag changes; from then on AddCommand takes skipping away
        // from whatever is added to the function.
        AddCommand(EmptyCommand("function_" + value + "_noskip"));
        _functionSkippable = false;
        return;
    }
    const auto& words = Vocabulary::Get().Words;
    const auto found = words.find(word);
    if (found == words.end()) return ReportUnknown(written);
    // Has to be compared before the value is moved into the argument. The command still receives
    // "noskip" as its argument.
    const bool isNoSkip = value == "noskip";
    const CommandPtr command = found->second(Argument(std::move(value)));
    if (command && isNoSkip) command->Skippable = false;
    AddCommand(command);
}

void NLangCompiler::AddExecuteParamCommand(const std::string& written, const Written& parameters) {
    const auto& calls = Vocabulary::Get().Calls;
    const auto found = calls.find(WordOf(written));
    if (found == calls.end()) return ReportUnknown(written);
    const Parameters values(parameters);
    const CommandPtr command = found->second(values);
    // A written "skip" overrides the command's own setting in both directions; without it that
    // setting stays. AddCommand may still take skipping away inside a function.
    if (command && values.Has("skip")) command->Skippable = values.IsTrue("skip");
    AddCommand(command);
}

void NLangCompiler::AddLabelCommand(std::string label) {
    AddCommand(LabelCommand(std::move(label)));
}

void NLangCompiler::AddGotoCommand(std::string label) {
    AddCommand(GotoCommand(std::move(label)));
}

void NLangCompiler::AddAssignVarCommand(std::string variable, std::string value) {
    AddCommand(AssignVarCommand(std::move(variable), std::move(value)));
}

void NLangCompiler::DeclareFunction(const std::string& name, const Written& parameters) {
    auto& known = NLangEnv::All().KnownFunctions;
    if (known.contains(name)) {
        engine::logError("Compiler error  :This function already exists : " + name);
        return;
    }
    auto function = std::make_shared<NLangFunction>();
    function->name = name;
    for (const std::string& parameter : parameters) {
        // Empty names don't count as parameters: "a", "" and "b" declare two.
        if (!parameter.empty()) function->paramNames.push_back(parameter);
    }
    // The list is shared with the function, so statements read from now on still reach it after
    // the function itself has moved into the registry.
    _current = function->commands;
    _isInFunction = true;
    known.emplace(name, std::move(function));
}

void NLangCompiler::EndFunction() {
    _functionSkippable = false;
    _isInFunction = false;
    _current = _main;
}

void NLangCompiler::CallFunction(std::string name, Written arguments) {
    AddCommand(CallFunctionCommand(std::move(name), std::move(arguments)));
}

// The stage ---------------------------------------------------------------------------------------------------------

void NLangCompiler::AddHideNovelCommand(float duration) {
    // The first argument is what the fade ends at: 0 for hidden, 1 for shown, here and in the
    // three operations below.
    AddCommand(FadeNovelCommand(0, duration));
}

void NLangCompiler::AddShowNovelCommand(float duration) {
    AddCommand(FadeNovelCommand(1, duration));
}

void NLangCompiler::AddHideDialogCommand(float duration) {
    AddCommand(FadeDialogCommand(0, duration));
}

void NLangCompiler::AddShowDialogCommand(float duration) {
    AddCommand(FadeDialogCommand(1, duration));
}

void NLangCompiler::AddShowCommand(std::string name, std::string impression, engine::Vec2 place, float scale,
                                   float duration, std::string_view flip) {
    const Flips flips(flip);
    AddCommand(ShowCharacterCommand(std::move(name), std::move(impression), place, scale, duration, flips.x,
                                    flips.y));
}

void NLangCompiler::AddShowCommand(std::string name, std::string impression, float duration, bool right) {
    AddCommand(ShowCharacterCommand(std::move(name), std::move(impression), duration, right));
}

void NLangCompiler::AddRemoveCommand(std::string name) {
    AddCommand(RemoveCharacterCommand(std::move(name)));
}

void NLangCompiler::AddHideCommand(std::string name) {
    AddCommand(FadeCharacterCommand("hide_character", std::move(name), 0, 0.5f));
}

void NLangCompiler::AddSayCommand(std::string name, std::string text) {
    AddCommand(SayCommand(std::move(name), std::move(text)));
}

void NLangCompiler::AddMoveCharCommand(std::string name, engine::Vec2 place, float duration) {
    AddCommand(MoveCharCommand(std::move(name), place, duration));
}

void NLangCompiler::AddImpressionCharCommand(std::string name, std::string impression, std::string_view flip,
                                             float duration) {
    const Flips flips(flip);
    // A missing duration is NaN, which equals nothing, not even itself, so isnan has to find it.
    // Here it means 0, while the fades above pass it on as it is.
    if (std::isnan(duration)) duration = 0;
    AddCommand(ImpressionCharCommand(std::move(name), std::move(impression), flips.x, flips.y, duration));
}

void NLangCompiler::AddCharExecCommand(std::string name, std::string_view command) {
    const std::string word = engine::toLowerInvariant(engine::trim(command));
    if (word == "movetofront" || word == "movetoback") {
        AddCommand(MoveCharacterZCommand(std::move(name), word == "movetofront"));
    } else {
        // Only the two words are known; another one is reported like an unknown statement and adds
        // no command.
        ReportUnknown(std::string(command));
    }
}

// Popups ------------------------------------------------------------------------------------------------------------

void NLangCompiler::AddShowUserVariablePopupCommand(std::string variable, std::string header,
                                                    std::string button) {
    AddCommand(UserVariablePopupCommand(std::move(variable), std::move(header), std::move(button)));
}

void NLangCompiler::AddShowConfirmationPopupCommand(std::string button) {
    AddCommand(ShowConfirmationPopupCommand(std::move(button)));
}

void NLangCompiler::AddShowUserChoicePopupCommand(std::string variable, std::string question,
                                                  std::string_view first, std::string_view second) {
    // Each choice is written as "key:value", such as "yes:Of course". One without a colon arrives
    // as two empty strings, with a warning, and the popup is added all the same.
    AddCommand(ShowUserChoicePopupCommand(std::move(variable), std::move(question), SplitParam(first),
                                          SplitParam(second)));
}

void NLangCompiler::AddMessageCommand(std::string header, std::string message, std::string button,
                                      std::string_view coins) {
    // No coins written means 0 without a warning; ParseI is asked only when there is text, and
    // logs it when it isn't a number.
    AddCommand(MessageCommand(std::move(header), std::move(message), std::move(button),
                              coins.empty() ? 0 : ParseI(coins, 0)));
}

// The farm ----------------------------------------------------------------------------------------------------------

void NLangCompiler::AddRollCameraCommand(engine::Vec2 place, float zoom) {
    AddCommand(RollCameraCommand(place, zoom));
}

void NLangCompiler::AddAddTaskCommand(std::string group, std::string task) {
    AddCommand(AddTaskCommand(std::move(group), std::move(task)));
}

void NLangCompiler::AddFixCommand(const Written& parameters) {
    const Parameters values(parameters);
    if (!values.Need({"object", "x", "y", "scale"})) return;
    AddCommand(FixRemoveCommand());
}

void NLangCompiler::AddPlaceObjectCommand(const Written& parameters) {
    const Parameters values(parameters);
    if (!values.Need({"obj", "layer"})) return;
    // A named location wins: x and y are then not looked at. Without one both are needed, and if
    // either is absent no command is added.
    if (values.Has("location")) {
        AddCommand(PlaceObjectCommand(values.Text("obj"), values.Text("location"), values.Integer("layer")));
    } else if (values.Need({"x", "y"})) {
        AddCommand(PlaceObjectCommand(values.Text("obj"),
                                      engine::Vec2{values.Number("x", 0), values.Number("y", 0)},
                                      values.Integer("layer")));
    }
}

void NLangCompiler::AddMoveObjectCommand(const Written& parameters) {
    const Parameters values(parameters);
    // All three have to be there, or the statement adds nothing; the state is read as a whole
    // number, the duration may have a fraction.
    if (!values.Need({"obj", "state", "duration"})) return;
    AddCommand(
        ChangeObjectStateCommand(values.Text("obj"), values.Integer("state"), values.Number("duration", 0)));
}

}  // namespace Novel::NLang
