/*
 * Measures the launcher as a process of its own on a private display: its start against that of
 * the gallery, the hand-over from a second start, and what it uses while idle. Session provides
 * the display and an empty home, and puts the environment back at its end. Each row must close its
 * program and wait for it before the session goes.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <thread>

#include "bench/comparison.h"
#include "launcher/core/hand_over_messages.h"
#include "platform/display/testing/x_server.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/processes.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan::bench {
namespace {

using namespace std::chrono_literals;

/// Both programs cover this place with their frame, and the splash does not.
constexpr POINT kInsideFrame{300, 400};

/// A display and a new user, whose programs run with the registry that the build has written.
class Session {
  public:
    Session() {
        for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"}) {
            before_[name] = getenv(name) ? getenv(name) : "";
            setenv(name, home_.host().c_str(), true);
        }
        // Noted only if it is set, so that the destructor does not bring it into being.
        constexpr char kMachine[] = "SUITE_MACHINE_FOLDER";
        if (const char* folder = getenv(kMachine)) before_[kMachine] = folder;
        unsetenv(kMachine);
    }
    ~Session() {
        for (const auto& [name, value] : before_) setenv(name.c_str(), value.c_str(), true);
    }

    Process show(const std::filesystem::path& program) const {
        // Returns only when the frame is painted, so timing this call times the start.
        const Process process = CreateProcess(fromHostPath(program.native()), {});
        require(server.comesToPaint(kInsideFrame), "no frame");
        return process;
    }

    // Stands before the home folder, so it is made first, before the constructor changes the
    // environment, and goes last.
    const display::XServer server{{1280, 800}, 1};

  private:
    const TemporaryFolder home_;
    std::map<std::string, std::string> before_;
};

// Only posts the message; the caller waits for the process. The session is taken just to fit the
// pointer that firstFrame expects.
void closeLauncher(const Session&) {
    PostMessage(FindWindow(launcher::kFullFrameClass), WM_CLOSE);
}

void closeGallery(const Session& session) {
    // Clicks inside the frame first, so that the keys go to this window.
    session.server.use("mousemove 300 400 click 1 key ctrl+q");
}

void firstFrame(Laps& laps, const std::filesystem::path& program, void (*close)(const Session&)) {
    const Session session;
    const auto end = [&](const Process& process) {
        close(session);
        process.wait();
    };
    // One start and end outside the laps, so that what only the first start of a new user does is
    // not measured.
    end(session.show(program));
    while (laps.next()) {
        const Process process = session.show(program);
        // The process must have ended before the next lap, since a second launcher hands over to a
        // running one instead of showing a frame.
        laps.aside([&] { end(process); });
    }
}

void launcherStart(Laps& laps) {
    firstFrame(laps, programFolder() / "Mavelin", closeLauncher);
}

void galleryStart(Laps& laps) {
    firstFrame(laps, programFolder().parent_path() / "tools/gallery", closeGallery);
}

void handOver(Laps& laps) {
    const Session session;
    const std::filesystem::path program = programFolder() / "Mavelin";
    // Runs through all laps as the one that takes the folders. A lap lasts from the start of a
    // second process to its end.
    const Process first = session.show(program);
    // A folder is handed over like a file, and the launcher asks nothing about it.
    const TemporaryFolder folder;
    while (laps.next()) CreateProcess(fromHostPath(program.native()), folder.path(u"")).wait();
    closeLauncher(session);
    first.wait();
}

/// The folder in /proc of the program that this process has started.
std::filesystem::path procFolderOf(const std::filesystem::path& program) {
    // Lists the children of the calling thread only, so this has to run on the thread that started
    // the program.
    std::ifstream children("/proc/thread-self/children");
    for (std::string id; children >> id;) {
        std::error_code gone;
        // With an error code, a child that ends in the meantime counts as no match instead of
        // throwing.
        if (equivalent(program, "/proc/" + id + "/exe", gone)) return "/proc/" + id;
    }
    throw std::runtime_error("the launcher has ended");
}

std::chrono::nanoseconds processorTime(const std::filesystem::path& proc) {
    clockid_t clock;
    timespec used;
    // The folder is named after the process id. Both calls return 0 on success, so anything else
    // throws; the clock counts the time of all threads of that process.
    if (clock_getcpuclockid(std::stoi(proc.filename()), &clock) || clock_gettime(clock, &used))
        throw std::runtime_error("no processor time");
    return std::chrono::seconds(used.tv_sec) + std::chrono::nanoseconds(used.tv_nsec);
}

/// `measure` gets the launcher's folder in /proc, once that has nothing left to do.
template <class Measure>
void atRest(Laps& laps, Measure measure) {
    const Session session;
    const std::filesystem::path program = programFolder() / "Mavelin";
    const Process launcher = session.show(program);
    // Gives the launcher time to finish its start before anything is measured.
    std::this_thread::sleep_for(6s);
    while (laps.next()) measure(procFolderOf(program));
    closeLauncher(session);
    launcher.wait();
}

void processorAtRest(Laps& laps) {
    constexpr auto kWatched = 9s;
    atRest(laps, [&](const std::filesystem::path& proc) {
        const auto before = processorTime(proc);
        std::this_thread::sleep_for(kWatched);
        // Brings the time used down to one second: 9 ms over the 9 s watched are 1 ms, which is
        // just the goal.
        laps.tell((processorTime(proc) - before) / kWatched.count());
    });
}

void memoryAtRest(Laps& laps) {
    atRest(laps, [&](const std::filesystem::path& proc) {
        std::this_thread::sleep_for(1s);
        double allPages = 0, residentPages = 0;
        // The first two numbers count pages, all and resident.
        std::ifstream(proc / "statm") >> allPages >> residentPages;
        // 25,600 pages of 4096 bytes make 100 megabytes. The count is a double, so the division
        // keeps its fraction.
        laps.tellMegabytes(residentPages * getpagesize() / (1024 * 1024));
    });
}

const Row processor{"processor time of the launcher at rest, each second",
                    Limit{processorAtRest, 1ms}};
const Row memory{"resident memory of the launcher at rest", MemoryLimit{memoryAtRest, 100}};
const Row start{"from the launcher's start to its painted frame",
                Contest{launcherStart, galleryStart, "the gallery", 1.0}};
const Row secondStart{"a second start hands its file over", Limit{handOver, 100ms}};

}  // namespace
}  // namespace tovan::bench
