#include "plugins/archive/recorder/problem_files.h"

#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {
namespace {

/// More would take long to lay out.
constexpr std::size_t kMostLines = 1000;

}  // namespace

void ProblemFiles::clear() {
    unasked_.clear();
    leftOut_.clear();
    changed_.clear();
    mayAsk_ = true;
    isDeclined_ = false;
}

void ProblemFiles::add(const std::u16string& path, std::u16string reason) {
    if (!leftOut_.contains(path)) unasked_[path] = std::move(reason);
}

bool ProblemFiles::ask() {
    if (unasked_.empty()) return true;
    const bool goesOn = !mayAsk_ || mayLeaveOut(unasked_);
    if (goesOn) leftOut_.merge(unasked_);
    isDeclined_ = !goesOn;
    forgetUnasked();
    return goesOn;
}

void ProblemFiles::distrust() {
    changed_.merge(unasked_);
    forgetUnasked();
}

void ProblemFiles::leaveOut(const std::u16string& path, std::u16string reason) {
    leftOut_[path] = std::move(reason);
}

std::u16string ProblemFiles::account() const {
    if (!isAny()) return {};
    const auto part = [&](const Files& files, int one, int many) {
        if (files.empty()) return std::u16string();
        const auto number = static_cast<LONG>(files.size());
        return host_.ownText(number == 1 ? one : many, host_.formatNumber(number)) + u'\n' +
               listed(files);
    };
    // The rest comes after the files, or they would pass for it.
    return joined(
        {part(leftOut_, text::kLeftOutOne, text::kLeftOutMany),
         part(changed_, text::kChangedOne, text::kChangedMany), host_.ownText(text::kRestIsSaved)},
        u"\n");
}

std::u16string ProblemFiles::listed(const Files& files) const {
    std::vector<std::u16string> lines;
    for (const auto& [path, reason] : files) {
        if (lines.size() == kMostLines) {
            lines.push_back(host_.ownText(text::kAndMore, files.size() - kMostLines));
            break;
        }
        lines.push_back(shownPath(path) + u" (" + reason + u')');
    }
    return joined(lines, u"\n");
}

bool ProblemFiles::mayLeaveOut(const Files& files) const {
    std::vector<plugin::FileListDialog::File> rows;
    for (const auto& [path, reason] : files) rows.push_back({path, reason});
    const plugin::FileListDialog question{.title = host_.ownText(text::kAskLeaveOut),
                                          .flags = FDT_ShowExplain | FDT_ShowReason,
                                          .explainCode = kExplainFiles};
    return question.show(host_, rows) == RT_Yes;
}

std::u16string FileErrorText(const plugin::PluginHost& host, FileErrorType reason,
                             FileTarget target) {
    constexpr int kLongestJolietName = 106;
    constexpr int kLongestIsoName = 212;
    // The engine also calls a file busy that the user may not read, or that is a FIFO.
    if (reason == FET_BusyFile) return host.ownText(text::kReasonUnreadable);
    // Besides some characters, it may be a name like "CON" or a dot at its end.
    if (reason == FET_InvalidFileName) return host.ownText(text::kReasonName);
    if (target == FileTarget::folder) {
        if (reason == FET_ChangedFile) return host.ownText(text::kReasonChanged);
        // It may be a folder with all that was in it.
        if (reason == FET_MissingFile) return host.ownText(text::kReasonGone);
    }
    if (reason != FET_FileNameTooLong) return plugin::fileErrorText(host, reason);
    return host.hubText(hub_text::kFileNameTooLong,
                        target == FileTarget::strictIsoDisc ? kLongestIsoName : kLongestJolietName);
}

}  // namespace tovan::ferrow
