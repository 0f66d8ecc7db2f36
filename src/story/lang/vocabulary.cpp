/*
 * Reads the values behind a script's words and holds the table of all words. Argument and
 * Parameters keep plain text and convert it on request, with a fallback from the caller where a
 * value is missing. The table is filled once, by one function for each group of commands.
 */
#include "story/lang/vocabulary.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "story/lang/compiler.h"
#include "story/lang/flow_commands.h"

namespace Novel::NLang {

bool Argument::IsNumber() const {
    return engine::parseDouble(_text).has_value();
}

float Argument::Number(float missing) const {
    return static_cast<float>(engine::parseDouble(_text).value_or(missing));
}

int Argument::Integer() const {
    const double number = engine::parseDouble(_text).value_or(0);
    // The range is checked first because casting a double that doesn't fit into an int is
    // undefined. 2.9 gives 2, 3000000000 gives 0, and NaN fails both comparisons and gives 0.
    return number > -2147483648.0 && number < 2147483648.0 ? static_cast<int>(number) : 0;
}

bool Argument::IsTrue() const {
    return NLangCompiler::IsTrue(_text);
}

bool Argument::Flag(bool missing) const {
    return NLangCompiler::ParseB(_text, missing);
}

Parameters::Parameters(const std::vector<std::string>& written) {
    // insert leaves an existing key alone, which is why the first of two values with one name
    // counts.
    for (const std::string& parameter : written) _values.insert(NLangCompiler::SplitParam(parameter));
}

// Stops at the first missing key, so the warning names one even if several are missing.
bool Parameters::Need(std::initializer_list<std::string_view> keys) const {
    for (const std::string_view key : keys) {
        if (Has(key)) continue;
        engine::logWarning("A statement lacks its parameter \"" + std::string(key) + "\" and is left out");
        return false;
    }
    return true;
}

std::string Parameters::Text(std::string_view key, std::string_view missing) const {
    const auto found = _values.find(key);
    return found == _values.end() ? std::string(missing) : found->second;
}

float Parameters::Number(std::string_view key, float missing) const {
    return Has(key) ? NLangCompiler::ParseF(Text(key), missing) : missing;
}

int Parameters::Integer(std::string_view key, int missing) const {
    return Has(key) ? NLangCompiler::ParseI(Text(key), missing) : missing;
}

bool Parameters::Flag(std::string_view key, bool missing) const {
    return NLangCompiler::ParseB(Text(key), missing);
}

bool Parameters::IsTrue(std::string_view key) const {
    return NLangCompiler::IsTrue(Text(key));
}

Vocabulary& Vocabulary::All() {
    // Built on first use and then kept. Groups are added in this order and assign by word, so a
    // later group replaces an equal word of an earlier one.
    static Vocabulary vocabulary = [] {
        Vocabulary words;
        AddFlowWords(words);
        AddStageWords(words);
        AddFarmWords(words);
        AddSceneWords(words);
        AddServiceWords(words);
        AddPopupWords(words);
        return words;
    }();
    return vocabulary;
}

void AddFlowWords(Vocabulary& vocabulary) {
    auto& words = vocabulary.Words;
    words["noskip"] = [](const Argument&) { return NoSkipCommand(false); };
    words["forceskip"] = [](const Argument&) { return NoSkipCommand(true); };
    words["stopskip"] = [](const Argument&) { return StopSkipCommand(); };
    words["async"] = [](const Argument&) { return AsyncCommand(); };
    words["exit"] = [](const Argument&) { return ExitCommand(); };
    words["fake"] = [](const Argument&) { return FakeCommand(); };
    words["wait"] = [](const Argument& argument) {
        // Only a warning: the command is still made, and "@@wait abc" waits 1 second.
        if (!argument.IsNumber()) {
            engine::logWarning("Exec:@@wait expecting a float received :" + argument.Text());
        }
        return WaitCommand(argument.Number(1));
    };
}

}  // namespace Novel::NLang
