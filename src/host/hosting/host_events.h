/*
 * Holds the log lines of the host as constants and writes them through `Write`. Lines of the host
 * itself stand alone, while those of an initializer come in sets of four, one set for start-up and
 * one for the host. The code that runs initializers is given a set and needn't know which kind it
 * is running.
 */
#pragma once

#include "core/api/logging.h"

namespace Kestrova::Hosting {

// One kind of log line of the host and its initializers.
struct HostEvent {
    Logging::LogLevel Level;
    Logging::EventId Id;
    // The names in braces stand for the arguments of `Write`, in the same order.
    const char* Template;
};

namespace HostEvents {

using enum Logging::LogLevel;

inline constexpr HostEvent HostInitializeStarted{
    Trace, {780143714, "HostInitializeStarted"}, "Host initialize started"};
inline constexpr HostEvent HostInitializeCompleted{
    Trace, {776414958, "HostInitializeCompleted"}, "Host initialize completed"};
inline constexpr HostEvent HostInitializeCancelled{
    Warning, {1638027292, "HostInitializeCancelled"}, "Host initialize cancelled"};
// `Error` is the log level brought in by `using enum`, not `engine::Error`.
inline constexpr HostEvent HostInitializeFailed{
    Error, {479537228, "HostInitializeFailed"}, "Host initialize failed: {Reason}"};
inline constexpr HostEvent HostedServiceStarted{
    Trace, {1627740350, "HostedServiceStarted"}, "Starting hosted service: {ServiceName}"};
inline constexpr HostEvent HostedServiceFailed{
    Error, {1547001004, "HostedServiceFailed"}, "Hosted service {ServiceName} failed to start: {Reason}"};

}  // namespace HostEvents

// The lines of one initializer's run.
struct InitializerEvents {
    // A run writes `Started` and then one of the other three. If the token was cancelled
    // beforehand, `Cancelled` is the only line.
    HostEvent Started, Completed, Cancelled, Failed;
};

inline constexpr InitializerEvents StartupInitializerEvents{
    {Logging::LogLevel::Trace,
     {581714439, "StartupInitializerStarted"},
     "Startup initializer started: {InitializerName} (AwaitMode: {AwaitMode})"},
    {Logging::LogLevel::Trace,
     {1312826747, "StartupInitializerCompleted"},
     "Startup initializer completed: {InitializerName}"},
    {Logging::LogLevel::Warning,
     {1925998735, "StartupInitializerCancelled"},
     "Startup initializer cancelled: {InitializerName}"},
    {Logging::LogLevel::Error,
     {1656174329, "StartupInitializerFailed"},
     "Startup initializer {InitializerName} failed: {Reason}"}};

// The placeholders must stay the same, and in the same order, as in the start-up set, because one
// piece of code fills both.
inline constexpr InitializerEvents HostInitializerEvents{
    {Logging::LogLevel::Trace,
     {2109252466, "HostInitializerStarted"},
     "Host initializer started: {InitializerName} (AwaitMode: {AwaitMode})"},
    {Logging::LogLevel::Trace,
     {1553507198, "HostInitializerCompleted"},
     "Host initializer completed: {InitializerName}"},
    {Logging::LogLevel::Warning,
     {1290312052, "HostInitializerCancelled"},
     "Host initializer cancelled: {InitializerName}"},
    {Logging::LogLevel::Error,
     {1221157252, "HostInitializerFailed"},
     "Host initializer {InitializerName} failed: {Reason}"}};

// `error` is empty for lines without a failure; callers pass `{}`. The reason in the text is a
// separate argument, so a failure is passed both as the error and as its message.
template <class... Args>
void Write(Logging::ILogger& logger, const HostEvent& event, const std::optional<engine::Error>& error,
           const Args&... args) {
    Logging::Log(logger, event.Level, event.Id, error, event.Template, args...);
}

}  // namespace Kestrova::Hosting
