#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/object.h"
#include "engine/base/type_name.h"

namespace Kestrova::WordPuzzle {

class WordPuzzleGame;
class WordPuzzleMove;
class WordPuzzlePlayer;

// A feature's part in one game. The game tells all its plug-ins of what happens, in their order. Of the move that
// completes the game they hear `OnGameCompleted` first, then `OnMove`.
class WordPuzzlePlugin : public engine::Object {
public:
    explicit WordPuzzlePlugin(std::string tag) : _tag(std::move(tag)) {}
    const std::string& Id() const { return _tag; }

    virtual void OnGameCreated(WordPuzzleGame& game) {}
    virtual void OnGameStarted(WordPuzzleGame& game) {}
    virtual void OnGameCompleted(WordPuzzleGame& game) {}
    virtual void OnMove(WordPuzzleGame& game, const WordPuzzleMove& move, WordPuzzlePlayer& player) {}

private:
    std::string _tag;
};
using WordPuzzlePluginPtr = std::shared_ptr<WordPuzzlePlugin>;

class WordPuzzleGamePluginsCollection {
public:
    // Ids are there and differ.
    explicit WordPuzzleGamePluginsCollection(std::vector<WordPuzzlePluginPtr> plugins);

    const std::vector<WordPuzzlePluginPtr>& All() const { return _plugins; }
    // Calls for each plug-in of the type, also when one fails; the errors come out together at the end.
    template <class T, std::invocable<T&> Action>
    void ForEach(Action action) const {
        std::vector<engine::Error> errors;
        for (const WordPuzzlePluginPtr& plugin : _plugins) {
            T* match = dynamic_cast<T*>(plugin.get());
            if (!match) continue;
            try {
                action(*match);
            } catch (...) {
                errors.push_back(engine::Error::current());
            }
        }
        if (!errors.empty()) throw engine::Error::aggregate(std::move(errors));
    }
    // The first of the type or of a type derived from it.
    template <class T>
    T* Find() const {
        for (const WordPuzzlePluginPtr& plugin : _plugins) {
            if (T* match = dynamic_cast<T*>(plugin.get())) return match;
        }
        return nullptr;
    }
    template <class T>
    T& Get() const {
        if (T* plugin = Find<T>()) return *plugin;
        throw engine::Error::invalidOperation("Unable to find plugin of the type " +
                                              std::string(engine::simpleTypeName<T>()));
    }

private:
    std::vector<WordPuzzlePluginPtr> _plugins;
};

}  // namespace Kestrova::WordPuzzle
