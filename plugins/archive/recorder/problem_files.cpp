/*
 * Gathers the files a run cannot save as they are, puts them to the user, and turns the answers
 * into the account told at the end. Reports wait in two lists, one for chosen files and one for
 * folders the continued disc keeps; ask() empties both and enters them in the account only when
 * nobody has declined and no disk has come back meanwhile. A disk that comes back is a third
 * outcome beside yes and no, and the caller then has to look at the files anew. What was agreed to
 * outlives clear(), so a later run does not repeat the question.
 */
#include "plugins/archive/recorder/problem_files.h"

#include <algorithm>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/file_sources.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/run_texts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {

void ProblemFiles::clear() {
    forgetUnasked();
    awaited_.clear();
    account_ = {};
    asRecorded_.clear();
    kept_.clear();
    mayAsk_ = true;
    isDeclined_ = false;
}

// Drops what still waits for a question. What was decided already, in account_, asRecorded_ and
// kept_, stays.
void ProblemFiles::forgetUnasked() {
    unasked_.clear();
    unaskedRecorded_.clear();
    awaited_.beginLook();
    isOutdated_ = false;
}

void ProblemFiles::lookAgain(bool hasBegun) {
    isOutdated_ = false;
    // Both are emptied first, so that the loop below builds them up again from nothing with the
    // entries that still count.
    const plugin::FileAccount before = std::exchange(account_, {});
    const std::set<std::u16string> kept = std::exchange(kept_, {});
    // Without a copy under way, the new check reports whatever is still wrong, so nothing has to
    // be carried over.
    if (!hasBegun || before.leftOut().empty()) return;
    const std::vector<std::u16string> files = chosenFiles();
    const std::set<std::u16string> found(files.begin(), files.end());
    for (const auto& [path, reason] : before.leftOut()) {
        // In sorted order, the first entry at or behind "D:\a\" is a file below that folder if
        // there is one. With "D:\a.txt" and "D:\a\x.txt" it is the second, and it starts with the
        // prefix. Without the backslash, "D:\ab" would pass for something inside "D:\a".
        const auto below = found.lower_bound(path + u'\\');
        const bool isFound =
            found.contains(path) || (below != found.end() && below->starts_with(path + u'\\'));
        if (isFound) continue;
        // keepCopy() enters the path in kept_ as well, without which areKept() would no longer add
        // up.
        kept.contains(path) ? keepCopy(path, reason) : leaveOut(path, reason);
    }
}

// A path that is left out already is not asked about twice. For one that still waits, the newer
// reason replaces the older.
void ProblemFiles::add(const std::u16string& path, std::u16string reason) {
    if (!account_.leftOut().contains(path)) unasked_[path] = std::move(reason);
}

void ProblemFiles::addRecorded(const std::u16string& path, std::u16string reason) {
    if (!asRecorded_.contains(path)) unaskedRecorded_[path] = std::move(reason);
}

bool ProblemFiles::ask() {
    const plugin::FileAccount::Files chosen = std::exchange(unasked_, {});
    const plugin::FileAccount::Files recorded = std::exchange(unaskedRecorded_, {});
    if (chosen.empty() && recorded.empty()) return true;
    // A trial account, as if the user had agreed to everything. It shows whether anything would be
    // left to save, while account_ stays as it is until the answer is known.
    plugin::FileAccount without = account_;
    for (const auto& [path, reason] : chosen) without.leaveOut(path, reason);
    // A disc that is continued may get other changes, and has files already.
    const bool isAnyLeft =
        isSet(task_, &Quillet::DataDiscTaskQv::get_DiscLoaded) || bestCopy(without) != Copy::none;
    // The order matters. No dialog opens when asking is over or nothing would be left, and the
    // second question comes only after a yes to the first. isOutdated_ is read last because
    // mayDoWithout() sets it, and a question without an answer must not count as a no.
    isDeclined_ = mayAsk_ && isAnyLeft &&
                  !(mayDoWithout(chosen, {text::kAskLeaveOutOne, text::kAskLeaveOut}) &&
                    mayDoWithout(recorded, {text::kAskLeaveAsItIs, text::kAskLeaveAsTheyAre})) &&
                  !isOutdated_;
    // This is also reached when nothing is left to save. The files then still go into the account,
    // from which nothingToSave() lists them.
    if (!isDeclined_ && !isOutdated_) {
        account_ = std::move(without);
        asRecorded_.insert(recorded.begin(), recorded.end());
    }
    // A question that was overtaken gives true here too, so the caller has to look at isOutdated()
    // or takeOutdated() as well.
    return isAnyLeft && !isDeclined_;
}

void ProblemFiles::distrust() {
    for (const auto& [path, reason] : unasked_) account_.distrust(path, reason);
    forgetUnasked();
}

void ProblemFiles::leaveOut(const std::u16string& path, std::u16string reason) {
    account_.leaveOut(path, std::move(reason));
}

void ProblemFiles::keepCopy(const std::u16string& path, std::u16string reason) {
    leaveOut(path, std::move(reason));
    kept_.insert(path);
}

// count() includes folders that stay as recorded. If account_ counts 2 files, both kept, and 1
// folder stays as recorded, 3 is compared with 2 and the answer is false.
bool ProblemFiles::areKept() const {
    return isAny() && count() == static_cast<LONG>(kept_.size());
}

std::u16string ProblemFiles::account() const {
    if (!isAny()) return {};
    // A copy in which the recorded folders count as left out too, so that the sentence about the
    // rest speaks only of files in neither list.
    plugin::FileAccount all = account_;
    for (const auto& [path, reason] : asRecorded_) all.leaveOut(path, reason);
    const bool isRestGood = bestCopy(all) == Copy::good;
    return joined({account_.text(host_, {}), textOfRecorded(),
                   isRestGood ? host_.ownText(text::kRestIsSaved) : u""},
                  u"\n");
}

std::u16string ProblemFiles::textOfRecorded() const {
    if (asRecorded_.empty()) return {};
    const auto words = wordsOfDisc();
    const std::u16string headline =
        asRecorded_.size() == 1
            ? words.ownText(text::kStaysOne, shownName(asRecorded_.begin()->first))
            : words.ownText(text::kStaysMany,
                            host_.formatNumber(static_cast<LONG>(asRecorded_.size())));
    return headline + u'\n' + plugin::listed(host_, asRecorded_);
}

plugin::PluginHost ProblemFiles::wordsOfDisc() const {
    const auto task = task_.query<Quillet::IDiscTaskQv>();
    return plugin::aboutDiscIn(host_, valueOf(task, &Quillet::IDiscTaskQv::get_Drive).get());
}

ProblemFiles::Copy ProblemFiles::bestCopy(const plugin::FileAccount& account) const {
    return account.bestOf(chosenFiles());
}

// Enters the folder alone in an empty account and lets copyOf() tell whether a path falls under
// it. all_of() is true for an empty list, so with nothing left out any folder that is not empty
// passes.
bool ProblemFiles::areAllIn(const std::u16string& folder) const {
    plugin::FileAccount gone;
    gone.leaveOut(folder, {});
    return !folder.empty() && std::ranges::all_of(account_.leftOut(), [&](const auto& file) {
        return gone.copyOf(file.first) == Copy::none;
    });
}

// Without any problem the project was simply empty, and a retry is not offered. Otherwise the
// files are listed and the user may try again.
plugin::Failure ProblemFiles::nothingToSave() const {
    if (!isAny()) return {host_.ownText(text::kNoFiles)};
    return {host_.ownText(text::kNothingSaved, plugin::listed(host_, account_.leftOut())),
            plugin::Failure::kMayRetry};
}

std::vector<std::u16string> ProblemFiles::chosenFiles() const {
    std::vector<IFileSourcesQv::Place> places;
    valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer)
        .query<IFileSourcesQv>()
        ->GetProject(&places);
    std::vector<std::u16string> files;
    for (IFileSourcesQv::Place& place : places) {
        // Places with an empty source have no file on a disk to compare with, and are passed over.
        if (!place.source.empty()) files.push_back(std::move(place.source));
    }
    return files;
}

bool ProblemFiles::mayDoWithout(plugin::FileAccount::Files files, const Question& question) {
    // An agreement holds for a path together with its reason. A file that was agreed to as
    // unreadable and now is missing is asked about again.
    std::erase_if(files, [&](const auto& file) {
        const auto agreed = agreed_.find(file.first);
        return agreed != agreed_.end() && agreed->second == file.second;
    });
    if (files.empty()) return true;
    const plugin::PluginHost words = wordsOfDisc();
    const plugin::FileListDialog dialog{.title = words.ownText(question.several),
                                        .titleOfOne = words.ownText(question.one),
                                        .flags = FDT_ShowExplain | FDT_ShowReason,
                                        .explainCode = kExplainFiles};
    const auto goesOn = awaited_.ask([&] { return dialog.show(host_, files) == RT_Yes; });
    // This tests whether there was an answer at all, not which one. The next line then treats no
    // answer and a no alike.
    isOutdated_ = !goesOn;
    if (goesOn != true) return false;
    for (auto& [path, reason] : files) agreed_.insert_or_assign(path, std::move(reason));
    return true;
}

std::u16string FileErrorText(const plugin::PluginHost& host, FileErrorType reason,
                             FileTarget target) {
    constexpr int kLongestJolietName = 106;
    constexpr int kLongestIsoName = 212;
    // The engine also calls a file busy that the user may not read, or that is a FIFO.
    if (reason == FET_BusyFile) return host.ownText(text::kReasonUnreadable);
    if (reason == FET_DiskSilent) return host.ownText(text::kReasonSilent);
    if (reason == FET_TakenOut) return host.ownText(text::kReasonTakenOut);
    if (reason == FET_TakenOutHasNews) return host.ownText(text::kReasonHasNews);
    if (reason == FET_Replaced) return host.ownText(text::kReasonReplaced);
    // Besides some characters, it may be a name like "CON" or a dot at its end.
    if (reason == FET_InvalidFileName) return host.ownText(text::kReasonName);
    // Two reasons have their own words for a folder. Its other reasons go on to the general lines
    // below.
    if (target == FileTarget::folder) {
        if (reason == FET_ChangedFile) return host.ownText(text::kReasonChanged);
        // It may be a folder with all that was in it.
        if (reason == FET_MissingFile) return host.ownText(text::kReasonGone);
    }
    // It may be a folder.
    if (reason == FET_MissingFile) return host.ownText(text::kReasonNotFound);
    if (reason != FET_FileNameTooLong) return plugin::fileErrorText(host, reason);
    // Only the name that is too long gets this far. A folder as the target is given the Joliet
    // limit too.
    return host.hubText(hub_text::kFileNameTooLong,
                        target == FileTarget::strictIsoDisc ? kLongestIsoName : kLongestJolietName);
}

}  // namespace tovan::ferrow
