#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/files/files.h"

namespace Kestrova::Analytics::CLogger {

struct BatchLine {
    std::string Text;
    std::string OriginalUserId;
    bool IsConversion = false;
};

// Appends lines to a batch file, and begins a new one when that is full. Each line is in its file before the
// next is taken, so that a crash loses the one being written at most. From any thread.
class BatchWriter {
public:
    struct Written {
        std::vector<std::string> FullBatches;
        bool HasConversion = false;  // in the batch that is open now
        // Where writing fails, the lines that are left are lost; later ones are tried anew.
        std::optional<engine::Error> Failure;
    };

    BatchWriter(std::string folder, int maxEventsPerBatch)
        : _folder(std::move(folder)), _maxEventsPerBatch(maxEventsPerBatch) {}

    // Waits in memory until somebody writes.
    void Add(BatchLine line);
    Written WriteWaiting();
    // None when no line is in it.
    std::optional<std::string> CloseBatch();

private:
    std::vector<BatchLine> TakeWaiting();
    void Write(const BatchLine& line);
    std::string Close();

    const std::string _folder;
    const int _maxEventsPerBatch;
    std::mutex _waitingMutex, _fileMutex;
    std::vector<BatchLine> _waiting;
    std::optional<engine::File> _file;
    int _events = 0;
    bool _hasConversion = false;
};

struct BatchScan {
    std::deque<std::string> Batches;  // the oldest first
    int OldBatchesRemoved = 0;
    std::int64_t TotalSize = 0, MinSize = -1, MaxSize = -1;
    std::vector<engine::Error> Failures;  // of files that couldn't be deleted
};

// What earlier runs have left. Batches that were last written before `cutOff` are deleted.
BatchScan ScanBatches(const std::string& folder, engine::DateTime cutOff);

}  // namespace Kestrova::Analytics::CLogger
