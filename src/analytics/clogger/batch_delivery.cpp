/*
 * Brings event lines to the back end by way of batch files, so that they outlast a failed request.
 * Start runs a scan for batches left in the folder and then two endless loops. WriteLoop has the
 * writer put added lines into files and queues each closed batch; SendLoop takes the queue from
 * its front, one batch at a time. The loops share the send queue and wake each other through
 * signals, with a time limit on each wait. Stop ends both and writes out what is still waiting.
 */
#include "analytics/clogger/batch_delivery.h"

#include <utility>

#include "data/images/download_errors.h"
#include "engine/base/async.h"
#include "engine/http/form.h"

namespace Kestrova::Analytics::CLogger {

using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::Task;
using engine::TimeSpan;
using Logging::Log;
using Logging::LogLevel;

namespace {

// What couldn't be sent for so long isn't sent any more.
engine::DateTime OldestWanted() {
    // The limit moves with the clock: on the 15th, a file last changed before the same hour of the
    // 8th is too old. It serves both the scan at the start and the check before each sending.
    return engine::utcNow() - TimeSpan::fromDays(7);
}

}  // namespace

// The writer is made from the member, as the parameter has been moved from by then. Members are
// set up in the order of their declaration, so _settings has to be declared before _writer.
BatchDelivery::BatchDelivery(std::unique_ptr<Logging::ILogger> logger,
                             std::shared_ptr<engine::HttpClient> httpClient, Settings settings,
                             std::function<engine::Uri()> getUrl)
    : _logger(std::move(logger)),
      _httpClient(std::move(httpClient)),
      _settings(std::move(settings)),
      _getUrl(std::move(getUrl)),
      _writer(std::make_shared<BatchWriter>(_settings.Folder, _settings.MaxEventsPerBatch)) {}

// The object must be owned by a shared_ptr. The loops hold it too, so it lives on until Stop has
// ended them. Call this once, as each call starts its own pair of loops.
void BatchDelivery::Start(std::function<void(const BatchScan&)> found) {
    Run(shared_from_this(), std::move(found)).forget();
}

void BatchDelivery::Add(BatchLine line) {
    _writer->Add(std::move(line));
    // Only after the line is with the writer, so that the loop finds it when it wakes.
    _lineAdded.Release();
}

void BatchDelivery::Stop() {
    if (_stop.isCancelled()) return;
    // Cancelled before the client is disposed: a request that breaks off because of it is then
    // taken for a stop by SendFirst and not logged as a failure.
    _stop.cancel();
    _httpClient->dispose();
    // Done here and not by the loop, which is ending. What is written now isn't queued any more.
    if (const auto failure = _writer->WriteWaiting().Failure) Logging::UnhandledException(*_logger, *failure);
    _writer->CloseBatch();
}

Task<void> BatchDelivery::Run(Self self, std::function<void(const BatchScan&)> found) {
    // Holds copies of the paths and the date, so the work on the pool doesn't touch the object.
    const auto work = [folder = self->_settings.Folder, oldFolder = self->_settings.OldFolder,
                       cutOff = OldestWanted()] {
        std::optional<Error> failure;
        try {
            engine::files::removeFolder(oldFolder);
        } catch (...) {
            // Kept and logged later, so that a folder that can't be removed doesn't prevent the
            // scan.
            failure = Error::current();
        }
        return std::pair(ScanBatches(folder, cutOff), failure);
    };
    try {
        const auto [scan, failure] = co_await engine::runOnPool(work, self->_stop.token());
        if (self->_stop.isCancelled()) co_return;
        if (failure) Logging::Error(*self->_logger, "Unable to delete old analytics folder.", failure);
        for (const Error& error : scan.Failures) {
            Logging::Error(*self->_logger, "Unable to delete old analytics file.", error);
        }
        // Replaces the whole queue, which loses nothing only because the loops that add to it
        // haven't started yet.
        self->_sendQueue = scan.Batches;
        found(scan);
    } catch (...) {
        if (!self->_stop.isCancelled()) Logging::UnhandledException(*self->_logger, Error::current());
    }
    // Reached after a failed scan as well, so new events are still written and sent.
    WriteLoop(self).forget();
    SendLoop(self).forget();
}

Task<void> BatchDelivery::WriteLoop(Self self) {
    const CancelToken token = self->_stop.token();
    while (true) {
        // Ends with a new line or when the interval is over. Each line starts the wait anew, so a
        // wait without lines means a full interval of quiet.
        co_await self->_lineAdded.WaitAsync(self->_settings.SendInterval, token);
        token.throwIfCancelled();
        const bool hasLines = self->_lineAdded.TakeAll();
        BatchWriter::Written written;
        if (hasLines) {
            written = co_await engine::runOnPool([writer = self->_writer] { return writer->WriteWaiting(); });
        }
        token.throwIfCancelled();
        if (written.Failure) Logging::UnhandledException(*self->_logger, *written.Failure);
        for (std::string& batch : written.FullBatches) {
            self->Enqueue(std::move(batch));
            // Wakes the sender at once only while the queue is short. Three full batches on an
            // empty queue give two signals; the third waits for the sender's cooldown.
            if (self->_sendQueue.size() <= 2) self->_batchClosed.Release();
        }
        // While others wait to be sent, a batch goes on collecting.
        if (!self->_sendQueue.empty() || (hasLines && !written.HasConversion)) continue;
        // Reached with an empty queue when a conversion has just been written, which shouldn't
        // wait, or when no line came in the interval. Other lines stay in the open batch until it
        // is full or things go quiet.
        if (std::optional<std::string> batch = self->_writer->CloseBatch()) {
            self->Enqueue(std::move(*batch));
            self->_batchClosed.Release();
        }
    }
}

void BatchDelivery::Enqueue(std::string batch) {
    _sendQueue.push_back(std::move(batch));
}

Task<void> BatchDelivery::SendLoop(Self self) {
    const CancelToken token = self->_stop.token();
    while (true) {
        // The cooldown is also the retry: a batch that couldn't be sent gives no new signal, and
        // is tried again when this wait runs out. Batches found by the scan start the same way.
        co_await self->_batchClosed.WaitAsync(self->_settings.SendCooldown, token);
        token.throwIfCancelled();
        self->_batchClosed.Take();
        if (!self->_sendQueue.empty()) co_await SendFirst(self);
    }
}

Task<void> BatchDelivery::SendFirst(Self self) {
    const CancelToken token = self->_stop.token();
    Logging::ILogger& logger = *self->_logger;
    // A copy, as the entry is popped before the path is last used. New batches are only added at
    // the back, so the front is still this one after each wait.
    const std::string path = self->_sendQueue.front();
    const std::string name = engine::files::nameOf(path);
    Logging::Trace(logger, "Got file JsonLines to send " + name);
    auto request = std::make_shared<engine::HttpRequest>("POST", self->_getUrl());
    try {
        if (engine::files::modified(path) < OldestWanted()) {
            engine::files::remove(path);
            self->_sendQueue.pop_front();
            co_return;
        }
        request->content = co_await engine::runOnPool([path] {
            return engine::gzipped(engine::HttpContent(engine::files::readAll(path), "application/jsonl"));
        });
    } catch (...) {
        // Gone, or not to be read: the others don't wait for it.
        Logging::Error(logger, "Unable to read the analytics file " + name + ".", Error::current());
        self->_sendQueue.pop_front();
        co_return;
    }
    token.throwIfCancelled();
    engine::HttpResponsePtr response;
    try {
        response = co_await self->_httpClient->send(request, token);
    } catch (...) {
        const Error error = Error::current();
        // After Stop the failure is no news, and this ends the loop without logging it.
        token.throwIfCancelled();
        self->LogSendFailure(error);
        // The batch hasn't been popped, so it stays first and its file stays on disk.
        co_return;
    }
    token.throwIfCancelled();
    // From here on there is an answer. Only 200 counts as delivered; with 500, or even 204, the
    // batch goes to the back and comes round again until the age check above removes it.
    self->_sendQueue.pop_front();
    if (response->status == 200) {
        Logging::Info(logger, "Logs request for JsonLines file " + name + " is successfully sent.");
        try {
            engine::files::remove(path);
        } catch (...) {
            Logging::Error(logger, "Unable to delete the analytics file " + name + ".", Error::current());
        }
        co_return;
    }
    const std::string answer = response->content ? response->content->data : std::string();
    Logging::Warning(logger, "Logs request for file " + name + " is sent. Response code: " +
                                 engine::httpStatusName(response->status) + ", " + answer.substr(0, 1000));
    // It may be this very file that the back end doesn't take: the others come first now.
    self->_sendQueue.push_back(path);
}

void BatchDelivery::LogSendFailure(const Error& error) {
    // Chooses only how loudly to log; the batch stays queued in each case. A stop never gets here,
    // so a cancellation at this point came from elsewhere. Weak connections are told apart before
    // other HTTP errors, as they are to be expected and aren't logged as errors.
    if (error.isCancelled()) {
        Log(*_logger, LogLevel::Information, {},
            "Unexpected oce during sending request. Waiting for next attempt. Message: {message}",
            error.message());
    } else if (error.kind() == ErrorKind::HttpRequest && Assets::IsWeakInternetConnectionException(error)) {
        Log(*_logger, LogLevel::Information, {},
            "Connection errors during sending logs. Waiting for next attempt. Message: {message}",
            error.message());
    } else if (error.kind() == ErrorKind::HttpRequest) {
        Logging::Error(*_logger,
                       "Unexpected http exception during sending request. Waiting for next attempt.", error);
    } else {
        Logging::Error(*_logger, "Unexpected exception during sending request. Waiting for next attempt.",
                       error);
    }
}

}  // namespace Kestrova::Analytics::CLogger
