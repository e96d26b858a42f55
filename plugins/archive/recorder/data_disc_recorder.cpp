#include "plugins/archive/recorder/data_disc_recorder.h"

#include "engine/interfaces/task_errors.h"
#include "plugins/archive/recorder/recorder_parts.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {

DataDiscRecorder::DataDiscRecorder(const plugin::TaskHost& host, std::u16string helpTopic,
                                   Hooks hooks)
    : parts_(std::make_unique<Parts>(host, std::move(helpTopic), std::move(hooks))) {}

DataDiscRecorder::~DataDiscRecorder() = default;

Quillet::DataDiscTaskQv& DataDiscRecorder::task() const {
    return *parts_->task;
}

Quillet::IDiscTaskQv& DataDiscRecorder::discTask() const {
    return *parts_->discTask;
}

ComPtr<DataDiscRecorder::Container> DataDiscRecorder::container() const {
    return valueOf(parts_->task, &Quillet::DataDiscTaskQv::get_FileContainer);
}

// The run

void DataDiscRecorder::BeginRun(std::u16string destination, bool unattended) {
    parts_->begin({std::move(destination), unattended});
}

void DataDiscRecorder::EndRun() {
    parts_->end();
}

bool DataDiscRecorder::isRunning() const {
    return parts_->run.has_value();
}

bool DataDiscRecorder::UsePathOrReport(std::u16string_view path, std::u16string_view description) {
    if (!isRunning()) BeginRun();
    const auto owner = plugin::claimPath(parts_->host, path);
    if (!owner) return true;
    ReportError({parts_->host.hubText(hub_text::kDriveInUseBy, description, *owner)});
    return false;
}

void DataDiscRecorder::ReportError(HRESULT result, bool modal) {
    if (FAILED(result)) parts_->fail(result, modal);
}

void DataDiscRecorder::ReportError(const plugin::Failure& failure) {
    parts_->fail(failure);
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

HRESULT DataDiscRecorder::ScanCategories(LONG timeLo, LONG timeHi, bool keepFolders) {
    CategoryScan& scan = parts_->scan;
    const Hooks& hooks = parts_->hooks;
    parts_->isScanCancelled = false;
    if (!keepFolders && scan.hasFolders()) {
        if (parts_->host.messageBox(parts_->host.ownText(text::kAskReplaceScan), MB_YESNO,
                                    parts_->host.verbs(hub_text::kVerbReplace)) != IDYES) {
            scan.reset();
            return run_error::declined;
        }
        scan.removeFolders();
        if (hooks.OnProjectItemsRemoved) hooks.OnProjectItemsRemoved();
    }
    if (scan.isEmpty() || !hooks.GetScanSourcePath) return E_FAIL;
    return scan.run(hooks.GetScanSourcePath(), timeLo, timeHi);
}

bool DataDiscRecorder::wasScanCancelled() const {
    return parts_->isScanCancelled;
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
    parts_->label = {std::move(volumeLabel), std::move(description)};
}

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
    parts_->settings = DiscSettings::read(parts_->host);
    parts_->settings.applyTo(task());
    return parts_->settings.startType;
}

void DataDiscRecorder::ApplyDiscSettings() {
    applyVolumeSettings();
    task().put_ReportFileName(reportFileName(parts_->label.volume));
    task().put_EnableSpreading(!parts_->hooks.HasBootImage || !parts_->hooks.HasBootImage());
    applyBackupFormats(task());
}

HRESULT DataDiscRecorder::PrepareCatalog(const ComPtr<Drive>& drive, bool checkDisc) {
    parts_->set.end();
    ApplyDiscSettings();
    return checkDisc ? parts_->set.prepare(drive) : S_OK;
}

HRESULT DataDiscRecorder::recordSet(const ComPtr<Drive>& drive) {
    DiscSetRun& set = parts_->set;
    HRESULT result = PrepareCatalog(drive, true);
    if (SUCCEEDED(result)) {
        result = set.askAboutFurtherDiscs() ? set.recordDisc(parts_->settings.startType)
                                            : run_error::declined;
    }
    if (FAILED(result)) set.end();
    return result;
}

// For the owner's window

bool DataDiscRecorder::IsOpticalPath() const {
    return plugin::IsOpticalDrive(parts_->host.get(TPST_CurrentPath));
}

std::u16string DataDiscRecorder::driveDescription(const ComPtr<Drive>& drive) const {
    return plugin::factsOf<Quillet>(drive, parts_->host.language()).description;
}

void DataDiscRecorder::ShowSkinControl(std::u16string_view id, bool show) const {
    offerControl(parts_->host.control(id), show);
}

void DataDiscRecorder::RaiseSkinControl(std::u16string_view id) const {
    raiseControls(parts_->host, {id});
}

void DataDiscRecorder::LaunchDiscLabeler(bool withCategories, std::u16string_view text) const {
    parts_->label.launchLabeler(parts_->host, *container(),
                                withCategories ? std::optional(text) : std::nullopt);
}

void DataDiscRecorder::launchHelp() const {
    parts_->host.functions().LaunchHelp(parts_->helpTopic);
}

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
