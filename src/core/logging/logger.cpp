#include "core/api/logging.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace Kestrova::Logging {
namespace {

std::string withSeparators(double value) {
    char digits[400];
    std::snprintf(digits, sizeof digits, "%.2f", std::abs(value));
    std::string text = digits;
    for (std::size_t at = text.size() - 3; at > 3 && std::isfinite(value);) text.insert(at -= 3, ",");
    return value < 0 && text.find_first_not_of("0.,") != std::string::npos ? "-" + text : text;
}

std::string spanText(engine::TimeSpan span) {
    const std::int64_t ticks = span.ticks();
    const std::uint64_t size =
        ticks < 0 ? 0 - static_cast<std::uint64_t>(ticks) : static_cast<std::uint64_t>(ticks);
    const std::uint64_t seconds = size / engine::TimeSpan::ticksPerSecond;
    char text[64];
    int length = std::snprintf(text, sizeof text, "%s", ticks < 0 ? "-" : "");
    if (const std::uint64_t days = seconds / 86400) {
        length += std::snprintf(text + length, sizeof text - static_cast<std::size_t>(length), "%llu.",
                                static_cast<unsigned long long>(days));
    }
    length += std::snprintf(text + length, sizeof text - static_cast<std::size_t>(length), "%02d:%02d:%02d",
                            static_cast<int>(seconds / 3600 % 24), static_cast<int>(seconds / 60 % 60),
                            static_cast<int>(seconds % 60));
    if (const std::uint64_t fraction = size % engine::TimeSpan::ticksPerSecond) {
        std::snprintf(text + length, sizeof text - static_cast<std::size_t>(length), ".%07d",
                      static_cast<int>(fraction));
    }
    return text;
}

}  // namespace

std::string LogValue::ToString(std::string_view format) const {
    struct Printer {
        std::string_view format;
        std::string operator()(std::monostate) const { return {}; }
        std::string operator()(bool flag) const { return flag ? "True" : "False"; }
        std::string operator()(std::int64_t number) const {
            return format == "N" ? withSeparators(static_cast<double>(number)) : std::to_string(number);
        }
        std::string operator()(double number) const {
            if (format == "N") return withSeparators(number);
            char text[64];
            return std::string(text, std::to_chars(text, text + sizeof text, number).ptr);
        }
        std::string operator()(engine::TimeSpan span) const { return spanText(span); }
        std::string operator()(const std::string& text) const { return text; }
    };
    return std::visit(Printer{format}, _value);
}

void WriteTemplate(ILogger& logger, LogLevel level, EventId event, const std::optional<engine::Error>& error,
                   std::string_view messageTemplate, std::initializer_list<LogValue> values) {
    LogEntry entry{level, event, {}, messageTemplate, {}, error};
    const LogValue* value = values.begin();
    std::string_view rest = messageTemplate;
    while (value != values.end()) {
        const std::size_t open = rest.find('{');
        const std::size_t close = rest.find('}', open);
        if (close == std::string_view::npos) break;
        const std::string_view hole = rest.substr(open + 1, close - open - 1);
        const std::size_t colon = hole.find(':');
        entry.Text += rest.substr(0, open);
        entry.Text +=
            value->ToString(colon == std::string_view::npos ? std::string_view() : hole.substr(colon + 1));
        entry.Properties.emplace_back(std::string(hole.substr(0, colon)), *value++);
        rest.remove_prefix(close + 1);
    }
    entry.Text += rest;
    logger.Write(std::move(entry));
}

void Write(ILogger& logger, LogLevel level, std::string text, const std::optional<engine::Error>& error) {
    if (logger.IsEnabled(level)) logger.Write({level, {}, std::move(text), {}, {}, error});
}

void UnhandledException(ILogger& logger, const engine::Error& error, std::string_view methodName) {
    LogEntry entry{LogLevel::Error, {0, "UnhandledException"}, "Unhandled exception", {}, {}, error};
    if (!methodName.empty()) {
        entry.Text += " at " + std::string(methodName);
        entry.Properties.emplace_back("MethodName", methodName);
    }
    logger.Write(std::move(entry));
}

}  // namespace Kestrova::Logging
