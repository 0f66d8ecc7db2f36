#include <atomic>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "recipes.h"

// make_sounds <folder>: writes every sound as a WAV file, on all processors.
int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("make_sounds <folder>\n", stderr);
        return 2;
    }
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    std::atomic<std::size_t> next = 0;
    std::atomic<bool> failed = false;
    const auto work = [&] {
        for (std::size_t i = next++; i < recipes().size(); i = next++) {
            const Recipe& recipe = recipes()[i];
            try {
                const std::string file = recipe.make().toWav();
                std::ofstream output(folder / (std::string(recipe.name) + ".wav"), std::ios::binary);
                output.write(file.data(), static_cast<std::streamsize>(file.size()));
                if (!output.flush()) throw std::runtime_error("the file can't be written");
            } catch (const std::exception& error) {
                std::fprintf(stderr, "%s: %s\n", std::string(recipe.name).c_str(), error.what());
                failed = true;
            }
        }
    };
    std::vector<std::jthread> workers;
    for (unsigned i = 1; i < std::max(2u, std::thread::hardware_concurrency()); ++i)
        workers.emplace_back(work);
    work();
    workers.clear();
    return failed ? 1 : 0;
}
