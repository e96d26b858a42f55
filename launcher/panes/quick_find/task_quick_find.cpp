/*
 * Shows the finder beside the current task, or only a button upon it when condensed, and hands the
 * selected music to that task or its player. Each task has its own Settings. Changes to them, to
 * the current task or to its panes end in arrange(), which places the window and calls
 * UpdateControls() to decide what is seen in it. QuickFindMusic and QuickFindDrives do the work on
 * files and discs and report back through their listeners. On the first run a timer leads to the
 * offer of a first scan, made within the pane.
 */
#include "launcher/panes/quick_find/task_quick_find.h"

#include <utility>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/controls/progress_bar.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskQuickFind> taskQuickFindFactory(u"taskQuickFind");

// The one child that the pane cannot do without: OnCreate() throws if the skin lacks it.
constexpr std::u16string_view kFinder = u"quickFind.sndfind";
constexpr std::u16string_view kExpand = u"quickFind.expand.btn";
constexpr std::u16string_view kCondense = u"quickFind.condense.btn";
constexpr std::u16string_view kAdd = u"quickFind.add.btn";
constexpr std::u16string_view kPreview = u"quickFind.preview.btn";
constexpr std::u16string_view kScan = u"quickFind.scan.btn";
constexpr std::u16string_view kCancel = u"quickFind.cancel.btn";
constexpr std::u16string_view kProgressText = u"quickFind.progress.stxt";
constexpr std::u16string_view kProgressBar = u"quickFind.progress.pbar";
constexpr std::u16string_view kFoundText = u"quickFind.found.stxt";
constexpr std::u16string_view kOffer = u"quickFind.offer.stxt";
constexpr std::u16string_view kAccept = u"quickFind.accept.btn";
constexpr std::u16string_view kDecline = u"quickFind.decline.btn";
/// Title and lines of the expanded pane.
constexpr std::u16string_view kHeading = u"quickFind.heading";
constexpr std::u16string_view kEdge = u"quickFind.edge";

// Texts
constexpr int kOnlyShortFiles = 41950;
constexpr int kFoundSoFar = 41951;
/// %1: a folder.
constexpr int kWaitingFor = 41847;
constexpr int kNotNow = 41953;
constexpr int kAllHidden = 41954;
constexpr int kNoPlaylists = 41955;
constexpr int kSongsMissing = 41956;

// One shot: OnTimer() kills it and sets it again only while the main window is disabled.
constexpr WPARAM kFirstRunTimer = 1;
constexpr DWORD kFirstRunDelay = 1000;

// Only the height is fixed. The width of the condensed pane is that of its expand button.
constexpr int kCondensedHeight = 32;
constexpr POINT kCondensedMargin{16, 6};

}  // namespace

TaskQuickFind::~TaskQuickFind() {
    // Done here rather than left to the base class, so that WM_DESTROY still finds OnDestroy() and
    // the members that it uses.
    DestroyWindow(hwnd());
}

const MessageMap& TaskQuickFind::messages() const {
    using command::kQuickFindFinder;
    // Built once and shared by all instances, on top of the base pane's map. The end of a drag is
    // bound to both the released button and the lost capture, so that a drag that is broken off
    // ends too.
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskQuickFind::OnCreate),
            on<WM_DESTROY>(&TaskQuickFind::OnDestroy),
            on<WM_TIMER>(&TaskQuickFind::OnTimer),

            on<WM_LBUTTONDOWN>(&TaskQuickFind::OnLButtonDown),
            on<WM_MOUSEMOVE>(&TaskQuickFind::OnMouseMove),
            on<WM_LBUTTONUP>(&TaskQuickFind::OnDragEnd),
            on<WM_CAPTURECHANGED>(&TaskQuickFind::OnDragEnd),
            on<WM_SETCURSOR>(&TaskQuickFind::OnSetCursor),

            onNotify(kQuickFindFinder, SFN_ACTIVATED, &TaskQuickFind::AddSelected),
            onNotify(kQuickFindFinder, SFN_MENUCHOSEN, &TaskQuickFind::OnMenuChosen),
            onNotify(kQuickFindFinder, SFN_SELECTIONCHANGED, &TaskQuickFind::OnSelectionChanged),
            onNotify(kQuickFindFinder, SFN_LOCATIONCHANGED, &TaskQuickFind::OnLocationChanged),
            onNotify(kQuickFindFinder, SFN_IMAGEWANTED, &TaskQuickFind::OnImageWanted),

            onPress(command::kQuickFindExpand, &TaskQuickFind::Expand),
            onPress(command::kQuickFindCondense, &TaskQuickFind::Condense),
            onPress(command::kQuickFindAdd, &TaskQuickFind::AddSelected),
            onPress(command::kQuickFindPreview, &TaskQuickFind::PlaySelected),
            onPress(command::kQuickFindScan, &TaskQuickFind::ShowSettings),
            onPress(command::kQuickFindCancel, &TaskQuickFind::cancelScan),
        },
        TaskPane::messages());
    return map;
}

// Creation

LRESULT TaskQuickFind::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    finder_ = child<SndFind>(kFinder);
    if (!finder_) throw XMLElementNotFoundException(kFinder, u"taskQuickFind");
    // The place that the skin gives the list. placeList() moves the list down to make room for the
    // progress and returns it to here.
    topOfList_ = finder_->offset(kTop);
    grip_.setWidth(layoutSize().cx);
    // Makes itself the owner of the finder, so events of loading and scanning reach this pane from
    // now on.
    music_.emplace(*finder_, static_cast<QuickFindMusic::Listener&>(*this));
    describeFinder();
    drives_.emplace(GetSuite().GetEngine(), *finder_,
                    static_cast<QuickFindDrives::Listener&>(*this));
    notifications_ = tasks().AddTaskWindowNotify(*this);
    changes_ = tasks().AddPropChangeListener(*this);
    // Comes last, when the listeners and both helpers are in place, since cacheLoaded() goes on to
    // UpdateControls().
    music_->load();
    return result;
}

void TaskQuickFind::Attach(TaskElement* task) {
    TaskObject::Attach(task);
    showCategoryBackground();
}

void TaskQuickFind::describeFinder() {
    static constexpr int kColumnTitles[kFileColumnCount] = {text::kColumnName, text::kColumnSize,
                                                            text::kColumnLength, text::kColumnType,
                                                            text::kColumnPath};
    // The titles above must stand in the order of the FileColumn values, because the index is the
    // column.
    for (int column = 0; column < kFileColumnCount; ++column) {
        finder_->SetColumnTitle(FileColumn{column}, LoadResString(kColumnTitles[column]));
    }
    finder_->SetUnknownGroupLabel(Location::artists, LoadResString(text::kUnknownArtist));
    finder_->SetUnknownGroupLabel(Location::albums, LoadResString(text::kUnknownAlbum));
    finder_->SetUnknownGroupLabel(Location::genres, LoadResString(text::kUnknownGenre));
    finder_->SetMenuItemText(FileMenuItem::add, LoadResString(text::kMenuAddToProject));
    finder_->SetMenuItemText(FileMenuItem::preview, LoadResString(text::kMenuPlay));
    list().setNoneFoundText(LoadResString(kOnlyShortFiles));
    list().setMissingText(LoadResString(kSongsMissing));

    // Some texts and the scan button speak of a scan or of the media library, depending on where
    // the music comes from.
    const bool scans = QuickFindMusic::isFromOwnScan();
    const auto setStatus = [&](SndFind::Status which, int id) {
        finder_->SetStatusText(LoadResString(id), GetSysColor(SysColor::infoText), which);
    };
    setStatus(SndFind::Status::emptyDrive, text::kInsertAudioCd);
    setStatus(SndFind::Status::loading, text::kFinderLoading);
    setStatus(SndFind::Status::noMusic, scans ? text::kFinderEmpty : text::kLibraryEmpty);
    setStatus(SndFind::Status::noPlaylists, kNoPlaylists);
    setStatus(SndFind::Status::allHidden, kAllHidden);
    // A skin may leave this button out, so it is looked up and tested here.
    if (XMLWindow* const button = FindChildWindow(kScan); button && !scans) {
        SetWindowText(*button, LoadResString(text::kButtonRefreshLibrary));
        button->SetToolTipText(LoadResString(text::kTipRefreshLibrary));
    }

    list().SetGenreTable(joinPath(GetProgramFolder(), u"Genre.ini"));
    const std::u16string language = GetSuite().GetConfig()->GetBuildLang();
    // Needs the table from above. A language without a section of its own gets the one named enu.
    finder_->SetGenreSection(list().genres().hasSection(language) ? language : u"enu");
    finder_->FillLocationCombo();
}

Answer TaskQuickFind::OnDestroy() {
    // Nothing may call into the pane any more while its helpers end, so the listeners go first and
    // the drives with their event sinks next.
    notifications_ = {};
    changes_ = {};
    drives_.reset();
    // Null if OnCreate() threw before it was made.
    if (music_) music_->close();
    return passOn();
}

// What each task wants

TaskQuickFind::Settings TaskQuickFind::GetSetting(const GUID& task) const {
    // Looks up without creating an entry, because arrange() takes an entry in settings_ as a sign
    // that the task uses this pane.
    const auto found = settings_.find(task);
    return found == settings_.end() ? Settings() : found->second;
}

TaskQuickFind::Settings TaskQuickFind::currentSettings() const {
    const HubTaskUI* const ui = tasks().GetCurrentTaskUI();
    if (!ui) return {};
    Settings settings = GetSetting(ui->Get()->guid);
    // A task that shows one of its own panes hides this one for that time. The stored setting
    // stays, so the pane returns afterwards.
    settings.visible = settings.visible && ui->IsNoPaneShowing();
    return settings;
}

void TaskQuickFind::SetExpanded(const GUID& task, bool expanded) {
    // While the pane is disabled, a wish to expand is stored as false. For a task in the
    // background the value waits until that task becomes active.
    settings_[task].expanded = expanded && IsEnabled();
    if (tasks().IsCurrentTask(task)) arrange();
}

bool TaskQuickFind::IsExpanded(const GUID& task) const {
    return IsEnabled() && GetSetting(task).expanded;
}

void TaskQuickFind::SetVisible(const GUID& task, bool visible) {
    visible = visible && IsEnabled();
    // Tasks say it with every change of theirs.
    if (std::exchange(settings_[task].visible, visible) != visible) ApplyTaskSettings(task);
}

void TaskQuickFind::EnableAudioCDView(const GUID& task, bool enable) {
    // Stored for any task, but ApplyTaskSettings() returns at once unless that task is the current
    // one.
    settings_[task].offersAudioCds = enable;
    ApplyTaskSettings(task);
}

void TaskQuickFind::ShowFileSizes(const GUID& task, bool show) {
    settings_[task].showsFileSizes = show;
    // A task in the background gets its column from ApplyTaskSettings() when it becomes active.
    if (tasks().IsCurrentTask(task)) list().ShowSizeColumn(show);
}

void TaskQuickFind::hideShorterThan(int seconds) {
    list().SetHideAudioLength(seconds);
    finder_->refreshStatusText();
}

void TaskQuickFind::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    // Only the loss of activity hides the window directly. Gaining it, or a change of the mini
    // mode, applies the settings of the task anew.
    if (id == prop::kActive && !properties.GetBool(prop::kActive)) {
        ShowWindow(hwnd(), Show::hide);
    } else if (id == prop::kActive || id == prop::kMiniMode) {
        ApplyTaskSettings(task);
    }
}

void TaskQuickFind::OnPropChange(NotifierType kind, const GUID& task, PropBag&, PropertyId id) {
    const bool paneCameOrWent =
        (kind == NotifierType::progressPane && id == progress_prop::kShown) ||
        (kind == NotifierType::completePane && id == complete_prop::kShown) ||
        (kind == NotifierType::errorPane && id == error_prop::kShown);
    // currentSettings() depends on whether such a pane is showing, so the layout has to follow.
    if (paneCameOrWent && tasks().IsCurrentTask(task)) arrange();
}

void TaskQuickFind::ApplyTaskSettings(const GUID& task) {
    if (!tasks().IsCurrentTask(task)) return;
    const bool isFirstRun = !GetSuite().GetConfig()->GetQuickFindRanOnce();
    // Open from the start, so that its question moves nothing under the mouse.
    if (isFirstRun && GetSetting(task).visible) settings_[task].expanded = true;
    // Copied only now, since the first run may just have changed expanded.
    const Settings settings = GetSetting(task);
    arrange();
    if (!settings.visible) return;
    if (isFirstRun) {
        firstRunTask_ = task;
        // Setting a timer with the same id starts it afresh, so repeated calls lead to one
        // question, a second after the last of them.
        SetTimer(hwnd(), kFirstRunTimer, kFirstRunDelay);
    }
    list().ShowSizeColumn(settings.showsFileSizes);
    list().SetShowDrives(settings.offersAudioCds != false);
    finder_->FillLocationCombo();
    // The finder must not stay at a drive that its list no longer offers.
    if (finder_->GetLocation() == Location::drive && !list().showsDrives()) {
        finder_->SetLocation(Location::artists);
    }
}

// Layout

RECT TaskQuickFind::CalcRect(const RECT& parent) {
    // A bound top means that the pane is expanded: the grip gives the width, and the bindings at
    // top and bottom give the height. A condensed pane keeps the size that arrange() has set.
    if (finder_ && !binding(kTop).empty()) setLayoutSize({grip_.width(), 0});
    return TaskPane::CalcRect(parent);
}

void TaskQuickFind::arrange() {
    const Settings settings = currentSettings();
    const bool shown = settings.visible && !tasks().isMiniMode();
    const bool expanded = settings.expanded;
    // Without a binding at the top, the condensed pane hangs in the lower right corner by its
    // right and bottom edges.
    bind(kTop, expanded ? u"parent" : u"");
    bind(kRight, u"parent", expanded ? 0 : kCondensedMargin.x);
    bind(kBottom, u"parent", expanded ? 0 : kCondensedMargin.y);
    if (!expanded) setLayoutSize({GetWindowRect(part(kExpand)).width(), kCondensedHeight});

    const TaskElement* const task = tasks().GetCurrentTaskElement();
    XMLWindow* const window = task ? tasks().GetTaskWindow(task->guid) : nullptr;
    // Only a window with the same parent can be bound to this pane, and only tasks that have
    // settings here make room for it.
    const bool isBeside = window && window->parent() == parent() && settings_.contains(task->guid);
    if (isBeside) {
        // While the pane is open, the right edge of the task's window ends at it. Otherwise it
        // returns to the parent's edge, with the same offset in both cases.
        window->bind(kRight, shown && expanded ? id() : u"parent", window->offset(kRight));
        parent()->RepositionChildren();
    }
    UpdateControls();
    EnableWindow(hwnd(), shown);
    // The Tab key comes to the open pane after its task; the button alone lies upon the task.
    SetWindowPos(
        hwnd(), expanded && isBeside ? window->hwnd() : HWND_TOP, {},
        SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | (shown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

void TaskQuickFind::UpdateControls() {
    const bool expanded = currentSettings().expanded;
    const bool scans = IsScanRunning();
    const bool busy = scans || IsCacheLoading();
    // The list gives way to the progress and to the offer of a scan. During a search it comes back
    // as soon as showsFound_ is set, so both are then seen together.
    const bool showsList = expanded && (!busy || showsFound_) && !offersScan_;
    offer({kExpand}, !expanded);
    offer({kHeading, kEdge, kCondense}, expanded);
    offer({kOffer, kAccept, kDecline}, expanded && offersScan_);
    offer({kFinder, kAdd, kPreview, kScan}, showsList);
    // Follows offer(), because the button may be visible and still must not start a second scan.
    EnableWindow(part(kScan), !busy);
    offer({kProgressText}, expanded && (busy || showsFound_));
    offer({kProgressBar}, expanded && busy);
    offer({kFoundText, kCancel}, expanded && scans);
    // Keeps the button disabled after it has been pressed, until the search has really ended.
    if (music_->isCancelling()) EnableWindow(part(kCancel), false);
    // Once found music is shown, the text belongs to scanProgressed(), which may be naming the
    // folder that is waited for.
    if (!showsFound_) {
        SetWindowText(part(kProgressText),
                      LoadResString(scans ? text::kScanning : text::kLoading) + u"...");
    }
    // A list that is out of sight counts as having no selection, so nothing unseen can be added or
    // played.
    UpdateSelectionButtons(showsList ? list().GetSelectionCounts() : SelectionCounts());
    placeList();
}

void TaskQuickFind::placeList() {
    constexpr int kGap = 8;
    // The list begins below the lowest thing above it, which is the cancel button during a scan
    // and the text otherwise.
    const std::u16string_view above = IsScanRunning() ? kCancel : kProgressText;
    const int top = showsFound_ ? GetPlace(part(above)).bottom + kGap : topOfList_;
    // Progress may lead here often, and an unchanged place needs no new layout.
    if (finder_->offset(kTop) == top) return;
    finder_->bind(kTop, u"parent", top);
    RepositionChildren();
}

void TaskQuickFind::UpdateSelectionButtons(SelectionCounts selected) {
    const bool oneFile = selected.files == 1;
    // Groups can be added too, so any row will do, while playing needs exactly one file.
    EnableWindow(part(kAdd), selected.rows > 0);
    EnableWindow(part(kPreview), oneFile);
    // A hidden pane must not change what the player offers.
    if (!currentSettings().visible) return;
    if (HubPlayControl* const player = tasks().GetCurrentPlayControl()) {
        player->SetQuickFindSelection(oneFile);
    }
}

bool TaskQuickFind::expandForUser(bool expanded) {
    const HubTaskUI* const ui = tasks().GetCurrentTaskUI();
    // Refused where the pane could not be seen anyway. The callers move the focus only on true, as
    // otherwise their target may be hidden.
    if (!ui || !ui->IsNoPaneShowing() || tasks().isMiniMode()) return false;
    SetExpanded(ui->Get()->guid, expanded);
    return true;
}

void TaskQuickFind::Expand() {
    // The button that was pressed is hidden now, so the focus goes to its counterpart.
    if (expandForUser(true)) SetFocus(part(kCondense));
}

void TaskQuickFind::Condense() {
    // Condensing the pane also withdraws the offer of a scan.
    offersScan_ = false;
    if (expandForUser(false)) SetFocus(part(kExpand));
}

void TaskQuickFind::OnMouseMove(unsigned, POINT at) {
    if (!grip_.isDragging()) return;
    grip_.move(at);
    // The layout asks CalcRect() again, which takes the new width from the grip.
    parent()->RepositionChildren();
}

Answer TaskQuickFind::OnSetCursor(HWND hit) {
    // The test for hwnd() leaves out the children, which have cursors of their own.
    const bool onGrip = hit == hwnd() && grip_.contains(ScreenToClient(hwnd(), GetCursorPos()));
    // During a drag the cursor stays as it is, even when the mouse has left the grip.
    if (!onGrip && !grip_.isDragging()) return passOn();
    SetCursor(Cursor(SystemCursor::sizeWE));
    return true;
}

// The selection

void TaskQuickFind::OnMenuChosen(const NMFINDERMENU& chosen) {
    if (chosen.item == FileMenuItem::add) AddSelected();
    if (chosen.item == FileMenuItem::preview) PlaySelected();
}

void TaskQuickFind::AddSelected() {
    const std::u16string selection = list().GetSelectionText();
    if (selection.empty()) return;
    // The task will read the disc that is being played.
    const std::u16string played = thePlayer ? thePlayer->GetCurrentMedia() : u"";
    // The test for empty is needed, because an empty text is found in every selection and would
    // stop the player each time.
    if (!played.empty() && selection.find(played) != selection.npos) thePlayer->stop();
    // The text must be set before the notification, since that carries only the id of the
    // property.
    tasks().SetString(prop::kFilesToAdd, selection);
    tasks().NotifyCurrentTask(prop::kFilesToAdd);
    list().forgetMissing();
}

std::u16string TaskQuickFind::GetSelectedFile() const {
    // Rows that are not files are passed over. The first file counts, and the result is empty if
    // there is none.
    for (const FileListItem& item : list().GetSelectedItems()) {
        if (item.isFile()) return item.path();
    }
    return {};
}

void TaskQuickFind::PlaySelected() {
    const std::u16string file = GetSelectedFile();
    HubPlayControl* const player = tasks().GetCurrentPlayControl();
    if (file.empty() || !player) return;
    // A track number above 0 marks a track of an audio CD, which the player takes through a call
    // of its own.
    GetCdTrackNumber(file) > 0 ? player->SetQuickFindCDTrack(file) : player->SetQuickFindFile(file);
    list().forgetMissing();
}

// Scanning

void TaskQuickFind::ShowSettings() {
    // What is found would not be seen among the tracks of a CD.
    if (finder_->GetLocation() == Location::drive) finder_->SetLocation(Location::artists);
    // Where to search is settled in there: the current task is notified first and can set the
    // folder before the scan begins.
    music_->scan();
}

void TaskQuickFind::OnTimer(WPARAM id) {
    KillTimer(hwnd(), id);
    // If the user has gone on to another task, the question is dropped. ApplyTaskSettings() sets
    // the timer again for the next task that shows the pane.
    if (id != kFirstRunTimer || !tasks().IsCurrentTask(firstRunTask_)) return;
    // Not on top of another question.
    if (GetSuite().IsMainWindowDisabled()) return void(SetTimer(hwnd(), id, kFirstRunDelay));
    // The pane is expanded in any case, but the scan is offered only if no music is known and
    // nothing is being loaded or searched.
    if (expandForUser(true) && !hasAudioFiles() && !list().IsBusy()) offerFirstScan();
}

void TaskQuickFind::offerFirstScan() {
    // Set when the question appears and not when it is answered, so ignoring it does not bring it
    // back at the next start.
    GetSuite().GetConfig()->SetQuickFindRanOnce(true);
    const int question =
        QuickFindMusic::isFromOwnScan() ? text::kAskFirstScan : text::kAskFirstLibraryScan;
    // Within the pane: whoever has come to record their files need not answer.
    SetWindowText(part(kOffer), LoadResString(question));
    SetWindowText(part(kDecline), LoadResString(kNotNow));
    // UpdateControls() reads this and puts the question in the place of the list.
    offersScan_ = true;
    UpdateControls();
}

void TaskQuickFind::cancelScan() {
    // Disabled at once, since the search may take a while to notice the request.
    EnableWindow(part(kCancel), false);
    music_->cancelScan();
}

void TaskQuickFind::cacheLoaded() {
    ProgressBar(part(kProgressBar)).setPos(0);
    UpdateControls();
}

void TaskQuickFind::scanStarted() {
    // Asked before UpdateControls(), which hides the controls that may have the focus.
    const bool hadFocus = IsChild(hwnd(), GetFocus());
    offersScan_ = false;
    showsFound_ = false;
    // An empty progress resets the bar and both texts. As showsFound_ is already false and nothing
    // is waited for, it returns before it would refilter the list.
    scanProgressed({});
    UpdateControls();
    if (hadFocus) SetFocus(part(kCancel));
}

void TaskQuickFind::scanProgressed(const FindProgress& progress) {
    ProgressBar(part(kProgressBar)).setPos(progress.value);
    const std::u16string step =
        progress.waitsFor.empty()
            ? LoadResString(text::kScanning)
            : FormatMessage(LoadResString(kWaitingFor), {shownPath(progress.waitsFor)});
    SetWindowText(part(kProgressText), step + u"...");
    const std::u16string count = FormatNumberForLocale(static_cast<std::uint32_t>(progress.files));
    SetWindowText(part(kFoundText), FormatMessage(LoadResString(kFoundSoFar), {count}));
    // A search that has begun to show its music goes on doing so.
    const bool showsFound = !progress.waitsFor.empty() || (showsFound_ && IsScanRunning());
    // Goes on only when the value changes. The first progress that names a waiting folder turns it
    // on and refilters the list; a later one without such a folder leaves it on while the scan
    // runs, and returns here.
    if (std::exchange(showsFound_, showsFound) == showsFound) return;
    list().Refilter();
    finder_->refreshStatusText();
    // Makes the list visible below the progress, or hides it again.
    UpdateControls();
}

void TaskQuickFind::scanFinished() {
    const bool hadFocus = IsChild(hwnd(), GetFocus());
    showsFound_ = false;
    UpdateControls();
    // The cancel button, which may have had the focus, is gone now, so the keyboard continues in
    // the list.
    if (hadFocus) SetFocus(*finder_);
}

// Audio CDs

void TaskQuickFind::SetCDDrive(IUnknown& drive) {
    // The caller passes any COM object. One that is not a drive of the engine gives null here and
    // is ignored.
    const auto known = ComPtr<IUnknown>(&drive).query<Ostrel::IDriveQv>();
    if (known && drives_) drives_->forget(known.get());
}

void TaskQuickFind::OnLocationChanged() {
    // Also reached when the pane itself changes the location. While it is hidden, nobody is asked
    // for a disc.
    if (drives_ && currentSettings().visible) drives_->requestShownDrive();
}

void TaskQuickFind::OnImageWanted(const NMFINDERDRIVE& wanted) {
    if (drives_) drives_->chooseImage(wanted.letter);
}

void TaskQuickFind::audioCdInserted(char16_t letter) {
    const Settings settings = currentSettings();
    if (settings.visible && settings.offersAudioCds == true) {
        // Leads to OnLocationChanged() and so to requestShownDrive(), which is why QuickFindDrives
        // holds back its question during this call.
        finder_->SetLocation(CAudioListCtrl::LocationFromDrive(letter));
        // The tracks of the CD take the place of the offer, which would otherwise keep the list
        // hidden.
        if (std::exchange(offersScan_, false)) UpdateControls();
    }
}

void TaskQuickFind::requestedDriveGone() {
    // Drops a first-run question that is still to come.
    KillTimer(hwnd(), kFirstRunTimer);
}

}  // namespace tovan::launcher
