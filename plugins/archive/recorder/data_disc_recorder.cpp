/*
 * Passes a task window's calls on to the parts that scan, record, copy to folders and keep the
 * state of the run, and settles what concerns several of them at once. All parts work on one
 * engine task and share one set of hooks and one run, which is why that state is held in a single
 * structure. A run is begun explicitly or by the first wait for a place or a disc; failures then
 * pass through ReportError(). For a set of discs, the label and the drive have to be given before
 * recordSet().
 */
#include "plugins/archive/recorder/data_disc_recorder.h"

#include "engine/interfaces/task_errors.h"
#include "plugins/archive/recorder/disc_label.h"
#include "plugins/archive/recorder/disc_recording.h"
#include "plugins/archive/recorder/file_check.h"
#include "plugins/archive/recorder/folder_copy_client.h"
#include "plugins/archive/recorder/project_scan.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {

/// Each part hears from the engine what is its own.
struct DataDiscRecorder::Parts {
    // Kept by reference, so the host has to outlive the recorder.
    const plugin::TaskHost& host;
    std::u16string helpTopic;
    const Hooks hooks;
    const ComPtr<Quillet::DataDiscTaskQv> task =
        plugin::createEngineObject<Quillet::DataDiscTaskQv>(Quillet::kDataDiscTaskQv);
    // A second interface of the same engine object, not another task.
    const ComPtr<Quillet::IDiscTaskQv> discTask = task.query<Quillet::IDiscTaskQv>();

    // Members are built in the order of their declaration, and the parts below keep to what stands
    // above them: each is handed `run`, and the scan also the help topic. Moving `run` further
    // down would hand them an object that is not yet built.
    RecorderRun run{host, task, hooks};
    ProjectScan scan{host, task, hooks, run, helpTopic};
    FileCheck fileCheck{host, task, run};
    DiscRecording recording{host, task, hooks, run};
    FolderCopyClient folderCopy{host, task, hooks, run};
    DiscLabel label;
};

// The braces fill the first three members of Parts; the rest come from their own initializers,
// which already use those three. The engine task therefore exists once parts_ is set, and the body
// can use it.
DataDiscRecorder::DataDiscRecorder(const plugin::TaskHost& host, std::u16string helpTopic,
                                   Hooks hooks)
    : parts_(new Parts{host, std::move(helpTopic), std::move(hooks)}) {
    task().put_ReportDiscTitle(host.ownText(text::kDiscWord));
}

// The order matters. The extra reference keeps the engine's task alive while the parts go, and
// only then is it cancelled, so that the events of the cancelling find none of the parts, and no
// hook of a window that may be closing is called.
DataDiscRecorder::~DataDiscRecorder() {
    const ComPtr<Quillet::IDiscTaskQv> underWay = parts_->discTask;
    parts_.reset();
    underWay->Cancel();
}

Quillet::DataDiscTaskQv& DataDiscRecorder::task() const {
    return *parts_->task;
}

Quillet::IDiscTaskQv& DataDiscRecorder::discTask() const {
    return *parts_->discTask;
}

// Asked of the engine each time rather than kept, because loading or unloading a disc puts another
// container in its place.
ComPtr<DataDiscRecorder::Container> DataDiscRecorder::container() const {
    return valueOf(parts_->task, &Quillet::DataDiscTaskQv::get_FileContainer);
}

DataDiscRecorder::Top DataDiscRecorder::top() const {
    return topOf(*container());
}

// The run

void DataDiscRecorder::BeginRun(RunChoices choices) {
    // What the recording still holds from the last run is dropped before the new one starts.
    parts_->recording.reset();
    parts_->run.begin(std::move(choices));
}

void DataDiscRecorder::attend() {
    parts_->run.attend();
}

void DataDiscRecorder::stop() {
    parts_->run.stop();
}

void DataDiscRecorder::EndRun() {
    // Without a run there is nothing to give up, so a second call does no harm. The set is ended
    // while the run still exists.
    if (!isRunning()) return;
    parts_->recording.endSet();
    parts_->run.end();
}

bool DataDiscRecorder::isRunning() const {
    return parts_->run.isRunning();
}

DWORD DataDiscRecorder::movedAt() const {
    return parts_->run.movedAt();
}

// Only a user who has given up is reported here, as declined, which ends the run. For any other
// turn that is not taken the caller just gets false.
bool DataDiscRecorder::takeTurnOrReport(plugin::SharedPlace place) {
    if (!isRunning()) BeginRun();
    const plugin::Turn turn = parts_->run.takeTurn(std::move(place));
    if (turn == plugin::Turn::givenUp) ReportError(run_error::declined, false);
    return plugin::isTaken(turn);
}

// The absence is handed back and not reported, so a run begun here goes on until the caller passes
// it to ReportError().
std::optional<plugin::ImageAbsence> DataDiscRecorder::putIn(const plugin::OwnImage& image,
                                                            IUnknown* drive) {
    if (!isRunning()) BeginRun();
    return parts_->run.putIn(image, drive);
}

// A declined run may belong to a copy to a folder, which then ends in its own way, and nothing
// more is to be done. Otherwise the recording tells the failure. Codes of success are ignored, so
// S_OK neither shows a pane nor ends the run.
void DataDiscRecorder::ReportError(HRESULT result, bool modal) {
    if (result == run_error::declined && parts_->folderCopy.endStopped()) return;
    if (FAILED(result)) parts_->recording.fail(result, modal);
}

// Goes through the other overload when there is no text, so that a stopped copy to a folder is
// ended there too.
void DataDiscRecorder::ReportError(const plugin::Failure& failure) {
    // Who has given up needs no telling.
    if (failure.text.empty()) return ReportError(run_error::declined, false);
    parts_->recording.fail(failure);
}

void DataDiscRecorder::reportNothingNew(const std::u16string& whole, const std::u16string& rest) {
    parts_->run.endWithNothingNew(whole, rest);
}

LONG DataDiscRecorder::problemCount() const {
    return parts_->run.problems().count();
}

bool DataDiscRecorder::hasOnlyKeptCopies() const {
    return parts_->run.problems().areKept();
}

void DataDiscRecorder::forgetAgreed() {
    parts_->run.problems().forgetAgreed();
}

// The mark is taken before the run is asked whether it was stopped. Swapping the two would leave
// the mark standing after a stopped run, and a later call could return it.
bool DataDiscRecorder::takeOutdated() {
    return parts_->run.problems().takeOutdated() && !parts_->run.isStopped();
}

// Scanning

HRESULT DataDiscRecorder::AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                          const SAFEARRAY& includePaths,
                                          const SAFEARRAY& excludePaths) {
    return parts_->scan.add(name, extensions, includePaths, excludePaths);
}

HRESULT DataDiscRecorder::ResetScanCategories() {
    return parts_->scan.reset();
}

HRESULT DataDiscRecorder::scanFor(const FileKinds& kinds,
                                  const std::vector<std::u16string>& passedOver) {
    return parts_->scan.lookFor(kinds, passedOver);
}

HRESULT DataDiscRecorder::ScanCategories(LONG timeLo, LONG timeHi, bool keepFolders) {
    return parts_->scan.run(timeLo, timeHi, keepFolders);
}

bool DataDiscRecorder::wasScanCancelled() const {
    return parts_->scan.wasCancelled();
}

// Only the number of files decides: a project with three empty folders counts as nothing found.
// The other two counts are fetched because GetCounts() fills all three.
bool DataDiscRecorder::hasFoundFiles() {
    // It has told of what it could not search only if there is nothing else.
    parts_->run.problems().ask();
    LONG files = 0;
    LONG folders = 0;
    LONG kilobytes = 0;
    container()->GetCounts(&files, &folders, &kilobytes);
    return files > 0;
}

// The problems have to know whether a copy to a folder was already begun when the files were found
// again.
void DataDiscRecorder::noteFoundAnew() {
    parts_->run.problems().lookAgain(parts_->folderCopy.hasBegun());
}

bool DataDiscRecorder::endCopy() {
    return parts_->folderCopy.endWhole();
}

bool DataDiscRecorder::CheckScanResult(bool interactive) {
    return parts_->scan.checkResult(interactive);
}

std::vector<std::u16string> DataDiscRecorder::foundCategories() const {
    return parts_->scan.found();
}

// Recording

void DataDiscRecorder::setLabel(std::u16string volumeLabel, std::u16string description) {
    task().put_VolumeLabel(volumeLabel);
    parts_->recording.setLabel(volumeLabel);
    parts_->label = {std::move(volumeLabel), std::move(description)};
}

const std::u16string& DataDiscRecorder::volumeLabel() const {
    return parts_->label.volume;
}

// Without a drive, or when the engine refuses it, nothing else is set. The speeds are looked up by
// the drive's own identifier, so each drive can have its own.
HRESULT DataDiscRecorder::useDrive(const ComPtr<Drive>& drive) {
    if (!drive) return task_error::placeholderDrive;
    if (const HRESULT result = discTask().put_Drive(drive.get()); FAILED(result)) return result;
    discTask().put_UnlockWhenDone(true);
    discTask().put_EjectWhenDone(true);
    discTask().put_MediaType(NMT_DISC | NMT_BLANK);
    SetRecordSpeeds(parts_->host, *parts_->task.query<Quillet::RecordDiscTaskQv>(),
                    valueOf(drive, &Drive::get_StringID));
    return S_OK;
}

StartDiscTaskType DataDiscRecorder::applyVolumeSettings() {
    return parts_->recording.applySettings();
}

// The name of the report is made from the volume label, so setLabel() has to come first. Spreading
// stays on when the hook is missing or answers false; only a hook that answers true turns it off.
void DataDiscRecorder::ApplyDiscSettings() {
    applyVolumeSettings();
    task().put_ReportFileName(reportFileName(parts_->label.volume));
    task().put_EnableSpreading(!parts_->hooks.HasBootImage || !parts_->hooks.HasBootImage());
    applyBackupFormats(task());
}

// Ends what is left of an earlier set before the settings are applied. recordSetAnew() skips both
// steps, which is how it keeps the disc and the answers already given.
HRESULT DataDiscRecorder::recordSet(const ComPtr<Drive>& drive) {
    parts_->recording.endSet();
    ApplyDiscSettings();
    return recordSetAnew(drive);
}

// The set is started only if it could be prepared. Whichever step fails, the set is ended and the
// first failure is returned.
HRESULT DataDiscRecorder::recordSetAnew(const ComPtr<Drive>& drive) {
    HRESULT result = parts_->recording.prepareSet(drive);
    if (SUCCEEDED(result)) result = parts_->recording.startSet();
    if (FAILED(result)) parts_->recording.endSet();
    return result;
}

// For the owner's window

bool DataDiscRecorder::IsOpticalPath() const {
    return plugin::IsOpticalDrive(parts_->host.get(TPST_CurrentPath));
}

void DataDiscRecorder::ShowSkinControl(std::u16string_view id, bool show) const {
    offerControl(parts_->host.control(id), show);
}

void DataDiscRecorder::RaiseSkinControl(std::u16string_view id) const {
    raiseControls(parts_->host, {id});
}

// With categories, even an empty text is passed on as a value; without them the labeler gets
// nullopt, and the text is ignored.
void DataDiscRecorder::LaunchDiscLabeler(bool withCategories, std::u16string_view text) const {
    parts_->label.launchLabeler(parts_->host, *container(),
                                withCategories ? std::optional(text) : std::nullopt);
}

void DataDiscRecorder::launchHelp() const {
    parts_->host.functions().LaunchHelp(parts_->helpTopic);
}

// A code that matches none of the topics opens no help and is not an error.
void DataDiscRecorder::explain(const VARIANT& code) const {
    static constexpr std::pair<LONG, std::u16string_view> kTopics[] = {
        {kExplainRecording, u"Kt_Online_Help.chm::/kt_main_recording_error.html"},
        {kExplainFiles, u"Kt_Online_Help.chm::/kt_main_missing_disc_error.html"},
        {kExplainSpace, u"Kt_Online_Help.chm::/kt_main_disc_space.html"},
    };
    for (const auto& [known, topic] : kTopics) {
        if (code == VARIANT(known)) parts_->host.functions().LaunchHelp(topic);
    }
}

}  // namespace tovan::ferrow
