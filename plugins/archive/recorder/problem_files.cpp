#include "plugins/archive/recorder/problem_files.h"

#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/joined_text.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {
namespace {

/// Of names in a pane beside which there is a list.
constexpr std::size_t kMostLines = 4;
/// Of names in a pane that is all there is. More would take long to lay out.
constexpr std::size_t kMostLinesAlone = 1000;

}  // namespace

void ProblemFiles::clear() {
    unasked_.clear();
    leftOut_.clear();
    isTooLate_ = false;
}

void ProblemFiles::add(const std::u16string& path, std::u16string reason) {
    if (!leftOut_.contains(path)) unasked_[path] = std::move(reason);
}

bool ProblemFiles::ask() {
    if (unasked_.empty()) return true;
    const bool goesOn = isTooLate_ || show(unasked_, {}, FDT_ShowExplain) == RT_Yes;
    if (goesOn) accept();
    forgetUnasked();
    return goesOn;
}

bool ProblemFiles::accept() {
    const bool wereAny = !unasked_.empty();
    leftOut_.merge(unasked_);
    unasked_.clear();
    return wereAny;
}

void ProblemFiles::leaveOut(const std::u16string& path, std::u16string reason) {
    leftOut_[path] = std::move(reason);
}

std::u16string ProblemFiles::summary() const {
    if (leftOut_.empty()) return {};
    return host_.ownText(leftOut_.size() == 1 ? text::kLeftOutOne : text::kLeftOutMany,
                         host_.formatNumber(static_cast<LONG>(leftOut_.size()))) +
           u' ' + host_.ownText(text::kRestIsSaved);
}

std::u16string ProblemFiles::firstNames() const {
    return names(kMostLines);
}

std::u16string ProblemFiles::allNames() const {
    return names(kMostLinesAlone);
}

std::u16string ProblemFiles::names(std::size_t most) const {
    std::vector<std::u16string> lines;
    for (const auto& [path, reason] : leftOut_) {
        if (lines.size() == most) {
            lines.push_back(host_.ownText(text::kAndMore, leftOut_.size() - most));
            break;
        }
        lines.push_back(shownPath(path) + u" (" + reason + u')');
    }
    return plugin::joined(lines, u"\n");
}

void ProblemFiles::showLeftOut() const {
    if (isAnyLeftOut()) show(leftOut_, host_.ownText(text::kLeftOutList), FDT_OkOnly);
}

void ProblemFiles::showUnnamed() const {
    if (leftOut_.size() > kMostLines) showLeftOut();
}

ReturnType ProblemFiles::show(const Files& files, std::u16string_view title,
                              FileDialogType flags) const {
    std::vector<plugin::FileListDialog::File> rows;
    for (const auto& [path, reason] : files) rows.push_back({path, reason});
    return plugin::FileListDialog{std::u16string(title), {}, flags | FDT_ShowReason, kExplainFiles}
        .show(host_, rows);
}

std::u16string FileErrorText(const plugin::PluginHost& host, FileErrorType reason,
                             bool isStrictIso) {
    constexpr int kLongestJolietName = 106;
    constexpr int kLongestIsoName = 212;
    // The engine also calls a file busy that the user may not read, or that is a FIFO.
    if (reason == FET_BusyFile) return host.ownText(text::kReasonUnreadable);
    // Besides some characters, it may be a name like "CON" or a dot at its end.
    if (reason == FET_InvalidFileName) return host.ownText(text::kReasonName);
    if (reason != FET_FileNameTooLong) return plugin::fileErrorText(host, reason);
    return host.hubText(hub_text::kFileNameTooLong,
                        isStrictIso ? kLongestIsoName : kLongestJolietName);
}

}  // namespace tovan::ferrow
