/*
 * Shows the log in a scrolling list with level switches, a text filter and a panel for a single
 * message. LogsView leads: Refresh reads the entries into _logs, UpdateFilter collects the indices
 * of the accepted ones in _filteredLogs, and the list asks OnGenerate to fill its cells from
 * these. The header and the text filter only report that something changed; LogsView then reads
 * their current values itself. Since _filteredLogs points into _logs by index, it has to be
 * rebuilt whenever _logs is replaced.
 */
#include "host/logs/logs_view.h"

#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/links.h"
#include "engine/ui/button.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"
#include "host/api/service_provider.h"
#include "platform/services.h"

namespace Kestrova::UI::Logs {
namespace {

using engine::Button;
using engine::Node;
using engine::Ref;
using Logging::LogLevel;

void Call(const std::function<void()>& callback) {
    // Calling an empty std::function would throw, and the callbacks here may be unset.
    if (callback) callback();
}

void ToClipboard(const std::string& text) {
    platform::Services::current().desktop->setClipboard(text);
}

}  // namespace

ENGINE_DESCRIBE(LogEntryView) {
    FIELD(_text);
    FIELD(_button);
    FIELD(_circle);
    FIELD(_background);
    FIELD(_backgroundRegularColor);
    FIELD(_backgroundSelectedColor);
    FIELD(_errorsColor);
    FIELD(_warningsColor);
    FIELD(_regularColor);
}
ENGINE_DESCRIBE(LogEntryDetailsView) {
    FIELD(_panel);
    FIELD(_text);
    FIELD(_closeButton);
    FIELD(_copyButton);
}
ENGINE_DESCRIBE(LogsHeaderView) {
    FIELD(_toggleDebugTraceInfo);
    FIELD(_toggleWarning);
    FIELD(_toggleErrorCritical);
    FIELD(_debugTraceInfoCountText);
    FIELD(_warningCountText);
    FIELD(_errorCriticalCountText);
}
ENGINE_DESCRIBE(LogsTextFilterView) {
    FIELD(_clearFilterButton);
    FIELD(_clearFilterButtonContainer);
    FIELD(_textFilterInput);
}
ENGINE_DESCRIBE(LogsView) {
    FIELD(_entryTemplate);
    FIELD(_scroller);
    FIELD(_closeButton);
    FIELD(_copyButton);
    FIELD(_refreshButton);
    FIELD(_clearLogsButton);
    FIELD(_scrollToTopButton);
    FIELD(_scrollToBottomButton);
    FIELD(_logEntryDetailsView);
    FIELD(_headerView);
    FIELD(_textFilterView);
}

void LogEntryView::created() {
    // Subscribed once for the life of the row. The callback and the index are read at the moment
    // of the click, so a row that Setup has filled anew reports its present message.
    _button->onClick.subscribe(life(), [this] {
        if (_callback) _callback(_index);
    });
}

// Sets everything that depends on the message, because the list reuses its cells and whatever was
// left out would still show the previous one. Levels other than Warning, Error and Critical get
// the regular colour.
void LogEntryView::Setup(LogLevel level, const std::string& text, int index, bool isSelected,
                         Callback callback) {
    _text->setText(text);
    _index = index;
    _callback = std::move(callback);
    _circle->setColor(level == LogLevel::Warning                                ? _warningsColor
                      : level == LogLevel::Error || level == LogLevel::Critical ? _errorsColor
                                                                                : _regularColor);
    _background->setColor(isSelected ? _backgroundSelectedColor : _backgroundRegularColor);
}

void LogEntryDetailsView::created() {
    _panel->setActive(false);
    _closeButton->onClick.subscribe(life(), [this] {
        _panel->setActive(false);
        // The callback is taken out before it is called, so it runs once for each Show, and it
        // could itself call Show without its new callback being lost.
        Call(std::exchange(_onClose, nullptr));
    });
    _copyButton->onClick.subscribe(life(), [this] { ToClipboard(_textValue); });
}

// Calling this while the panel is open replaces the text and the callback; the earlier callback
// isn't run.
void LogEntryDetailsView::Show(const std::string& text, std::function<void()> onClose) {
    _textValue = text;
    _text->setText(text);
    _onClose = std::move(onClose);
    _panel->setActive(true);
}

bool LogsHeaderView::IsDebugTraceInfoEnabled() const {
    return _toggleDebugTraceInfo->isOn();
}
bool LogsHeaderView::IsWarningEnabled() const {
    return _toggleWarning->isOn();
}
bool LogsHeaderView::IsErrorCriticalEnabled() const {
    return _toggleErrorCritical->isOn();
}

void LogsHeaderView::created() {
    for (const auto& toggle : {_toggleDebugTraceInfo, _toggleWarning, _toggleErrorCritical}) {
        // The new value is ignored, because the listener asks for the state of all three switches
        // anyway.
        toggle->onChanged.subscribe(life(), [this](bool) { Call(_onFilterChanged); });
    }
}

void LogsHeaderView::Setup(const std::vector<LogEntry>& entries) {
    int lower = 0, warnings = 0, higher = 0;
    for (const LogEntry& entry : entries) {
        // Picks the counter to raise, relying on the levels being ordered by severity. Debug,
        // Information, Warning and Error together give 2, 1 and 1.
        ++(entry.LogLevel < LogLevel::Warning    ? lower
           : entry.LogLevel == LogLevel::Warning ? warnings
                                                 : higher);
    }
    _debugTraceInfoCountText->setText(std::to_string(lower));
    _warningCountText->setText(std::to_string(warnings));
    _errorCriticalCountText->setText(std::to_string(higher));
}

std::string LogsTextFilterView::TextFilter() const {
    return _textFilterInput->text();
}

void LogsTextFilterView::created() {
    // Brings the button in line with the initial text, before any change has been reported.
    ShowClearButton();
    _textFilterInput->onChanged.subscribe(life(), [this](const std::string&) {
        ShowClearButton();
        Call(_onFilterChanged);
    });
    // The change tells of itself.
    _clearFilterButton->onClick.subscribe(life(), [this] { _textFilterInput->setText(""); });
}

void LogsTextFilterView::ShowClearButton() {
    _clearFilterButtonContainer->setActive(!TextFilter().empty());
}

// Runs each time the screen is enabled, so the clicks are bound to whileEnabled() and not to
// life(); otherwise they would be subscribed again at each opening and one click would act several
// times.
void LogsView::enabled() {
    const auto onClick = [this](const Ref<Button>& button, std::function<void()> call) {
        button->onClick.subscribe(whileEnabled(), std::move(call));
    };
    onClick(_closeButton, [this] { node().setActive(false); });
    onClick(_refreshButton, [this] { Refresh(); });
    onClick(_clearLogsButton, [this] { Clear(); });
    onClick(_copyButton, [this] { Copy(); });
    onClick(_scrollToTopButton, [this] { _scroller->jumpTo(0, engine::ListPlace::FirstInView); });
    onClick(_scrollToBottomButton, [this] {
        // The position is that of the last row shown, not an index into _logs: with 40 rows it is
        // 39. update() hides this button while there are no rows.
        _scroller->jumpTo(static_cast<int>(_filteredLogs.size()) - 1, engine::ListPlace::OnScreen);
    });
    _headerView->SetOnFilterChanged([this] { UpdateFilter(); });
    _textFilterView->SetOnFilterChanged([this] { UpdateFilter(); });
    Refresh();
}

// These two callbacks are plain functions without a bound lifetime, so they are taken back by
// hand.
void LogsView::disabled() {
    _headerView->SetOnFilterChanged(nullptr);
    _textFilterView->SetOnFilterChanged(nullptr);
}

// Needs a service provider on a node above this one and throws if there is none. UpdateFilter must
// follow the read, since the old row indices no longer fit the new entries.
void LogsView::Refresh() {
    auto* services = node().getInParents<IServiceProvider>();
    if (!services) throw engine::Error::invalidOperation("Nothing around the log viewer offers services.");
    _lastReadBytes = GetLogs(services->Get<Logging::ILoggerDataAccess>(),
                             services->Get<Logging::ILoggerMessageReader>(), _logs, _streamSkipBytes);
    UpdateFilter();
}

void LogsView::Clear() {
    // Skips up to the end of the last read, not the present end of the log. If 500 bytes were read
    // and the log has since grown to 560, the refresh shows what the last 60 hold.
    _streamSkipBytes = _lastReadBytes;
    Refresh();
}

// Copies just the rows that pass the filter, one below the other. The views point into _logs,
// which stays unchanged until the lines are joined.
void LogsView::Copy() const {
    std::vector<std::string_view> lines;
    for (const int index : _filteredLogs) lines.push_back(_logs[static_cast<std::size_t>(index)].Text);
    ToClipboard(engine::join(lines, "\n"));
}

// The order matters: the indices must be complete before generate, because OnGenerate looks its
// rows up in them. An entry's Index equals its position in _logs, so the number is enough to find
// it again. The header gets all entries, so its counts don't depend on the filter.
void LogsView::UpdateFilter() {
    const LogFilter filter{_textFilterView->TextFilter(), _headerView->IsDebugTraceInfoEnabled(),
                           _headerView->IsWarningEnabled(), _headerView->IsErrorCriticalEnabled()};
    _filteredLogs.clear();
    for (const LogEntry& entry : _logs) {
        if (filter.Accepts(entry)) _filteredLogs.push_back(entry.Index);
    }
    _scroller->clear();
    _scroller->generate(_entryTemplate.get(), static_cast<int>(_filteredLogs.size()),
                        [this](int row, Node& cell) { OnGenerate(row, cell); });
    _headerView->Setup(_logs);
}

void LogsView::OnGenerate(int row, Node& cell) {
    // Goes from the row to the entry by way of the filter: if entries 1 and 4 pass, row 1 shows
    // entry 4.
    const LogEntry& entry = _logs[static_cast<std::size_t>(_filteredLogs[static_cast<std::size_t>(row)])];
    cell.get<LogEntryView>()->Setup(
        entry.LogLevel, entry.Text, entry.Index, entry.Index == _selectedLogIndex, [this](int index) {
            // The text is looked up by index at the click, not through the entry above, because a
            // refresh replaces the contents of _logs. Closing the panel ends the selection.
            _logEntryDetailsView->Show(_logs[static_cast<std::size_t>(index)].Text, [this] { Select(-1); });
            Select(index);
        });
}

// Entries are numbered from 0, so -1 selects none. The refresh lets the visible rows take on their
// new background.
void LogsView::Select(int index) {
    _selectedLogIndex = index;
    _scroller->refresh();
}

void LogsView::update() {
    // The first and last index are asked for only once there are rows. With 40 rows, the button to
    // the bottom disappears when row 39 is reached, and the one to the top when row 0 is.
    const bool hasRows = _scroller->isGenerated() && _scroller->count() > 0;
    _scrollToTopButton->node().setActive(hasRows && _scroller->firstIndex() > 0);
    _scrollToBottomButton->node().setActive(hasRows && _scroller->lastIndex() < _scroller->count() - 1);
}

}  // namespace Kestrova::UI::Logs
