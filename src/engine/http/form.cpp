/*
 * Builds a multipart body as text, each part opened by the same boundary from the constructor. The
 * closing boundary is added only to the copy that content returns, so more parts can follow.
 */
#include "engine/http/form.h"

#include "engine/base/compress.h"
#include "engine/base/format.h"
#include "engine/base/random.h"

namespace engine {

HttpForm::HttpForm() : boundary_(newId32()) {}

void HttpForm::add(std::string_view name, std::string_view text, std::string_view fileName) {
    data_ += format(
        "--{0}\r\nContent-Type: text/plain; charset=utf-8\r\nContent-Disposition: form-data; name=\"{1}\"",
        {boundary_, name});
    if (!fileName.empty()) data_ += format("; filename=\"{0}\"", {fileName});
    data_ += "\r\n\r\n";
    data_ += text;
    data_ += "\r\n";
}

HttpContent HttpForm::content() const {
    return HttpContent(data_ + "--" + boundary_ + "--\r\n",
                       "multipart/form-data; boundary=\"" + boundary_ + "\"");
}

HttpContent gzipped(HttpContent content) {
    content.data = gzip(content.data);
    // The old length counts the unpacked bytes and would be wrong for the packed ones.
    content.headers.remove("Content-Length");
    content.headers.add("Content-Encoding", "gzip");
    return content;
}

}  // namespace engine
