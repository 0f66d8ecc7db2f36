/*
 * Lines wait in memory under one mutex and reach the open batch file under another, so adding a
 * line doesn't wait for the disk. Writing takes the whole waiting list, opens a file for the first
 * line and closes it at the limit; a partly filled batch closes only on request. The scan uses no
 * writer state and looks at the folder alone.
 */
#include "analytics/clogger/batch_writer.h"

#include <algorithm>
#include <utility>

#include "engine/base/guid.h"
#include "engine/base/log.h"

namespace Kestrova::Analytics::CLogger {
namespace {

constexpr std::string_view ending = ".jsonl";

// Ids come from saves and from the cloud: only what can't lead out of the folder becomes part of a name.
std::string ToFileNamePart(std::string_view id) {
    // The cut to 100 characters comes before the filter: "a/b" becomes "ab". An id without plain
    // characters gives an empty part, and the GUID still keeps the names apart.
    std::string part;
    for (const char c : id.substr(0, 100)) {
        const bool isPlain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
                             c == '-' || c == '_';
        if (isPlain) part += c;
    }
    return part;
}

}  // namespace

void BatchWriter::Add(BatchLine line) {
    std::lock_guard lock(_waitingMutex);
    _waiting.push_back(std::move(line));
}

std::vector<BatchLine> BatchWriter::TakeWaiting() {
    std::lock_guard lock(_waitingMutex);
    return std::exchange(_waiting, {});
}

BatchWriter::Written BatchWriter::WriteWaiting() {
    // Held for the whole run, so CloseBatch can't close the file between two lines. The waiting
    // mutex is taken inside it and released before the disk work.
    std::lock_guard lock(_fileMutex);
    Written written;
    try {
        for (const BatchLine& line : TakeWaiting()) {
            Write(line);
            // With a limit of 16, 35 lines on an empty batch give two full ones and leave three
            // lines in the open file.
            if (_events >= _maxEventsPerBatch) written.FullBatches.push_back(Close());
        }
    } catch (...) {
        written.Failure = engine::Error::current();
    }
    // Read after the loop, because Close clears the flag: conversions in full batches don't count
    // here.
    written.HasConversion = _hasConversion;
    return written;
}

void BatchWriter::Write(const BatchLine& line) {
    if (!_file) {
        engine::files::makeFolder(_folder);
        const std::string name = engine::Guid::random().text() + "__" + ToFileNamePart(line.OriginalUserId);
        _file.emplace(engine::files::join(_folder, name + std::string(ending)), engine::File::Mode::Append);
    }
    const std::int64_t size = _file->size();
    try {
        // The break goes before a line, so a batch has none at its end. A failed write leaves
        // `_events` as it was, and the next line is still joined correctly.
        _file->write(_events > 0 ? "\n" + line.Text : line.Text);
    } catch (...) {
        // Half a line would make the back end refuse the whole file.
        engine::guarded("Analytics batch", [&] {
            _file->seek(size);
            _file->cut();
        });
        throw;
    }
    ++_events;
    _hasConversion |= line.IsConversion;
}

std::string BatchWriter::Close() {
    const std::string path = _file->path();
    _file.reset();
    _events = 0;
    _hasConversion = false;
    return path;
}

std::optional<std::string> BatchWriter::CloseBatch() {
    std::lock_guard lock(_fileMutex);
    return _events > 0 ? std::optional(Close()) : std::nullopt;
}

BatchScan ScanBatches(const std::string& folder, engine::DateTime cutOff) {
    std::vector<engine::files::Entry> entries = engine::files::list(folder);
    std::erase_if(entries, [](const auto& entry) { return entry.isFolder || !entry.name.ends_with(ending); });
    std::ranges::sort(entries, {}, &engine::files::Entry::modified);
    BatchScan scan;
    for (const engine::files::Entry& entry : entries) {
        // Empty files go whatever their age.
        if (entry.modified < cutOff || entry.size == 0) {
            try {
                scan.OldBatchesRemoved += engine::files::remove(entry.path);
            } catch (...) {
                scan.Failures.push_back(engine::Error::current());
            }
            continue;
        }
        scan.Batches.push_back(entry.path);
        scan.TotalSize += entry.size;
        // -1 means that no size has been seen yet. Sizes 300 and 120 give a minimum of 120 and a
        // maximum of 300.
        scan.MinSize = scan.MinSize < 0 ? entry.size : std::min(scan.MinSize, entry.size);
        scan.MaxSize = std::max(scan.MaxSize, entry.size);
    }
    return scan;
}

}  // namespace Kestrova::Analytics::CLogger
