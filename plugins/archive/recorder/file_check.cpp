#include "plugins/archive/recorder/file_check.h"

#include "plugins/archive/recorder/media_prompts.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

constexpr LONG kIsoOnly = 2;

using Place = plugin::AwaitedFiles::Place;

/// For what may come back by itself.
std::optional<Place> placeAfter(FileErrorType reason) {
    if (reason == FET_DiskSilent) return Place::empty;
    // In the place of a folder may be another one.
    if (reason == FET_MissingFile || reason == FET_DiskNotConnected) return Place::mayBeTaken;
    return std::nullopt;
}

}  // namespace

FileCheck::FileCheck(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                     RecorderRun& run)
    : host_(host),
      task_(task),
      run_(run),
      events_(this, onEvent(Events::OnCatalogFileStart, &FileCheck::OnFileCheckStart),
              onEvent(Events::OnCatalogFileCheckProgress, &FileCheck::OnFileCheckProgress),
              onEvent(Events::OnCatalogFileError, &FileCheck::OnCatalogFileError),
              onEvent(Events::OnFileCheckStart, &FileCheck::OnFileCheckStart),
              onEvent(Events::OnFileCheckProgress, &FileCheck::OnFileCheckProgress),
              onEvent(Events::OnFileError, &FileCheck::OnFileError),
              onEvent(Events::OnFileCheckEnd, &FileCheck::OnFileCheckEnd)) {
    CheckError(events_.advise(task.get()));
}

void FileCheck::OnFileCheckStart() {
    run_.showStep({host_.ownText(text::kCheckingFiles)});
}

void FileCheck::OnFileCheckProgress(LONG percent, VARIANT_BOOL* cancel) {
    *cancel = run_.showStep({host_.ownText(text::kCheckingFiles)}, percent);
}

void FileCheck::OnFileError(FileErrorType reason, File* file, VARIANT_BOOL*) {
    const std::u16string path = valueOf(ComPtr(file), &File::get_SourcePath).str();
    const std::u16string text = FileErrorText(host_, reason, target());
    const LONG attributes = valueOf(ComPtr(file), &File::get_Attributes);
    // Its user has decided on that folder, so they are told and not asked.
    if (reason == FET_TakenOutHasNews) return run_.problems().leaveOut(path, text);
    if (const auto place = placeAfter(reason)) run_.problems().await(path, *place);
    if (!(attributes & FAT_OnDisc)) return run_.problems().add(path, text);
    if (attributes & FAT_Directory) return run_.problems().addRecorded(path, text);
    // Many delete a file once a disc has it, so they are told and not asked.
    run_.problems().leaveAsItIs(path, text);
}

ComPtr<Quillet::IDriveQv> FileCheck::drive() const {
    return valueOf(task_.query<Quillet::IDiscTaskQv>(), &Quillet::IDiscTaskQv::get_Drive);
}

FileTarget FileCheck::target() const {
    if (!run_.isOnDisc()) return FileTarget::folder;
    const bool isStrictIso =
        host_.get(setting::kFileSystem) == kIsoOnly && !DiscFacts::of(drive()).isDvd;
    return isStrictIso ? FileTarget::strictIsoDisc : FileTarget::disc;
}

void FileCheck::OnCatalogFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel) {
    // Another kind of disc may hold those.
    if (reason != FET_FileTooLargeForDisc) OnFileError(reason, file, cancel);
}

void FileCheck::OnFileCheckEnd(VARIANT_BOOL* cancel) {
    const int waits = host_.waits();
    const bool goesOn = run_.problems().ask();
    // Whatever was to be copied by then is found out anew.
    const bool isOutdated = !run_.isOnDisc() && host_.waits() != waits;
    *cancel = !goesOn || isOutdated || run_.problems().isOutdated();
    // The disc stays in for the next look.
    if (run_.problems().isOutdated()) task_.query<Quillet::IDiscTaskQv>()->put_EjectWhenDone(false);
}

}  // namespace tovan::ferrow
