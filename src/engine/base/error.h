#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class ErrorKind {
    General,
    Argument,
    ArgumentNull,
    ArgumentOutOfRange,
    InvalidOperation,
    ObjectDisposed,
    NotSupported,
    NotImplemented,
    KeyNotFound,
    DuplicateKey,
    InvalidCast,
    IndexOutOfRange,
    Format,
    InvalidData,
    Overflow,
    NullReference,
    Timeout,
    Cancelled,
    IO,
    FileNotFound,
    UnauthorizedAccess,
    Socket,
    HttpRequest,
    Web,
    Aggregate,
};

// The one error of the whole system: a kind, a message, the name of the argument, object or file that it is
// about, a code (errno, HTTP status) and the errors that caused it. A value: copies share what they hold, so one
// error can be kept, logged and handed to many waiters. A subsystem's own errors derive from it, add no data
// members that matter, and name themselves with `typeName`, so that a copy into Error loses nothing.
class Error : public std::exception {
public:
    explicit Error(std::string message);
    explicit Error(ErrorKind kind, std::string message = {}, std::string subject = {}, int code = 0);
    Error(ErrorKind kind, std::string message, std::vector<Error> inner);

    // The error that is being handled, whatever its type; call it in a catch block.
    static Error current();
    static Error from(const std::exception_ptr& error);
    static Error argument(std::string name, std::string message = {});
    static Error argumentNull(std::string name);
    static Error outOfRange(std::string name, std::string message = {});
    static Error invalidOperation(std::string message);
    static Error disposed(std::string objectName);
    static Error cancelled(std::shared_ptr<const void> token = {});
    static Error aggregate(std::vector<Error> inner);

    ErrorKind kind() const;
    const std::string& message() const;
    const std::string& subject() const;
    int code() const;
    const std::vector<Error>& inner() const;
    const Error& innermost() const;
    bool isCancelled() const { return kind() == ErrorKind::Cancelled; }
    // What a cancellation was asked by; compared by identity.
    const std::shared_ptr<const void>& token() const;

    // The name that logs and analytics show, such as "InvalidOperationException".
    std::string_view typeName() const;
    Error& withTypeName(std::string name);
    Error& withInner(Error inner);

    // "Type: message" with the causes behind it, one a line.
    std::string text() const;
    const char* what() const noexcept override;

private:
    struct Data;
    std::shared_ptr<const Data> data_;
};

}  // namespace engine
