#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "story/lang/command.h"

namespace Novel::NLang {

// The one value behind a word, or nothing.
class Argument {
public:
    explicit Argument(std::string text) : _text(std::move(text)) {}
    const std::string& Text() const { return _text; }
    bool IsNumber() const;
    float Number(float missing) const;
    int Integer() const;  // 0 when it is none
    bool IsTrue() const;
    bool Flag(bool missing) const;

private:
    std::string _text;
};

// The named values behind a word: "l:Gate z:2". Of two with one name the first counts.
class Parameters {
public:
    explicit Parameters(const std::vector<std::string>& written);
    bool Has(std::string_view key) const { return _values.contains(key); }
    // Whether all are there; whoever needs them says which one isn't.
    bool Need(std::initializer_list<std::string_view> keys) const;
    std::string Text(std::string_view key, std::string_view missing = {}) const;
    float Number(std::string_view key, float missing) const;
    int Integer(std::string_view key, int missing = 0) const;
    bool Flag(std::string_view key, bool missing) const;
    bool IsTrue(std::string_view key) const;

private:
    std::map<std::string, std::string, std::less<>> _values;
};

// The words that scripts write after "@@", in lower case. A word may have two forms; one that makes no command of what it
// was given returns none.
struct Vocabulary {
    std::map<std::string_view, std::function<CommandPtr(const Argument&)>> Words;
    std::map<std::string_view, std::function<CommandPtr(const Parameters&)>> Calls;

    static const Vocabulary& Get() { return All(); }
    // Only the testers' console has these.
    static void AddTesterWords();

private:
    static Vocabulary& All();
};

// Each group of commands brings its own words.
void AddFlowWords(Vocabulary& vocabulary);
void AddStageWords(Vocabulary& vocabulary);
void AddFarmWords(Vocabulary& vocabulary);
void AddSceneWords(Vocabulary& vocabulary);
void AddServiceWords(Vocabulary& vocabulary);
void AddPopupWords(Vocabulary& vocabulary);

}  // namespace Novel::NLang
