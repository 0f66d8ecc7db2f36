/*
 * Keeps a marker file for as long as the object lives; one found at construction becomes the
 * single record of an earlier run.
 */
#include "platform/exit_records.h"

#include "engine/base/log.h"
#include "engine/files/files.h"

namespace platform {

DesktopExitRecords::DesktopExitRecords(std::string file) : file_(std::move(file)) {
    engine::guarded("Exit records", [&] {
        for (const auto& entry : engine::files::list(engine::files::folderOf(file_))) {
            if (entry.path != file_) continue;
            records_.push_back({.timestamp = entry.modified.toUnixSeconds() * 1000,
                                .reason = ExitRecord::signaled,
                                .importance = ExitRecord::foreground});
        }
        // Must follow the listing, because writing gives the file a new time and would hide that
        // of the earlier run.
        engine::files::replace(file_, "");
    });
}

DesktopExitRecords::~DesktopExitRecords() {
    engine::guarded("Exit records", [&] { engine::files::remove(file_); });
}

}  // namespace platform
