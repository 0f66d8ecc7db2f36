#pragma once

#include <string>
#include <string_view>

#include "engine/http/http.h"

namespace engine {

// A form of many texts and files, as browsers send it ("multipart/form-data").
class HttpForm {
public:
    HttpForm();
    // Plain text; with a file's name if it's one. The names are the program's own.
    void add(std::string_view name, std::string_view text, std::string_view fileName = {});
    HttpContent content() const;

private:
    std::string boundary_, data_;
};

// The same content, packed, with its headers.
HttpContent gzipped(HttpContent content);

}  // namespace engine
