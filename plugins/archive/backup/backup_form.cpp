#include "plugins/archive/backup/backup_form.h"

#include "engine/interfaces/engine_values.h"
#include "platform/controls/button.h"
#include "platform/controls/date_picker.h"
#include "platform/system/volumes.h"
#include "platform/window/input.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/joined_text.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

enum Column { kKind, kExtensions };

constexpr std::u16string_view kAllFilesRadio = u"archiveTask.allFiles.radio";
constexpr std::u16string_view kChangedBox = u"archiveTask.changed.chk";
constexpr std::u16string_view kDate = u"archiveTask.time.edit";

void SetCompactPathText(HWND control, std::u16string_view path) {
    constexpr int kMargins = 20;
    SetWindowText(control,
                  plugin::fitPath(control, path, GetClientRect(control).width() - kMargins));
}

/// The destination box lists no drive that only reads. Empty without a recorder.
std::u16string firstRecorderPath() {
    using Drive = Quillet::IDriveQv;
    for (LONG index = 0; const auto drive = thePlugin().drive(index); ++index) {
        if (isSet(drive, &Drive::get_Recorder)) return valueOf(drive, &Drive::get_Path).str();
    }
    return {};
}

int statusFor(std::u16string_view destination) {
    if (plugin::IsOpticalDrive(destination)) return text::kWillRecord;
    const bool isGone = !destination.empty() && GetDriveType(destination) == DRIVE_NO_ROOT_DIR;
    return isGone ? text::kNotConnected : text::kWillCopy;
}

}  // namespace

BackupForm::BackupForm(const plugin::TaskHost& host)
    : host_(host), list_(host.control(u"archiveTask.listView")), tips_(ToolTip::create()) {
    constexpr int kRowHeight = 24;
    constexpr int kTipWidth = 400;
    tips_.setMaxWidth(kTipWidth);
    list_.setItemHeight(kRowHeight);
    constexpr DWORD kStyle = LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT;
    list_.setExtendedStyle(kStyle, kStyle);
    list_.insertColumn(kKind, {.text = host.ownText(text::kColumnKind)});
    list_.insertColumn(kExtensions, {.text = host.ownText(text::kColumnExtensions)});
    FillFileTypeList();
    raiseControls(host, {u"archiveTask.path.edit", u"archiveTask.browse.button", kAllFilesRadio,
                         u"archiveTask.extensions.radio", u"archiveTask.listView", kChangedBox,
                         kDate, u"archiveTask.newProject.button", u"archiveTask.save.button",
                         u"archiveTask.scheduler"});
}

BackupForm::~BackupForm() {
    DestroyWindow(tips_);
}

// As a whole

BackupRecord BackupForm::defaults() {
    const std::u16string recorder = firstRecorderPath();
    return {.source = plugin::documentsFolder(),
            .destination = recorder.empty() ? plugin::documentsFolder() : recorder};
}

BackupRecord BackupForm::BuildRecord() const {
    BackupRecord record{
        .types = Button(host_.control(kAllFilesRadio)).checked() ? kAllFiles : checkedTypes(),
        .savedAt = GetLocalTime(),
        .source = source_,
        .destination = host_.get(TPST_CurrentPath)};
    if (Button(host_.control(kChangedBox)).checked()) {
        record.types |= kChangedSince;
        record.changedSince = DatePicker(host_.control(kDate)).date();
    }
    return record;
}

Repeat BackupForm::repeat() const {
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
        if (kind.bit == kCustom) kind = ownKind_;
    }
    return terms;
}

void BackupForm::ApplyRecord(const BackupRecord& record, Repeat repeat, const FileKind* ownKind) {
    optionKind_ = FileKind::of(host_, categoryOf(kCustom));
    ownKind_ = ownKind ? *ownKind : optionKind_;
    RefreshCustomExtensionsRow();
    for (int row = 0; row < list_.itemCount(); ++row)
        list_.check(row, record.types & list_.itemParam(row));
    takeAllFiles(record.types & kAllFiles);

    // From midnight, so that ticking the box leaves out none of today's files.
    const SYSTEMTIME now = GetLocalTime();
    const SYSTEMTIME today{now.year, now.month, now.dayOfWeek, now.day};
    Button(host_.control(kChangedBox)).check(record.types & kChangedSince);
    DatePicker(host_.control(kDate))
        .setDate(record.types & kChangedSince ? record.changedSince : today);

    tellPanel(SchedMsgSetType, repeat.type);
    tellPanel(SchedMsgSetInterval, repeat.minutes);
    source_ = record.source;
    fit();
    showDestination(record.destination);
}

LRESULT BackupForm::tellPanel(UINT message, LPARAM argument) const {
    return SendMessage(host_.control(u"archiveTask.scheduler"), message, 0, argument);
}

// From where to where

void BackupForm::BrowseSource() {
    if (std::u16string folder =
            plugin::askForFolder(host_, host_.ownText(text::kChooseSource), source_);
        !folder.empty()) {
        source_ = std::move(folder);
    }
    fit();
}

void BackupForm::browseDestination() {
    const std::u16string before = host_.get(TPST_FixedPath);
    const std::u16string folder =
        plugin::askForFolder(host_, host_.ownText(text::kChooseDestination),
                             before.empty() ? plugin::documentsFolder() : before);
    if (!folder.empty()) showDestination(folder);
}

void BackupForm::showDestination(const std::u16string& path) const {
    // The box would take its first entry in place of a folder that it does not list.
    host_.set(TPST_FixedPath, plugin::IsOpticalDrive(path) ? u"" : path);
    host_.set(TPST_CurrentPath, path);
    showStatus();
}

void BackupForm::showStatus() const {
    // During a run the launcher says how to stop it.
    const int status = takesFiles() ? statusFor(host_.get(TPST_CurrentPath)) : text::kNoFileTypes;
    host_.set(TPST_ActionStatus, host_.get(TPBT_Running) ? u"" : host_.ownText(status));
}

bool BackupForm::takesFiles() const {
    return Button(host_.control(kAllFilesRadio)).checked() || checkedTypes() != FileTypes{};
}

void BackupForm::askForFileTypes() const {
    showStatus();
    SetFocus(list_);
}

void BackupForm::fit() const {
    constexpr int kKindWidth = 150;
    constexpr int kRoomForScrollBar = 16;
    SetCompactPathText(host_.control(u"archiveTask.path.edit"), source_);
    list_.setColumnWidth(kKind, kKindWidth);
    list_.setColumnWidth(kExtensions, std::max(kKindWidth, GetPlace(list_).width() - kKindWidth -
                                                               kRoomForScrollBar));
    placeTips();
}

/// Each row tells all its extensions. Over a disabled list the mouse is the parent's.
void BackupForm::placeTips() const {
    const HWND parent = GetParent(list_);
    const POINT origin = MapWindowPoint(list_, parent, {});
    for (int row = 0; row < std::ssize(categories()); ++row) {
        const RECT place = list_.itemRect(row, LVIR_BOUNDS).value_or(RECT());
        const std::u16string text = list_.itemText(row, kExtensions);
        const auto id = static_cast<WPARAM>(row);
        tips_.addTool({TTF_SUBCLASS, list_, id, place, text});
        tips_.addTool({TTF_SUBCLASS, parent, id, place.movedBy(origin.x, origin.y), text});
    }
}

// Which files

void BackupForm::takeAllFiles(bool all) const {
    Button(host_.control(kAllFilesRadio)).check(all);
    Button(host_.control(u"archiveTask.extensions.radio")).check(!all);
    EnableWindow(list_, !all);
    for (int row = 0; all && row < list_.itemCount(); ++row) list_.check(row, false);
    showStatus();
}

void BackupForm::FillFileTypeList() const {
    for (const Category& category : categories()) {
        if (category.bit != kAllFiles && category.bit != kCustom)
            addRow(FileKind::of(host_, category));
    }
    RefreshCustomExtensionsRow();
}

void BackupForm::addRow(const FileKind& kind) const {
    const int row = list_.insertItem({.text = kind.name, .param = LPARAM{kind.bit}});
    list_.setItem({.item = row,
                   .subItem = kExtensions,
                   .text = host_.ownText(categoryOf(kind.bit).description,
                                         plugin::joined(kind.extensions, u", "))});
    list_.check(row, false);
}

void BackupForm::followOptions() {
    const FileKind before = std::exchange(optionKind_, FileKind::of(host_, categoryOf(kCustom)));
    if (optionKind_ == before) return;
    const bool isChecked = checkedTypes() & kCustom;
    ownKind_ = optionKind_;
    RefreshCustomExtensionsRow();
    if (const int row = list_.findItem(kCustom); row >= 0) list_.check(row, isChecked);
}

void BackupForm::RefreshCustomExtensionsRow() const {
    if (const int row = list_.findItem(kCustom); row >= 0) list_.deleteItem(row);
    if (!ownKind_.extensions.empty()) addRow(ownKind_);
}

FileTypes BackupForm::checkedTypes() const {
    FileTypes types{};
    for (int row = 0; row < list_.itemCount(); ++row) {
        if (list_.checked(row)) types |= static_cast<FileTypes>(list_.itemParam(row));
    }
    return types;
}

void BackupForm::pressAt(POINT screen) {
    isPressedInList_ = isOnDisabledList(screen);
}

void BackupForm::releaseAt(POINT screen) {
    if (!std::exchange(isPressedInList_, false) || !isOnDisabledList(screen)) return;
    takeAllFiles(false);
    SetFocus(list_);
    if (const int row = list_.hitTest(ScreenToClient(list_, screen)).item; row >= 0)
        list_.check(row);
}

bool BackupForm::isOnDisabledList(POINT screen) const {
    return !IsWindowEnabled(list_) && GetWindowRect(list_).contains(screen);
}

}  // namespace tovan::ferrow
