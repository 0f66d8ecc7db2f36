#pragma once

#include "core/api/async_action.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "level/word_game_result.h"

namespace Kestrova::Tillwick::Presentation {

// Tells the player that he has won, and what it has brought him, until he goes on.
class LevelCompletedPanel final : public engine::Component {
    ENGINE_TYPE(LevelCompletedPanel, engine::Component)

public:
    // Ends when the player goes on, or when the panel is gone.
    engine::Task<void> Show(const TillwickShared::Game::WordGameResult& result);
    void destroyed() override { _closed.trySetResult(); }

private:
    void Close();

    engine::Ref<engine::Text> _title, _coins, _shovels;
    engine::Ref<engine::Node> _panel;
    engine::Ref<engine::Button> _next;
    engine::CompletionSource<void> _closed;
};

class LevelCompletedAction final : public Actions::IAsyncAction {
public:
    LevelCompletedAction(engine::Node& view, TillwickShared::Game::WordGameResult result)
        : _view(&view), _result(std::move(result)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    engine::Ref<engine::Node> _view;
    TillwickShared::Game::WordGameResult _result;
};

}  // namespace Kestrova::Tillwick::Presentation
