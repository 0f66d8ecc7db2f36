/*
 * Gives the data tests their common tools: a transport that answers from a function, a fixture
 * with a session and files of its own, an archive packer and a way to compare errors as text.
 * Tests start a task and hand it to Finish or Result, which run the session until it is done.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <string>
#include <utility>

#include "data/api/http_factory.h"
#include "engine/base/async.h"
#include "engine/files/zip.h"
#include "engine/http/transports.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"

namespace Kestrova::Testing {

// Answers requests as the test says, and keeps them.
class FakeTransport final : public engine::HttpHandler {
public:
    using Answer =
        std::function<engine::Task<engine::HttpResponsePtr>(engine::HttpRequestPtr, engine::CancelToken)>;
    explicit FakeTransport(Answer answer) : answer(std::move(answer)) {}
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override {
        // Kept before the answer is asked for, since the request is moved away in the next step.
        requests.push_back(request);
        return answer(std::move(request), std::move(token));
    }
    void dispose() override { ++disposals; }

    Answer answer;
    std::vector<engine::HttpRequestPtr> requests;
    int disposals = 0;
};

// A session whose files lie in a folder of its own.
class SessionTest : public ::testing::Test {
protected:
    SessionTest() { folder.useForSession(); }

    // Its outcome; time passes quickly.
    template <class T>
    engine::Task<T> Finish(engine::Task<T> task) {
        // An expectation rather than an assertion, because ASSERT_TRUE can't be used in a function
        // that returns a value. The task is returned even if it is still running.
        EXPECT_TRUE(session.runUntil([&] { return task.isDone(); })) << "The task doesn't end.";
        return task;
    }
    // An error in the task is thrown from here, so ErrorOf can wrap a call of it.
    template <class T>
    T Result(engine::Task<T> task) {
        return Finish(std::move(task)).result();
    }

    // Declared before the session and so destroyed after it: the files are there until the session
    // has ended.
    TemporaryFolder folder;
    engine::Session session;
    LogRecorder log;
};

inline std::string PackArchive(std::initializer_list<std::pair<std::string, std::string>> entries) {
    engine::ZipWriter writer;
    for (const auto& [name, text] : entries) writer.add(name, text);
    return writer.pack();
}

// The kind and message of what a call throws; empty when it doesn't.
template <class Call>
std::string ErrorOf(Call&& call) {
    try {
        call();
    } catch (const engine::Error& error) {
        // For example "FileNotFoundException: ZIP entry for tag none not found [none.json]"; the
        // brackets are left out without a subject. Exceptions that are no engine::Error pass
        // through.
        return std::string(error.typeName()) + ": " + error.message() +
               (error.subject().empty() ? "" : " [" + error.subject() + "]");
    }
    return {};
}

}  // namespace Kestrova::Testing
