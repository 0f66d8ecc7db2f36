#pragma once

#include "data/api/images.h"

namespace Kestrova::Assets {

// Where in fetching a picture it went wrong; part of the message.
ENGINE_ENUM(DownloadErrorSource, int, Request = 0, UnknownOce = 1, Timeout = 2, Protocol = 3, File = 4,
            Content = 5)

// The connection is bad rather than the picture.
bool IsWeakInternetConnectionException(const engine::Error& error);

DownloadFileException RequestException(const std::string& id, const engine::Error& error);
DownloadFileException UnrecognizedCancellation(const std::string& id, const engine::Error& error);
DownloadFileException TimeoutException(const std::string& id, engine::TimeSpan timeout);
DownloadFileException ProtocolException(const std::string& id, const engine::Error& error, int statusCode);
DownloadFileException FileException(const std::string& id, const engine::Error& error, int statusCode);
DownloadFileException ContentException(const std::string& id, const std::string& text);
DownloadFileException ContentException(const std::string& id, const std::string& text,
                                       const engine::Error& error);

}  // namespace Kestrova::Assets
