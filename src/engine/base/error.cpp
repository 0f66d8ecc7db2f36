/*
 * Implements an error as a handle to shared, constant data. Constructors fill a Data block and
 * then give up write access to it, so copies of an Error are cheap and can't change each other.
 * The functions that add something copy the block, change the copy and point this one Error at it.
 * Foreign exceptions enter through from, and text writes an error out together with its causes.
 */
#include "engine/base/error.h"

#include <cstring>
#include <new>
#include <utility>

namespace engine {
namespace {

// Both views refer to string literals, so they stay valid after factsOf returns.
struct KindFacts {
    std::string_view typeName;
    std::string_view message;
};

KindFacts factsOf(ErrorKind kind) {
    switch (kind) {
        case ErrorKind::General:
            return {"Exception", "An error occurred."};
        case ErrorKind::Argument:
            return {"ArgumentException", "Value does not fall within the expected range."};
        case ErrorKind::ArgumentNull:
            return {"ArgumentNullException", "Value cannot be null."};
        case ErrorKind::ArgumentOutOfRange:
            return {"ArgumentOutOfRangeException",
                    "Specified argument was out of the range of valid values."};
        case ErrorKind::InvalidOperation:
            return {"InvalidOperationException",
                    "Operation is not valid due to the current state of the object."};
        case ErrorKind::ObjectDisposed:
            return {"ObjectDisposedException", "Cannot access a disposed object."};
        case ErrorKind::NotSupported:
            return {"NotSupportedException", "Specified method is not supported."};
        case ErrorKind::NotImplemented:
            return {"NotImplementedException", "The method or operation is not implemented."};
        case ErrorKind::KeyNotFound:
            return {"KeyNotFoundException", "The given key was not present."};
        // Shares its type name with Argument, so the name alone doesn't tell the kind; kind()
        // does.
        case ErrorKind::DuplicateKey:
            return {"ArgumentException", "An item with the same key has already been added."};
        case ErrorKind::InvalidCast:
            return {"InvalidCastException", "Specified cast is not valid."};
        case ErrorKind::IndexOutOfRange:
            return {"IndexOutOfRangeException", "Index was outside the bounds of the array."};
        case ErrorKind::Format:
            return {"FormatException", "Input string was not in a correct format."};
        case ErrorKind::InvalidData:
            return {"InvalidDataException", "Found invalid data while decoding."};
        case ErrorKind::Overflow:
            return {"OverflowException", "Arithmetic operation resulted in an overflow."};
        case ErrorKind::NullReference:
            return {"NullReferenceException", "Object reference not set to an instance of an object."};
        case ErrorKind::Timeout:
            return {"TimeoutException", "The operation has timed out."};
        case ErrorKind::Cancelled:
            return {"OperationCanceledException", "The operation was canceled."};
        case ErrorKind::IO:
            return {"IOException", "I/O error occurred."};
        case ErrorKind::FileNotFound:
            return {"FileNotFoundException", "Unable to find the specified file."};
        case ErrorKind::UnauthorizedAccess:
            return {"UnauthorizedAccessException", "Attempted to perform an unauthorized operation."};
        case ErrorKind::Socket:
            return {"SocketException", "A socket operation failed."};
        case ErrorKind::HttpRequest:
            return {"HttpRequestException", "The request failed."};
        case ErrorKind::Web:
            return {"WebException", "The request failed."};
        case ErrorKind::Aggregate:
            return {"AggregateException", "One or more errors occurred."};
    }
    // Reached when the value is none of the listed kinds, such as a number cast to ErrorKind.
    return {"Exception", "An error occurred."};
}

}  // namespace

// Reached only through a pointer to const once an Error holds it. The errors in inner are handles
// too, so copying this block copies no nested blocks.
struct Error::Data {
    ErrorKind kind = ErrorKind::General;
    std::string message;
    std::string subject;
    int code = 0;
    std::vector<Error> inner;
    std::shared_ptr<const void> token;
    std::string typeName;
};

Error::Error(std::string message) : Error(ErrorKind::General, std::move(message)) {}

Error::Error(ErrorKind kind, std::string message, std::string subject, int code) {
    auto data = std::make_shared<Data>();
    data->kind = kind;
    // An empty message is replaced by the kind's own text, so leaving it out and passing "" are
    // the same.
    data->message = message.empty() ? std::string(factsOf(kind).message) : std::move(message);
    data->subject = std::move(subject);
    data->code = code;
    data_ = std::move(data);
}

// A vector as the third argument selects this constructor, a string the one above. Subject and
// code stay empty and 0.
Error::Error(ErrorKind kind, std::string message, std::vector<Error> inner) {
    auto data = std::make_shared<Data>();
    data->kind = kind;
    data->message = message.empty() ? std::string(factsOf(kind).message) : std::move(message);
    data->inner = std::move(inner);
    data_ = std::move(data);
}

// Outside a catch block there is no current exception, and the result is the NullReference error
// that from gives for a null pointer.
Error Error::current() {
    return from(std::current_exception());
}

Error Error::from(const std::exception_ptr& error) {
    if (!error) return Error(ErrorKind::NullReference);
    // Rethrowing is how the type behind an exception_ptr is found. The handlers go from special to
    // general: Error and bad_alloc both derive from std::exception, and a handler for that placed
    // first would reduce them to their what() text.
    try {
        std::rethrow_exception(error);
    } catch (const Error& known) {
        // Copies the Error part of a derived error, which shares the same data and so keeps kind,
        // causes and type name.
        return known;
    } catch (const std::bad_alloc&) {
        return Error("Out of memory.").withTypeName("OutOfMemoryException");
    } catch (const std::exception& other) {
        return Error(other.what());
    } catch (...) {
        return Error("Unknown error.");
    }
}

// The name comes first here, but the constructor takes the message first.
Error Error::argument(std::string name, std::string message) {
    return Error(ErrorKind::Argument, std::move(message), std::move(name));
}

Error Error::argumentNull(std::string name) {
    return Error(ErrorKind::ArgumentNull, {}, std::move(name));
}

Error Error::outOfRange(std::string name, std::string message) {
    return Error(ErrorKind::ArgumentOutOfRange, std::move(message), std::move(name));
}

Error Error::invalidOperation(std::string message) {
    return Error(ErrorKind::InvalidOperation, std::move(message));
}

Error Error::disposed(std::string objectName) {
    return Error(ErrorKind::ObjectDisposed, {}, std::move(objectName));
}

Error Error::cancelled(std::shared_ptr<const void> token) {
    Error error(ErrorKind::Cancelled);
    // The constructor has no parameter for a token and the finished data is constant, so a copy
    // receives it.
    auto data = std::make_shared<Data>(*error.data_);
    data->token = std::move(token);
    error.data_ = std::move(data);
    return error;
}

Error Error::aggregate(std::vector<Error> inner) {
    return Error(ErrorKind::Aggregate, {}, std::move(inner));
}

// This and the other accessors read data_ unchecked: an Error that has been moved from holds none
// and mustn't be asked. References they return last as long as some Error holds the same data.
ErrorKind Error::kind() const {
    return data_->kind;
}
const std::string& Error::message() const {
    return data_->message;
}
const std::string& Error::subject() const {
    return data_->subject;
}
int Error::code() const {
    return data_->code;
}
const std::vector<Error>& Error::inner() const {
    return data_->inner;
}
const std::shared_ptr<const void>& Error::token() const {
    return data_->token;
}

// Follows the first cause at each level and ignores its siblings: for an aggregate of A, caused by
// B, and C the result is B. Without causes it is this error itself, so the reference must not
// outlive it.
const Error& Error::innermost() const {
    const Error* error = this;
    while (!error->inner().empty()) error = &error->inner().front();
    return *error;
}

std::string_view Error::typeName() const {
    // A name set with withTypeName wins over the kind's. The view then points into data_, and can
    // be left dangling when this Error is changed or destroyed.
    return data_->typeName.empty() ? factsOf(data_->kind).typeName : std::string_view(data_->typeName);
}

// Changes this Error alone; copies made earlier keep the old block and the old name.
Error& Error::withTypeName(std::string name) {
    auto data = std::make_shared<Data>(*data_);
    data->typeName = std::move(name);
    data_ = std::move(data);
    return *this;
}

Error& Error::withInner(Error inner) {
    auto data = std::make_shared<Data>(*data_);
    // Added at the end, so innermost still follows the cause that was there first. Even an error
    // added to itself makes no cycle, because the parameter holds the block from before the
    // change.
    data->inner.push_back(std::move(inner));
    data_ = std::move(data);
    return *this;
}

// An argument error about "size" reads "ArgumentException: Value does not fall within the expected
// range. (size)". The code isn't part of the text.
std::string Error::text() const {
    std::string text(typeName());
    text += ": ";
    text += message();
    if (!subject().empty()) text += " (" + subject() + ")";
    // Each cause writes its own causes before the next sibling follows. Nothing is indented, so
    // the depth can't be read from the lines.
    for (const Error& cause : inner()) text += "\n ---> " + cause.text();
    return text;
}

const char* Error::what() const noexcept {
    // Only the message, without type or causes. The pointer leads into the shared data, so nothing
    // is allocated that could throw, and it is valid while that data is held.
    return data_->message.c_str();
}

}  // namespace engine
