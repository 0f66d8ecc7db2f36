#pragma once

#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/geometry.h"
#include "story/lang/command.h"
#include "story/lang/environment.h"
#include "story/lang/source.h"

namespace Novel::NLang {

class NLangProgram;

// Turns a script into a program. The parser calls one operation for each statement that it has read. Functions stay known
// for later scripts.
class NLangCompiler {
public:
    static constexpr float NoNumber = std::numeric_limits<float>::quiet_NaN();

    // A script with a mistake in it still gives a program, of those statements that can be read. The log names file and
    // line of the others, and of each word that nobody knows.
    static std::shared_ptr<NLangProgram> Compile(const ScriptSource& source,
                                                 std::string* errorMessage = nullptr);

    // Values as scripts write them. What can't be read is logged and replaced by the default.
    static float ParseF(std::string_view text, float defaultValue);
    static int ParseI(std::string_view text, int defaultValue);
    static bool ParseB(std::string_view text, bool defaultValue);
    static bool IsTrue(std::string_view text);
    // "key:value"; both are empty when it isn't one.
    static std::pair<std::string, std::string> SplitParam(std::string_view text);

    void SetLine(int line) { _line = line; }
    void AddCommand(CommandPtr command);

    // Statements, as the grammar reads them. Durations in seconds; a missing one is NoNumber.
    using Written = std::vector<std::string>;
    void AddExecuteCommand(const std::string& word, std::string value);
    void AddExecuteParamCommand(const std::string& word, const Written& parameters);
    void AddLabelCommand(std::string label);
    void AddGotoCommand(std::string label);
    void AddAssignVarCommand(std::string variable, std::string value);
    void DeclareFunction(const std::string& name, const Written& parameters);
    void CallFunction(std::string name, Written arguments);

    void AddHideNovelCommand(float duration);
    void AddShowNovelCommand(float duration);
    void AddHideDialogCommand(float duration);
    void AddShowDialogCommand(float duration);
    void AddShowCommand(std::string name, std::string impression, engine::Vec2 place, float scale,
                        float duration, std::string_view flip);
    void AddShowCommand(std::string name, std::string impression, float duration, bool right);
    void AddRemoveCommand(std::string name);
    void AddHideCommand(std::string name);
    void AddSayCommand(std::string name, std::string text);
    void AddMoveCharCommand(std::string name, engine::Vec2 place, float duration);
    void AddImpressionCharCommand(std::string name, std::string impression, std::string_view flip,
                                  float duration);
    void AddCharExecCommand(std::string name, std::string_view command);

    void AddShowUserVariablePopupCommand(std::string variable, std::string header, std::string button);
    void AddShowConfirmationPopupCommand(std::string button);
    void AddShowUserChoicePopupCommand(std::string variable, std::string question, std::string_view first,
                                       std::string_view second);
    void AddMessageCommand(std::string header, std::string message, std::string button,
                           std::string_view coins);

    void AddRollCameraCommand(engine::Vec2 place, float zoom);
    void AddAddTaskCommand(std::string group, std::string task);
    void AddFixCommand(const Written& parameters);
    void AddPlaceObjectCommand(const Written& parameters);
    void AddMoveObjectCommand(const Written& parameters);

private:
    void EndFunction();
    void ReportUnknown(const std::string& word);
    void LogProblems(const ScriptSource& source) const;

    std::shared_ptr<CommandList> _main = std::make_shared<CommandList>(), _current = _main;
    bool _isInFunction = false, _functionSkippable = true;
    int _line = 0;
    std::vector<std::pair<int, std::string>> _problems;  // by their lines
};

}  // namespace Novel::NLang
