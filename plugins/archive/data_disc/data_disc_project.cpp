/*
 * Keeps a data disc project: its files, the disc it continues, its boot image and its recording.
 * The files live in the recorder's container, which showContainer() hands to the view whenever
 * another takes its place. Edits end in changed(), which compares with what updateStatus() noted
 * last. loading_ is set while a disc is being read and TPBT_Running while one is recorded, and
 * both keep other steps out. record() settles its questions about files and disc before it sets
 * that flag; the recorder then reports back through hooks(), and OnEnd() closes the run.
 */
#include "plugins/archive/data_disc/data_disc_project.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/input_pause.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/data_disc/boot_image_dialog.h"
#include "plugins/archive/data_disc/data_disc_format.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/data_disc/project_file.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/recorder/disc_settings.h"
#include "plugins/archive/recorder/problem_files.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

using View = vn::IHubViewManager2;

constexpr std::u16string_view kRoot = u"\\";

// The constructor sets view_ from this, so the child window has to exist before the project does.
ComPtr<View> viewOf(const OlderHost& host) {
    ComPtr<IUnknown> view;
    CheckError(host.taskUI().FindChildXMLWindow(u"dataTask.viewManager", idOf<vn::IHubViewManager>,
                                                &view));
    return view.query<View>();
}

/// A path on the disc as people read it.
std::u16string shownOnDisc(std::u16string mediaPath) {
    // Takes a path that begins with the root: `\Photos\a.jpg` becomes `Photos/a.jpg`.
    mediaPath.erase(0, kRoot.size());
    std::ranges::replace(mediaPath, u'\\', u'/');
    return mediaPath;
}

/// As many as a message has room for, one a line. Each with its path, since a disc may have several
/// of the same name.
std::u16string firstOf(std::vector<std::u16string> mediaPaths) {
    constexpr std::size_t kMostNamed = 8;
    const bool isAll = mediaPaths.size() <= kMostNamed;
    if (!isAll) mediaPaths.resize(kMostNamed);
    std::ranges::transform(mediaPaths, mediaPaths.begin(), shownOnDisc);
    // Added after the transform, since shownOnDisc() would erase its only character. Nine paths
    // thus give eight lines and this one.
    if (!isAll) mediaPaths.push_back(u"…");
    return joined(mediaPaths, u"\n");
}

std::vector<IFileSourcesQv::NotAdded> notAddedTo(
    const ComPtr<DataDiscRecorder::Container>& container) {
    std::vector<IFileSourcesQv::NotAdded> files;
    CheckError(container.query<IFileSourcesQv>()->GetNotAdded(&files));
    return files;
}

/// A text about one file, or that about several, which begins with how many there are.
std::u16string naming(const std::vector<std::u16string>& files, const plugin::PluginHost& words,
                      int one, int several) {
    // The number is that of all files, though firstOf() may name fewer: of twelve, the text says
    // twelve and lists eight. An empty list would get the text for several, so callers ask only
    // when there are files.
    return files.size() == 1
               ? words.ownText(one, firstOf(files))
               : words.ownText(several, words.formatNumber(static_cast<LONG>(files.size())),
                               firstOf(files));
}

}  // namespace

// The hooks hold `this`, so the project has to stay at one address for as long as recorder_ can
// call them.
DataDiscProject::DataDiscProject(const OlderHost& host, HWND window)
    : host_(host),
      window_(window),
      view_(viewOf(host)),
      recorder_(host, u"Data_data_disc.chm::/data_data_disc.html", hooks()) {}

DataDiscProject::~DataDiscProject() {
    // Done in the body, where all members still live, so a hook that is called during these two
    // steps finds what it uses.
    recorder_.EndRun();
    appender_.unload();
}

DataDiscRecorder::Hooks DataDiscProject::hooks() {
    return {
        // Loading a disc is a run as well, but the task is busy only while it records.
        .SetRunState =
            [this](bool running) {
                // Only the end is passed on. The start is set by record(), before it brings the
                // disc.
                if (!running) host_.set(TPBT_Running, false);
            },
        .HasBootImage = [this] { return HasBootImage(); },
        .GetScanSourcePath = [this] { return scanPanel_.source(); },
        .OnProjectItemsRemoved = [this] { OnProjectItemsRemoved(); },
        .OnScanStart = [this] { scanPanel_.scanStarted(); },
        .OnScanProgress =
            [this](const ScanProgress& found) { return !scanPanel_.showProgress(found.percent); },
        .OnScanEnd = [this] { OnScanEnd(); },
        .OnComplete =
            [this] {
                scanPanel_.recorded();
                const auto files = recorder_.container().query<IFileSourcesQv>();
                // Both answers are fetched before either is tested. Joined in one condition, a
                // true first one would keep the second call, which has work of its own to do, from
                // being made.
                const bool isNew = isSet(files, &IFileSourcesQv::TakeNewOnDisc);
                bool isOnOther = false;
                name_.keepDuring([&] { isOnOther = appender_.recorded(recorder_.volumeLabel()); });
                // Known to the project, it can be continued by whoever opens that.
                if (isOnOther || isNew) changed();
                // They may have been written to since they were checked. On any disc that has them,
                // the project knows them again.
                files->Renew(IFileSourcesQv::SleepingDisks::left);
            },
        .OnEnd = [this] { OnEnd(); },
        .OnCheckMedia = [this](const auto& drive) { return appender_.CheckDvdAppend(drive); },
        .OnLoadDisc = [this](IUnknown*) { showContainer(); },
    };
}

void DataDiscProject::show() {
    ApplyDiscSettings(host_, recorder_.task());
    showContainer();
    view_->put_TipText(host_.hubText(hub_text::kDropFilesHere) + u"\n\n" +
                       host_.ownText(data_text::kTipAboutLabel));
    const bool hasRecorder =
        valueOf(thePlugin().GetEngine(), &Quillet::IEngineQv::get_RecorderCount) > 0;
    if (!hasRecorder && image_.IsImageMode()) image_.propose();
}

// How it stands

void DataDiscProject::showContainer() {
    // A container that is already in the view is not put there again. shown_ changes only after
    // the view has accepted the new one, so a failure is tried again at the next call.
    const auto container = recorder_.container();
    if (container == shown_) return;
    name_.keepDuring([&] { CheckError(view_->put_FileContainer(container.get())); });
    shown_ = container;
}

std::u16string DataDiscProject::shownFolder() const {
    return valueOf(view_, &View::get_CurrentPath).str();
}

// The view's path decides, not the task's. updateStatus() brings the task in line when the view
// has none.
bool DataDiscProject::HasBootImage() const {
    return !valueOf(view_, &View::get_BootablePath).str().empty();
}

ProjectState DataDiscProject::state() const {
    return {.discLoaded = appender_.isLoaded(),
            .bootable = HasBootImage(),
            .toImage = image_.isCurrent(),
            .imageMode = image_.IsImageMode(),
            .spanDiscs = host_.get(setting::kSpanDiscs),
            .atRoot = shownFolder() == kRoot,
            .edited = isSet(view_, &View::get_Modified)};
}

void DataDiscProject::updateStatus() {
    // The user may have removed it from the view.
    if (!HasBootImage()) recorder_.task().ClearBootable();
    // These two notes are what changed() compares with to see that a project has just become
    // empty, so it must do its comparing before it calls this.
    host_.set(kIsEmptyProject, isEmpty());
    hadContent_ = hasContent();
    status_.show(state());
}

// Follows an edit of the project. It sees the step from content to none, gives up the disc where
// that step calls for it, and then tells the launcher whether there is anything to save.
void DataDiscProject::changed() {
    // The project knows that disc already.
    if (loading_ == DiscAppender::Which::saved || loading_ == DiscAppender::Which::again)
        return updateStatus();
    // What its user puts into an emptied list has nothing to do with the disc that this was on.
    if (appender_.awaitsDisc() && hadContent_ && !hasContent())
        name_.keepDuring([this] { appender_.beginNewDisc(); });
    // Read only after the step above, because isEmpty() also counts a disc that is awaited, and
    // that step may end the waiting.
    const ProjectState now = state();
    const bool isNew = isEmpty();
    // The flag still holds what the last updateStatus() stored, so this is true once, at the
    // change from a filled project to an empty one, and not again while it stays empty.
    if (isNew && !host_.get(kIsEmptyProject)) {
        // Its user has emptied it, and the file keeps what it has.
        host_.taskUI().SendTaskCmd(kProjectEmptied);
        name_.keepDuring([this] { appender_.setDiscOfProject({}); });
    }
    // An empty project counts as unmodified, even if the view says that it was edited. A loaded
    // disc makes any other one modified without an edit.
    host_.taskUI().SetTaskFlag(vn::TaskFlag::modified, !isNew && (now.edited || now.discLoaded));
    updateStatus();
}

// Filling it

void DataDiscProject::AddData() {
    view_->put_BrowsePath(host_.get(setting::kLastAddFilePath));
    view_->AddFiles();
    // Read back after the view has asked, so that the next call begins where this one ended.
    host_.set(setting::kLastAddFilePath, valueOf(view_, &View::get_BrowsePath).str());
}

void DataDiscProject::addFiles(const std::vector<std::u16string>& paths) {
    if (paths.empty() || host_.get(TPBT_Running)) return;
    const HRESULT added = recorder_.container()->AddFiles(kRoot, paths);
    // Who did not want to wait for a disk has added nothing, and needs no telling.
    if (added == E_ABORT) return;
    view_->Refresh();
    changed();
    // A call that succeeds as a whole can still have left single files out, so the list is looked
    // at in either case.
    if (FAILED(added) || !notAddedTo(recorder_.container()).empty()) tellNotAdded();
}

void DataDiscProject::tellNotAdded() const {
    std::vector<plugin::FileListDialog::File> files;
    // A file without a reason was left out because its name is taken; with one, the error is put
    // into words.
    for (const auto& [source, reason] : notAddedTo(recorder_.container()))
        files.push_back({source, reason ? FileErrorText(host_, *reason, FileTarget::disc)
                                        : host_.ownText(data_text::kNameTaken)});
    // The call failed as a whole and named no file, so there is only a general message to give.
    if (files.empty())
        return void(host_.messageBox(host_.ownText(data_text::kNotAllAdded), MB_ICONWARNING));
    plugin::FileListDialog{.title = host_.ownText(data_text::kNotAdded),
                           .titleOfOne = host_.ownText(data_text::kNotAddedOne),
                           .flags = FDT_OkOnly | FDT_ShowReason}
        .show(host_, files);
}

void DataDiscProject::MakeBootable() {
    if (host_.get(TPBT_Running)) return;
    const std::optional<BootImage> image = BootImageDialog(host_).ask();
    if (!image) return;
    if (setBootImage(image->type, image->path)) return changed();
    // Setting the image was aborted. With the view's path emptied, updateStatus() finds no boot
    // image and clears the task's as well.
    view_->put_BootablePath({});
    updateStatus();
}

bool DataDiscProject::setBootImage(BootImageType type, std::u16string_view path) {
    // First, since the view says whether there is one, also while its disk wakes up.
    view_->put_BootablePath(path);
    bootType_ = type;
    recorder_.task().put_BootableType(type);
    // False only for an abort. An image that cannot be read still counts as set, and record()
    // names it when the start fails with noBootImage.
    return recorder_.task().put_BootablePath(path) != E_ABORT;
}

HRESULT DataDiscProject::Scan(LONG timeLo, LONG timeHi) {
    const HRESULT result = recorder_.ScanCategories(timeLo, timeHi, false);
    if (SUCCEEDED(result) && !notAddedTo(recorder_.container()).empty()) tellNotAdded();
    // A declined scan ends quietly, since its user knows of it.
    if (SUCCEEDED(result) || result == run_error::declined) return result;
    // The engine tells of the end only when the scan has worked.
    scanPanel_.scanEnded();
    view_->Refresh();
    host_.messageBox(host_.ownText(data_text::kScanFailed), MB_ICONWARNING);
    return result;
}

void DataDiscProject::OnScanEnd() {
    view_->Refresh();
    // A scan that found nothing leaves the project as it was, so it must not become modified.
    recorder_.foundCategories().empty() ? updateStatus() : changed();
    scanPanel_.scanEnded();
}

void DataDiscProject::OnProjectItemsRemoved() {
    ComPtr<Quillet::IFileInfoQv> folder;
    // The folder on show may have been among the removed items. The view then goes back to the
    // root, which is always there.
    if (FAILED(recorder_.container()->GetFileInfo(shownFolder(), &folder))) {
        view_->put_CurrentPath(kRoot);
    }
}

// A further session

DiscAppender::Load DataDiscProject::LoadDisc(DiscAppender::Which which) {
    using enum DiscAppender::Which;
    using enum DiscAppender::Load;
    // One load at a time, and none during a recording. A refused call answers `failed`, just as a
    // disc that cannot be loaded does.
    if (host_.get(TPBT_Running) || loading_) return failed;
    loading_ = which;
    // Both are taken before the load, which may replace the disc and the name on show. They serve
    // below to put the name back and to tell whether it is still the same disc.
    const ShownDisc before = shownDisc();
    const std::u16string wanted = name_.wanted();
    host_.taskUI().SetCursor(CT_Busy);
    // The lambda bounds the pause: input is free again before the messages further down are shown,
    // which need an answer.
    const DiscAppender::Load outcome = [&] {
        const InputPause pause(window_);
        return appender_.LoadDisc(which);
    }();
    host_.taskUI().SetCursor(CT_Normal);
    // Unless another project was opened meanwhile, whose disc is next.
    if (loading_ == saved) appender_.endOpening();
    // From here awaitLoading() lets those go on who wait for the end of this load.
    loading_.reset();

    showContainer();
    const bool isLoaded = outcome == done || outcome == another;
    // Reading once more what the project already knew is no edit. If `another` disc turns up
    // instead, it is one, even for `saved` and `again`.
    const bool isKnown = outcome == done && (which == saved || which == again);
    if (isLoaded) name_.show(wanted);
    isLoaded && !isKnown ? changed() : updateStatus();
    // Only for the disc that was shown before; the edits made for a different one say nothing
    // about this.
    if (isLoaded && shownDisc().isSameDisc(before)) tellOutdatedEdits();
    return outcome;
}

bool DataDiscProject::awaitLoading() const {
    // Messages are handled while it waits, so the project may have changed by the time it returns,
    // and callers have to look at its state again.
    return !loading_ || MessageLoop::runUntil([this] { return !loading_; });
}

void DataDiscProject::tellOutdatedEdits() const {
    std::vector<plugin::FileListDialog::File> files;
    for (const DiscEdit& each : shownDisc().outdatedEdits())
        files.push_back({shownOnDisc(each.path), {}});
    if (!files.empty())
        plugin::FileListDialog{.title = host_.ownText(data_text::kOutdatedEdits),
                               .titleOfOne = host_.ownText(data_text::kOutdatedEdit),
                               .flags = FDT_OkOnly}
            .show(host_, files);
}

void DataDiscProject::showDisc() {
    if (appender_.showDisc()) LoadDisc(DiscAppender::Which::again);
}

bool DataDiscProject::offersAppending() const {
    return host_.get(setting::kAppendDiscs) && !loading_;
}

void DataDiscProject::AskAppend() {
    // Loading a disc would drop the boot image.
    if (!HasBootImage() && appender_.AskAppend()) LoadDisc(DiscAppender::Which::inDrive);
}

bool DataDiscProject::OnEjectRequest(std::u16string_view drive, bool isInFront) {
    // True lets the disc go. A disc that is not the loaded one needs no question, and during a
    // recording the answer is no without one.
    if (!appender_.isLoadedIn(drive)) return true;
    // An image can be put back whenever it is needed.
    if (!isInFront && !appender_.imageOfProject().empty()) return true;
    if (host_.get(TPBT_Running) || !plugin::confirmsAbandoning(host_)) return false;
    letGoOfDisc();
    return true;
}

void DataDiscProject::OnDestinationChange(std::u16string_view destination) {
    if (appender_.isLoaded() && !appender_.isLoadedIn(destination)) {
        // Who wants to keep the project gets the old drive back. Should that change lead here
        // again, the destination is the loaded drive and nothing is asked.
        if (!plugin::confirmsAbandoning(host_))
            return void(host_.taskUI().SetCurrentPath(appender_.drivePath()));
        letGoOfDisc();
    }
    if (equalIgnoringCase(destination, drive_box::kBrowsePath)) image_.SelectImageFile();
    updateStatus();
}

// Files of projects

/// `path` in these two may be only a part of that file.
void DataDiscProject::noteProjectFile(IFileSourcesQv& files) const {
    const std::u16string file = host_.get(kProjectFile);
    if (!file.empty()) CheckError(files.NoteProjectFile(file));
}

bool DataDiscProject::save(std::u16string_view path) {
    // The view knows only the path of the boot image, so its type comes from bootType_, which
    // setBootImage() keeps.
    ProjectFile project{.label = name_.wanted(),
                        .bootImage = valueOf(view_, &View::get_BootablePath).str(),
                        .bootType = bootType_,
                        .disc = appender_.discOfProject()};
    project.takeFrom(*recorder_.container());
    noteProjectFile(*recorder_.container().query<IFileSourcesQv>());
    return project.save(path);
}

bool DataDiscProject::open(std::u16string_view path) {
    // False leaves the present project as it is. The new files are gathered in a container of
    // their own, and only after the last point that can refuse does discard() clear the old ones.
    const std::optional<ProjectFile> project = ProjectFile::load(path);
    if (!project) return false;
    // Beside the one that there is, which gives way once all disks have answered.
    ComPtr<IFileSourcesQv> opened;
    CheckError(recorder_.container().query<IFileSourcesQv>()->MakeAnother(&opened));
    noteProjectFile(*opened);
    const HRESULT filled = project->putInto(*opened);
    // Asked after putInto(), which may wait for disks; a recording can have begun meanwhile, and
    // its files must not be taken away.
    if (filled == E_ABORT || host_.get(TPBT_Running)) return false;
    discard();
    // A result belongs to the project before.
    host_.panes().hide();
    // Comes after discard(), which empties the view and would otherwise take the new files with
    // it.
    CheckError(recorder_.container().query<IFileSourcesQv>()->TakeOver(*opened));
    // It belongs to the project, whether or not its user waits for its disk now.
    setBootImage(project->bootType, project->bootImage);
    appender_.setDiscOfProject(project->disc);
    // The launcher does not wait for its disk.
    clock_.later(0, [this] {
        // A load for the project before may still be winding up after discard() cancelled it, and
        // LoadDisc() refuses as long as loading_ is set.
        if (awaitLoading() && appender_.discToLoad()) LoadDisc(DiscAppender::Which::saved);
    });
    name_.show(project->label);
    updateStatus();
    // The launcher may be starting, and must not wait until this is read.
    if (FAILED(filled))
        runOnOwnStack([host = host_, text = host_.ownText(data_text::kNotAllAdded)] {
            host.messageBox(text, MB_ICONWARNING);
        });
    return true;
}

// Beginning anew

void DataDiscProject::NewProject() {
    host_.taskUI().SendTaskCmd(TCT_New);
}

void DataDiscProject::discard() {
    recorder_.EndRun();
    // What is still being loaded was for the project before.
    if (loading_) {
        // LoadDisc() is still at work further down the stack. With this value it no longer calls
        // endOpening(), which would drop the disc of the project now being opened, and it resets
        // loading_ itself once the cancelled read returns.
        loading_ = DiscAppender::Which::ofProject;
        recorder_.discTask().Cancel();
    }
    recorder_.ResetScanCategories();
    recorder_.forgetAgreed();
    scanPanel_.reset();
    appender_.setDiscOfProject({});
    letGoOfDisc();
    // Comes last, when letGoOfDisc() has given the view the container that stays.
    view_->Empty();
}

void DataDiscProject::letGoOfDisc() {
    name_.keepDuring([this] {
        // Letting go may leave the recorder with another container, so the view gets it in the
        // same step.
        appender_.letGo();
        showContainer();
    });
}

void DataDiscProject::ResetProject() {
    // Ejected while the appender still knows the disc, which discard() makes it let go.
    if (appender_.isLoaded()) appender_.eject();
    discard();
    image_.clear();
    host_.taskUI().SetFixedPath({});
    host_.taskUI().SetCurrentPath(thePlugin().firstDrivePath());
    updateStatus();
}

// Recording

void DataDiscProject::record() {
    // What the user saw when asking to record. The steps below may load a disc, and
    // findContinuedDisc() compares with this, so that nothing is recorded onto a disc that was not
    // on show.
    const ShownDisc approved = shownDisc();
    const bool isLoading = loading_.has_value();
    if (!awaitLoading()) return;
    // If a disc was being read and did not arrive, the recording stops here instead of going on as
    // though none had been wanted.
    if (host_.get(TPBT_Running) || (isLoading && !appender_.isLoaded())) return;
    host_.panes().hide();
    if (isEmpty()) return void(host_.messageBox(host_.ownText(data_text::kEmptyProject)));
    // Before anything that may take until its user has left.
    if (!lookAtOriginals()) return;
    const bool toImage = image_.isCurrent();
    // This has to come before TPBT_Running is set, because LoadDisc() refuses while that flag is
    // on.
    if (toImage ? !mayWriteImage() : !findContinuedDisc(approved)) return;
    // The first question that is cancelled ends the recording. Answers given before it stay in
    // force, so those files are not asked about again.
    if (!settleLeftOnDisc() || !settleRemoved() || !settleDoubtful()) return;
    const auto drive = host_.currentDrive();
    if (!toImage && !drive) return recorder_.ReportError(task_error::noDrive, false);
    const std::u16string path = host_.currentPath();
    host_.set(TPBT_Running, true);
    if (toImage ? !recorder_.takeTurnOrReport({path, shownPath(path)})
                : !appender_.bringDisc(drive)) {
        showContainer();
        return updateStatus();
    }

    // Applied anew, since the settings may have changed after show() gave them to the task.
    ApplyDiscSettings(host_, recorder_.task());
    recorder_.setLabel(name_.toRecord());
    host_.panes().showProgress({.status = host_.hubText(hub_text::kPleaseWait)});
    const StartDiscTaskType what = recorder_.applyVolumeSettings();
    const HRESULT started =
        toImage ? recorder_.task().SaveToImage(image_.type(), path) : startDisc(drive, what);
    // The recording now goes on by itself, and its end comes through the hook OnEnd.
    if (SUCCEEDED(started)) return;
    if (started == task_error::noBootImage) {
        const BSTR image = valueOf(view_, &View::get_BootablePath);
        recorder_.ReportError({host_.ownText(data_text::kBootImageGone, shownPath(image.str())),
                               plugin::Failure::kMayRetry});
    } else {
        recorder_.ReportError(started, false);
    }
    // Nothing has started, so the end is brought about here.
    OnEnd();
}

bool DataDiscProject::lookAtOriginals() {
    const auto mayUse = [this](const IFileSourcesQv::OtherFolder& folder) {
        const std::u16string path = shownPath(folder.path);
        // Without it, the recording asks whether it goes on.
        return host_.messageBox(folder.isOnOtherDisk ? host_.hubText(hub_text::kAskOtherDisk, path)
                                                     : host_.ownText(data_text::kOtherFolder, path),
                                MB_YESNO | MB_ICONWARNING,
                                {host_.hubText(hub_text::kVerbUseAnyway),
                                 host_.ownText(text::kVerbNotNow)}) == IDYES;
    };
    const HRESULT looked = recorder_.container().query<IFileSourcesQv>()->Renew(
        IFileSourcesQv::SleepingDisks::awaited, mayUse);
    // Shown even after an abort, since some files may have been renewed by then.
    showList();
    return looked != E_ABORT;
}

void DataDiscProject::showList() {
    view_->Refresh();
    updateStatus();
}

ShownDisc DataDiscProject::shownDisc() const {
    return {appender_, recorder_.container()};
}

bool DataDiscProject::findContinuedDisc(const ShownDisc& approved) {
    if (appender_.isLoaded()) {
        // Read once more, in case it was changed or exchanged. `another` is no failure here:
        // isStillShown() goes on to tell the user what is different.
        if (LoadDisc(DiscAppender::Which::again) == DiscAppender::Load::failed) return false;
    } else if (appender_.awaitsDisc()) {
        const int answer = askToContinue();
        // A new disc is wanted, so there is no loaded one to compare. With yes, the load has to
        // succeed; a cancelled question leaves nothing loaded and ends in false as well.
        if (answer == IDNO) return true;
        if (answer == IDYES) LoadDisc();
        if (!appender_.isLoaded()) return false;
    }
    return isStillShown(approved);
}

int DataDiscProject::askToContinue() const {
    const auto words = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    std::u16string question = words.ownText(data_text::kAskContinue, appender_.continuedDisc());
    if (const std::u16string lack = lackOfNewDisc(words); !lack.empty())
        question.append(u"\n\n").append(lack);
    return host_.messageBox(
        question, MB_YESNOCANCEL | MB_ICONQUESTION,
        {words.ownText(text::kVerbAppend), words.ownText(data_text::kVerbNewDisc)});
}

bool DataDiscProject::isStillShown(const ShownDisc& approved) const {
    const ShownDisc now = shownDisc();
    // On any difference the recording stops after the news. If the user then asks again, record()
    // takes the new state as the approved one and the comparison holds.
    if (now.isAsSeen(approved)) return true;
    const auto words = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    std::vector<std::u16string> news;
    if (!now.isSameDisc(approved)) {
        if (!now.name().empty())
            news.push_back(words.ownText(data_text::kOtherDiscShown, now.name()));
        if (!approved.name().empty())
            news.push_back(words.ownText(data_text::kFormerDiscStays, approved.name()));
    } else if (now.outdatedEdits().empty()) {
        news.push_back(host_.ownText(data_text::kDiscChanged, now.name()));
    }
    // What has become of their own changes, its user has heard when it was loaded.
    if (!news.empty()) host_.messageBox(joined(news, u"\n\n"), MB_ICONINFORMATION);
    return false;
}

std::u16string DataDiscProject::lackOfNewDisc(const plugin::PluginHost& words) const {
    std::vector<IFileSourcesQv::DiscFile> files;
    CheckError(recorder_.container().query<IFileSourcesQv>()->GetOnlyOnDisc(&files));
    std::vector<std::u16string> paths;
    std::ranges::transform(files, std::back_inserter(paths), &IFileSourcesQv::DiscFile::mediaPath);
    const std::u16string& disc = appender_.continuedDisc();
    // Empty when nothing would be missing. Without a continued disc there is no name to put into
    // the text, so nothing is said then either.
    if (disc.empty() || files.empty()) return {};
    const auto count = static_cast<LONG>(files.size());
    return count == 1 ? words.ownText(data_text::kNotOnNewDiscOne, firstOf(paths), disc)
                      : words.ownText(data_text::kNotOnNewDisc, host_.formatNumber(count), disc,
                                      firstOf(paths));
}

bool DataDiscProject::mayWriteImage() const {
    const std::u16string lack = lackOfNewDisc(host_.about(DiscForm::image));
    // The missing files come first; only who accepts them is asked about the image file itself.
    return (lack.empty() || host_.messageBox(lack, MB_YESNO | MB_ICONWARNING,
                                             host_.verbs(hub_text::kVerbRecord)) == IDYES) &&
           image_.mayBeWritten();
}

bool DataDiscProject::settleLeftOnDisc() {
    using enum IFileSourcesQv::LeftOnDisc;
    const auto files = recorder_.container().query<IFileSourcesQv>();
    std::vector<std::u16string> left;
    CheckError(files->GetLeftOnDisc(&left));
    if (left.empty()) return true;
    const auto words = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    const int answer = host_.messageBox(
        naming(left, words, data_text::kAskKeepOnDiscOne, data_text::kAskKeepOnDisc),
        MB_YESNOCANCEL | MB_ICONWARNING,
        {host_.hubText(hub_text::kVerbKeep), words.ownText(data_text::kVerbRemoveFromDisc)});
    // After a cancel nothing is settled, so the same files come up at the next attempt.
    if (answer != IDYES && answer != IDNO) return false;
    CheckError(files->Settle(left, answer == IDYES ? keep : remove));
    view_->Refresh();
    changed();
    return true;
}

bool DataDiscProject::settleRemoved() {
    const auto files = recorder_.container().query<IFileSourcesQv>();
    std::vector<std::u16string> removed;
    CheckError(files->GetRemovedFromDisc(&removed));
    if (removed.empty()) return true;
    const auto words = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    const int answer = host_.messageBox(
        naming(removed, words, data_text::kAskRecordAgainOne, data_text::kAskRecordAgain),
        MB_YESNOCANCEL | MB_ICONQUESTION,
        {host_.ownText(data_text::kVerbRecordAgain), host_.ownText(data_text::kVerbRemoveToo)});
    // Only no changes anything: the files leave the project too. With yes they stay in it as they
    // are and are recorded again.
    if (answer == IDNO) {
        CheckError(files->RemoveToo(removed));
        view_->Refresh();
        changed();
    }
    return answer == IDYES || answer == IDNO;
}

bool DataDiscProject::settleDoubtful() {
    using enum IFileSourcesQv::Doubtful;
    const auto files = recorder_.container().query<IFileSourcesQv>();
    std::vector<std::u16string> doubtful;
    CheckError(files->GetDoubtful(&doubtful));
    if (doubtful.empty()) return true;
    const int answer = host_.messageBox(
        naming(doubtful, host_, data_text::kAskReplaceRecordedOne, data_text::kAskReplaceRecorded),
        MB_YESNOCANCEL | MB_ICONQUESTION,
        {host_.ownText(text::kVerbKeepBoth), host_.hubText(hub_text::kVerbReplace)});
    // Closing the question chooses neither, and no file is replaced without a clear answer.
    if (answer != IDYES && answer != IDNO) return false;
    CheckError(files->Settle(doubtful, answer == IDYES ? keepBoth : replace));
    showList();
    return true;
}

HRESULT DataDiscProject::startDisc(const ComPtr<Quillet::IDriveQv>& drive, StartDiscTaskType what) {
    // The drive is chosen first, and a failure goes back to record(), which reports it like a
    // failed start.
    if (const HRESULT chosen = recorder_.useDrive(drive); FAILED(chosen)) return chosen;
    // The engine knows that a loaded disc need not be blank.
    if (appender_.isLoaded()) recorder_.discTask().put_MediaType({});
    // The catalog refuses a loaded disc and closes every other, so it is used only where it must
    // be.
    return needsSeveralDiscs() ? recorder_.recordSet(drive) : recorder_.discTask().Start(what);
}

bool DataDiscProject::hasContent() const {
    LONG files = 0;
    LONG folders = 0;
    LONG kilobytes = 0;
    const auto container = recorder_.container();
    // The counts begin at zero, so if the call fails, the boot image and the chosen places still
    // decide.
    container->GetCounts(&files, &folders, &kilobytes);
    if (files > 0 || folders > 0 || HasBootImage()) return true;
    // What was chosen and cannot be read is still to be told.
    std::vector<IFileSourcesQv::Place> chosen;
    container.query<IFileSourcesQv>()->GetProject(&chosen);
    return !chosen.empty();
}

bool DataDiscProject::isEmpty() const {
    // A project without a single file is not empty while it has a disc to continue.
    return !hasContent() && !appender_.isLoaded() && !appender_.awaitsDisc();
}

bool DataDiscProject::needsSeveralDiscs() const {
    if (!state().spans()) return false;
    const LONG room = valueOf(host_.currentDisc(), &Quillet::IDiscQv::get_FreeKB);
    LONG needed = 0;
    recorder_.task().get_TaskKBSize(&needed);
    // Both sides are in kilobytes. With 700,000 free, 700,001 needed make a set and 700,000 do
    // not. No free space, as with a full disc, is counted as a blank CD.
    return needed > (room > 0 ? room : kKilobytesOfCD);
}

void DataDiscProject::OnEnd() {
    // Taken before EndRun(), while the run that found the outdated files still stands.
    const bool looksAgain = recorder_.takeOutdated();
    recorder_.EndRun();
    showContainer();
    // The check of the files may have found new ones in its folders.
    showList();
    // This may be called from within record() or from a hook of the recorder, so the next attempt,
    // which can ask and wait, starts on a stack of its own after the old run has ended.
    if (looksAgain) runOnOwnStack([this] { record(); });
}

}  // namespace tovan::ferrow
