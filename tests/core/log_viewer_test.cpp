/*
 * Tests the way of log messages from CSV text back to the lines of a log viewer. The first test
 * writes messages, reads them back and then cuts the text at many places to see that the reader
 * invents nothing. The second feeds a growing log through GetLogs, which gives entries and the
 * length read so far, and filters those entries. Both use the same formatter that writes the logs,
 * so the two directions are checked against each other.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/logging/csv_formatter.h"
#include "core/logs/log_entries.h"
#include "engine/base/session.h"

namespace Kestrova::UI::Logs {
namespace {

using engine::Error;
using Logging::LoggerMessage;
using Logging::LogLevel;
using testing::ElementsAre;
namespace Csv = Logging::Formatters::Csv;

// The time is fixed, so the viewer's lines can be expected to start with [14:03:07].
LoggerMessage Message(LogLevel level, std::string category, std::string text) {
    LoggerMessage message;
    message.Timestamp = engine::DateTime(2024, 5, 1, 14, 3, 7);
    message.Level = level;
    message.Category = std::move(category);
    message.Text = std::move(text);
    return message;
}

TEST(LogReader, ReadsWhatWasWritten) {
    engine::Session session;
    // Commas, quotes and line breaks sit inside the fields, so a reader that splits at each of
    // them would fail.
    LoggerMessage full = Message(LogLevel::Critical, "Shop, \"new\"", "a \"b\",\nc");
    full.ThreadId = 12;
    full.Event = {7, "Boot"};
    full.Template = "{Name}";
    full.TraceId = "trace";
    full.SpanId = "span";
    full.Error = Error("broken\n\"for good\"");
    full.Properties = {{"Name", 5}};
    // The text begins with a UTF-8 byte order mark, which the reader must skip and not take for
    // part of the first field.
    const std::string whole =
        "\xEF\xBB\xBF" + Csv::Format(full) + "\n" + Csv::Format(Message(LogLevel::Trace, "", "last")) + "\n";
    const Csv::CsvMessageReader reader;
    std::string_view rest = whole;
    LoggerMessage read;
    ASSERT_TRUE(reader.TryRead(rest, read));
    EXPECT_EQ(read.ExceptionText(), full.Error->text());
    // The error comes back as text and not as an error object, so it and the event's name are put
    // back by hand. After that, formatting both messages compares the remaining fields at once.
    read.Error = full.Error;
    read.Event.Name = full.Event.Name;
    EXPECT_EQ(Csv::Format(read), Csv::Format(full));
    ASSERT_TRUE(reader.TryRead(rest, read));
    EXPECT_EQ(read.Text, "last");
    EXPECT_FALSE(reader.TryRead(rest, read));

    // However it is cut, no line turns up that wasn't there.
    for (std::size_t start = 0; start <= whole.size(); ++start) {
        // The second end cuts off the last nine bytes. For starts beyond that end the subtraction
        // wraps round to a huge count, and substr then gives what is left of the text.
        for (const std::size_t end : {whole.size(), whole.size() - 9}) {
            rest = std::string_view(whole).substr(start, end - start);
            while (reader.TryRead(rest, read)) {
                // A cut may shorten the last message, so la or an empty text is accepted. The
                // first message must come whole or not at all, since its inner line break could
                // pass for the start of a new one.
                EXPECT_TRUE(read.Text == full.Text || std::string_view("last").starts_with(read.Text))
                    << read.Text;
            }
        }
    }
}

// Hands out the whole text whatever index or size is asked for, so skipping the old part is left
// to GetLogs.
struct Files final : Logging::ILoggerDataAccess {
    std::string GetData(int, std::int64_t) const override { return data; }
    std::string data;
};

TEST(LogViewer, ShowsWhatItsFiltersLetThrough) {
    engine::Session session;
    Files files;
    const auto write = [&](const LoggerMessage& message) { files.data += Csv::Format(message) + "\n"; };
    LoggerMessage failed = Message(LogLevel::Error, "Shop", "Save failed");
    failed.Error = Error("no room");
    write(Message(LogLevel::Debug, "Ads", "Loaded banner"));
    write(Message(LogLevel::Warning, "", "Slow"));
    write(failed);

    std::vector<LogEntry> entries;
    const auto shown = [&](const LogFilter& filter) {
        std::vector<std::string> texts;
        for (const LogEntry& entry : entries) {
            if (filter.Accepts(entry)) texts.push_back(entry.Text);
        }
        return texts;
    };
    const std::int64_t length = GetLogs(files, Csv::CsvMessageReader(), entries, 0);
    const std::string error = "[14:03:07][Shop] Save failed: " + failed.Error->text();
    // An empty category leaves out its brackets, and an error's text follows the message after a
    // colon.
    EXPECT_THAT(shown({}), ElementsAre("[14:03:07][Ads] Loaded banner", "[14:03:07] Slow", error));
    EXPECT_THAT(shown({"sHOP"}), ElementsAre(error));
    // With the middle flag alone set, the debug message and the error are dropped and the warning
    // stays.
    EXPECT_THAT(shown({"", false, true, false}), ElementsAre("[14:03:07] Slow"));
    EXPECT_EQ(entries[2].Index, 2);

    write(Message(LogLevel::Information, "App", "Later"));
    // Passing the earlier length as the start leaves out the three messages already read, as a
    // cleared viewer needs.
    GetLogs(files, Csv::CsvMessageReader(), entries, length);
    EXPECT_THAT(shown({}), ElementsAre("[14:03:07][App] Later")) << "after a clear";
}

}  // namespace
}  // namespace Kestrova::UI::Logs
