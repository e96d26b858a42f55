/*
 * Opens files and addresses the way ShellExecute() does, on a host where xdg-open is the last
 * resort. execute() tries the command in the registry, then the file itself as a program, then
 * xdg-open, and answers with a code and the process. openOrTell() reports an immediate failure at
 * once and leaves a late one of xdg-open to a RefusalWatch, which polls the process from a timer.
 * HtmlHelp() turns the address of a help page into a file in a folder and opens that in the same
 * way.
 */
#include "platform/shell/execute.h"

#include <unistd.h>

#include <algorithm>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/environment.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

namespace tovan {
namespace {

// ShellExecute() answers more than 32 for success, and its error codes lie below that.
constexpr int kOpened = 42;
constexpr std::u16string_view kUsualVerb = u"open";
/// Asks for more rights, which the host grants by other means.
constexpr std::u16string_view kElevatedVerb = u"runas";

/// "https" of an address; empty for a path, whose drive has a single letter.
std::u16string_view schemeOf(std::u16string_view file) {
    const std::size_t end = std::min(file.find(u':'), file.size());
    const std::u16string_view scheme = file.substr(0, end);
    const bool isScheme =
        end > 1 && end < file.size() && scheme.find_first_of(u"\\/. ") == file.npos;
    return isScheme ? scheme : std::u16string_view();
}

// Reads the default value of a key. A missing key and a missing value both give an empty text,
// which callers take as "not registered".
std::u16string classText(const std::u16string& key) {
    const RegistryKey found = RegistryKey::open(Hive::classesRoot, key);
    return found ? found.text(u"").value_or(u"") : u"";
}

void replaceAll(std::u16string& text, std::u16string_view from, std::u16string_view to) {
    // Goes on behind the inserted text, so a replacement that contains the pattern, such as a file
    // named "%1", is not replaced again. The pattern must not be empty, or the loop would not end.
    for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) {
        text.replace(at, from.size(), to);
    }
}

std::u16string quoted(std::u16string_view text) {
    return std::u16string(u"\"").append(text).append(u"\"");
}

/// "%1" is the file, with or without quotation marks around it; at the end if it is missing.
std::u16string filledIn(std::u16string command, std::u16string_view file,
                        std::u16string_view parameters) {
    // Variables are expanded first, so that a "%" in the file's name is left alone. The file goes
    // in last for the same reason: a "%*" in its name stays. For "C:\a b" and the parameters /p,
    // view "%1" %* becomes view %1 %*, then view %1 /p, then view "C:\a b" /p.
    command = ExpandEnvironmentStrings(command);
    replaceAll(command, u"\"%1\"", u"%1");
    if (command.find(u"%1") == command.npos) command += u" %1";
    replaceAll(command, u"%*", parameters);
    replaceAll(command, u"%1", quoted(file));
    return command;
}

/// Files on disks without rights all seem to be programs, so their content has to agree.
bool isProgram(std::u16string_view path) {
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    std::array<std::byte, 4> start{};
    if (!file || access(findHostPath(path).c_str(), X_OK) != 0 || !file.read(start)) return false;
    const std::string_view found(reinterpret_cast<const char*>(start.data()), start.size());
    // The literal is in two parts because "E" would otherwise be read as one more hexadecimal
    // digit after 7F.
    return found ==
               "\x7F"
               "ELF" ||
           found.starts_with("#!");
}

// Has to run before another call changes the last error. The codes 2 and 3 pass through and all
// others become 5: a sharing violation is 32 and would not be a plain answer of ShellExecute().
int failure() {
    const DWORD error = GetLastError();
    const bool isKnown = error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND;
    return static_cast<int>(isKnown ? error : ERROR_ACCESS_DENIED);
}

struct Opened {
    /// As ShellExecute() answers.
    int result;
    Process process;
    /// By xdg-open, which may still find no program.
    bool mayBeRefused = false;
};

Opened execute(std::u16string_view verb, std::u16string_view file, std::u16string_view parameters,
               std::u16string_view folder) {
    // An address has no attributes to look up, so this check is for paths alone.
    if (schemeOf(file).empty() && !GetFileAttributes(file)) return {failure()};
    if (equalIgnoringCase(verb, kElevatedVerb)) verb = {};

    Process process;
    if (const std::u16string command = registeredCommand(file, verb); !command.empty()) {
        process = CreateProcess({}, filledIn(command, file, parameters), folder);
    } else if (!verb.empty() && !equalIgnoringCase(verb, kUsualVerb)) {
        // A verb like "print" without a command fails here; going on would open the file instead
        // of printing it.
        return {SE_ERR_NOASSOC};
    } else if (schemeOf(file).empty() && isProgram(file)) {
        process = CreateProcess(file, parameters, folder);
    } else {
        process = CreateProcess(u"xdg-open", quoted(file), folder);
        // Success means merely that xdg-open has started. The parameters are not passed on to it.
        return {process ? kOpened : SE_ERR_NOASSOC, process, true};
    }
    return {process ? kOpened : failure(), process};
}

/// xdg-open may try programs for seconds before it fails. This hidden window polls for that, and
/// the object goes with it.
class RefusalWatch final : public CWindowImpl {
  public:
    static void start(HWND owner, Process opener, std::function<void()> refused) {
        auto watch = std::make_unique<RefusalWatch>();
        watch->opener_ = std::move(opener);
        watch->refused_ = std::move(refused);
        // Once the window exists it owns the object, so the pointer is released. If it cannot be
        // created, the object goes here and nobody is told of a late refusal.
        if (watch->create({.parent = owner})) SetTimer(*watch.release(), 1, kPollMilliseconds);
    }

  private:
    static constexpr DWORD kPollMilliseconds = 100;
    /// A failure after that is the end of a program that has shown the file.
    static constexpr std::chrono::seconds kTimeout{15};

    // As a child the window is destroyed together with its owner, which ends the watch without a
    // call to refused_.
    DWORD defaultStyle() const override { return WS_CHILD; }
    const MessageMap& messages() const override {
        static const MessageMap map{on<WM_TIMER>(&RefusalWatch::OnTimer)};
        return map;
    }
    void OnFinalMessage(HWND) override { delete this; }

    void OnTimer() {
        const std::optional<int> code = opener_.exitCode();
        // No exit code means that the process still runs. At 100 ms a poll, the wait lasts about
        // 150 polls at most.
        if (!code && std::chrono::steady_clock::now() < deadline_) return;
        // DestroyWindow() leads to OnFinalMessage(), which deletes this object. The callback
        // therefore moves to a local variable first, and no member may be used afterwards.
        auto refused = std::move(refused_);
        DestroyWindow(hwnd());
        // Running out of time leaves no code, which counts as 0 and so as success.
        if (code.value_or(0) != 0) runOnOwnStack(std::move(refused));
    }

    Process opener_;
    std::function<void()> refused_;
    const std::chrono::steady_clock::time_point deadline_ =
        std::chrono::steady_clock::now() + kTimeout;
};

}  // namespace

int ShellExecute(std::u16string_view verb, std::u16string_view file, std::u16string_view parameters,
                 std::u16string_view folder, Process* started) {
    const Opened opened = execute(verb, file, parameters, folder);
    if (started) *started = opened.process;
    return opened.result;
}

// True means that nothing has failed so far: refused may still be called later, from the timer.
// After false it has already been called. Without a window as owner, a late refusal goes
// unreported.
bool openOrTell(HWND owner, std::u16string_view verb, std::u16string_view file,
                std::u16string_view parameters, std::function<void()> refused) {
    const Opened opened = execute(verb, file, parameters, {});
    if (!shellSucceeded(opened.result)) {
        refused();
        return false;
    }
    if (opened.mayBeRefused && IsWindow(owner))
        RefusalWatch::start(owner, opened.process, std::move(refused));
    return true;
}

// For a path, the class of its extension is the type; for an address, the scheme is. If ".txt"
// names "txtfile" and the default value of "txtfile\shell" is "edit", an empty verb leads to
// "txtfile\shell\edit\command". Without such a default it is "open". An empty result means that
// nothing is registered.
std::u16string registeredCommand(std::u16string_view file, std::u16string_view verb) {
    std::u16string type(schemeOf(file));
    if (type.empty()) {
        const std::u16string ending = typeExtension(file);
        if (!ending.empty()) type = classText(ending);
    }
    if (type.empty()) return {};
    type += u"\\shell";
    std::u16string chosen(verb);
    if (chosen.empty()) chosen = classText(type);
    if (chosen.empty()) chosen = kUsualVerb;
    return classText(type + u'\\' + chosen + u"\\command");
}

std::u16string GetAssociatedProgram(std::u16string_view extension) {
    return programOf(ExpandEnvironmentStrings(registeredCommand(extension)));
}

void HtmlHelp(HWND owner, std::u16string_view target, std::function<void()> refused) {
    constexpr std::u16string_view kPage = u"::/";
    constexpr std::u16string_view kTopic = u"#its:";
    const std::size_t end = std::min(target.find(kPage), target.size());
    // The help file is taken as a folder: "app.chm::/intro.html" gives "app.chm\" and
    // "intro.html". Without "::/" the page is empty, and the min() below keeps substr() from
    // throwing.
    const std::u16string folder = std::u16string(target.substr(0, end)) + u'\\';
    std::u16string page(target.substr(std::min(end + kPage.size(), target.size())));
    if (const std::size_t topic = page.find(kTopic); topic != page.npos) {
        page = page.substr(topic + kTopic.size());
        // A topic of another help file names that file, which stands beside this one.
        if (page.find(u".chm") != page.npos) {
            // From "app.chm", "#its:other.chm::/a.html" leads to "app.chm\..\other.chm::/a.html".
            // The part before "::/" has to exist, and each such call has one "#its:" less to
            // follow, so this ends.
            const std::u16string other = folder + u"..\\" + page;
            if (GetFileAttributes(other.substr(0, other.find(kPage)))) {
                return HtmlHelp(owner, other, std::move(refused));
            }
        }
        page += u".html";
    }
    // A page that is missing or was not named gives way to the index. If that is missing too,
    // execute() fails and refused is called.
    const bool exists = !page.empty() && GetFileAttributes(folder + page);
    openOrTell(owner, kUsualVerb, folder + (exists ? page : u"index.html"), {}, std::move(refused));
}

}  // namespace tovan
