/*
 * Remembers planned notifications in memory and turns them into systemd user timers whenever the
 * player is away. Each timer calls the desktop's notification service through gdbus. A file lists
 * the timers that are out, so that this run or a later one can stop them. Control alternates
 * between handOver on a pause or at the end and takeBack on a return; the plan itself survives
 * both, and deliver must be called before any of this happens.
 */
#include "platform/notifications.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/scene/main_loop.h"
#include "platform/services.h"

extern char** environ;

namespace platform {
namespace {

// Whether the program ran and ended well. What it writes goes nowhere.
bool run(std::vector<std::string> words) {
    // The pointers lead into the strings of `words`, which mustn't change until the program is
    // started. The list ends with a null pointer, as posix_spawnp requires.
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, 1, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&files, 2, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const bool isStarted =
        posix_spawnp(&process, arguments[0], &files, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    int status = 0;
    // Waits until the program has ended, which also keeps it from staying behind as a zombie. A
    // program that couldn't be started or was ended by a signal counts as failed.
    return isStarted && waitpid(process, &status, 0) == process && WIFEXITED(status) &&
           WEXITSTATUS(status) == 0;
}

// As the desktop's own message format writes texts.
std::string quoted(const std::string& text) {
    std::string result = "\"";
    for (const char letter : text) {
        // A backslash goes before quotes and backslashes, so a"b becomes "a\"b" and can't end the
        // text early. Line breaks become spaces.
        if (letter == '"' || letter == '\\') result += '\\';
        result += letter == '\n' ? ' ' : letter;
    }
    return result + "\"";
}

// The desktop shows it at its time, whatever becomes of this program. A computer that sleeps then does when it wakes.
bool showLater(const std::string& timer, const Notification& notification) {
    // Each word is an argument of its own and passes through no shell. The time is written in UTC
    // and says so, else systemd would read it as local time. The unit's name is the one that
    // takeBack stops later.
    return run({"systemd-run",
                "--user",
                "--quiet",
                "--collect",
                "--unit=" + timer,
                "--on-calendar=" + engine::toText(notification.time, "yyyy-MM-dd HH:mm:ss") + " UTC",
                "--timer-property=AccuracySec=1min",
                "gdbus",
                "call",
                "--session",
                "--dest=org.freedesktop.Notifications",
                "--object-path=/org/freedesktop/Notifications",
                "--method=org.freedesktop.Notifications.Notify",
                quoted("Tillwick"),
                "0",
                quoted(""),
                quoted(notification.title),
                quoted(notification.text),
                "[]",
                "{}",
                "-1"});
}

}  // namespace

DesktopNotifications* DesktopNotifications::current() {
    return dynamic_cast<DesktopNotifications*>(Services::current().notifications.get());
}

void DesktopNotifications::deliver() {
    delivers_ = true;
    // Timers of the previous session may still be out, and the player is here now.
    takeBack();
    pause_ = engine::MainLoop::current().pauseChanged.subscribe(
        [this](bool isPaused) { isPaused ? handOver() : takeBack(); });
}

DesktopNotifications::~DesktopNotifications() {
    // Without deliver the plan stays in memory and no timer of the desktop is touched.
    if (!delivers_) return;
    // A pause may have handed timers over already. They must go first, because the new ones bear
    // the same unit names and the plan may have changed since.
    takeBack();
    handOver();
}

void DesktopNotifications::takeBack() const {
    engine::guarded("Reminders", [this] {
        const std::string timers = engine::files::tryReadAll(file_).value_or("");
        for (const std::string_view timer : engine::split(timers, '\n')) {
            // The result is ignored: a timer that has already fired can't be stopped any more, and
            // the others must still be.
            if (!timer.empty()) run({"systemctl", "--user", "stop", std::string(timer) + ".timer"});
        }
        engine::files::remove(file_);
    });
}

void DesktopNotifications::handOver() const {
    engine::guarded("Reminders", [this] {
        std::string timers;
        for (const auto& [id, notification] : planned_) {
            // The cast keeps a minus sign out of the unit's name, and different ids still give
            // different names: -1 becomes 4294967295.
            const std::string timer = "tillwick-reminder-" + std::to_string(static_cast<std::uint32_t>(id));
            // Those whose time has passed are left out but stay in the plan, and the later ones
            // still get their turn.
            if (notification.time <= engine::utcNow()) continue;
            // Without the desktop's timers there are no reminders.
            if (!showLater(timer, notification)) break;
            timers += timer + "\n";
        }
        // Lists just the timers that were started, also when the loop broke off early. With none
        // there is no file, and the next takeBack has nothing to stop.
        if (!timers.empty()) engine::files::replace(file_, timers);
    });
}

engine::Task<void> DesktopNotifications::requestPermission() {
    co_await engine::nextFrame();
    // Set only after the frame, so a caller that doesn't wait for the task still sees the old
    // answer.
    isAllowed_ = true;
}

}  // namespace platform
