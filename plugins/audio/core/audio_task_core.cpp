#include "plugins/audio/core/audio_task_core.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "platform/window/run_aside.h"
#include "plugins/audio/core/cd_text.h"
#include "plugins/audio/core/file_dialogs.h"
#include "plugins/audio/plugin.h"

namespace tovan::brantor {
namespace {

std::u16string_view pathIn(const VARIANT& data) {
    const BSTR* const path = data.get<BSTR>();
    return path ? path->view() : u"";
}

/// Tracks that need no sorting out.
TrackAdder::Source sourceOf(std::vector<Track> tracks) {
    return [tracks = std::move(tracks)](const std::stop_token&) { return Gathered{tracks}; };
}

/// As when the music is on a drive that is not plugged in.
bool haveAllGone(const AudioProjectFile& project) {
    bool namesFiles = false;
    for (const auto& [source, rest] : project.entries) {
        if (source.empty()) continue;
        if (plugin::FileExists(source)) return false;
        namesFiles = true;
    }
    return namesFiles;
}

void completeFromTags(std::vector<PlaylistEntry>& entries) {
    const AudioCodecs codecs;
    for (PlaylistEntry& entry : entries) {
        if (entry.seconds >= 0) continue;
        AudioReader reader(codecs, entry.path, AudioReader::For::information);
        if (!reader) continue;
        const AudioTags tags = reader.tags();
        const LONG frames = static_cast<LONG>(reader.cdFrames()) + plugin::kBlocksPerSecond / 2;
        entry = {entry.path, tags.title, tags.artist, plugin::BlocksToSeconds(frames)};
    }
}

}  // namespace

AudioTaskCore::AudioTaskCore(const plugin::TaskHost& host, std::unique_ptr<Disc> disc)
    : host_(host),
      disc_(std::move(disc)),
      list_(host, *disc_),
      controls_(host, kind()),
      quickFind_(host, !kind().isAudioCD),
      preview_(host, list_),
      burn_(host, Plugin::instance().engine(), *disc_, list_.tracks(),
            [this] { UpdateControls(); }),
      staged_(host, Plugin::instance().engine(), !kind().isAudioCD,
              [this](std::vector<Track> tracks) { addStaged(std::move(tracks)); }),
      dropTarget_(makeObject<plugin::FileDropTarget>(
          list_.view().list(), plugin::FileDropTarget::Mode::list,
          [this](IDataObject& data, POINT at) { OnDrop(data, at); })) {
    dropTarget_->Register();
    controls_.setHint(accepted(), quickFind_.exists());
    host_.applyProductSettings();
    host_.set(TPLT_BitbudgetStyle, kind().budget);
    host_.set(TPBT_EnableSaveMenu, true);
    SetDefaultTaskFile();
    changed(false);
}

void AudioTaskCore::Unload() {
    dropTarget_->Revoke();
    quickFind_.SaveQuickFindExpanded();
}

LONG AudioTaskCore::ExecCmd(CmdType command, const VARIANT& data) {
    switch (command) {
        case CT_Error_Retry:
            host_.panes().hide();
            [[fallthrough]];
        case CT_Go:
            if (!isRunning()) burn_.StartBurn();
            break;
        case CT_Complete_Done:
        case CT_Error_Cancel:
            host_.panes().hide();
            break;
        case CT_New:
            if (data.get<VARIANT_BOOL>()) return kKeepsProjectUntilLoaded;
            NewProject();
            break;
        case CT_LoadProject:
            return LoadProject(pathIn(data));
        case CT_SaveProject:
            return SaveProject(pathIn(data));
        case CT_OpenAddFiles:
            BrowseAndAddFiles();
            break;
        case CT_Complete_DiscLabel:
            LaunchDiscLabel();
            break;
        case CT_Help:
            host_.functions().LaunchHelp(kind().helpTopic);
            break;
        case CT_Tutorial:
            host_.functions().LaunchTutorial(kind().tutorial);
            break;
        case CT_Error_Explain:
            host_.functions().LaunchHelp(u"Kt_Online_Help.chm::/kt_main_underrun_error.html");
            break;
        case CT_SetInitialFocus:
            SetFocus(controls_.browseButton());
            break;
        case CT_PlayNextEOM:
            return preview_.execute(command);
        case CT_Play:
        case CT_PlayNext:
        case CT_PlayPrevious:
        case CT_PlayStopped:
            preview_.execute(command);
            break;
        default:
            break;
    }
    UpdateControls();
    return true;
}

// What is shown

void AudioTaskCore::OnSelectionChanged() {
    const ListView& view = list_.view().list();
    const int first = view.nextItem(-1, LVNI_SELECTED);
    controls_.enableButtons(list_.count(), view.selectedCount(), first);
    preview_.enableButtons(list_.has(first) && !list_.IsRowWithoutFile(first));
}

void AudioTaskCore::UpdateControls() {
    OnSelectionChanged();
    list_.view().refresh();
    controls_.showStatus(list_.count(), adder_.has_value(), isRunning(),
                         !isRunning() && disc_->isOverfull());
    quickFind_.ShowQuickFind(!burn_.isRunning() && !staged_.isRunning() &&
                             host_.get(TPLT_DialogShowing) == DLG_None);
    disc_->UpdateMiniTaskText();
}

void AudioTaskCore::changed(bool modified) {
    disc_->UpdateUsedSize();
    host_.set(TPBT_Modified, modified);
    UpdateControls();
}

// Adding

void AudioTaskCore::AddFiles(std::u16string_view addList, int position) {
    std::vector<Track> given = SplitList(addList);
    if (given.empty()) return;
    add({[given = std::move(given), rules = disc_->rules(list_.tracks().size())](
             const std::stop_token& stop) { return gather(given, rules, stop); },
         position});
}

void AudioTaskCore::OnDrop(IDataObject& data, POINT at) {
    AddFiles(addListOf(data), list_.view().list().hitTest(at).item);
}

void AudioTaskCore::BrowseAndAddFiles() {
    AddFiles(joinList(chooseMusic(host_, kind(), accepted())));
}

void AudioTaskCore::browseAndAddFolder() {
    AddFiles(chooseMusicFolder(host_, kind()));
}

void AudioTaskCore::PasteFiles(int position) {
    ComPtr<IDataObject> data;
    if (FAILED(OleGetClipboard(&data))) return;
    if (position == kAtEnd) position = list_.view().list().nextItem(-1, LVNI_SELECTED);
    AddFiles(joinList(filesIn(*data)), position);
}

void AudioTaskCore::add(Addition addition) {
    if (burn_.isRunning()) {
        return void(host_.messageBox(host_.skinText(u"audioTask.message.addWhileRecording.estr")));
    }
    waiting_.push_back(std::move(addition));
    addNext();
}

void AudioTaskCore::addNext() {
    if (!isRunning() && !waiting_.empty()) {
        auto [source, position, isProject] = std::move(waiting_.front());
        waiting_.pop_front();
        lock(true);
        adder_.emplace(host_, list_, kind().isAudioCD, std::move(source), position,
                       [this, wasProject = isProject](TrackAdder::Result result) {
                           finishAdding(std::move(result), wasProject);
                       });
    }
    UpdateControls();
}

void AudioTaskCore::finishAdding(TrackAdder::Result result, bool wasProject) {
    adder_.reset();
    // Half a project must not be taken for the saved one.
    changed(wasProject ? result.cancelled : result.added > 0 || host_.get(TPBT_Modified));
    // Still running, or a closing launcher would take the windows away behind the box.
    reportProblems(host_, std::move(result.problems), accepted());
    lock(false);
    if (!result.cancelled && !result.cdTracks.empty()) stage(std::move(result.cdTracks));
    addNext();
}

/// One drive after the other.
void AudioTaskCore::stage(std::vector<std::u16string> cdTracks) {
    const auto format = disc_->formatOfCdTracks();
    if (!format) return;
    if (const auto later = takeThoseOfOtherDrives(cdTracks); !later.empty()) {
        waiting_.push_front(
            {[later](const std::stop_token&) { return Gathered{.cdTracks = later}; }});
    }
    staged_.stage(cdTracks, *format);
}

void AudioTaskCore::addStaged(std::vector<Track> tracks) {
    if (tracks.empty()) {
        // What came next would cover the error pane, or go on against the user's Cancel.
        waiting_.clear();
    } else {
        waiting_.push_front({sourceOf(std::move(tracks))});
    }
    addNext();
}

void AudioTaskCore::lock(bool locked) {
    if (locked) focusBeforeLock_ = GetFocus();
    host_.set(TPBT_EnableActionBtn, !locked);
    host_.set(TPBT_LockTaskUI, locked);
    burn_.SetBusy(locked);
    if (!locked && !GetFocus() && IsWindowVisible(focusBeforeLock_)) SetFocus(focusBeforeLock_);
}

// Changing rows

void AudioTaskCore::DeleteSelectedRows() {
    const std::vector<int> rows = list_.view().selection();
    if (rows.empty() || isRunning()) return;
    list_.view().select(-1);
    std::for_each(rows.rbegin(), rows.rend(), [this](int row) { list_.erase(row); });
    list_.view().select(std::min(rows.front(), list_.count() - 1));
    changed(hasProjectFile_ || list_.count() > 0);
}

void AudioTaskCore::moveSelected(int step) {
    const std::vector<int> rows = list_.view().selection();
    if (rows.size() != 1 || !list_.has(rows.front() + step) || isRunning()) return;
    list_.SwapRows(rows.front(), rows.front() + step);
    list_.view().select(rows.front() + step);
    changed();
}

void AudioTaskCore::EditTrackProperties() {
    std::map<int, Track> rows;
    for (const int row : list_.view().selection()) rows[row] = list_.tracks()[row];
    if (rows.empty() || isRunning()) return;
    const HWND focus = GetFocus();
    if (disc_->editProperties(rows)) applyEdits(rows);
    SetFocus(focus);
}

void AudioTaskCore::rename(int row, const std::u16string& title) {
    if (!list_.has(row) || isRunning()) return;
    Track track = list_.tracks()[row];
    CdText text = track.texts.shown(IsDoubleByteCDText(host_));
    text.title = trim(title);
    track.texts = inFittingBlock(text);
    applyEdits({{row, track}});
}

/// A track whose file has gone is taken out.
void AudioTaskCore::applyEdits(const std::map<int, Track>& rows) {
    Problems gone;
    for (auto each = rows.rbegin(); each != rows.rend(); ++each) {
        const auto& [row, track] = *each;
        if (!list_.has(row) || list_.replace(row, track)) continue;
        list_.erase(row);
        gone.insert(gone.begin(), {track.path, task_error::missingAudioFile});
    }
    changed();
    reportRemoved(host_, gone);
}

// Projects

void AudioTaskCore::NewProject() {
    if (isRunning()) return;
    host_.panes().hide();
    list_.clear();
    hasProjectFile_ = false;
    SetDefaultTaskFile();
    changed(false);
}

void AudioTaskCore::SetDefaultTaskFile() const {
    host_.set(TPST_TaskFile, plugin::MakeProjectFileName(kind().projectName));
}

bool AudioTaskCore::hasStagedTracks() const {
    return std::ranges::any_of(list_.tracks(), [](const Track& each) { return !!each.staged; });
}

bool AudioTaskCore::canSave() const {
    if (!hasStagedTracks()) return true;
    host_.messageBox(host_.skinText(u"audioTask.message.save.StagedFiles.estr"));
    return false;
}

bool AudioTaskCore::SaveProject(std::u16string_view path) {
    if (adder_ || hasStagedTracks() || !disc_->toProject(list_.tracks()).Save(path)) return false;
    hasProjectFile_ = true;
    host_.set(TPBT_Modified, false);
    return true;
}

bool AudioTaskCore::LoadProject(std::u16string_view path) {
    if (isRunning()) return false;
    const auto job = AudioProjectFile::isOlderJob(path) ? host_.service<IHubTaskFile>() : nullptr;
    const auto project = job ? AudioProjectFile::import(*job, path, kind().signature)
                             : AudioProjectFile::Load(path, kind().signature);
    if (!project) {
        host_.messageBox(host_.skinText(u"audioTask.message.damagedProject.estr"),
                         MB_OK | MB_ICONERROR);
        return false;
    }
    if (haveAllGone(*project)) {
        host_.messageBox(host_.skinText(u"audioTask.message.projectFilesGone.estr"),
                         MB_OK | MB_ICONERROR);
        return false;
    }
    NewProject();
    hasProjectFile_ = true;
    add({.source = sourceOf(disc_->fromProject(*project)), .isProject = true});
    return true;
}

void AudioTaskCore::SaveAsPlaylist() {
    if (!canSave()) return;
    const std::u16string path = choosePlaylistToWrite(host_);
    if (path.empty()) return;
    std::vector<PlaylistEntry> entries = disc_->toPlaylist(list_.tracks());
    DWORD error = 0;
    lock(true);
    const HRESULT result = runAside([&] {
        completeFromTags(entries);
        if (writeM3u(path, entries)) return;
        error = GetLastError();
        throw E_FAIL;
    });
    lock(false);
    if (SUCCEEDED(result)) {
        rememberPlaylistFolder(host_, path);
        return quickFind_.add(path);
    }
    const std::u16string reason = error ? systemMessage(error) : AMGetErrorText(result);
    host_.messageBox(
        host_.skinText(u"audioTask.saveasplaylist.failed.estr", shownPath(path), trim(reason)),
        MB_OK | MB_ICONERROR);
}

void AudioTaskCore::LaunchDiscLabel() const {
    const auto labeler = host_.service<IHubDiscLabeler>();
    VARIANT_BOOL installed;
    if (labeler && SUCCEEDED(labeler->IsInstalled(&installed)) && installed) {
        disc_->label(*labeler, list_.tracks());
    }
}

}  // namespace tovan::brantor
