/*
 * Carries a backup between its record and the controls of the form, and says in the status line
 * what the launcher's button will do or what stands in its way. ApplyRecord fills the controls,
 * and BuildRecord, chosen and repeat read them again. Both folders keep the path of their choice
 * beside the one where they are today, so that a disk can move without making another backup of
 * it. The state of the folders is asked for in the background, and the answers come back into the
 * status line. The user's own kind of files is held twice, as the backup has it and as the options
 * offer it now.
 */
#include "plugins/archive/backup/backup_form.h"

#include "engine/interfaces/engine_values.h"
#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/date_picker.h"
#include "platform/system/volumes.h"
#include "platform/window/input.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

// Serves as column index in the constructor and as subitem in fillRow, so both have to go by the
// same order.
enum Column { kKind, kExtensions };

constexpr std::u16string_view kAllFilesRadio = u"archiveTask.allFiles.radio";
constexpr std::u16string_view kSomeFilesRadio = u"archiveTask.extensions.radio";
constexpr std::u16string_view kNoKinds = u"archiveTask.noKinds.stxt";
constexpr std::u16string_view kKinds = u"archiveTask.listView";
constexpr std::u16string_view kChangedBox = u"archiveTask.changed.chk";
constexpr std::u16string_view kDate = u"archiveTask.time.edit";

// Height of a row of tiles, and in fitKinds the least height that the list may get.
constexpr int kTileHeight = 40;

/// The most usual ones stand first. A tip tells them all.
std::u16string examplesOf(const FileKind& kind) {
    constexpr std::size_t kMostExamples = 3;
    std::vector<std::u16string> shown = kind.extensions;
    // Three extensions are shown as they are; of four, the first three remain and an ellipsis
    // follows.
    if (shown.size() > kMostExamples) {
        shown.resize(kMostExamples);
        shown.push_back(u"…");
    }
    return joined(shown, u" ");
}

void SetCompactPathText(HWND control, std::u16string_view path) {
    constexpr int kMargins = 20;
    SetWindowText(control,
                  plugin::fitPath(control, path, GetClientRect(control).width() - kMargins));
}

/// The destination box lists no drive that only reads. Empty without a recorder.
std::u16string firstRecorderPath() {
    using Drive = Quillet::IDriveQv;
    // The drives are numbered without gaps for this loop: the first index that yields no drive
    // ends it.
    for (LONG index = 0; const auto drive = thePlugin().drive(index); ++index) {
        if (isSet(drive, &Drive::get_Recorder)) return valueOf(drive, &Drive::get_Path).str();
    }
    return {};
}

}  // namespace

BackupForm::BackupForm(const plugin::TaskHost& host, std::function<void()> folderMissing,
                       FindFolders findFolders, std::function<GoAction()> nextAction)
    : host_(host),
      folderMissing_(std::move(folderMissing)),
      findFolders_(std::move(findFolders)),
      nextAction_(std::move(nextAction)),
      list_(host.control(kKinds)),
      tips_(ToolTip::create()) {
    constexpr int kTipWidth = 400;
    tips_.setMaxWidth(kTipWidth);
    list_.setItemHeight(kTileHeight);
    constexpr DWORD kStyle = LVS_EX_CHECKBOXES | LVS_EX_TILES;
    list_.setExtendedStyle(kStyle, kStyle);
    if (const auto paper = skinColor(host, u"paper.eclr")) list_.setBkColor(*paper);
    // The columns have to be there before FillFileTypeList writes into them. The user's own kind
    // gets no row yet; that comes with ApplyRecord.
    list_.insertColumn(kKind, {.text = host.ownText(text::kColumnKind)});
    list_.insertColumn(kExtensions, {.text = host.ownText(text::kColumnExtensions)});
    FillFileTypeList();
    constexpr LONG kBoxAndGap = 34;
    for (const auto id : {kSomeFilesRadio, kChangedBox}) {
        if (const auto box = skinElement(host, id)) box->SizeWindowToText(kBoxAndGap);
    }
    SetWindowText(host.control(kNoKinds), host.ownText(text::kNoKindChecked));
    raiseControls(host,
                  {u"archiveTask.path.edit", u"archiveTask.browse.button", kAllFilesRadio,
                   kSomeFilesRadio, kKinds, kChangedBox, kDate, u"archiveTask.newProject.button",
                   u"scheduler.expand.btn", u"archiveTask.scheduler"});
}

BackupForm::~BackupForm() {
    DestroyWindow(tips_);
}

// As a whole

BackupRecord BackupForm::defaults() {
    // Without a recorder, source and destination are both the documents folder.
    const std::u16string recorder = firstRecorderPath();
    return {.source = plugin::documentsFolder(),
            .destination = recorder.empty() ? plugin::documentsFolder() : recorder};
}

// The destination is translated back: if it was chosen as E:\Photos and its disk is now at F:, the
// box shows F:\Photos and the record still says E:\Photos. Otherwise the copies would no longer be
// found under the path they are known by. What the user has picked in the box since goes in as it
// stands.
BackupRecord BackupForm::BuildRecord() const {
    const std::u16string destination = host_.get(TPST_CurrentPath);
    BackupRecord record{
        .types = Button(host_.control(kAllFilesRadio)).checked() ? kAllFiles : checkedTypes(),
        .savedAt = GetLocalTime(),
        .source = source_.chosen,
        .destination = destination == destination_.today ? destination_.chosen : destination};
    if (Button(host_.control(kChangedBox)).checked()) {
        // The date counts only with this flag. It shares the bits of the types, so a comparison of
        // types has to allow for it.
        record.types |= kChangedSince;
        record.changedSince = DatePicker(host_.control(kDate)).date();
    }
    return record;
}

ChosenPlaces BackupForm::chosen() const {
    const std::u16string shown = host_.get(TPST_CurrentPath);
    const bool isInBox = destination_.place && shown != destination_.today;
    return {source_.place, isInBox ? placeOfChoice(shown) : destination_.place};
}

Repeat BackupForm::repeat() const {
    // These values stand if the panel writes nothing. It is asked for minutes only when the type
    // repeats by minutes; for the others the answer is 1.
    LONG type = ST_Once;
    LONG minutes = 1;
    tellPanel(SchedMsgGetType, reinterpret_cast<LPARAM>(&type));
    if (type == ST_EveryXXMinutes)
        tellPanel(SchedMsgGetInterval, reinterpret_cast<LPARAM>(&minutes));
    return {ScheduleType{type}, minutes};
}

BackupTerms BackupForm::terms() const {
    BackupTerms terms = BackupTerms::now(host_, BuildRecord().types);
    for (FileKind& kind : terms.kinds) {
        // The kinds come from the options of today, but a backup that was loaded may have its own
        // extensions. Without this, it would be judged by the wrong ones.
        if (kind.bit == kCustom) kind = ownKind_;
    }
    return terms;
}

void BackupForm::ApplyRecord(const BackupRecord& record, Repeat repeat, const ChosenPlaces& chosen,
                             const FileKind* ownKind) {
    // The row of the user's own kind has to exist before the loop below ticks rows, or its tick
    // would be lost. Without a saved kind, the one from the options is shown.
    optionKind_ = FileKind::of(host_, categoryOf(kCustom));
    showOwnKind(ownKind ? *ownKind : optionKind_);
    for (int row = 0; row < list_.itemCount(); ++row)
        list_.check(row, record.types & list_.itemParam(row));
    // Comes after the ticks, since it clears them again when all files are taken.
    takeAllFiles(record.types & kAllFiles);

    // From midnight, so that ticking the box leaves out none of today's files.
    const SYSTEMTIME now = GetLocalTime();
    // SYSTEMTIME has the day of the week before the day of the month. The fields that are left
    // out, from the hour on, become zero.
    const SYSTEMTIME today{now.year, now.month, now.dayOfWeek, now.day};
    Button(host_.control(kChangedBox)).check(record.types & kChangedSince);
    DatePicker(host_.control(kDate))
        .setDate(record.types & kChangedSince ? record.changedSince : today);

    tellPanel(SchedMsgSetType, repeat.type);
    tellPanel(SchedMsgSetInterval, repeat.minutes);
    // Only the paths of today come from here. The chosen ones stay those of the record, because
    // BuildRecord has to give them back unchanged.
    const BackupRecord found = findFolders_(record, chosen);
    source_ = {record.source, found.source, chosen.source};
    destination_ = {record.destination, found.destination, chosen.destination};
    fit();
    showDestination();
    lookAtFolders();
}

// SendMessage returns only when the panel has dealt with the message, so callers may pass the
// address of a local variable for the answer.
LRESULT BackupForm::tellPanel(UINT message, LPARAM argument) const {
    return SendMessage(host_.control(u"archiveTask.scheduler"), message, 0, argument);
}

// From where to where

void BackupForm::Folder::choose(std::u16string path) {
    // The disk that it belongs to is there now. By its former path alone, another might be meant.
    if (path == today && today != chosen) return;
    // Has to come first, as the next line moves the path away.
    place = placeOfChoice(path);
    chosen = today = std::move(path);
}

void BackupForm::BrowseSource() {
    std::u16string folder =
        plugin::askForFolder(host_, host_.ownText(text::kChooseSource), source_.today);
    // An empty path means that nothing was chosen. The steps below run all the same and look at
    // the old folder again.
    if (!folder.empty()) source_.choose(std::move(folder));
    fit();
    showStatus();
    lookAtFolders();
}

void BackupForm::browseDestination() {
    // It stays the destination until another is chosen. The entry that asks for one is no folder.
    host_.set(TPST_CurrentPath, shown_);
    // Empty while the destination is an optical drive, see showDestination. The dialog then starts
    // in the documents folder.
    const std::u16string before = host_.get(TPST_FixedPath);
    std::u16string folder =
        plugin::askForFolder(host_, host_.ownText(text::kChooseDestination),
                             before.empty() ? plugin::documentsFolder() : before);
    if (folder.empty()) return;
    destination_.choose(std::move(folder));
    showDestination();
    lookAtFolders();
}

void BackupForm::showDestination() {
    const std::u16string path = destination_.today;
    // The box would take its first entry in place of a folder that it does not list.
    host_.set(TPST_FixedPath, plugin::IsOpticalDrive(path) ? u"" : path);
    // Only now does the box list the folder, so this must not come before the fixed path.
    host_.set(TPST_CurrentPath, path);
    showStatus();
}

// Finds both folders anew by their choice, not by where they were last. Nothing is redrawn for a
// folder that has not moved.
void BackupForm::followDisks() {
    const BackupRecord now =
        findFolders_({.source = source_.chosen, .destination = destination_.chosen},
                     {source_.place, destination_.place});
    if (std::exchange(source_.today, now.source) != now.source) fit();
    const std::u16string before = std::exchange(destination_.today, now.destination);
    if (before == now.destination) return;
    // If the box still shows the former path, it moves along. If the user has picked something
    // else there, that stays selected and only the fixed entry is brought up to date.
    host_.get(TPST_CurrentPath) == before ? showDestination()
                                          : host_.set(TPST_FixedPath, now.destination);
}

void BackupForm::lookAtFolders() {
    followDisks();
    // Kept for browseDestination, which puts it back into the box. followDisks has to come before,
    // as it may change what the box shows.
    shown_ = host_.get(TPST_CurrentPath);
    lookAt(source_.today, sourceLook_);
    // An optical drive is passed as an empty folder: nothing is asked about it, and it counts as
    // there.
    lookAt(plugin::IsOpticalDrive(shown_) ? u"" : shown_, destinationLook_);
}

// A question about the same folder that is still running is left alone. Once it is answered, the
// next call asks again, and the old state stands until then. Another folder counts as there until
// its answer comes, so that no warning flashes up for it.
void BackupForm::lookAt(const std::u16string& folder, Look& look) {
    if (look.folder == folder && look.question.running()) return;
    if (look.folder != folder) {
        look.folder = folder;
        look.state = FolderState::there;
        // An answer about the former folder must not be taken for one about the new.
        look.question.drop();
        showStatus();
    }
    if (folder.empty()) return;
    // The folder is captured by value because the argument may be a temporary, as for an optical
    // drive, while the question runs on. The look is a member and is captured by reference.
    look.question.ask([folder] { return stateOfFolder(folder); },
                      [this, &look](FolderState state) {
                          if (std::exchange(look.state, state) != state) showStatus();
                          // Called for each such answer, even if the state is the same as before;
                          // only the status line waits for a change.
                          if (state != FolderState::there) folderMissing_();
                      });
}

void BackupForm::showStatus() const {
    tellPanel(SchedMsgFormChanged);
    // Takes away the note that askForFileTypes has put up, as soon as there is something to copy.
    if (takesFiles()) offerControl(host_.control(kNoKinds), false);
    // During a run the launcher says how to stop it.
    if (host_.get(TPBT_Running)) return host_.set(TPST_ActionStatus, u"");
    host_.set(TPST_ActionStatus, takesFiles() ? plan() : host_.ownText(text::kNoFileTypes));
}

/// What the launcher's button is going to do.
std::u16string BackupForm::plan() const {
    // The first obstacle found is the one that is told, so the order is one of rank: destination
    // before source, and what is missing before what will be done. A schedule that is to be saved
    // is told before recording and copying, which would happen only later.
    const GoAction action = nextAction_();
    if (action == GoAction::needFolder) return host_.ownText(text::kNeedsFolder);
    if (BuildRecord().hasFutureDate()) return host_.ownText(text::kDateIsToCome);
    const std::u16string destination = host_.get(TPST_CurrentPath);
    if (unpluggedUnit(destination) || destinationLook_.state == FolderState::disconnected)
        return host_.hubText(hub_text::kDestinationDisconnected);
    if (destinationLook_.state == FolderState::gone) return host_.ownText(text::kNoLongerThere);
    if (sourceLook_.state == FolderState::disconnected)
        return host_.ownText(text::kSourceDisconnected);
    if (sourceLook_.state == FolderState::gone) return host_.ownText(text::kSourceMissing);
    const bool isForDisc = plugin::IsOpticalDrive(destination);
    if (action == GoAction::saveSchedule) return host_.ownText(text::kWillSaveSchedule);
    if (isForDisc) {
        const auto drive = thePlugin().drive(destination);
        return plugin::aboutDiscIn(host_, drive.get()).ownText(text::kWillRecord);
    }
    return host_.ownText(text::kWillCopy);
}

bool BackupForm::takesFiles() const {
    return Button(host_.control(kAllFilesRadio)).checked() || checkedTypes() != FileTypes{};
}

// Answers true when the form is not complete, and puts the focus where the user has to go on.
// Missing file types come before a date in the future, so only one thing is asked at a time.
bool BackupForm::asksForMore() const {
    const bool hasFutureDate = BuildRecord().hasFutureDate();
    if (!takesFiles())
        askForFileTypes();
    else if (hasFutureDate)
        SetFocus(host_.control(kDate));
    return !takesFiles() || hasFutureDate;
}

void BackupForm::askForFileTypes() const {
    showStatus();
    // Stays up until showStatus finds a kind ticked or all files chosen.
    offerControl(host_.control(kNoKinds), true);
    SetFocus(list_);
}

// The tips come last, because their rectangles follow the tiles that fitKinds has just arranged.
void BackupForm::fit() const {
    SetCompactPathText(host_.control(u"archiveTask.path.edit"), source_.today);
    fitKinds();
    placeTips();
}

/// As high as the kinds are, as long as the line below them keeps its room.
void BackupForm::fitKinds() const {
    constexpr LONG kWidestTile = 300;
    constexpr LONG kRoomForScrollBar = 16;
    constexpr LONG kRoomBelow = 44;
    const RECT place = GetPlace(list_);
    // At a width of 916, three tiles of 300 stand side by side once the scroll bar has its 16. A
    // narrow list still gets two, which are then smaller.
    const int across = std::max(place.width() / kWidestTile, 2);
    list_.setColumnWidth(kKind, (place.width() - kRoomForScrollBar) / across);
    // Rounded up: seven kinds, three across, make (7 + 2) / 3 = 3 lines.
    const int lines = (list_.itemCount() + across - 1) / across;
    const LONG room = GetClientRect(GetParent(list_)).height() - place.top - kRoomBelow;
    const auto element = skinElement(host_, kKinds);
    if (!element) return;
    // Three lines want 120. With room for 90 the list gets 90 and scrolls; with room for 10 it
    // still gets one line of 40. The list needs a row here, since std::clamp requires that the
    // lower bound is not above the upper.
    element->put_Height(std::clamp(room, LONG{kTileHeight}, LONG{lines * kTileHeight}));
    element->Update();
}

/// Each tells all its extensions.
void BackupForm::placeTips() const {
    // Counts categories, not rows, because the row of the user's own kind can go. A row that the
    // list lacks gets an empty rectangle and no text.
    for (int row = 0; row < std::ssize(categories()); ++row) {
        const RECT place = list_.itemRect(row, LVIR_BOUNDS).value_or(RECT());
        const std::u16string text = row < list_.itemCount() ? describeRow(row) : std::u16string();
        tips_.addTool({TTF_SUBCLASS, list_, static_cast<WPARAM>(row), place, text});
    }
}

// The row's parameter holds the bit of its kind, so no place in the list has to be known.
FileKind BackupForm::kindOfRow(int row) const {
    const auto bit = static_cast<FileTypes>(list_.itemParam(row));
    return bit == kCustom ? ownKind_ : FileKind::of(host_, categoryOf(bit));
}

std::u16string BackupForm::describeRow(int row) const {
    const FileKind kind = kindOfRow(row);
    const std::vector<std::u16string>& offered = optionKind_.extensions;
    // Two lists are told only if the backup's own extensions differ from those in the options:
    // first the saved ones, then those that would replace them when the row is unticked.
    if (kind.bit != kCustom || kind.extensions == offered) return describeKind(host_, kind);
    const std::u16string saved = host_.ownText(text::kSavedKinds, joined(kind.extensions, u", "));
    return offered.empty()
               ? saved
               : saved + u'\n' + host_.ownText(text::kOfferedKinds, joined(offered, u", "));
}

// Which files

void BackupForm::takeAllFiles(bool all) const {
    Button(host_.control(kAllFilesRadio)).check(all);
    Button(host_.control(kSomeFilesRadio)).check(!all);
    // Runs only when all files are taken. On the way back to single kinds, the ticks are left as
    // they are.
    for (int row = 0; all && row < list_.itemCount(); ++row) list_.check(row, false);
    offerControl(list_, !all);
    // What stands below the list moves.
    fitKinds();
    showStatus();
}

void BackupForm::FillFileTypeList() const {
    for (const Category& category : categories()) {
        // All files has its radio button instead of a row, and showOwnKind sees to the row of the
        // user's own kind, which may have no extensions.
        if (category.bit != kAllFiles && category.bit != kCustom)
            addRow(FileKind::of(host_, category));
    }
}

void BackupForm::addRow(const FileKind& kind) const {
    const int row = list_.insertItem({.param = LPARAM{kind.bit}});
    fillRow(row, kind);
    list_.check(row, false);
}

void BackupForm::fillRow(int row, const FileKind& kind) const {
    list_.setItem({.item = row, .subItem = kKind, .text = kind.name});
    list_.setItem({.item = row, .subItem = kExtensions, .text = examplesOf(kind)});
}

void BackupForm::followOptions() {
    const FileKind before = std::exchange(optionKind_, FileKind::of(host_, categoryOf(kCustom)));
    // Extensions that were loaded with a backup give way only when the options have really
    // changed, not each time somebody looks at them.
    if (optionKind_ != before) showOwnKind(optionKind_);
}

void BackupForm::showOwnKind(const FileKind& kind) {
    ownKind_ = kind;
    // Looked up before anything is added, so a new row is not filled a second time below. No row
    // and no extensions leaves the list as it is.
    const int row = list_.findItem(kCustom);
    if (row < 0 && !kind.extensions.empty()) addRow(kind);
    // Filling the row anew touches only its texts. The cast to void gives both branches the same
    // type.
    if (row >= 0) kind.extensions.empty() ? void(list_.deleteItem(row)) : fillRow(row, kind);
    // Needed in each case: describeRow tells the extensions that were just stored.
    placeTips();
}

// With nothing ticked the result is empty, which takesFiles relies on.
FileTypes BackupForm::checkedTypes() const {
    FileTypes types{};
    for (int row = 0; row < list_.itemCount(); ++row) {
        if (list_.checked(row)) types |= static_cast<FileTypes>(list_.itemParam(row));
    }
    return types;
}

void BackupForm::clickKind(POINT inList) const {
    const LVHITTESTINFO hit = list_.hitTest(inList);
    // Compares for equality, so a click on the check box itself is left to the list, which toggles
    // it. Toggling here as well would undo that.
    if (hit.flags == LVHT_ONITEMLABEL) list_.check(hit.item, !list_.checked(hit.item));
}

void BackupForm::followKinds(const NMLISTVIEW& change) {
    // With check boxes, state image 2 is the ticked one and 1 the empty one. A row is cleared when
    // this bit was in the old state and is not in the new.
    constexpr UINT kChecked = INDEXTOSTATEIMAGEMASK(2);
    const bool isCleared = (change.oldState & kChecked) && !(change.newState & kChecked);
    // Unticking gives up the extensions saved with the backup, so the next tick means those in the
    // options. As these are not empty here, showOwnKind refills the row and does not delete it
    // during its own notification.
    if (change.param == kCustom && isCleared && !optionKind_.extensions.empty())
        showOwnKind(optionKind_);
    // Index -1 addresses all rows. Only ticks count in this list, so no selection is left
    // standing.
    list_.setItemState(-1, 0, LVIS_SELECTED);
    showStatus();
}

}  // namespace tovan::ferrow
