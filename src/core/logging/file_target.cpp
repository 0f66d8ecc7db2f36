/*
 * Writes log messages to a file on a background thread and reads the files back. Log puts messages
 * into the queue of Loop, whose thread takes them out in batches, formats and writes them. Loop's
 * mutex guards the queue, the flags and the change of files. One condition variable serves both
 * directions: new work for the thread, finished work for GetData and Dispose.
 */
#include "core/logging/file_target.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>

#include "core/logging/csv_formatter.h"
#include "engine/files/files.h"

namespace Kestrova::Logging::Targets::RollingFiles {

using engine::Error;
namespace files = engine::files;

// The queue and the thread that empties it. It owns itself, so that a disk that hangs can't hold up the end of the
// program for ever.
struct FileLoggerTarget::Loop {
    // Of a game that stays open for weeks, the latest days are kept.
    static constexpr std::int64_t fullSize = 8 << 20;

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<LoggerMessagePtr> queue;
    bool isStarted = false, isStopping = false, hasEnded = false, isWriting = false;
    bool hasPrevious = false;
    std::string path, previousPath;
    ExceptionHandler exceptionHandler;

    void Run() {
        try {
            Write();
        } catch (...) {
            try {
                exceptionHandler(Error::current());
            } catch (...) {
                // There is nobody left to tell.
            }
        }
        // Also reached when Write has thrown: from here on Log drops messages, and hasEnded
        // releases whoever waits in GetData or Dispose.
        std::lock_guard lock(mutex);
        queue.clear();
        isStopping = hasEnded = true;
        changed.notify_all();
    }

    void Write() {
        constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
        engine::File file(path, engine::File::Mode::Append);
        std::string buffer(file.size() == 0 ? byteOrderMark : "");
        for (;;) {
            std::deque<LoggerMessagePtr> messages;
            {
                std::unique_lock lock(mutex);
                // The last batch is written by now and a change of files is done, so a waiting
                // GetData may go on.
                if (std::exchange(isWriting, false)) changed.notify_all();
                changed.wait(lock, [this] { return isStopping || !queue.empty(); });
                // Stopping alone doesn't end the loop: what is still queued is written first.
                if (queue.empty()) return;
                // Takes the whole queue at once, so that lines are formatted and written without
                // the lock and Log needn't wait for the disk.
                messages.swap(queue);
                isWriting = true;
            }
            for (const LoggerMessagePtr& message : messages) {
                buffer += Formatters::Csv::Format(*message) + '\n';
                if (buffer.size() >= 16384) file.write(std::exchange(buffer, {}));
            }
            if (!buffer.empty()) file.write(std::exchange(buffer, {}));
            // Tested after a whole batch, so a file can grow past 8388608 bytes before it is
            // moved.
            if (file.size() < fullSize) continue;
            // GetData opens files under this lock, so it can't come between the move and the new
            // file.
            const std::lock_guard lock(mutex);
            files::move(path, previousPath);
            hasPrevious = true;
            file = engine::File(path, engine::File::Mode::Append);
            buffer = byteOrderMark;
        }
    }
};

FileLoggerTarget::FileLoggerTarget(std::string folder, LogLevel minLogLevel,
                                   ExceptionHandler exceptionHandler)
    : _minLogLevel(minLogLevel), _loop(std::make_shared<Loop>()) {
    const std::string current = files::join(folder, "current.log"),
                      previous = files::join(folder, "previous.log");
    _loop->path = current;
    _loop->previousPath = previous;
    _loop->exceptionHandler = std::move(exceptionHandler);
    files::makeFolder(folder);
    // Removed even if no current file takes its place: after a run without a line, the log of the
    // run before it is gone too.
    files::remove(previous);
    if (files::exists(current)) {
        files::move(current, previous);
        _loop->hasPrevious = true;
    }
}

FileLoggerTarget::~FileLoggerTarget() {
    Dispose();
}

void FileLoggerTarget::Log(const LoggerMessagePtr& message) {
    if (message->Level < _minLogLevel) return;
    std::lock_guard lock(_loop->mutex);
    if (_loop->isStopping) return;
    _loop->queue.push_back(message);
    // The first message starts the thread. The lock keeps two callers from both doing it. The
    // thread gets its own shared pointer to Loop and so can outlive the target.
    if (!std::exchange(_loop->isStarted, true)) {
        _thread = std::thread([loop = _loop] { loop->Run(); });
    }
    _loop->changed.notify_one();
}

std::string FileLoggerTarget::GetData(int logIndex, std::int64_t lastBytes) const {
    if (logIndex != 0 && logIndex != 1) throw Error::outOfRange("logIndex");
    std::unique_lock lock(_loop->mutex);
    if (logIndex == 1 && !_loop->hasPrevious) return "n/a";
    if (logIndex == 0) {
        // With what was logged up to now, unless the disk hangs.
        _loop->changed.wait_for(lock, std::chrono::seconds(1), [this] {
            return _loop->hasEnded || (_loop->queue.empty() && !_loop->isWriting);
        });
    }
    // Opened under the lock, so that the path can't change its file meanwhile, but read without
    // it, so that loggers aren't held up.
    engine::File file(logIndex == 0 ? _loop->path : _loop->previousPath, engine::File::Mode::Read);
    lock.unlock();
    const std::int64_t size = file.size();
    // Of 1000 bytes with lastBytes 300, it reads from 700 on; with 5000 it reads all 1000. The
    // result may therefore begin within a line.
    file.seek(size > lastBytes ? size - lastBytes : 0);
    return file.read(static_cast<std::size_t>(size > lastBytes ? lastBytes : size));
}

void FileLoggerTarget::Dispose() {
    std::unique_lock lock(_loop->mutex);
    _loop->isStopping = true;
    // Either no message ever started the thread, or an earlier call has already joined or detached
    // it.
    if (!_thread.joinable()) return;
    _loop->changed.notify_all();
    const bool ended =
        _loop->changed.wait_for(lock, std::chrono::seconds(5), [this] { return _loop->hasEnded; });
    lock.unlock();
    if (ended) {
        _thread.join();
    } else {
        // A std::thread that is still joinable when destroyed would terminate the program.
        _thread.detach();
    }
}

}  // namespace Kestrova::Logging::Targets::RollingFiles
