/*
 * Copies files on a second thread while the calling thread keeps a small dialog responsive. run()
 * creates the dialog, starts copy() as background work and pumps messages until that work has
 * ended or the dialog is gone. copy() first adds up the bytes to expect, then leaves the rest to
 * copyInto(), whose callbacks come back here for decisions and progress. Questions cross to the
 * window's thread through ask(), and progress goes there as a copied snapshot, so the copying
 * thread keeps its counters to itself. Cancelling is a request that bytesIn() and advance() look
 * at.
 */
#include "platform/shell/copy_window.h"

#include <algorithm>
#include <optional>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/progress_bar.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/modal_run.h"
#include "platform/resources/standard_texts.h"
#include "platform/shell/copy_tree.h"
#include "platform/system/folders.h"
#include "platform/window/background_work.h"
#include "platform/window/message_loop.h"

namespace tovan {
namespace {

constexpr UINT kFileName = 100;
constexpr UINT kProgress = 101;
// The bar counts in thousandths of the total, however many bytes that is.
constexpr WORD kWhole = 1000;

constexpr WPARAM kTimer = 1;
/// What takes less time is over before anybody could read it.
constexpr DWORD kBeforeShown = 500;

DialogTemplate describe() {
    constexpr DWORD kShown = WS_CHILD | WS_VISIBLE;
    // Without WS_VISIBLE the window is created hidden, until appear() shows it.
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

class CopyWindow final : public CDialogImpl {
  public:
    CopyWindow(std::span<const std::u16string> sources, std::u16string_view folder)
        : CDialogImpl(template_), sources_(sources), folder_(folder) {}

    bool run(HWND owner);

  private:
    using Owner = BackgroundWork::Owner;

    // All counts are bytes: `before` is what earlier files brought, `ofFile` what the current one
    // has so far, `total` the sum found before copying began.
    struct Progress {
        std::u16string file;
        std::uint64_t before = 0;
        std::uint64_t ofFile = 0;
        std::uint64_t total = 0;
    };
    struct Answer {
        /// IDYES, IDNO or, which ends the copying, IDCANCEL.
        int button = IDCANCEL;
        bool forAllOthers = false;
    };

    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_INITDIALOG>(&CopyWindow::start),
            on<WM_TIMER>(&CopyWindow::appear),
            onCommand(IDCANCEL, &CopyWindow::cancel),
        };
        return map;
    }

    // On the window's thread
    void start();
    void appear();
    void show(const Progress& progress);
    // Leaves the window open; run() destroys it once the work has ended.
    void cancel() { work_->cancel(); }

    // On the thread that copies
    bool copy(Owner& owner);
    CopyDecisions::Existing askToReplace(Owner& owner, const std::u16string& target);
    CopyDecisions::Failure askAboutFailure(Owner& owner, const std::u16string& source, DWORD error);
    Answer ask(Owner& owner, const std::u16string& text, UINT icon, StandardText yes,
               StandardText no);
    /// Of all that the pattern finds.
    std::uint64_t bytesIn(const Owner& owner, const std::u16string& pattern) const;
    bool advance(Owner& owner, const std::u16string& source, std::uint64_t copied);

    const DialogTemplate template_ = describe();
    // A view of the caller's list, which must outlive the copying; SHCopyFiles() returns only
    // after run() has.
    const std::span<const std::u16string> sources_;
    const std::u16string folder_;

    // Of the thread that copies
    std::optional<CopyDecisions::Existing> allExisting_;
    bool leavesOutAll_ = false;
    Progress progress_;

    // Declared last so that it is destroyed first, ahead of the members that the copying thread
    // uses.
    std::optional<BackgroundWork> work_;
};

bool CopyWindow::run(HWND owner) {
    const OwnerPause pause(owner);
    // WM_INITDIALOG arrives during creation, so start() runs while work_ is still empty and must
    // not touch it.
    const HWND dialog = create(owner);
    bool copied = false;
    std::optional<BackgroundWork::Outcome> outcome;
    work_.emplace([&](Owner& window) { copied = copy(window); },
                  [&](const BackgroundWork::Outcome& end) { outcome = end; });
    // The program may end, or the owner go, while files are being copied.
    MessageLoop::runUntil([&] { return outcome || !IsWindow(dialog); });
    // The work goes before the window it uses and before the locals `copied` and `outcome` that
    // its functions write to.
    work_.reset();
    DestroyWindow(dialog);
    // If the loop stopped early, `outcome` is empty and the result is false, whatever was copied
    // by then.
    return outcome && outcome->completed() && copied;
}

void CopyWindow::start() {
    SetWindowText(hwnd(), FormatMessage(standardText(StandardText::copying), {folder_}));
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setRange(0, kWhole);
    SetTimer(hwnd(), kTimer, kBeforeShown);
}

// Reached from the timer or, when a question comes sooner, from ask(). Killing the timer keeps it
// from firing again every half second.
void CopyWindow::appear() {
    KillTimer(hwnd(), kTimer);
    ShowWindow(hwnd(), Show::show);
}

void CopyWindow::show(const Progress& progress) {
    SetDlgItemText(hwnd(), kFileName, fileName(progress.file));
    // With nothing but empty files the total is 0 and cannot be divided by; the name is still
    // shown.
    if (progress.total == 0) return;
    // Folders behind links are not in the total, so the count can pass it and is capped. With 1000
    // bytes before, 500 of this file and a total of 4000, the bar stands at 375.
    const std::uint64_t done = std::min(progress.before + progress.ofFile, progress.total);
    const double part = static_cast<double>(done) / static_cast<double>(progress.total);
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setPos(static_cast<int>(part * kWhole));
}

// Called on the copying thread; the question itself runs on the window's thread. When no answer
// comes back, the default Answer stands, which is IDCANCEL.
CopyWindow::Answer CopyWindow::ask(Owner& owner, const std::u16string& text, UINT icon,
                                   StandardText yes, StandardText no) {
    const auto question = [=, this] {
        appear();
        MessageBoxOption option{standardText(StandardText::forAllOthers)};
        const int button = MessageBox(hwnd(), text, GetWindowText(hwnd()), MB_YESNOCANCEL | icon,
                                      {standardText(yes), standardText(no)}, &option);
        // Cancelling the work as well makes advance() return false from now on.
        if (button == IDCANCEL) cancel();
        return Answer{button, option.checked};
    };
    return owner.ask(question).value_or(Answer{});
}

CopyDecisions::Existing CopyWindow::askToReplace(Owner& owner, const std::u16string& target) {
    using Existing = CopyDecisions::Existing;
    if (allExisting_) return *allExisting_;
    const std::u16string question = FormatMessage(standardText(StandardText::isThere),
                                                  {fileName(target), parentFolder(target)});
    // Keeping the file is the default button, so a hasty Enter overwrites nothing.
    const auto [answer, forAllOthers] = ask(owner, question, MB_ICONQUESTION | MB_DEFBUTTON2,
                                            StandardText::replace, StandardText::keep);
    // Checked before the tick is looked at, so cancelling never becomes a standing decision.
    if (answer == IDCANCEL) return Existing::cancel;
    const Existing decision = answer == IDYES ? Existing::replace : Existing::skip;
    if (forAllOthers) allExisting_ = decision;
    return decision;
}

CopyDecisions::Failure CopyWindow::askAboutFailure(Owner& owner, const std::u16string& source,
                                                   DWORD error) {
    using Failure = CopyDecisions::Failure;
    if (leavesOutAll_) return Failure::skip;
    const std::u16string reason = systemMessage(error);
    const std::u16string text =
        FormatMessage(standardText(StandardText::notCopied), {fileName(source), trim(reason)});
    const auto [answer, forAllOthers] =
        ask(owner, text, MB_ICONWARNING, StandardText::tryAgain, StandardText::leaveOut);
    // A retry ignores the tick: the same file may fail again, and then the user is asked anew.
    if (answer == IDYES) return Failure::retry;
    if (answer == IDCANCEL) return Failure::cancel;
    leavesOutAll_ = forAllOthers;
    return Failure::skip;
}

// Runs on the copying thread. The total has to be complete before copyInto() makes its first
// progress call, since show() divides by it.
bool CopyWindow::copy(Owner& owner) {
    for (const std::u16string& source : sources_) {
        // A whole drive is known by what it holds.
        progress_.total += bytesIn(owner, source.ends_with(u'\\') ? source + u'*' : source);
    }
    return copyInto(
        folder_, sources_,
        {.existing = [&](const std::u16string& target) { return askToReplace(owner, target); },
         .failed = [&](const std::u16string& source,
                       DWORD error) { return askAboutFailure(owner, source, error); },
         .progress = [&](const std::u16string& source,
                         std::uint64_t copied) { return advance(owner, source, copied); }});
}

// Adds up file sizes, going down into folders by calling itself with a new pattern: `C:\a` finds
// the folder `a`, which leads to `C:\a\*`. After a cancel the remaining entries are passed over
// and the sum is partial.
std::uint64_t CopyWindow::bytesIn(const Owner& owner, const std::u16string& pattern) const {
    const std::u16string folder = joinPath(parentFolder(pattern), u"");
    std::uint64_t bytes = 0;
    for (const FileEntry& entry : FindFiles(pattern)) {
        // The entries "." and ".." would lead back into the same folder or its parent, without
        // end.
        if (owner.cancelled() || entry.name == u"." || entry.name == u"..") continue;
        // Links may lead in circles; how much they bring shows when they are copied.
        const bool isLink = entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT;
        if (!entry.isFolder()) bytes += entry.size;
        if (entry.isFolder() && !isLink) bytes += bytesIn(owner, folder + entry.name + u"\\*");
    }
    return bytes;
}

// `copied` is the running count for one file, so it replaces `ofFile` instead of being added. When
// the name changes, the last count moves to `before`: after 300 bytes of one file, 100 of the next
// make 400. A retry keeps the name and so counts nothing twice.
bool CopyWindow::advance(Owner& owner, const std::u16string& source, std::uint64_t copied) {
    if (progress_.file != source) {
        progress_.before += progress_.ofFile;
        progress_.file = source;
    }
    progress_.ofFile = copied;
    // The lambda takes a copy, because this thread goes on changing progress_ while the window
    // shows it.
    owner.progress([this, now = progress_] { show(now); });
    return !owner.cancelled();
}

}  // namespace

bool SHCopyFiles(HWND owner, std::span<const std::u16string> sources, std::u16string_view folder) {
    return CopyWindow(sources, folder).run(owner);
}

}  // namespace tovan
