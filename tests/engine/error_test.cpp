/*
 * Checks that an Error keeps its name, code and chain of causes when it is thrown and caught again
 * as a value, and that a standard exception becomes an Error too.
 */
#include "engine/base/error.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace engine {
namespace {

TEST(Error, KeepsItsCausesAndItsOwnNameWhenItIsRethrownAsAValue) {
    Error cause(ErrorKind::Socket, "refused", "host", 111);
    Error thrown = Error(ErrorKind::HttpRequest, "no answer").withInner(cause).withTypeName("TeamsException");
    try {
        throw thrown;
    } catch (...) {
        // Error::current() reads the exception being handled, so it belongs inside a catch block.
        const Error caught = Error::current();
        EXPECT_EQ(caught.typeName(), "TeamsException");
        EXPECT_EQ(caught.innermost().code(), 111);
        EXPECT_EQ(caught.text(), "TeamsException: no answer\n ---> SocketException: refused (host)");
    }
}

TEST(Error, TakesInWhatOthersThrow) {
    try {
        throw std::out_of_range("index 7");
    } catch (...) {
        EXPECT_EQ(Error::current().message(), "index 7");
    }
}

}  // namespace
}  // namespace engine
