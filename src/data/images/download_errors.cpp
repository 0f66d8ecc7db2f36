/*
 * Turns what goes wrong while a picture is fetched into a DownloadFileException that tells the
 * kind, the stage, the picture's id and, where there is one, the cause. The public functions
 * choose kind and source and leave the rest to Make. Make also sets the type name by which From
 * later recognises such an error when it arrives as a plain Error, so both must use the same
 * constant. Where a stage doesn't settle the kind itself, IsWeakInternetConnectionException
 * decides between WeakInternet and Unknown.
 */
#include "data/images/download_errors.h"

#include "core/api/logging.h"
#include "data/api/http_client.h"
#include "engine/base/text.h"

namespace Kestrova::Assets {
namespace {

using engine::Error;
using engine::ErrorKind;
using Kind = DownloadFileKind;
using Source = DownloadErrorSource;

constexpr const char* errorName = "DownloadFileException";

DownloadFileException Make(Kind kind, Source source, const std::string& id, const std::string& text,
                           const std::optional<Error>& inner = {}) {
    // The kind goes in twice, as a word in the message and as a number in the last argument.
    Error error(ErrorKind::General,
                engine::enumName(kind) + ". " + engine::enumName(source) + ". For " + id + ": " + text, {},
                static_cast<int>(kind));
    error.withTypeName(errorName);
    if (inner) error.withInner(*inner);
    return DownloadFileException(error);
}

Kind KindOf(const Error& error) {
    return IsWeakInternetConnectionException(error) ? Kind::WeakInternet : Kind::Unknown;
}

}  // namespace

std::optional<DownloadFileException> DownloadFileException::From(const Error& error) {
    return error.typeName() == errorName ? std::optional(DownloadFileException(error)) : std::nullopt;
}

bool IsWeakInternetConnectionException(const Error& error) {
    if (Http::IsConnectionError(error)) return true;
    // A cancellation counts as a bad connection if its first inner error is an InvalidOperation.
    // Others go on to the checks below, where their text can still decide.
    if (error.isCancelled() && !error.inner().empty() &&
        error.inner().front().kind() == ErrorKind::InvalidOperation) {
        return true;
    }
    switch (error.kind()) {
        case ErrorKind::Socket:
        case ErrorKind::Web:
        case ErrorKind::IO:
        case ErrorKind::FileNotFound:
        case ErrorKind::Timeout:
            return true;
        default:
            break;
    }
    // Last resort for errors whose kind says nothing: parts of words are enough, so "Connection
    // refused" matches "connect".
    const std::string message = engine::toLowerInvariant(error.message());
    for (const char* word :
         {"network", "timeout", "connect", "socket", "dns", "could not resolve", "host not found"}) {
        if (message.find(word) != message.npos) return true;
    }
    // Follows the first inner error only, level by level, until one matches or there is none left.
    return !error.inner().empty() && IsWeakInternetConnectionException(error.inner().front());
}

DownloadFileException RequestException(const std::string& id, const Error& error) {
    return Make(KindOf(error), Source::Request, id, error.message() + ".", error);
}

DownloadFileException UnrecognizedCancellation(const std::string& id, const Error& error) {
    // The cancellation itself says little, so its first inner error, if there is one, supplies
    // both the text and the cause.
    const Error& reason = error.inner().empty() ? error : error.inner().front();
    return Make(Kind::WeakInternet, Source::UnknownOce, id, reason.message() + ".", reason);
}

DownloadFileException TimeoutException(const std::string& id, engine::TimeSpan timeout) {
    return Make(Kind::WeakInternet, Source::Timeout, id,
                "Timeout: " + Logging::LogValue(timeout).ToString() + ".");
}

DownloadFileException ProtocolException(const std::string& id, const Error& error, int statusCode) {
    // The status comes before the error: 403 and 404 have fixed kinds, while a 500 is judged by
    // its error and becomes WeakInternet if the message mentions a timeout.
    const Kind kind = statusCode == 403   ? Kind::Forbidden
                      : statusCode == 404 ? Kind::NotFound
                                          : KindOf(error);
    return Make(kind, Source::Protocol, id, engine::httpStatusName(statusCode) + " " + error.message() + ".",
                error);
}

DownloadFileException FileException(const std::string& id, const Error& error, int statusCode) {
    return Make(Kind::Validation, Source::File, id,
                engine::httpStatusName(statusCode) + " " + error.message() + ".", error);
}

DownloadFileException ContentException(const std::string& id, const std::string& text) {
    return Make(Kind::Validation, Source::Content, id, text);
}

DownloadFileException ContentException(const std::string& id, const std::string& text, const Error& error) {
    return Make(Kind::Validation, Source::Content, id, text + " " + error.message() + ".", error);
}

}  // namespace Kestrova::Assets
