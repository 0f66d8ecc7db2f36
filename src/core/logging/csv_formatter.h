#pragma once

#include <string>

#include "core/logging/logger_factory.h"

namespace Kestrova::Logging::Formatters::Csv {

// One line of the log file, without its end:
//
//     time,level,thread,event,category,text,template,trace-span[,@x,error][,name,value]...
//
// The time is in Unix milliseconds, the level a letter, the main thread empty. The template stands only where it
// differs from the text. Fields with commas, quotes or line breaks stand in quotes.
std::string Format(const LoggerMessage& message);

}  // namespace Kestrova::Logging::Formatters::Csv
