/*
 * Keeps named values in memory and saves them as one JSON object. A change that `keep` confirms
 * starts a timer, which hands a numbered snapshot of all values to a worker; `flush` writes such a
 * snapshot on the calling thread. Both go through one shared `Writer`, which compares the numbers
 * to decide whether a snapshot still counts. The constructor loads the file, and the destructor
 * writes what hasn't reached it.
 */
#include "engine/prefs/preferences.h"

#include <mutex>
#include <utility>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace engine {

// Writes the file, from the main thread or a worker; an older state never replaces a newer one.
struct Preferences::Writer {
    explicit Writer(std::string file) : path(std::move(file)) {}

    // True also when the write is skipped, because this state or a newer one is already there. If
    // `flush` wrote state 5 while a worker still held 4, the worker finds 4 <= 5 and leaves the
    // file alone. The lock is held during the write, so a `flush` waits for a worker that is
    // writing.
    bool write(std::uint64_t state, const std::string& text) {
        std::lock_guard lock(mutex);
        if (state <= written) return true;
        const bool done = guarded("Writing the preferences", [&] {
            files::makeFolder(files::folderOf(path));
            files::replace(path, text);
        });
        // Moves only on success, so `hasWritten` stays false for a failed state and the destructor
        // tries again.
        if (done) written = state;
        return done;
    }

    bool hasWritten(std::uint64_t state) {
        std::lock_guard lock(mutex);
        return state <= written;
    }

    const std::string path;
    std::uint64_t lastState = 0;  // main thread only
    std::mutex mutex;
    // The newest state on the disk, guarded by `mutex`. Numbers start at 1, so 0 means nothing was
    // written yet.
    std::uint64_t written = 0;
};

Preferences::Preferences() : Preferences(files::join(Paths::current().persistent, "preferences.json")) {}

Preferences::Preferences(std::string path) : writer_(std::make_shared<Writer>(std::move(path))) {
    guarded("Removing parts of preferences", [&] {
        // Left over when the program was killed while it wrote.
        for (const files::Entry& entry : files::list(files::folderOf(writer_->path))) {
            if (!entry.isFolder && entry.name.starts_with('.') && entry.name.ends_with(".tmp"))
                files::remove(entry.path);
        }
    });
    guarded("Reading the preferences", [&] {
        const std::optional<std::string> text = files::tryReadAll(writer_->path);
        // Without a file the map stays empty and the getters return their fallbacks.
        if (!text) return;
        for (const auto& [key, value] : Json::parse(*text).members()) {
            switch (value.kind()) {
                case Json::Kind::Integer:
                    values_[key] = static_cast<std::int32_t>(value.integer());
                    break;
                case Json::Kind::Number:
                    values_[key] = static_cast<float>(value.number());
                    break;
                case Json::Kind::Text:
                    values_[key] = value.text();
                    break;
                // Other kinds are not loaded, so the next write drops them from the file.
                default:
                    break;
            }
        }
    });
}

Preferences::~Preferences() {
    // The timer's callback holds `this`, so it has to go first.
    if (Session::exists()) Session::current().timers().remove(timer_);
    // A worker may have failed, or never come to it.
    if (isDirty_ || !writer_->hasWritten(writer_->lastState)) flush();
}

Preferences& Preferences::current() {
    return Session::current().get<Preferences>();
}

std::int32_t Preferences::getInt(std::string_view key, std::int32_t fallback) const {
    const auto found = values_.find(key);
    const auto* value = found == values_.end() ? nullptr : std::get_if<std::int32_t>(&found->second);
    return value ? *value : fallback;
}

float Preferences::getFloat(std::string_view key, float fallback) const {
    const auto found = values_.find(key);
    const auto* value = found == values_.end() ? nullptr : std::get_if<float>(&found->second);
    return value ? *value : fallback;
}

std::string Preferences::getText(std::string_view key, std::string_view fallback) const {
    const auto found = values_.find(key);
    const auto* value = found == values_.end() ? nullptr : std::get_if<std::string>(&found->second);
    return value && !value->empty() ? *value : std::string(fallback);
}

// The comparison includes the kind: the integer 1 and the float 1 differ, so one replaces the
// other.
bool Preferences::keep(std::string_view key, Value value) {
    const auto found = values_.find(key);
    if (found != values_.end() && found->second == value) return false;
    if (found == values_.end()) {
        values_.emplace(key, std::move(value));
    } else {
        found->second = std::move(value);
    }
    isDirty_ = true;
    return true;
}

void Preferences::set(std::string_view key, Value value) {
    if (keep(key, std::move(value))) changed();
}

void Preferences::noteInt(std::string_view key, std::int32_t value) {
    // Marks the values dirty without calling `changed`, so no timer starts.
    keep(key, value);
}

void Preferences::remove(std::string_view key) {
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    changed();
}

void Preferences::removeAll() {
    values_.clear();
    changed();
}

void Preferences::flush() {
    // A failed write leaves `isDirty_` set; after a good one, a timer still running finds nothing
    // to do.
    isDirty_ = !writer_->write(++writer_->lastState, toText());
}

void Preferences::changed() {
    isDirty_ = true;
    // A running timer isn't pushed back: changes at 0, 1 and 2 seconds go out together at 3.
    // Without a session only `flush` and the destructor write.
    if (timer_ || !Session::exists()) return;
    timer_ = Session::current().timers().add(TimeSpan::fromSeconds(3), ClockKind::Real, [this] {
        timer_ = 0;
        if (!isDirty_) return;
        isDirty_ = false;
        // The text is made here, on the main thread, and the job holds the `Writer` instead of
        // `this`. So the worker never touches `values_` and may finish after the `Preferences` are
        // gone.
        Session::current().workers().run([writer = writer_, state = ++writer_->lastState, text = toText()] {
            writer->write(state, text);
        });
    });
}

std::string Preferences::toText() const {
    JsonWriter writer(1);
    writer.beginObject();
    for (const auto& [key, value] : values_) {
        writer.name(key);
        if (const auto* number = std::get_if<std::int32_t>(&value)) writer.integer(*number);
        if (const auto* number = std::get_if<float>(&value)) writer.number(*number);
        if (const auto* text = std::get_if<std::string>(&value)) writer.text(*text);
    }
    writer.endObject();
    return writer.take();
}

}  // namespace engine
