// Lists the words that count as guesses: make_word_list <language> <dictionary> <answers> <list>.
//
// These are the words of five letters of a dictionary, and all answers. They are written as on the keys: in capitals, in
// Spanish without accents. The Spanish dictionary has only basic forms, so the usual endings are added.

#include <cstdio>
#include <set>

#include "engine/base/error.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace {

constexpr std::size_t length = 5;

// Capitals come first, because the table below holds nothing else. Its two strings match by
// position, with Ü and U as the last pair; Ñ isn't listed and stays a letter of its own.
std::u16string asOnKeys(std::string_view word, bool isSpanish) {
    std::u16string letters = engine::toUtf16(engine::toUpperInvariant(word));
    if (!isSpanish) return letters;
    constexpr std::u16string_view accented = u"ÁÉÍÓÚÜ", plain = u"AEIOUU";
    for (char16_t& letter : letters) {
        const std::size_t found = accented.find(letter);
        if (found != std::u16string_view::npos) letter = plain[found];
    }
    return letters;
}

// Plurals, the other gender, and what verbs are seen in most.
std::set<std::u16string> spanishForms(const std::u16string& word) {
    // Needs a word of at least two letters, already without accents. The forms can have any
    // length, as `main` keeps only those that fit. GATO gives GATOS, GATA and GATAS besides
    // itself.
    std::set<std::u16string> forms;
    constexpr std::u16string_view vowels = u"AEIOU";
    const auto addWithPlural = [&](const std::u16string& form) {
        forms.insert(form);
        forms.insert(form + (vowels.find(form.back()) != std::u16string_view::npos ? u"S" : u"ES"));
    };
    addWithPlural(word);
    const std::u16string stem = word.substr(0, word.size() - 1);
    if (word.back() == u'O') addWithPlural(stem + u'A');
    if (word.back() == u'Z') forms.insert(stem + u"CES");
    // Short words such as DAR get no verb endings, so `verb` has at least two letters. AMAR gives
    // AMABA and AMADO, for example.
    if (word.size() < 4) return forms;
    const std::u16string verb = word.substr(0, word.size() - 2), ending = word.substr(word.size() - 2);
    const auto addAll = [&](std::initializer_list<const char16_t*> endings) {
        for (const char16_t* each : endings) forms.insert(verb + each);
    };
    if (ending == u"AR") {
        addAll({u"O", u"AS", u"A", u"AN", u"E", u"ES", u"EN", u"ABA", u"ADO", u"ADA", u"ARA", u"ARE", u"ASTE",
                u"AIS"});
    } else if (ending == u"ER" || ending == u"IR") {
        addAll({u"O", u"ES", u"E", u"EN", u"A", u"AS", u"AN", u"I", u"IO", u"IA", u"IDO", u"IDA", u"ERA",
                u"IRA"});
    }
    return forms;
}

std::vector<std::string_view> wordsOf(std::string_view text) {
    // The result holds views, so the text must live as long as it does. Empty parts, as between
    // repeated spaces, are dropped.
    std::vector<std::string_view> words;
    for (const std::string_view line : engine::split(text, '\n')) {
        if (line.starts_with('#')) continue;
        for (const std::string_view word : engine::split(line, ' ')) {
            if (!word.empty()) words.push_back(word);
        }
    }
    return words;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fprintf(stderr, "Usage: %s <language> <dictionary> <answers> <list>\n", arguments[0]);
        return 2;
    }
    try {
        const bool isSpanish = std::string_view(arguments[1]) == "es";
        const std::string dictionary = engine::files::readAll(arguments[2]),
                          answers = engine::files::readAll(arguments[3]);
        // Sorted by UTF-16 value and without duplicates, so a form that comes from several words
        // is listed once, and Ñ follows Z.
        std::set<std::u16string> known;
        const auto add = [&](const std::u16string& word) {
            if (word.size() == length && word.find_first_of(u"'-.") == std::u16string::npos)
                known.insert(word);
        };
        for (const std::string_view word : wordsOf(dictionary)) {
            const std::u16string letters = asOnKeys(word, isSpanish);
            add(letters);
            // Words that `add` has turned down go on as well: CANTAR is too long itself, but gives
            // CANTO.
            if (!isSpanish || letters.size() < 2) continue;
            for (const std::u16string& form : spanishForms(letters)) add(form);
        }
        // Answers aren't put in capitals or freed from accents here, so their file must already
        // hold them as on the keys. They pass the same check of length and signs.
        for (const std::string_view word : wordsOf(answers)) add(engine::toUtf16(word));
        std::string list;
        // The whole list is put together before anything is written, so an error while reading
        // leaves an earlier list as it was.
        for (const std::u16string& word : known) list += engine::toUtf8(word) + "\n";
        engine::files::makeFolder(engine::files::folderOf(arguments[4]));
        engine::files::replace(arguments[4], list);
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
