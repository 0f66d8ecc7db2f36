/*
 * Checks the log viewer from the stored text up to the screen. Messages are written as CSV, read
 * back, turned into entries and filtered, and finally shown by the real template, which is tapped
 * like any other window. A small in-memory store stands in for the log files, used directly in one
 * test and through a service provider in the other.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/logging/csv_formatter.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/draw/camera.h"
#include "engine/draw/sorting.h"
#include "engine/draw/text.h"
#include "engine/input/input_module.h"
#include "engine/scene/node.h"
#include "engine/scene/scene_data.h"
#include "engine/types.h"
#include "host/api/component_types.h"
#include "host/api/service_provider.h"
#include "host/logs/log_entries.h"
#include "support/hand.h"

namespace Kestrova::UI::Logs {
namespace {

using engine::Error;
using Logging::LoggerMessage;
using Logging::LogLevel;
using testing::ElementsAre;
namespace Csv = Logging::Formatters::Csv;

// The time is fixed, which is why the texts expected below begin with 14:03:07.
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
    // Commas, quotes and line breaks are put into the fields on purpose, since those are what CSV
    // has to quote.
    LoggerMessage full = Message(LogLevel::Critical, "Shop, \"new\"", "a \"b\",\nc");
    full.ThreadId = 12;
    full.Event = {7, "Boot"};
    full.Template = "{Name}";
    full.TraceId = "trace";
    full.SpanId = "span";
    full.Error = Error("broken\n\"for good\"");
    full.Properties = {{"Name", 5}};
    // The file begins with a UTF-8 byte order mark, which the reader has to skip.
    const std::string whole =
        "\xEF\xBB\xBF" + Csv::Format(full) + "\n" + Csv::Format(Message(LogLevel::Trace, "", "last")) + "\n";
    const Csv::CsvMessageReader reader;
    // TryRead() moves this view past the record it has read, and returns false once there is
    // nothing more to read.
    std::string_view rest = whole;
    LoggerMessage read;
    ASSERT_TRUE(reader.TryRead(rest, read));
    EXPECT_EQ(read.ExceptionText(), full.Error->text());
    // The error is compared by its text above. It and the event's name are then copied over, so
    // that writing the record again can be compared as a whole.
    read.Error = full.Error;
    read.Event.Name = full.Event.Name;
    EXPECT_EQ(Csv::Format(read), Csv::Format(full));
    ASSERT_TRUE(reader.TryRead(rest, read));
    EXPECT_EQ(read.Text, "last");
    EXPECT_FALSE(reader.TryRead(rest, read));

    // However it is cut, no line turns up that wasn't there.
    for (std::size_t start = 0; start <= whole.size(); ++start) {
        // Tries each starting byte, with the end intact and with 9 bytes missing. A record cut
        // short at the end may give only a beginning of "last", such as "la" or nothing; any other
        // text would be made up from pieces.
        for (const std::size_t end : {whole.size(), whole.size() - 9}) {
            rest = std::string_view(whole).substr(start, end - start);
            while (reader.TryRead(rest, read)) {
                EXPECT_TRUE(read.Text == full.Text || std::string_view("last").starts_with(read.Text))
                    << read.Text;
            }
        }
    }
}

// Ignores what is asked for and hands out the whole text, so leaving out the part already seen is
// up to GetLogs().
struct Files : Logging::ILoggerDataAccess {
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
    // The returned length marks how far the log has been read. Passing it to the later call gives
    // only what was written since.
    const std::int64_t length = GetLogs(files, Csv::CsvMessageReader(), entries, 0);
    const std::string error = "[14:03:07][Shop] Save failed: " + failed.Error->text();
    // An empty category gets no brackets, and an error's text follows its message after a colon.
    EXPECT_THAT(shown({}), ElementsAre("[14:03:07][Ads] Loaded banner", "[14:03:07] Slow", error));
    // The search ignores case and looks at the category too: "Shop" stands nowhere else in the
    // message.
    EXPECT_THAT(shown({"sHOP"}), ElementsAre(error));
    // Of the three switches only the middle one, for warnings, is on.
    EXPECT_THAT(shown({"", false, true, false}), ElementsAre("[14:03:07] Slow"));
    EXPECT_EQ(entries[2].Index, 2);

    write(Message(LogLevel::Information, "App", "Later"));
    GetLogs(files, Csv::CsvMessageReader(), entries, length);
    // The list held three entries before, so GetLogs() replaces what is there instead of adding to
    // it.
    EXPECT_THAT(shown({}), ElementsAre("[14:03:07][App] Later")) << "after a clear";
}

// What the screen finds around it.
struct Root final : engine::Component, IServiceProvider {
    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override {
        // Whatever isn't the data access is answered with the reader. A screen that asks for a
        // third service needs a case of its own here.
        if (identifier == DependencyInjection::ServiceIdentifier::Of<Logging::ILoggerDataAccess>())
            return files;
        return reader;
    }
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier&) override {
        return {};
    }
    // Services are handed out as engine objects, which the plain store is not.
    struct LogFiles final : engine::Object, Files {};
    std::shared_ptr<LogFiles> files = std::make_shared<LogFiles>();
    std::shared_ptr<Csv::CsvMessageReader> reader = std::make_shared<Csv::CsvMessageReader>();
};

TEST(LogViewer, IsAScreen) {
    engine::Session session;
    std::string complaints;
    // Collects whatever is worse than a plain log line. The handler refers to a local string, so
    // the earlier one has to be put back before the test ends.
    const engine::LogHandler earlier =
        engine::setLogHandler([&](engine::LogKind kind, std::string_view text, const Error*) {
            if (kind != engine::LogKind::Log) complaints += std::string(text) + "\n";
        });
    engine::registerEngineTypes(session.get<engine::TypeRegistry>());
    RegisterHostTypes(session.get<engine::TypeRegistry>());
    engine::SortingLayers::current().set({"Default", "OverAll"});
    engine::Node& camera = engine::Node::create("Camera");
    camera.setTag("MainCamera");
    camera.add<engine::Camera>();
    camera.add<engine::InputModule>();
    auto& root = engine::Node::create("Root").add<Root>();
    for (int i = 0; i < 300; ++i) {
        // Errors are 7, 57 and so on up to 257, six in all. 33 numbers leave 4 when divided by 9,
        // but 157 is already an error, which makes 32 warnings and 262 lines of information.
        const LogLevel level = i % 50 == 7  ? LogLevel::Error
                               : i % 9 == 4 ? LogLevel::Warning
                                            : LogLevel::Information;
        root.files->data +=
            Csv::Format(Message(level, i % 3 == 0 ? "Ads" : "App",
                                "<b>line</b> " + std::to_string(i) + (i == 2 ? "\none\ntwo\nthree" : ""))) +
            "\n";
    }
    // Created below the root, which is where the screen gets its services from.
    const engine::Node& screen = engine::instantiate(*engine::findTemplate("logs/viewer"), &root.node());
    Hand hand;
    hand.wait(0.3);
    const auto textOf = [](std::string_view node) {
        return Hand::find(node).get<engine::TextGraphic>()->text();
    };
    const auto firstLine = [&] { return textOf("Rows/Line"); };
    EXPECT_EQ(firstLine(), "[14:03:07][Ads] <b>line</b> 0");
    EXPECT_EQ(textOf("InfoCount") + " " + textOf("WarningCount") + " " + textOf("ErrorCount"), "262 32 6");
    hand.savePicture("log_viewer");

    // With information and warnings switched off only errors remain, and the first of those is
    // number 7.
    hand.tap("Levels/Info");
    hand.tap("Levels/Warnings");
    EXPECT_EQ(firstLine(), "[14:03:07][App] <b>line</b> 7");
    hand.tap("Rows/Line");
    EXPECT_EQ(textOf("Whole/Message"), "[14:03:07][App] <b>line</b> 7");
    hand.wait(0.3);
    hand.savePicture("log_viewer_message");
    hand.tap("Whole/CloseButton");

    // Information comes back while warnings stay off. The search then leaves the lines of Ads, and
    // the first 15 characters of a row are just the time and that category.
    hand.tap("Levels/Info");
    hand.tap("Search/Words");
    hand.type("ads");
    hand.tap("ToBottom");
    hand.wait(0.1);
    EXPECT_EQ(textOf("Rows/Line").substr(0, 15), "[14:03:07][Ads]");
    EXPECT_TRUE(Hand::find("ToTop").isActive());
    hand.tap("Copy");
    hand.tap("Clear");
    EXPECT_EQ(textOf("InfoCount"), "0");
    hand.tap("Paper/CloseButton");
    EXPECT_FALSE(screen.isActive());
    engine::setLogHandler(earlier);
    EXPECT_EQ(complaints, "");
}

}  // namespace
}  // namespace Kestrova::UI::Logs
