/*
 * Words what a task says while a disk keeps it waiting, and keeps the state around the question
 * that is asked meanwhile. Asking starts with begin(), which clears the last time limit, sets a
 * new place and opens the pane; end() takes limit and pane down again. Giving up and running out
 * of time both go through drop(), which abandons the background question first.
 */
#include "plugins/framework/disk_question.h"

#include "platform/base/text.h"
#include "platform/system/shown_path.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kReachingPlace = 41847;  ///< %1: a file or folder
constexpr int kItsDiskMaySleep = 41848;

}  // namespace

ProgressText waitingFor(const PluginHost& host, std::u16string_view path) {
    if (path.empty())
        return {host.hubText(hub_text::kReachingFiles), host.hubText(hub_text::kDiskMaySleep)};
    return {host.hubText(kReachingPlace, shownPath(path)), host.hubText(kItsDiskMaySleep)};
}

// The question

void DiskQuestion::begin(std::u16string path, std::function<void()> givenUp) {
    limit_.reset();
    // A new object for each question, so that work still going on for an earlier one keeps its own
    // place.
    place_ = std::make_shared<LookedAt>(std::move(path));
    pane_.emplace(
        host_, [this] { return text(); },
        [this, givenUp = std::move(givenUp)] {
            drop();
            givenUp();
        });
}

bool DiskQuestion::end() {
    // Read before the pane goes, because only the pane knows it. Without a pane the answer counts
    // as wanted.
    const bool isWanted = !pane_ || !pane_->isGivenUp();
    limit_.reset();
    pane_.reset();
    return isWanted;
}

void DiskQuestion::giveUpAfter(DWORD milliseconds, std::function<void()> tooLate) {
    limit_.emplace().later(milliseconds, [this, tooLate = std::move(tooLate)] {
        drop();
        tooLate();
    });
}

void DiskQuestion::drop() {
    disks_.drop();
    end();
}

ProgressText DiskQuestion::text() const {
    const std::u16string place = place_->path();
    ProgressText text = waitingFor(host_, place);
    if (note_) text.details = joined({text.details, note_(place)}, u"\n");
    return text;
}

}  // namespace tovan::plugin
