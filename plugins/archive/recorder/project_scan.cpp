/*
 * Has the engine scan a source folder by categories and settles, with the user where needed,
 * whether the result is used. Categories are registered first with add() or lookFor(); run() then
 * notes which of them have folders already, asks about replacing those, and starts the scan, whose
 * events come back to the handlers here. names_ holds the categories the engine has accepted, and
 * presentBefore_ tells new folders from old ones. The result is judged inside run() before it is
 * added, or later by a checkResult() from the caller when folders are kept.
 */
#include "plugins/archive/recorder/project_scan.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/scan_folders.h"
#include "platform/base/text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

constexpr std::u16string_view kScanHelp = u"Ferrow.chm::/kt_ferrow_scheduler.html";

}  // namespace

ProjectScan::ProjectScan(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                         const DataDiscRecorder::Hooks& hooks, RecorderRun& run,
                         std::u16string& helpTopic)
    : host_(host),
      task_(task),
      hooks_(hooks),
      run_(run),
      helpTopic_(helpTopic),
      events_(this, onEvent(Events::OnScanStart, &ProjectScan::OnScanStart),
              onEvent(Events::OnScanProgress, &ProjectScan::OnScanProgress),
              onEvent(Events::OnScanEnd, &ProjectScan::OnScanEnd)) {
    // Connected in the body, when all members are built, since the handlers use them as soon as an
    // event comes in.
    CheckError(events_.advise(task.get()));
}

// The categories

HRESULT ProjectScan::add(std::u16string_view name, const SAFEARRAY& extensions,
                         const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths) {
    const HRESULT result = task_->AddScanCategory(name, extensions, includePaths, excludePaths);
    // A name the engine has refused is not kept, so present() and missing() do not look for it.
    if (SUCCEEDED(result)) names_.emplace_back(name);
    return result;
}

HRESULT ProjectScan::reset() {
    names_.clear();
    looksForAll_ = false;
    return task_->ClearScanCategories();
}

HRESULT ProjectScan::lookFor(const FileKinds& kinds,
                             const std::vector<std::u16string>& passedOver) {
    // A failed reset adds no category at all. If a later one fails, the loop ends there, and those
    // added before it stay registered.
    HRESULT result = reset();
    looksForAll_ =
        std::ranges::any_of(kinds, [](const auto& kind) { return kind.bit == kAllFiles; });
    for (const FileKind& kind : kinds) {
        if (FAILED(result)) break;
        const ScanCategory wanted(kind, hooks_.GetScanSourcePath(), passedOver);
        result = add(wanted.name, wanted.extensions, wanted.includePaths, wanted.excludePaths);
    }
    return result;
}

std::vector<std::u16string> ProjectScan::present() const {
    const auto files = valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer);
    std::vector<std::u16string> names = names_;
    // A category's folder bears its name at the root of the project, such as "\Music" for "Music".
    // If the engine cannot tell about it, it counts as absent.
    std::erase_if(names, [&](const std::u16string& name) {
        ComPtr<Quillet::IFileInfoQv> folder;
        return FAILED(files->GetFileInfo(u'\\' + name, &folder));
    });
    return names;
}

std::vector<std::u16string> ProjectScan::missing() const {
    const std::vector<std::u16string> now = present();
    std::vector<std::u16string> names = names_;
    std::erase_if(names, [&](const std::u16string& name) {
        // A folder that has appeared since the scan began is proof enough. One that was there
        // before proves nothing, so for it the engine's own word decides. With "Music" there
        // before and "Photos" new, "Photos" counts as found, and "Music" only if isFound() says
        // so.
        const bool isNew =
            std::ranges::count(now, name) > 0 && std::ranges::count(presentBefore_, name) == 0;
        return isNew || isFound(name);
    });
    return names;
}

// The scan

HRESULT ProjectScan::run(LONG timeLo, LONG timeHi, bool keepFolders) {
    isCancelled_ = false;
    // Taken before anything changes: replaceEarlier() reads it next, and missing() compares with
    // it after the scan.
    presentBefore_ = present();
    // After a no the categories are gone as well, and have to be registered again before another
    // run.
    if (!keepFolders && !replaceEarlier()) {
        reset();
        return run_error::declined;
    }
    if (names_.empty() || !hooks_.GetScanSourcePath) return E_FAIL;
    const auto folders =
        valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer).query<IScanFoldersQv>();
    // A backup fills a project that nobody sees, and asks once it is told of the end.
    if (!keepFolders) folders->AskBeforeAdding([this] { return mayAdd(); });
    const HRESULT result = task_->Scan(
        run_.layout(), SAFEARRAY(std::vector{hooks_.GetScanSourcePath()}), timeLo, timeHi);
    // The callback holds `this`, so it is taken back as soon as the scan is over.
    folders->AskBeforeAdding({});
    return result;
}

// A no to the result is noted like a scan that was stopped, so wasCancelled() is true for both.
bool ProjectScan::mayAdd() {
    isCancelled_ = !checkResult(true);
    return !isCancelled_;
}

/// False when the user declines. Folders that no scan has made stay, and are not asked about.
bool ProjectScan::replaceEarlier() const {
    // Only then does each category have a folder.
    if (run_.layout() != SFT_FoldersByCategory) return true;
    const auto folders =
        valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer).query<IScanFoldersQv>();
    std::vector<std::u16string> earlier = presentBefore_;
    std::erase_if(
        earlier, [&](const std::u16string& name) { return !folders->IsMadeByScans(u'\\' + name); });
    // One question covers all of them, and none is marked before the answer. The marks have to be
    // set before the scan starts, as they apply to the next one.
    if (!earlier.empty() && !mayReplaceFolders()) return false;
    for (const std::u16string& name : earlier) folders->ReplaceByNextScan(u'\\' + name);
    return true;
}

bool ProjectScan::mayReplaceFolders() const {
    return host_.messageBox(host_.ownText(text::kAskReplaceScan), MB_YESNO,
                            host_.verbs(hub_text::kVerbReplace)) == IDYES;
}

void ProjectScan::OnScanStart() {
    if (hooks_.OnScanStart) return hooks_.OnScanStart();
    run_.showStep({host_.hubText(hub_text::kScanning)});
}

void ProjectScan::OnScanProgress(LONG files, LONG kilobytes, LONG percent, VARIANT_BOOL* cancel) {
    // A wish to stop stays, even if a later call reports none. The right side is evaluated all the
    // same, so progress goes on being shown.
    isCancelled_ |= hooks_.OnScanProgress ? hooks_.OnScanProgress({files, kilobytes, percent})
                                          : showFound(files, kilobytes, percent);
    *cancel = isCancelled_;
}

bool ProjectScan::showFound(LONG files, LONG kilobytes, LONG percent) const {
    return run_.showStep(
        {host_.hubText(hub_text::kScanning),
         host_.ownText(text::kScanFound, host_.formatNumber(files), host_.formatKB(kilobytes))},
        percent, 0, hooks_.GetScanSourcePath ? hooks_.GetScanSourcePath() : u"");
}

void ProjectScan::OnScanEnd() {
    if (hooks_.OnProjectItemsRemoved) hooks_.OnProjectItemsRemoved();
    hooks_.OnScanEnd ? hooks_.OnScanEnd() : run_.endQuietly();
}

// What it has found

bool ProjectScan::checkResult(bool interactive) const {
    // missing() goes by category folders, which other layouts do not have.
    if (run_.layout() != SFT_FoldersByCategory) return true;
    std::vector<std::u16string> empty = missing();
    // Counted before categories with older files are taken off. With 3 categories and 3 missing, 3
    // < 3 is false and nothing was found; with 2 missing, something was.
    const bool foundAny = empty.size() < names_.size();
    // If nothing at all was found, these stay in the list. Otherwise it could become empty, and
    // the next line would take a scan without any result for a good one.
    if (foundAny) std::erase_if(empty, [this](const auto& name) { return hasOlderFiles(name); });
    if (empty.empty()) return true;
    // Where nobody can be asked, a part of the categories is enough.
    if (!interactive) return foundAny;

    const std::u16string list = joined(empty, u", ");
    if (!foundAny) {
        // Behind the last word, nothing is searched any more.
        host_.panes().hide();
        // When every kind of file was wanted, the category names would tell the user nothing, so
        // the message names the folder instead.
        if (looksForAll_) {
            host_.messageBox(
                host_.ownText(text::kFolderEmpty, shownPath(hooks_.GetScanSourcePath())));
            return false;
        }
        // Either answer refuses the result; a yes only opens the help as well.
        if (host_.messageBox(
                host_.ownText(text::kNothingFound, list), MB_YESNO | kEnterAgrees,
                {host_.ownText(text::kVerbReadHelp), host_.ownText(text::kVerbClose)}) == IDYES)
            host_.functions().LaunchHelp(kScanHelp);
        return false;
    }
    host_.panes().endStep();
    // The Help button of this question shows the page about scans. The topic has to be put back
    // afterwards, since the rest of the task shares the string.
    std::u16string usual = std::exchange(helpTopic_, kScanHelp);
    const int answer =
        host_.messageBox(host_.ownText(text::kSomeNotFound, host_.appName(), list),
                         MB_YESNO | MB_HELP | kEnterAgrees, host_.verbs(hub_text::kVerbGoOn));
    helpTopic_ = std::move(usual);
    return answer == IDYES;
}

// Goes by the engine's word alone. A category that missing() passes for its new folder need not be
// in here.
std::vector<std::u16string> ProjectScan::found() const {
    std::vector<std::u16string> names = names_;
    std::erase_if(names, [&](const std::u16string& name) { return !isFound(name); });
    return names;
}

bool ProjectScan::hasOlderFiles(const std::u16string& name) const {
    const auto folders =
        valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer).query<IScanFoldersQv>();
    return std::ranges::count(folders->GetCategoriesWithOlderFiles(), name) > 0;
}

// A call that fails counts as nothing found. True is -1 in a VARIANT_BOOL, so it is tested as such
// and not compared with 1.
bool ProjectScan::isFound(const std::u16string& name) const {
    VARIANT_BOOL isFound = false;
    return SUCCEEDED(task_->IsCategoryFileFound(name, &isFound)) && isFound;
}

}  // namespace tovan::ferrow
