#include "platform/shell/copy_window.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <mutex>
#include <optional>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/progress_bar.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/modal_run.h"
#include "platform/resources/standard_texts.h"
#include "platform/shell/copy_tree.h"
#include "platform/system/folders.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {
namespace {

constexpr UINT kFileName = 100;
constexpr UINT kProgress = 101;
constexpr WORD kWhole = 1000;

constexpr WPARAM kTimer = 1;
constexpr DWORD kBetweenLooks = 100;
/// What takes less time is over before anybody could read it.
constexpr DWORD kBeforeShown = 500;

DialogTemplate describe() {
    constexpr DWORD kShown = WS_CHILD | WS_VISIBLE;
    return {.style = WS_POPUP | WS_CAPTION | WS_SYSMENU,
            .size = {240, 70},
            .controls = {{.className = u"STATIC",
                          .id = kFileName,
                          .style = kShown | SS_NOPREFIX | SS_ENDELLIPSIS,
                          .place = {10, 10, 230, 20}},
                         {.className = u"msctls_progress32",
                          .id = kProgress,
                          .style = kShown,
                          .place = {10, 26, 230, 30}},
                         {.className = u"BUTTON",
                          .text = standardText(StandardText::cancel),
                          .id = IDCANCEL,
                          .style = kShown | WS_TABSTOP,
                          .place = {180, 46, 230, 61}}}};
}

std::u16string_view nameOf(std::u16string_view path) {
    return path.substr(path.rfind(u'\\') + 1);
}

class CopyWindow final : public CDialogImpl {
  public:
    CopyWindow(std::span<const std::u16string> sources, std::u16string_view folder)
        : CDialogImpl(template_), sources_(sources), folder_(folder) {}

    bool run(HWND owner);

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_INITDIALOG>(&CopyWindow::start),
            on<WM_TIMER>(&CopyWindow::look),
            onCommand(IDCANCEL, &CopyWindow::cancel),
        };
        return map;
    }

    // On the window's thread
    void start();
    void look();
    void cancel() { cancelled_ = true; }

    // On the thread that copies
    bool copy();
    CopyDecisions::Existing askToReplace(const std::u16string& target);
    CopyDecisions::Failure askAboutFailure(const std::u16string& source, DWORD error);
    /// IDYES, IDNO or, which ends the copying, IDCANCEL.
    int ask(std::u16string_view text, UINT icon, StandardText yes, StandardText no,
            bool& forAllOthers);
    /// Of all that the pattern finds.
    std::uint64_t bytesIn(const std::u16string& pattern) const;
    bool advance(const std::u16string& source, std::uint64_t copied);

    const DialogTemplate template_ = describe();
    const std::span<const std::u16string> sources_;
    const std::u16string folder_;
    const DWORD started_ = GetTickCount();
    /// For the thread that copies, as long as there is one.
    HWND dialog_;
    std::atomic<bool> cancelled_ = false;

    std::optional<CopyDecisions::Existing> allExisting_;
    bool leavesOutAll_ = false;

    struct Progress {
        std::u16string file;
        std::uint64_t before = 0;
        std::uint64_t ofFile = 0;
        std::uint64_t total = 0;
    };
    std::mutex changing_;
    Progress progress_;
};

bool CopyWindow::run(HWND owner) {
    const OwnerPause pause(owner);
    dialog_ = create(owner);
    std::future<bool> work = std::async(std::launch::async, [this] { return copy(); });
    const auto isDone = [&] {
        return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    };
    MessageLoop::runUntil([&] { return isDone() || !IsWindow(dialog_); });
    // The program ends, or the owner has gone, while files are being copied.
    if (!isDone()) cancelled_ = true;
    while (!isDone()) {
        // It may be waiting for an answer.
        MessageLoop::pump(0);
        Sleep(1);
    }
    DestroyWindow(dialog_);
    return work.get();
}

void CopyWindow::start() {
    SetWindowText(hwnd(), FormatMessage(standardText(StandardText::copying), {folder_}));
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setRange(0, kWhole);
    SetTimer(hwnd(), kTimer, kBetweenLooks);
}

void CopyWindow::look() {
    Progress now;
    {
        const std::scoped_lock lock(changing_);
        now = progress_;
    }
    SetDlgItemText(hwnd(), kFileName, nameOf(now.file));
    if (now.total > 0) {
        const std::uint64_t done = std::min(now.before + now.ofFile, now.total);
        const double part = static_cast<double>(done) / static_cast<double>(now.total);
        ProgressBar(GetDlgItem(hwnd(), kProgress)).setPos(static_cast<int>(part * kWhole));
    }
    if (GetTickCount() - started_ >= kBeforeShown) ShowWindow(hwnd(), Show::show);
}

int CopyWindow::ask(std::u16string_view text, UINT icon, StandardText yes, StandardText no,
                    bool& forAllOthers) {
    int answer = IDCANCEL;
    MessageBoxOption option{standardText(StandardText::forAllOthers)};
    callOnThreadOf(dialog_, [&](WindowData&) {
        if (cancelled_) return;
        ShowWindow(hwnd(), Show::show);
        answer = MessageBox(hwnd(), text, GetWindowText(hwnd()), MB_YESNOCANCEL | icon,
                            {standardText(yes), standardText(no)}, &option);
    });
    forAllOthers = option.checked;
    if (answer == IDCANCEL) cancelled_ = true;
    return answer;
}

CopyDecisions::Existing CopyWindow::askToReplace(const std::u16string& target) {
    using Existing = CopyDecisions::Existing;
    if (allExisting_) return *allExisting_;
    bool forAllOthers = false;
    const std::u16string question =
        FormatMessage(standardText(StandardText::isThere),
                      {nameOf(target), target.substr(0, target.rfind(u'\\'))});
    const int answer = ask(question, MB_ICONQUESTION | MB_DEFBUTTON2, StandardText::replace,
                           StandardText::keep, forAllOthers);
    if (answer == IDCANCEL) return Existing::cancel;
    const Existing decision = answer == IDYES ? Existing::replace : Existing::skip;
    if (forAllOthers) allExisting_ = decision;
    return decision;
}

CopyDecisions::Failure CopyWindow::askAboutFailure(const std::u16string& source, DWORD error) {
    using Failure = CopyDecisions::Failure;
    if (leavesOutAll_) return Failure::skip;
    bool forAllOthers = false;
    const std::u16string reason = systemMessage(error);
    const std::u16string text =
        FormatMessage(standardText(StandardText::notCopied), {nameOf(source), trim(reason)});
    const int answer =
        ask(text, MB_ICONWARNING, StandardText::tryAgain, StandardText::leaveOut, forAllOthers);
    if (answer == IDYES) return Failure::retry;
    if (answer == IDCANCEL) return Failure::cancel;
    leavesOutAll_ = forAllOthers;
    return Failure::skip;
}

bool CopyWindow::copy() {
    std::uint64_t total = 0;
    for (const std::u16string& source : sources_) {
        // A whole drive is known by what it holds.
        total += bytesIn(source.ends_with(u'\\') ? source + u'*' : source);
    }
    {
        const std::scoped_lock lock(changing_);
        progress_.total = total;
    }
    return copyInto(
        folder_, sources_,
        {.existing = [this](const std::u16string& target) { return askToReplace(target); },
         .failed = [this](const std::u16string& source,
                          DWORD error) { return askAboutFailure(source, error); },
         .progress = [this](const std::u16string& source,
                            std::uint64_t copied) { return advance(source, copied); }});
}

std::uint64_t CopyWindow::bytesIn(const std::u16string& pattern) const {
    const std::u16string folder = pattern.substr(0, pattern.rfind(u'\\') + 1);
    std::uint64_t bytes = 0;
    for (const FileEntry& entry : FindFiles(pattern)) {
        if (cancelled_ || entry.name == u"." || entry.name == u"..") continue;
        // Links may lead in circles; how much they bring shows when they are copied.
        const bool isLink = entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT;
        if (!entry.isFolder()) bytes += entry.size;
        if (entry.isFolder() && !isLink) bytes += bytesIn(folder + entry.name + u"\\*");
    }
    return bytes;
}

bool CopyWindow::advance(const std::u16string& source, std::uint64_t copied) {
    const std::scoped_lock lock(changing_);
    if (progress_.file != source) {
        progress_.before += progress_.ofFile;
        progress_.file = source;
    }
    progress_.ofFile = copied;
    return !cancelled_;
}

}  // namespace

bool SHCopyFiles(HWND owner, std::span<const std::u16string> sources, std::u16string_view folder) {
    return CopyWindow(sources, folder).run(owner);
}

}  // namespace tovan
