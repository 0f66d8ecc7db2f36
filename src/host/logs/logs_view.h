#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "host/logs/log_entries.h"

namespace engine {
class Button;
class Image;
class RecyclingList;
class TextGraphic;
class TextInput;
class Toggle;
}  // namespace engine

// The log of the running program on the screen, for testers and the support.

namespace Kestrova::UI::Logs {

// One row: a mark in the colour of its level, and the text.
class LogEntryView final : public engine::Component {
    ENGINE_TYPE(LogEntryView, engine::Component)

public:
    using Callback = std::function<void(int index)>;
    void Setup(Logging::LogLevel level, const std::string& text, int index, bool isSelected,
               Callback callback);
    void created() override;

private:
    engine::Ref<engine::TextGraphic> _text;
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _circle, _background;
    engine::Color _backgroundRegularColor, _backgroundSelectedColor, _errorsColor, _warningsColor,
        _regularColor;
    Callback _callback;
    int _index = -1;
};

// One message whole, to be read and copied.
class LogEntryDetailsView final : public engine::Component {
    ENGINE_TYPE(LogEntryDetailsView, engine::Component)

public:
    void Show(const std::string& text, std::function<void()> onClose);
    void created() override;

private:
    engine::Ref<engine::Node> _panel;
    engine::Ref<engine::TextGraphic> _text;
    engine::Ref<engine::Button> _closeButton, _copyButton;
    std::string _textValue;
    std::function<void()> _onClose;
};

// Switches for three groups of levels, with how many messages each has.
class LogsHeaderView final : public engine::Component {
    ENGINE_TYPE(LogsHeaderView, engine::Component)

public:
    bool IsDebugTraceInfoEnabled() const;
    bool IsWarningEnabled() const;
    bool IsErrorCriticalEnabled() const;
    void SetOnFilterChanged(std::function<void()> callback) { _onFilterChanged = std::move(callback); }
    void Setup(const std::vector<LogEntry>& entries);
    void created() override;

private:
    engine::Ref<engine::Toggle> _toggleDebugTraceInfo, _toggleWarning, _toggleErrorCritical;
    engine::Ref<engine::TextGraphic> _debugTraceInfoCountText, _warningCountText, _errorCriticalCountText;
    std::function<void()> _onFilterChanged;
};

class LogsTextFilterView final : public engine::Component {
    ENGINE_TYPE(LogsTextFilterView, engine::Component)

public:
    std::string TextFilter() const;
    void SetOnFilterChanged(std::function<void()> callback) { _onFilterChanged = std::move(callback); }
    void created() override;

private:
    void ShowClearButton();

    engine::Ref<engine::Button> _clearFilterButton;
    engine::Ref<engine::Node> _clearFilterButtonContainer;
    engine::Ref<engine::TextInput> _textFilterInput;
    std::function<void()> _onFilterChanged;
};

// The screen. It reads the log each time it is enabled. "Clear" deletes nothing: from then on only later messages are
// shown, as long as the screen lives.
class LogsView final : public engine::Component {
    ENGINE_TYPE(LogsView, engine::Component)

public:
    void Refresh();
    void enabled() override;
    void update() override;
    void disabled() override;

private:
    void Clear();
    void Copy() const;
    void UpdateFilter();
    void OnGenerate(int row, engine::Node& cell);
    void Select(int index);

    engine::Ref<engine::Node> _entryTemplate;
    engine::Ref<engine::RecyclingList> _scroller;
    engine::Ref<engine::Button> _closeButton, _copyButton, _refreshButton, _clearLogsButton,
        _scrollToTopButton, _scrollToBottomButton;
    engine::Ref<LogEntryDetailsView> _logEntryDetailsView;
    engine::Ref<LogsHeaderView> _headerView;
    engine::Ref<LogsTextFilterView> _textFilterView;

    std::vector<LogEntry> _logs;
    std::vector<int> _filteredLogs;  // indices of those that are shown
    int _selectedLogIndex = -1;
    std::int64_t _lastReadBytes = 0, _streamSkipBytes = 0;
};

}  // namespace Kestrova::UI::Logs
