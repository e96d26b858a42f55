/*
 * Carries out the launcher's commands and the user's actions by handing them to the parts that the
 * constructor ties together with callbacks. What follows a change has three levels:
 * `contentChanged` marks the project as modified and calls `refresh`, which works out the used
 * size and calls `UpdateControls`, which only shows the present state. `isRunning` is the common
 * gate: recording, loading, starting anew and editing are refused while it holds. Recording and
 * saving a playlist go on in callbacks, after questions or checks have been answered.
 */
#include "plugins/audio/core/audio_task_core.h"

#include <ranges>

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/window/input.h"
#include "plugins/audio/core/adding/file_dialogs.h"
#include "plugins/audio/plugin.h"

namespace tovan::brantor {
namespace {

// Empty when `data` holds no string. Otherwise the view points into the string in `data`, which
// has to outlive it.
std::u16string_view pathIn(const VARIANT& data) {
    const BSTR* const path = data.get<BSTR>();
    return path ? path->view() : u"";
}

}  // namespace

// Several callbacks use members that are built later: those of `burn_` reach `adding_`, and that
// of `busy_` asks both. None of them may be called while the members are still being built, and
// the order of the members in the class matters for the same reason.
AudioTaskCore::AudioTaskCore(const plugin::TaskHost& host, std::unique_ptr<Compilation> disc)
    : host_(host),
      disc_(std::move(disc)),
      list_(host, *disc_),
      controls_(host, kind()),
      quickFind_(host, kind().holdsFiles()),
      preview_(host, list_),
      busy_(host, [this] { return isEngineRunning(); }),
      playlists_(host, busy_),
      burn_(host, Plugin::instance().engine(), *disc_, list_, busy_,
            {.changed = [this] { UpdateControls(); },
             .lookAtSongs = [this](auto done) { adding_.lookWhileRecording(std::move(done)); }}),
      adding_(host, *disc_, list_, busy_, burn_,
              {.changed = [this](bool ofProject) { ofProject ? contentChanged() : refresh(); },
               .UpdateControls = [this] { UpdateControls(); }}),
      editor_(host, *disc_, list_,
              [this] {
                  contentChanged();
                  // An edit can leave rows unsettled. Work under way is not given another look on
                  // top.
                  if (list_.hasUnsettled() && !adding_.isRunning()) adding_.lookAtSongs([] {});
              }),
      replaced_(host, list_, adding_, [this] { contentChanged(); }),
      projects_(host, *disc_, list_, adding_,
                {.changed =
                     [this] {
                         // The replaced songs belong to the project before, so they are dropped
                         // before the new rows are shown.
                         replaced_.beginProject();
                         refresh();
                     },
                 .opened = [this] { replaced_.offer(); }}),
      dropTarget_(makeObject<plugin::FileDropTarget>(
          list_.view().list(), plugin::FileDropTarget::Mode::list,
          [this](IDataObject& data, POINT at) { adding_.OnDrop(data, at); })) {
    dropTarget_->Register();
    controls_.setHint(disc_->accepted(), quickFind_.exists());
    host_.applyProductSettings();
    host_.set(TPLT_BitbudgetStyle, kind().budget);
    host_.set(TPBT_EnableSaveMenu, true);
    host_.set(kOverfullStatus, host_.skinText(u"audioTask.status.overfull.estr"));
    refresh();
}

void AudioTaskCore::Unload() {
    // The drop target calls into `adding_` through `this`, so it must be off the list before the
    // core ends.
    dropTarget_->Revoke();
    quickFind_.SaveQuickFindExpanded();
}

// Cases that `return` give the launcher an answer of their own and skip `UpdateControls`. Those
// that `break` answer true, even when nothing was done: `CT_Go` during a recording is an example,
// and so is an unknown command.
LONG AudioTaskCore::ExecCmd(CmdType command, const VARIANT& data) {
    switch (command) {
        case CT_Error_Retry:
            host_.panes().hide();
            [[fallthrough]];
        case CT_Go:
            record();
            break;
        case CT_Complete_Done:
        case CT_Error_Cancel:
            host_.panes().hide();
            break;
        case CT_New:
            // Comes before the test for running work, so this answer is given even then, and the
            // list is not touched.
            if (data.get<VARIANT_BOOL>()) return kKeepsProjectUntilLoaded;
            if (isRunning()) return false;
            projects_.NewProject();
            break;
        case CT_LoadProject:
            // `LoadProject` is not called at all while work is under way; the launcher gets false.
            return !isRunning() && projects_.LoadProject(pathIn(data));
        case CT_SaveProject:
            // Unlike loading, saving is not refused here during work.
            return projects_.SaveProject(pathIn(data), editor_.typedRows());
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
            // Here the launcher gets the preview's own answer; the other play commands answer true
            // whatever the preview says.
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

void AudioTaskCore::record() {
    if (isRunning()) return;
    // The recording starts only when `settle` calls back, with the songs that are to be left out.
    // If it never does, nothing is recorded.
    replaced_.settle([this](const ChosenSongs& leftOut) {
        const auto paths = leftOut | std::views::transform(&ChosenSong::path);
        burn_.StartBurn({paths.begin(), paths.end()});
    });
}

void AudioTaskCore::choosePresentFiles() {
    if (isRunning()) return;
    FoundSongs songs;
    // The songs of all selected rows are gathered first, so that `use` is called once for the
    // whole selection.
    for (const int row : list_.view().selection()) songs.merge(list_.tracks()[row].replacedSongs());
    replaced_.use(songs);
}

void AudioTaskCore::SaveAsPlaylist() {
    if (!projects_.canSaveAll()) return;
    const std::u16string path = choosePlaylistToWrite(host_);
    if (path.empty()) return;
    // The look waits its turn, so `path` is captured by copy. When the user does not wait for the
    // disks, this callback is not called and no playlist is written.
    adding_.lookAtSongs([=, this] {
        // A copy, because rows are removed from it below and the list itself must keep them.
        std::vector<Track> tracks = list_.tracks();
        // Players would take another song for these.
        std::erase_if(tracks, [](const Track& each) { return each.state == SongState::taken; });
        playlists_.save(path, disc_->toPlaylist(tracks), [=, this](bool isSaved) {
            if (isSaved) quickFind_.add(path);
            // Saving counts as running work, so additions may have waited for it. They go on
            // whether or not it has succeeded.
            adding_.goOn();
        });
    });
}

void AudioTaskCore::LaunchDiscLabel() const {
    const auto labeler = host_.service<IHubDiscLabeler>();
    if (isSet(labeler, &IHubDiscLabeler::IsInstalled)) disc_->label(*labeler, list_.tracksOnDisc());
}

// What is shown

void AudioTaskCore::OnSelectionChanged() {
    const ListView& view = list_.view().list();
    const int first = view.nextItem(-1, LVNI_SELECTED);
    controls_.enableButtons(list_.count(), view.selectedCount(), first);
    // Without a selection `first` is -1, so `has` is asked before the row is looked at.
    preview_.enableButtons(list_.has(first) && !list_.IsRowWithoutFile(first));
}

void AudioTaskCore::UpdateControls() {
    OnSelectionChanged();
    list_.view().refresh();
    const RowCounts counts = list_.counts();
    controls_.showStatus({.isEmpty = list_.tracks().empty(),
                          .counts = counts,
                          .isAdding = adding_.isAdding(),
                          .isRunning = isRunning()});
    // Adding files alone leaves the search in view. Extracting, recording or a dialog of the
    // launcher hides it.
    quickFind_.ShowQuickFind(!isEngineRunning() && host_.get(TPLT_DialogShowing) == DLG_None);
    disc_->UpdateMiniTaskText(list_.count(), counts.ready);
}

void AudioTaskCore::refresh() {
    disc_->UpdateUsedSize();
    UpdateControls();
}

void AudioTaskCore::contentChanged() {
    // An emptied list is handed to the project keeper and does not reach the modified mark below.
    if (list_.tracks().empty()) return projects_.beginAfterEmptied();
    host_.set(TPBT_Modified, true);
    list_.leaveOlderProject();
    refresh();
}

}  // namespace tovan::brantor
