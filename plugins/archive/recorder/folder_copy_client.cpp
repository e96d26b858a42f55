/*
 * Steers an engine task that copies a project to a folder by answering its events: what becomes of
 * files already there, which errors end the copy, and how the outcome is told. A run may consist
 * of several copies, so `state_` outlives an end event when looksAgain() agrees to a further one,
 * and is emptied when the run ends. The start event notes the places, the replace and error events
 * add kept files, stops and failures, and the end event weighs these against `run_.problems()`.
 * Between two copies, endStopped() or endWhole() closes the run instead.
 */
#include "plugins/archive/recorder/folder_copy_client.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disk_question.h"

namespace tovan::ferrow {

// Looks only at the root of the project and does not descend. If the first search fails there is
// nothing to close, and the result is an empty Top.
DataDiscRecorder::Top topOf(DataDiscRecorder::Container& project) {
    using File = Quillet::IFileInfoQv;
    ComPtr<File> file;
    LONG search = 0;
    if (FAILED(project.FindFirstFile(u"\\", &file, &search))) return {};
    DataDiscRecorder::Top top;
    do {
        if (valueOf(file, &File::get_Attributes) & FAT_Directory)
            top.folders.push_back(valueOf(file, &File::get_Name).str());
        else
            top.hasFiles = true;
    } while (SUCCEEDED(project.FindNextFile(search, &file)));
    project.FindClose(search);
    return top;
}

FolderCopyClient::FolderCopyClient(const plugin::TaskHost& host,
                                   const ComPtr<Quillet::DataDiscTaskQv>& task,
                                   const DataDiscRecorder::Hooks& hooks, RecorderRun& run)
    : host_(host),
      task_(task),
      hooks_(hooks),
      run_(run),
      events_(this, onEvent(Events::OnSaveToPathStart, &FolderCopyClient::OnSaveToPathStart),
              onEvent(Events::OnSaveToPathProgress, &FolderCopyClient::OnSaveToPathProgress),
              onEvent(Events::OnSaveToPathReplace, &FolderCopyClient::OnSaveToPathReplace),
              onEvent(Events::OnSaveToPathError, &FolderCopyClient::OnSaveToPathError),
              onEvent(Events::OnSaveToPathEnd, &FolderCopyClient::OnSaveToPathEnd)) {
    // Done in the body, when all members are set up, because the handlers use `state_`.
    CheckError(events_.advise(task.get()));
}

void FolderCopyClient::OnSaveToPathStart() {
    state_.hasBegun = true;
    const auto [folders, hasFiles] =
        topOf(*valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer));
    // Adds to the places of earlier copies in this run, so that succeed() judges them all
    // together.
    state_.places.insert(folders.begin(), folders.end());
    if (hasFiles) state_.places.emplace();
    if (hooks_.OnSaveToPathStart) hooks_.OnSaveToPathStart();
    run_.problems().stopAsking();
    host_.panes().setStopRule(PSFT_KeepsFinished);
    run_.showStep({host_.hubText(hub_text::kSaving)});
}

void FolderCopyClient::OnSaveToPathProgress(Quillet::ITaskProgressQv* source,
                                            VARIANT_BOOL* cancel) {
    const auto progress = plugin::progressOf(ComPtr(source).query<Quillet::TaskProgressQv>());
    // A question may have taken the pane down.
    host_.panes().setStopRule(PSFT_KeepsFinished);
    *cancel =
        run_.showStep({host_.hubText(hub_text::kSaving)}, progress.percent, progress.secondsLeft);
}

// Files that are there already

void FolderCopyClient::OnSaveToPathReplace(std::u16string_view path, LONG* answer) {
    const std::u16string target(path);
    switch (decideAbout(target)) {
        case RT_Yes:
            *answer = RRT_Yes;
            break;
        case RT_No: {
            // The report names the source file; a target for which the project has no file is
            // reported by its own path.
            const std::u16string source = sourceOf(target);
            const std::u16string& path = source.empty() ? target : source;
            if (run_.isUnattended()) {
                run_.problems().leaveOut(path, host_.ownText(text::kReasonKept));
            } else {
                run_.problems().keepCopy(path, host_.ownText(text::kReasonKept));
                // decideAbout() counts these for its offer to keep all, and finds a file here when
                // a further copy meets it again. In a set, such a file counts once.
                state_.keptFiles.insert(target);
            }
            *answer = RRT_No;
            break;
        }
        default:
            // Any answer other than yes or no ends up here. The flag keeps looksAgain() from going
            // on and lets the end event tell a stop from a failure.
            state_.isStopped = true;
            *answer = RRT_Cancel;
    }
}

// Uses up earlier answers before it looks at the disk or asks. A kept file stays kept, and an
// answer to keep all outweighs an earlier one to replace all.
ReturnType FolderCopyClient::decideAbout(const std::u16string& target) {
    // The question about each file has an answer for all of them, but only to replace them.
    constexpr std::size_t kFewAnswers = 2;
    if (run_.isUnattended() || state_.keptFiles.contains(target)) return RT_No;
    // After two kept files, the third target brings the offer to keep all. `!keepsAll` tests
    // whether the optional is empty, not what was answered: a refusal stores false, so the offer
    // is not repeated.
    if (state_.keptFiles.size() >= kFewAnswers && !state_.keepsAll)
        state_.keepsAll = askToKeepAll();
    if (state_.keepsAll == true) return RT_No;
    const auto question = run_.isStopped() ? std::nullopt : questionAbout(target);
    if (!question) return RT_Cancel;
    // A yes to all covers one kind. Given for a writable file, it does not let a read-only one
    // through, since `isReadOnly` is part of the key.
    if (state_.replacesAll.contains(question->kind)) return RT_Yes;
    const ReturnType answer = ask(*question);
    if (answer != RT_YesToAll) return answer;
    state_.replacesAll.insert(question->kind);
    return RT_Yes;
}

// Any result but IDYES means that the files are still asked about one by one.
bool FolderCopyClient::askToKeepAll() const {
    return host_.messageBox(
               host_.ownText(text::kAskKeepAll, shownPath(folder())), MB_YESNO | kEnterAgrees,
               {host_.ownText(text::kVerbKeepAll), host_.ownText(text::kVerbAskEach)}) == IDYES;
}

std::optional<FolderCopyClient::Question> FolderCopyClient::questionAbout(
    const std::u16string& target) const {
    struct Found {
        DWORD attributes = 0;
        std::optional<CopyOwners::Original> original;
    };
    const auto owners = hooks_.GetCopyOwners ? hooks_.GetCopyOwners() : nullptr;
    // The lambda holds its own copies of the target and the owners, so it does not depend on the
    // locals of this function.
    const auto found = plugin::DiskQuestion(host_).await([target, owners] {
        plugin::lookAt(target);
        // A target whose attributes can't be read counts as a folder, so it gets the folder
        // question unless another backup has made it.
        return Found{GetFileAttributes(target).value_or(FILE_ATTRIBUTE_DIRECTORY),
                     owners ? owners->originalOf(target) : std::nullopt};
    });
    if (!found) return {};
    const auto& [attributes, original] = *found;
    const bool isReadOnly = (attributes & FILE_ATTRIBUTE_READONLY) != 0;
    const bool isNamesake = original && hooks_.IsNamesake && hooks_.IsNamesake(original->source);
    // The first match wins. A read-only copy from another backup gets the question about others,
    // not the read-only one, but its kind still carries `isReadOnly`, so it needs a separate yes
    // to all.
    const int id = isNamesake                              ? text::kAskReplaceNamesakes
                   : original                              ? text::kAskReplaceOthers
                   : attributes & FILE_ATTRIBUTE_DIRECTORY ? text::kAskReplaceFolder
                   : isReadOnly                            ? text::kAskReplaceReadOnly
                                                           : text::kAskReplaceFile;
    const std::u16string name =
        original && !isNamesake ? shownPath(original->path) : shownName(target);
    return Question{{id, original ? original->source : u"", isReadOnly},
                    host_.ownText(id, name, shownPath(parentFolder(target)))};
}

ReturnType FolderCopyClient::ask(const Question& question) const {
    ReturnType answer = RT_Cancel;
    const HRESULT asked = host_.dialogs().ShowYesToAllDlg(host_.ownText(text::kReplaceTitle),
                                                          host_.phrased(question.text), &answer);
    // A dialog that could not be shown counts as a cancel, which stops the copy rather than
    // replacing something unasked.
    return SUCCEEDED(asked) ? answer : RT_Cancel;
}

std::u16string FolderCopyClient::sourceOf(std::u16string_view target) const {
    // The engine spells the folder as the host does.
    const std::u16string top = joinPath(fromHostPath(toHostPath(folder())), u"");
    const auto files = valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer);
    ComPtr<Quillet::IFileInfoQv> file;
    if (target.starts_with(top)) files->GetFileInfo(target.substr(top.size() - 1), &file);
    return valueOf(file, &Quillet::IFileInfoQv::get_SourcePath).str();
}

// What goes wrong

void FolderCopyClient::OnSaveToPathError(LONG error, std::u16string_view path, LONG* answer) {
    const std::u16string which(path);
    if (auto failure = endedBy(error)) {
        // Kept for the end event, which reports it ahead of a stop or of files left out.
        state_.failure = std::move(failure);
        *answer = IDABORT;
        return;
    }
    // A later missing path overwrites an earlier one. The end event uses it only if everything was
    // left out.
    if (error == ERROR_PATH_NOT_FOUND) state_.goneFolder = which;
    // The engine lists what was left out when it is done, but not this reason.
    if (error == ERROR_ALREADY_EXISTS)
        run_.problems().leaveOut(which, host_.ownText(text::kReasonInTheWay));
    *answer = IDIGNORE;
}

plugin::Failure FolderCopyClient::because(int why, std::u16string_view where, HRESULT code) const {
    return {.text = host_.ownText(why, shownPath(where)),
            .buttons = plugin::Failure::kMayRetry,
            .code = code};
}

// A result ends the whole copy with IDABORT; an empty one makes the handler ignore the error and
// go on without that file.
std::optional<plugin::Failure> FolderCopyClient::endedBy(LONG error) const {
    const LONG missing = valueOf(task_, &Quillet::DataDiscTaskQv::get_TaskKBSizeFromTooFullError);
    switch (error) {
        // It is asked for before the first file.
        case task_error::diskFull:
            return plugin::Failure{
                host_.ownText(text::kNoRoomToBegin, shownPath(folder()), host_.formatKB(missing)),
                plugin::Failure::kMayRetry};
        case task_error::doesNotFit:
            return because(text::kDestinationFull, folder());
        case task_error::targetTakesNoFiles:
            return because(text::kTakesNoFiles, folder());
        case ERROR_NOT_READY:
            return because(text::kDestinationLost, folder(), run_error::destinationLost);
        case ERROR_WRITE_PROTECT:
            return because(text::kFailed, folder());
        default:
            return {};
    }
}

// The end

bool FolderCopyClient::looksAgain(bool success) {
    const bool isStopped = state_.isStopped || run_.isStopped() || run_.problems().isDeclined();
    if (isStopped || state_.failure || !hooks_.LooksAgain) return false;
    // A further copy may follow a successful one that kept files or did not leave everything out,
    // or a failed one if no copy of the run has begun. One that fails after the start fits neither
    // case and ends the run.
    const bool isDone = success && (run_.problems().areKept() || !run_.problems().isAll());
    const bool isPutOff = !success && !state_.hasBegun && !run_.problems().isAll();
    if ((!isDone && !isPutOff) || !hooks_.LooksAgain()) return false;
    if (state_.hasBegun) {
        run_.showStep({host_.hubText(hub_text::kSaving)});
        host_.panes().setStopRule(PSFT_KeepsFinished);
    }
    // `state_` is left as it is, so kept files and answers still hold in the next copy.
    return true;
}

bool FolderCopyClient::endStopped() {
    // Reads the old flag and empties `state_` in one step, so a second call returns false and
    // reports nothing.
    if (!std::exchange(state_, {}).hasBegun) return false;
    failStopped();
    return true;
}

bool FolderCopyClient::endWhole() {
    const State state = std::exchange(state_, {});
    if (!state.hasBegun) return false;
    if (hooks_.OnSaveToPathEnd) hooks_.OnSaveToPathEnd(true);
    succeed(state.places);
    return true;
}

void FolderCopyClient::OnSaveToPathEnd(VARIANT_BOOL success) {
    // Has to come first, as it needs `state_` before the exchange below empties it.
    if (looksAgain(success)) return;
    const State state = std::exchange(state_, {});
    const bool isStopped = state.isStopped || run_.isStopped() || run_.problems().isDeclined();
    const bool isAllLeftOut = run_.problems().isAll();
    const bool isMade = success && !isAllLeftOut;
    // The hook hears whether a copy was made, not whether the engine succeeded: a success with
    // everything left out is passed on as false.
    if (hooks_.OnSaveToPathEnd) hooks_.OnSaveToPathEnd(isMade);
    if (isMade) return succeed(state.places);
    if (state.failure) return run_.fail(*state.failure, state.failure->code);
    // Their user has decided so, and nothing has gone wrong.
    if (success && run_.problems().areKept())
        return run_.succeed({}, {host_.ownText(text::kAllKept)});
    // Of what was in there, some may have been copied before.
    if (!isStopped && isAllLeftOut && run_.problems().areAllIn(state.goneFolder))
        return run_.fail(because(text::kSourceGone, state.goneFolder));
    // A stop is not blamed on the files. It falls through to the last line, which reports it only
    // if a copy had begun.
    if (!isStopped)
        return run_.fail(isAllLeftOut ? run_.problems().nothingToSave()
                                      : because(text::kFailed, folder()));
    state.hasBegun ? failStopped() : run_.endQuietly();
}

void FolderCopyClient::failStopped() {
    run_.fail(
        {host_.ownText(text::kCopyStopped, shownPath(folder())), plugin::Failure::kMessageBox});
}

void FolderCopyClient::succeed(const std::set<std::u16string>& places) {
    // Places of just {Photos} point to the Photos folder in the destination. {Photos, Music}, or
    // {Photos} with files at the top (an empty name), point to the destination itself.
    const bool isInOneFolder = places.size() == 1 && !places.contains({});
    const std::u16string place = isInOneFolder ? joinPath(folder(), *places.begin()) : folder();
    std::vector<std::u16string> notes{host_.ownText(text::kCopyIsIn, shownPath(place))};
    const std::u16string remark = hooks_.GetRemark ? hooks_.GetRemark() : u"";
    if (!remark.empty()) notes.push_back(remark);
    run_.succeed(host_.ownText(text::kBackupComplete), std::move(notes));
}

}  // namespace tovan::ferrow
