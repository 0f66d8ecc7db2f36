/*
 * Parses log lines back into messages. TryRead shortens the caller's view line by line until one
 * line passes as a message, so repeated calls with the same view walk through the log. takeLine
 * splits a line by calling takeField until that meets a line feed or the end of the text. The name
 * of an event isn't restored, and an error comes back as text.
 */
#include "core/logging/csv_reader.h"

#include "engine/base/session.h"
#include "engine/base/text.h"

namespace Kestrova::Logging::Formatters::Csv {
namespace {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
constexpr std::string_view levels = "TDIWEC";

// Takes one field with what ends it. `isLast`: it was the line's last one.
std::string takeField(std::string_view& text, bool& isLast) {
    std::string field;
    if (text.starts_with('"')) {
        text.remove_prefix(1);
        // Each pass copies up to the next quote. A second quote right behind it stands for one in
        // the field, and the loop goes on; anything else ends the quoted part. Without a closing
        // quote the field runs to the end of the text.
        while (!text.empty()) {
            const std::size_t quote = std::min(text.find('"'), text.size());
            field += text.substr(0, quote);
            text.remove_prefix(std::min(quote + 1, text.size()));
            if (!text.starts_with('"')) break;
            field += '"';
            text.remove_prefix(1);
        }
    }
    // After a comma that ends the text, isLast stays false, so takeLine adds one more, empty
    // field.
    const std::size_t end = std::min(text.find_first_of(",\n"), text.size());
    field += text.substr(0, end);
    isLast = end == text.size() || text[end] == '\n';
    text.remove_prefix(std::min(end + 1, text.size()));
    return field;
}

std::vector<std::string> takeLine(std::string_view& text) {
    std::vector<std::string> fields;
    for (bool isLast = false; !isLast;) fields.push_back(takeField(text, isLast));
    return fields;
}

}  // namespace

bool CsvMessageReader::TryRead(std::string_view& text, LoggerMessage& message) const {
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());
    while (!text.empty()) {
        std::vector<std::string> fields = takeLine(text);
        const std::optional<std::int64_t> time = engine::parseInt64(fields[0]);
        // The size is tested first because find would give 0, the place of T, for an empty field.
        const std::size_t level =
            fields.size() < 6 || fields[1].size() != 1 ? levels.npos : levels.find(fields[1]);
        if (!time || level == levels.npos) continue;
        // A line cut off after its text still counts: the fields up to index 7 then exist and are
        // empty.
        fields.resize(std::max<std::size_t>(fields.size(), 8));

        message = LoggerMessage();
        message.Timestamp = engine::DateTime::fromUnixMilliseconds(*time);
        message.LocalOffset = engine::Session::current().clock().localOffset();
        message.Level = static_cast<LogLevel>(level);
        message.ThreadId = engine::parseInt(fields[2]).value_or(0);
        // "12:Loaded" gives 12, "Loaded" alone gives 0.
        message.Event.Id =
            engine::parseInt(std::string_view(fields[3]).substr(0, fields[3].find(':'))).value_or(0);
        message.Category = std::move(fields[4]);
        message.Text = std::move(fields[5]);
        message.Template = std::move(fields[6]);
        if (const std::size_t dash = fields[7].find('-'); dash != std::string::npos) {
            message.TraceId = fields[7].substr(0, dash);
            message.SpanId = fields[7].substr(dash + 1);
        }
        // A name at the end without its value is dropped.
        for (std::size_t i = 8; i + 1 < fields.size(); i += 2) {
            if (fields[i] == "@x") {
                message.StoredExceptionText = std::move(fields[i + 1]);
            } else {
                message.Properties.emplace_back(std::move(fields[i]), std::move(fields[i + 1]));
            }
        }
        return true;
    }
    return false;
}

}  // namespace Kestrova::Logging::Formatters::Csv
