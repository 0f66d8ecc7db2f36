/*
 * Turns a log message into one comma-separated line, appending field after field to a single
 * string. CsvMessageReader finds the first eight fields by their position, so an absent value
 * still leaves its comma. Pairs of name and value follow, the error first under @x.
 */
#include "core/logging/csv_formatter.h"

namespace Kestrova::Logging::Formatters::Csv {
namespace {

constexpr std::string_view special = ",\"\n\r";

// Inner quotes are doubled: a,"b" becomes "a,""b""".
void appendQuoted(std::string& line, std::string_view field) {
    if (field.find_first_of(special) == std::string_view::npos) {
        line += field;
        return;
    }
    line += '"';
    for (const char character : field) {
        line += character;
        if (character == '"') line += '"';
    }
    line += '"';
}

void appendEvent(std::string& line, const EventId& event) {
    // The first four fields stand in 256 characters, or the name is left out.
    constexpr std::size_t room = 256 - 2;
    std::string text = event.Id != 0 ? std::to_string(event.Id) : std::string();
    // The 2 kept back are the colon and the comma after the field. With 30 characters in the line
    // and the id 12, a name of up to 222 fits: 30 + 2 + 222 = 254.
    if (!event.Name.empty() && event.Name.find_first_of(special) == std::string_view::npos &&
        line.size() + text.size() + event.Name.size() <= room) {
        if (!text.empty()) text += ':';
        text += event.Name;
    }
    line += text;
}

}  // namespace

std::string Format(const LoggerMessage& message) {
    static constexpr std::string_view levels = "TDIWEC";
    std::string line = std::to_string(message.Timestamp.toUnixMilliseconds()) + ",";
    // None has no letter and leaves the field empty.
    if (message.Level < LogLevel::None) line += levels[static_cast<std::size_t>(message.Level)];
    line += ',';
    if (message.ThreadId != 0) line += std::to_string(message.ThreadId);
    line += ',';
    appendEvent(line, message.Event);
    line += ',';
    appendQuoted(line, message.Category);
    line += ',';
    appendQuoted(line, message.Text);
    line += ',';
    if (message.Template != message.Text) appendQuoted(line, message.Template);
    line += ',';
    if (!message.SpanId.empty()) line += message.TraceId + "-" + message.SpanId;
    if (message.Error) {
        line += ",@x,";
        appendQuoted(line, message.Error->text());
    }
    for (const auto& [name, value] : message.Properties) {
        // The whole pair is left out, since a lone name would shift the pairs after it on reading.
        if (name.empty() || value.IsNull()) continue;
        line += ',';
        appendQuoted(line, name);
        line += ',';
        appendQuoted(line, value.ToString());
    }
    return line;
}

}  // namespace Kestrova::Logging::Formatters::Csv
