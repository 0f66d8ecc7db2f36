/*
 * Makes each recipe's sound and pipes it through oggenc into a file in the given folder. The
 * threads take indices from one counter, so each recipe is made once. A failure is printed and the
 * others go on, but the exit code becomes 1.
 */
#include <atomic>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "recipes.h"

namespace {

// Ogg Vorbis, a tenth as large as the samples.
void write(const std::string& wav, const std::string& name) {
    FILE* encoder = popen(("oggenc --quiet --quality 5 --serial 1 --output " + name + ".ogg -").c_str(), "w");
    if (!encoder) throw std::runtime_error("oggenc can't be started");
    const bool isWritten = std::fwrite(wav.data(), 1, wav.size(), encoder) == wav.size();
    // pclose() comes first, so that oggenc is waited for even after a short write.
    if (pclose(encoder) != 0 || !isWritten) throw std::runtime_error("oggenc has failed");
}

}  // namespace

// make_sounds <folder>: writes every sound, on all processors.
int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("make_sounds <folder>\n", stderr);
        return 2;
    }
    std::filesystem::create_directories(arguments[1]);
    // write() uses bare names. The current folder belongs to the whole process, so it is set
    // before threads start.
    std::filesystem::current_path(arguments[1]);
    std::atomic<std::size_t> next = 0;
    std::atomic<bool> failed = false;
    const auto work = [&] {
        for (std::size_t i = next++; i < recipes().size(); i = next++) {
            const Recipe& recipe = recipes()[i];
            try {
                write(recipe.make().toWav(), std::string(recipe.name));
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
    // Joins the threads; `failed` is final only then.
    workers.clear();
    return failed ? 1 : 0;
}
