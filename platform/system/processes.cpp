/*
 * Starts host programs from the suite's command lines and makes such lines from host arguments.
 * CreateProcess() separates the program from its arguments, turns full paths into host paths and
 * spawns. The Process then shares a State, which waits on a descriptor of the child and keeps its
 * end once that is known. A State that goes away earlier hands the descriptor to Abandoned, so
 * that the child's end is still collected. commandLineOf() goes the other way, with quotation
 * marks that splitCommandLine() takes off again.
 */
#include "platform/system/processes.h"

#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <mutex>

#include "platform/base/file_address.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/descriptor.h"
#include "platform/system/folders.h"
#include "platform/system/host_error.h"
#include "platform/system/paths.h"
#include "platform/system/pending_answer.h"

extern char** environ;

namespace tovan {
namespace {

constexpr int kForever = -1;
constexpr std::u16string_view kBlanks = u" \t";

bool isFolder(std::u16string_view path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

/// "C:\..." or "\\server\...", not "D:" or a name.
bool isFullPath(std::u16string_view text) {
    // The min() lets an empty text through, as substr() throws when it starts behind the end.
    return text.starts_with(u"\\\\") ||
           text.substr(std::min<std::size_t>(text.size(), 1)).starts_with(u":\\");
}

// What is no full path, or has no host folder behind it, is passed on as plain text.
std::string toHostArgument(std::u16string_view argument) {
    const std::string path = isFullPath(argument) ? findHostPath(argument) : "";
    return path.empty() ? toUtf8(argument) : path;
}

// Both are views into the text that was divided, which must live longer.
struct Command {
    std::u16string_view program;
    std::u16string_view arguments;
};

/// Where the program's path ends. Without quotation marks it may hold blanks all the same, so the
/// longest path that is a file counts.
Command divide(std::u16string_view line) {
    line = trim(line);
    if (line.starts_with(u'"')) {
        line.remove_prefix(1);
        // Without a closing mark the whole rest is the program and no arguments remain.
        const std::size_t end = std::min(line.find(u'"'), line.size());
        return {line.substr(0, end), line.substr(std::min(end + 1, line.size()))};
    }
    // For "C:\My Tools\a.exe -x" the whole line is tried first, then "C:\My Tools\a.exe", which is
    // a file, and " -x" is left as arguments. If nothing is a file, the first blank divides the
    // line below.
    for (std::size_t end = line.size(); isFullPath(line) && end != line.npos;
         end = line.find_last_of(kBlanks, end - 1)) {
        const std::u16string_view program = line.substr(0, end);
        if (GetFileAttributes(program) && !isFolder(program)) return {program, line.substr(end)};
    }
    const std::size_t end = std::min(line.find_first_of(kBlanks), line.size());
    return {line.substr(0, end), line.substr(end)};
}

/// How a new program starts: with no descriptor but the standard ones, no signal held back and no
/// tie to the terminal.
class StartConditions {
  public:
    explicit StartConditions(const std::string& folder) {
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
        if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        posix_spawnattr_init(&attributes);
        sigset_t signals;
        sigemptyset(&signals);
        posix_spawnattr_setsigmask(&attributes, &signals);
        // A program inherits the signals that its parent ignores, so all are set back to their
        // defaults.
        sigfillset(&signals);
        posix_spawnattr_setsigdefault(&attributes, &signals);
        // Without the first two flags the signal sets above would have no effect. The third starts
        // a new session, which has no terminal.
        posix_spawnattr_setflags(
            &attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSID);
    }
    StartConditions(const StartConditions&) = delete;
    StartConditions& operator=(const StartConditions&) = delete;
    ~StartConditions() {
        posix_spawn_file_actions_destroy(&actions);
        posix_spawnattr_destroy(&attributes);
    }

    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
};

/// Takes note of a program's end, which the host otherwise remembers for good. Nothing while it
/// runs.
std::optional<siginfo_t> endOf(const Descriptor& process) {
    // With WNOHANG waitid() also succeeds while the program runs, and then leaves si_pid at zero.
    // An end is reported only once, so the caller has to keep it.
    siginfo_t end{};
    const bool known =
        waitid(P_PIDFD, static_cast<id_t>(process.get()), &end, WEXITED | WNOHANG) == 0;
    return known && end.si_pid != 0 ? std::optional(end) : std::nullopt;
}

/// Programs that run on after everybody here has lost interest.
class Abandoned {
  public:
    static Abandoned& all() {
        // Never destroyed, so a State that goes away while this program shuts down can still add
        // its process.
        static auto* const processes = new Abandoned;
        return *processes;
    }
    void add(Descriptor process) {
        std::scoped_lock lock(changing_);
        // Every addition also collects the programs that have ended since the last one, which
        // keeps the list from growing without limit.
        std::erase_if(processes_, endOf);
        if (!endOf(process)) processes_.push_back(std::move(process));
    }

  private:
    std::mutex changing_;
    std::vector<Descriptor> processes_;
};

/// "/Min" is a switch, "/home/ann/a.zembo" a file. A name alone can only be one before all
/// switches: those behind them belong to them. What lies on a disk that sleeps is a file.
bool isHostFile(const std::string& argument, bool afterSwitch) {
    if (argument.starts_with('/') && argument.find('/', 1) != argument.npos) return true;
    const auto exists = [argument] {
        std::error_code unknown;
        return std::filesystem::exists(argument, unknown);
    };
    // In "/Title x" the "x" stays text even if there is a file of that name. A disk that gives no
    // answer in time counts as a yes.
    return (argument.starts_with('/') || !afterSwitch) && askAwakeDisk(exists).value_or(true);
}

}  // namespace

class Process::State {
  public:
    // The descriptor stands for this very child, while the host may give its number to another
    // process later.
    explicit State(pid_t id) : process_(static_cast<int>(syscall(SYS_pidfd_open, id, 0))) {}
    ~State() {
        if (!end_) Abandoned::all().add(std::move(process_));
    }

    bool wait(int milliseconds) const {
        // Without a descriptor there is nothing to wait for, so the program counts as ended.
        if (!process_) return true;
        pollfd ended{.fd = process_.get(), .events = POLLIN};
        int result;
        while ((result = poll(&ended, 1, milliseconds)) < 0 && errno == EINTR) {
        }
        // The descriptor becomes readable when the program ends; zero means that the time ran out.
        return result > 0;
    }

    std::optional<int> exitCode() {
        // Two threads could both ask for the end, and only one would get it from the host.
        std::scoped_lock lock(changing_);
        if (!end_) end_ = endOf(process_);
        // A program that a signal has killed has no exit code, so the answer is the same as while
        // it runs.
        if (!end_ || end_->si_code != CLD_EXITED) return std::nullopt;
        return end_->si_status;
    }

  private:
    std::mutex changing_;
    Descriptor process_;
    std::optional<siginfo_t> end_;
};

void Process::wait() const {
    if (state_) state_->wait(kForever);
}

bool Process::wait(std::chrono::milliseconds limit) const {
    return !state_ || state_->wait(static_cast<int>(limit.count()));
}

std::optional<int> Process::exitCode() const {
    return state_ ? state_->exitCode() : std::nullopt;
}

Process CreateProcess(std::u16string_view program, std::u16string_view commandLine,
                      std::u16string_view folder) {
    // With a program given, the command line holds only its arguments; otherwise the program comes
    // first in it.
    const Command command = program.empty() ? divide(commandLine) : Command{program, commandLine};
    if (!folder.empty() && !isFolder(folder)) {
        SetLastError(ERROR_PATH_NOT_FOUND);
        return {};
    }

    std::vector<std::string> arguments{toHostArgument(command.program)};
    for (const std::u16string& argument : splitCommandLine(command.arguments)) {
        arguments.push_back(toHostArgument(argument));
    }
    std::vector<char*> pointers;
    // The pointers are taken once all arguments are in place, since a growing vector moves its
    // strings.
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    const StartConditions conditions(folder.empty() ? "" : findHostPath(folder));
    pid_t id = 0;
    // A name without a slash is searched for in PATH. The error is the returned value, not errno.
    const int error = posix_spawnp(&id, pointers[0], &conditions.actions, &conditions.attributes,
                                   pointers.data(), environ);
    if (error != 0) {
        hostFailure(arguments[0], error);
        return {};
    }
    Process process;
    process.state_ = std::make_shared<Process::State>(id);
    return process;
}

// Marks may stand anywhere and are dropped: a "b c"d "" gives "a", "b cd" and an empty argument.
std::vector<std::u16string> splitCommandLine(std::u16string_view commandLine) {
    std::vector<std::u16string> arguments;
    bool inArgument = false, quoted = false;
    for (const char16_t c : commandLine) {
        const bool parts = !quoted && kBlanks.find(c) != kBlanks.npos;
        if (!parts && !inArgument) arguments.emplace_back();
        inArgument = !parts;
        if (c == u'"')
            quoted = !quoted;
        else if (!parts)
            arguments.back() += c;
    }
    return arguments;
}

std::u16string programOf(std::u16string_view commandLine) {
    return std::u16string(divide(commandLine).program);
}

std::u16string commandLineOf(std::span<const std::string> hostArguments) {
    std::u16string line;
    bool afterSwitch = false;
    for (std::string argument : hostArguments) {
        // File managers may name a file by its URL.
        if (argument.starts_with("file:/")) argument = pathOfAddress(argument).value_or(argument);
        const bool isFile = isHostFile(argument, afterSwitch);
        // Once a switch was seen this stays true for all arguments that follow.
        afterSwitch |= !isFile && argument.starts_with('/');
        const std::u16string text = isFile ? fromHostPath(argument) : fromUtf8(argument);
        // An empty argument without marks would be lost when the line is split again.
        const bool needsMarks = text.empty() || text.find_first_of(kBlanks) != text.npos;
        if (!line.empty()) line += u' ';
        line += needsMarks ? u'"' + text + u'"' : text;
    }
    return line;
}

}  // namespace tovan
