/*
 * Compares one look at missing files with the next, and keeps a question about them open only
 * while it still holds. ask() looks first, then shows the question while a Watch goes on looking
 * in the background, and looks again once the user agrees. At each look note() decides whether
 * more is there than before. An empty answer from ask() sends the run back to look anew.
 */
#include "plugins/framework/awaited_files.h"

#include <algorithm>

#include "platform/base/time.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/passing_question.h"

namespace tovan::plugin {

/// Looks in the background, until anything is back or nobody needs to know any more.
class AwaitedFiles::Watch {
  public:
    explicit Watch(AwaitedFiles& files) : files_(files) { look(); }

    /// The dialog may keep it for longer than this lives.
    std::shared_ptr<const bool> isAnyBack() const { return isAnyBack_; }

  private:
    /// Looks for thousands of files on a server are farther apart.
    static DWORD pauseAfter(DWORD begun) {
        constexpr DWORD kTimes = 10;
        // Ten times what the last look took, within limits: 30 ms give 500 ms, 200 ms give 2 s,
        // and 3 s give 10 s.
        return std::clamp<DWORD>(kTimes * (GetTickCount() - begun), 500, 10'000);
    }
    void look() {
        disks_.ask([paths = files_.awaited_] { return present(paths); },
                   [this, begun = GetTickCount()](const Paths& found) {
                       *isAnyBack_ = files_.note(found);
                       if (!*isAnyBack_) clock_.later(pauseAfter(begun), [this] { look(); });
                   });
    }

    AwaitedFiles& files_;
    const std::shared_ptr<bool> isAnyBack_ = std::make_shared<bool>(false);
    BackgroundQuestion disks_;
    MessageWindow clock_;
};

void AwaitedFiles::clear() {
    beginLook();
    taken_.clear();
}

void AwaitedFiles::beginLook() {
    awaited_.clear();
    wasAnyBack_ = false;
}

void AwaitedFiles::add(const std::u16string& path, Place place) {
    awaited_.insert(path);
    if (place == Place::mayBeTaken) taken_.insert(path);
}

AwaitedFiles::Paths AwaitedFiles::present(const Paths& paths) {
    std::vector<std::string> places;
    std::ranges::transform(paths, std::back_inserter(places), toHostPath);
    const std::vector<std::string> silent = silentDisksOf(places);
    Paths found;
    auto disk = silent.begin();
    for (const std::u16string& path : paths) {
        lookAt(path);
        // The list of silent disks has one entry for each path in the same order, so the iterator
        // moves on even when a path is skipped. A disk that keeps silent is not asked for the
        // file.
        if (disk++->empty() && GetFileAttributes(path)) found.insert(path);
    }
    return found;
}

bool AwaitedFiles::note(const Paths& present) {
    // After a look that found A, A and B are more, and A alone is not. If A goes, it is forgotten
    // here, so that its return counts.
    const bool isMore = !std::ranges::includes(taken_, present);
    taken_ = present;
    wasAnyBack_ = wasAnyBack_ || isMore;
    return isMore;
}

std::optional<bool> AwaitedFiles::isAnyBack() {
    if (awaited_.empty()) return false;
    const auto found = DiskQuestion(host_).await([paths = awaited_] { return present(paths); });
    return found ? std::optional(note(*found)) : std::nullopt;
}

std::optional<bool> AwaitedFiles::lookOnceMore() {
    const std::optional<bool> isBack = isAnyBack();
    // Giving up becomes false and nothing back becomes true, so that ask() can go on at true and
    // return the rest as it is.
    if (isBack != true) return isBack.has_value();
    host_.noteWait();
    return std::nullopt;
}

std::optional<bool> AwaitedFiles::askWhileAway(const std::function<bool()>& agrees) {
    const Watch watch(*this);
    const auto isAnyBack = watch.isAnyBack();
    const PassingQuestion question(host_, [isAnyBack] { return !*isAnyBack; });
    const bool isAgreed = agrees();
    // Whoever was quicker than the dialog has agreed to what is not so.
    const bool isLate = isAgreed && *isAnyBack;
    return question.hasPassed() || isLate ? std::nullopt : std::optional(isAgreed);
}

std::optional<bool> AwaitedFiles::ask(const std::function<bool()>& agrees) {
    if (awaited_.empty()) return agrees();
    // They may have come while the rest was looked at.
    std::optional<bool> answer = lookOnceMore();
    if (answer == true) answer = askWhileAway(agrees);
    if (answer == true) answer = lookOnceMore();
    return answer;
}

}  // namespace tovan::plugin
