#pragma once

#include <string>
#include <vector>

namespace Novel::NLang {

// The text of a script. A task's story is put together from several files; each line still knows where it stands.
class ScriptSource {
public:
    ScriptSource() = default;
    ScriptSource(const std::string& text, std::string file = "script") { Add(text, std::move(file)); }
    ScriptSource(const char* text) : ScriptSource(std::string(text)) {}

    void Add(const std::string& text, std::string file);
    bool IsEmpty() const { return _text.empty(); }
    const std::string& Text() const { return _text; }
    // "farm/scripts/FixEngine:12", for a line of the whole, from 1.
    std::string PlaceOf(int line) const;

private:
    struct Part {
        int firstLine;
        std::string file;
    };
    std::string _text;
    std::vector<Part> _parts;
};

}  // namespace Novel::NLang
