/*
 * Gathers short texts, joined by '|', in one trace per session; full stretches move to a list, and
 * Text puts them together again in order.
 */
#include "vistas/tasks/tasks_trace.h"

#include <utility>

#include "engine/base/session.h"

namespace Kestrova::Vistas {

TasksEventsHelper& TasksEventsHelper::Current() {
    return engine::Session::current().get<TasksEventsHelper>();
}

void TasksEventsHelper::AddData(const std::string& text) {
    TasksEventsHelper& trace = Current();
    // The 1 stands for the separator: 95 characters and a text of 4 make 100, over 99, so a new
    // stretch begins. A single text longer than the limit is kept whole.
    if (!trace._text.empty() && trace._text.size() + text.size() + 1 > chunkSize) {
        trace._chunks.push_back(std::exchange(trace._text, {}));
    }
    if (!trace._text.empty()) trace._text += '|';
    trace._text += text;
}

void TasksEventsHelper::Clear() {
    Current() = {};
}

std::string TasksEventsHelper::Text() {
    std::string all;
    for (const std::string& chunk : Current()._chunks) all += chunk + '|';
    return all + Current()._text;
}

}  // namespace Kestrova::Vistas
