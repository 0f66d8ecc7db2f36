#pragma once

#include <string_view>

#include "core/logging/logger_factory.h"
#include "engine/base/object.h"

namespace Kestrova::Logging {

// Reads log lines back.
class ILoggerMessageReader {
public:
    virtual ~ILoggerMessageReader() = default;
    // Takes the next message from the text's start; false at its end.
    virtual bool TryRead(std::string_view& text, LoggerMessage& message) const = 0;
};

}  // namespace Kestrova::Logging

namespace Kestrova::Logging::Formatters::Csv {

// The lines of `Format`. A copy of a running log may begin or end in the midst of a line: what isn't the beginning of
// one is passed over, and of the last one counts what is there.
class CsvMessageReader final : public engine::Object, public ILoggerMessageReader {
public:
    bool TryRead(std::string_view& text, LoggerMessage& message) const override;
};

}  // namespace Kestrova::Logging::Formatters::Csv
