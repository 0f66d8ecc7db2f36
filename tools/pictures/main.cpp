// Turns each SVG file below content/pictures into packed pixels, and each one below content/web, which the local content
// server gives out, into a PNG file of the same name:
//
//     draw_pictures <content> <target> <list>
//
// land.5x7.svg is cut into five columns and seven rows: land/0_0.pixels to land/4_6.pixels. A name that ends in .jpg.svg
// makes a file that ends in .jpg, which the game knows by its content.
//
// The list holds what was drawn from what. Only pictures that differ from it are written, and those whose drawing has
// gone are deleted. <list>.d names the files and folders whose change makes it necessary to start again.

#include <glib.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <exception>
#include <map>
#include <mutex>
#include <regex>
#include <set>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <vector>

#include "drawing.h"
#include "kept_pictures.h"

namespace {

namespace fs = std::filesystem;
using List =
    std::map<std::string, std::string>;  // pictures below the target folder, and what each was made from

struct Drawing {
    fs::path file;
    std::uintmax_t size = 0;
    Form form = Form::Packed;
    int columns = 1, rows = 1;
    std::vector<std::string> pictures;  // row by row
};

Drawing drawingOf(const fs::path& file, const fs::path& content) {
    Drawing drawing;
    drawing.file = file;
    drawing.size = fs::file_size(file);
    const std::string name = file.lexically_relative(content).replace_extension().string();
    if (name.starts_with("web/")) drawing.form = Form::Png;
    const char* ending = drawing.form == Form::Png ? ".png" : ".pixels";
    std::smatch cut;
    if (std::regex_match(name, cut, std::regex(R"((.*)\.(\d+)x(\d+))"))) {
        drawing.columns = std::max(1, std::stoi(cut[2]));
        drawing.rows = std::max(1, std::stoi(cut[3]));
        for (int row = 0; row < drawing.rows; ++row) {
            for (int column = 0; column < drawing.columns; ++column) {
                drawing.pictures.push_back(cut[1].str() + "/" + std::to_string(column) + "_" +
                                           std::to_string(row) + ending);
            }
        }
    } else {
        drawing.pictures = {name.ends_with(".jpg") ? name : name + ending};
    }
    return drawing;
}

List readList(const fs::path& path) {
    List list;
    std::istringstream lines(readFile(path).value_or(""));
    for (std::string key, picture; lines >> key && std::getline(lines >> std::ws, picture);)
        list[picture] = key;
    return list;
}

std::string digest(const std::string& text) {
    char* digest = g_compute_checksum_for_data(G_CHECKSUM_SHA256,
                                               reinterpret_cast<const guchar*>(text.data()), text.size());
    const std::string result = digest;
    g_free(digest);
    return result;
}

// Writes those of its pictures that aren't there yet as they should be. Returns what they are made from.
std::string make(const Drawing& drawing, const List& before, const fs::path& target,
                 const KeptPictures& kept) {
    const std::optional<std::string> svg = readFile(drawing.file);
    if (!svg) throw std::runtime_error("it can't be read");
    const std::string key =
        digest(drawnBy() + (drawing.form == Form::Png ? " png " : " packed ") +
               std::to_string(drawing.columns) + "x" + std::to_string(drawing.rows) + "\n" + *svg);
    std::vector<std::string> drawn;
    for (std::size_t i = 0; i < drawing.pictures.size(); ++i) {
        const auto known = before.find(drawing.pictures[i]);
        const fs::path path = target / drawing.pictures[i];
        if (known != before.end() && known->second == key && fs::exists(path)) continue;
        const std::string pieceKey = key + "_" + std::to_string(i);
        std::optional<std::string> picture = drawn.empty() ? kept.find(pieceKey) : std::nullopt;
        if (!picture) {
            if (drawn.empty()) drawn = draw(*svg, drawing.columns, drawing.rows, drawing.form);
            picture = drawn[i];
            kept.keep(pieceKey, *picture);
        }
        fs::create_directories(path.parent_path());
        replaceFile(path, *picture);
    }
    return key;
}

std::string escaped(const fs::path& path) {
    return std::regex_replace(path.string(), std::regex("[ #]"), "\\$&");
}

int run(const fs::path& content, const fs::path& target, const fs::path& listPath) {
    std::vector<Drawing> drawings;
    std::string watched = escaped(listPath) + ":";
    // What both the game and the content server have is a link in the folder of the second.
    constexpr auto followed = fs::directory_options::follow_directory_symlink;
    for (const char* part : {"pictures", "web"}) {
        watched += " \\\n " + escaped(content / part);
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(content / part, followed)) {
            const bool isDrawing = entry.path().extension() == ".svg";
            if (isDrawing || entry.is_directory()) watched += " \\\n " + escaped(entry.path());
            if (isDrawing) drawings.push_back(drawingOf(entry.path(), content));
        }
    }
    // Those that take longest first, so that no core is left with one of them at the end.
    std::sort(drawings.begin(), drawings.end(),
              [](const Drawing& a, const Drawing& b) { return a.size > b.size; });

    // While pictures change, no list is right.
    const List before = readList(listPath);
    fs::remove(listPath);
    std::set<std::string> pictures;
    for (const Drawing& drawing : drawings) pictures.insert(drawing.pictures.begin(), drawing.pictures.end());
    for (const auto& [picture, key] : before) {
        if (!pictures.contains(picture)) fs::remove(target / picture);
    }

    const KeptPictures kept;
    std::vector<std::string> keys(drawings.size());
    std::atomic<std::size_t> next = 0;
    std::atomic<int> problems = 0;
    std::mutex output;
    const auto work = [&] {
        for (std::size_t i = next++; i < drawings.size(); i = next++) {
            try {
                keys[i] = make(drawings[i], before, target, kept);
            } catch (const std::exception& error) {
                const std::lock_guard lock(output);
                std::fprintf(stderr, "%s: %s\n", drawings[i].file.c_str(), error.what());
                ++problems;
            }
        }
    };
    std::vector<std::jthread> workers(std::max(1u, std::thread::hardware_concurrency()) - 1);
    for (std::jthread& worker : workers) worker = std::jthread(work);
    work();
    workers.clear();
    if (problems > 0) return 1;

    std::string list;
    for (std::size_t i = 0; i < drawings.size(); ++i) {
        for (const std::string& picture : drawings[i].pictures) list += keys[i] + " " + picture + "\n";
    }
    kept.makeRoom();
    replaceFile(listPath.string() + ".d", watched + "\n");
    replaceFile(listPath, list);
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: draw_pictures <content> <target> <list>\n");
        return 2;
    }
    try {
        return run(arguments[1], arguments[2], arguments[3]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
