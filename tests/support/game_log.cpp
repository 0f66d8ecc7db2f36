/*
 * Gathers the warnings and errors from each current.log below the folder and prints them to
 * standard error.
 */
#include "support/game_log.h"

#include <filesystem>
#include <fstream>
#include <iostream>

void GameLog::print() const {
    std::cerr << "The game has warned:\n";
    for (const std::string& line : warnings()) std::cerr << "  " << line << '\n';
}

std::vector<std::string> GameLog::warnings() const {
    std::vector<std::string> found;
    std::error_code none;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder_, none)) {
        if (file.path().filename() != "current.log") continue;
        std::ifstream lines(file.path());
        // Time, level, thread, event, category, text.
        for (std::string line; std::getline(lines, line);) {
            // Without a comma, find gives npos, and npos + 1 wraps to 0.
            const std::size_t level = line.find(',') + 1;
            if (level == 0 || level >= line.size() ||
                std::string("WEC").find(line[level]) == std::string::npos)
                continue;
            std::size_t text = level;
            // Three commas on from the level stands the category, so it is kept with the text; a
            // line with too few commas is kept whole from 0.
            for (int field = 0; field < 3 && text != 0; ++field) text = line.find(',', text) + 1;
            found.push_back(line[level] + (' ' + line.substr(text, 400)));
        }
    }
    return found;
}
