/*
 * Joins the texts of several files into one and finds the file and line behind a line of the
 * whole.
 */
#include "story/lang/source.h"

#include <algorithm>

namespace Novel::NLang {

void ScriptSource::Add(const std::string& text, std::string file) {
    if (text.empty()) return;
    // Without this break the last line of one file and the first of the next would become one.
    if (!_text.empty() && !_text.ends_with('\n')) _text += '\n';
    const auto linesBefore = static_cast<int>(std::ranges::count(_text, '\n'));
    _parts.push_back({linesBefore + 1, std::move(file)});
    _text += text;
}

std::string ScriptSource::PlaceOf(int line) const {
    const auto next = std::ranges::upper_bound(_parts, line, {}, &Part::firstLine);
    if (next == _parts.begin()) return ":" + std::to_string(line);
    const Part& part = *(next - 1);
    return part.file + ":" + std::to_string(line - part.firstLine + 1);
}

}  // namespace Novel::NLang
