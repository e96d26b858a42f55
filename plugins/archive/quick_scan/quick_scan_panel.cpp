/*
 * Drives the controls that search a folder for files of the ticked kinds and hand them to the data
 * disc task. Scan passes the ticked categories and the date to the task and stays inside its call
 * until the scan ends. Meanwhile showProgress and Cancel are called from outside and meet in
 * isCancelled_. What is visible follows from isExpanded_, isScanning_ and the ticks, so
 * ShowIdleLayout has to run after a change to one of them.
 */
#include "plugins/archive/quick_scan/quick_scan_panel.h"

#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/progress_bar.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::ferrow {
namespace {

// Ties a kind of file to its check box and to the setting that keeps the tick. Scanning, saving,
// restoring and layout all loop over kBoxes, so a new kind needs just a row there.
struct Box {
    FileTypes category;
    std::u16string_view id;
    plugin::PluginSetting<bool> remembered;
};
constexpr Box kBoxes[] = {
    {kEmail, u"quickFind.email.chk", {u"Quickscan_Btn_Setting_Email"}},
    {kFinancial, u"quickFind.financial.chk", {u"Quickscan_Btn_Setting_Financial"}},
    {kMusic, u"quickFind.music.chk", {u"Quickscan_Btn_Setting_Music"}},
    {kPhotos, u"quickFind.photos.chk", {u"Quickscan_Btn_Setting_Photos"}},
    {kProductivity, u"quickFind.productivity.chk", {u"Quickscan_Btn_Setting_Productivity"}},
    {kVideo, u"quickFind.video.chk", {u"Quickscan_Btn_Setting_Video"}},
    {kRecordedTv, u"quickFind.recordedtv.chk", {u"Quickscan_Btn_Setting_Recordedtv"}},
};

constexpr std::u16string_view kPanel = u"dataTask.quickScan";
constexpr std::u16string_view kChangedBox = u"quickFind.changed.chk";
constexpr std::u16string_view kDate = u"quickFind.time.edit";
constexpr std::u16string_view kBar = u"quickFind.progress.pbar";
constexpr std::u16string_view kScanButton = u"quickFind.scan.btn";
constexpr LONG kCondensedHeight = 30;
constexpr LONG kCondensedMargin = 7;

}  // namespace

// task_ is found through host_, so host_ must stay declared before it in the class.
QuickScanPanel::QuickScanPanel(std::u16string_view taskName)
    : host_(plugin::thisPlugin().host(), taskName), task_(owningTask<IDataTask>(host_)) {
    SetWindowText(host_.control(u"quickFind.progress.stxt"),
                  host_.hubText(hub_text::kScanning) + u"...");
    setSource(plugin::documentsFolder());
    layOut(false);
}

// Scanning

void QuickScanPanel::Scan() {
    // Messages are handled during a scan, so a second command could otherwise start one inside the
    // first.
    if (isScanning_) return;
    SaveSelections();
    // A Cancel from an earlier scan would otherwise end this one at its first progress report.
    isCancelled_ = false;
    // The task keeps its categories between scans; without this, kinds that are no longer ticked
    // would be searched again.
    task_->ClearScanCategories();
    for (const Box& box : kBoxes) {
        if (isChecked(box.id)) ScanCategory(box.category);
    }
    const FILETIME since = changedSince();
    isScanning_ = true;
    ShowIdleLayout();
    // The time travels as two 32-bit halves. A low half of 0x80000000 or more becomes a negative
    // LONG, so its bits count and not its sign. Two zeros stand for no date.
    task_->Scan(static_cast<LONG>(since), static_cast<LONG>(since >> 32));
    isScanning_ = false;
    ShowIdleLayout();
}

void QuickScanPanel::ScanCategory(FileTypes bit) const {
    // The namespace is needed here, since inside the class the bare name means this method and not
    // the type.
    const ferrow::ScanCategory wanted(FileKind::of(host_, categoryOf(bit)), source());
    task_->AddScanCategory(wanted.name, wanted.extensions, wanted.includePaths,
                           wanted.excludePaths);
}

/// Local midnight of the chosen day, or 0.
FILETIME QuickScanPanel::changedSince() const {
    if (!isChecked(kChangedBox)) return 0;
    const SYSTEMTIME day = DatePicker(host_.control(kDate)).date();
    // Only the date is copied, which leaves hour, minute and second at 0. A day that cannot be
    // converted gives 0, the same as an unticked box.
    return SystemTimeToFileTime({.year = day.year, .month = day.month, .day = day.day}).value_or(0);
}

// This only leaves a mark. The scan learns of it when it next reports progress and showProgress
// answers false.
void QuickScanPanel::Cancel() {
    ProgressBar(host_.control(kBar)).setPos(0);
    isCancelled_ = true;
}

bool QuickScanPanel::showProgress(int percent) const {
    offerControl(host_.control(kBar), percent >= 0);
    if (percent >= 0) ProgressBar(host_.control(kBar)).setPos(percent);
    return !isCancelled_;
}

// What is shown

void QuickScanPanel::Expand() {
    // The ticks are restored first, because layOut ends in ShowIdleLayout, which enables the scan
    // button by them.
    ApplyRememberedSelections();
    layOut(true);
    // The button that had the focus has just been hidden, so the focus moves to its counterpart.
    SetFocus(host_.control(u"quickFind.condense.btn"));
}

void QuickScanPanel::Condense() {
    SaveSelections();
    layOut(false);
    SetFocus(host_.control(u"quickFind.expand.btn"));
}

void QuickScanPanel::layOut(bool expanded) {
    // Set before anything else, as ShowIdleLayout reads it at the end.
    isExpanded_ = expanded;
    // Expanded, the file view ends where the panel begins; condensed, it reaches to the edge of
    // the parent.
    if (const auto files = skinElement(host_, u"dataTask.viewManager"))
        files->put_BoundRight(expanded ? kPanel : u"parent");
    if (const auto panel = skinElement(host_, kPanel)) {
        // Condensed, it stands in the line below the file view and leaves that its whole width.
        panel->put_BoundTop(expanded ? u"parent" : u"");
        panel->put_Height(expanded ? 0 : kCondensedHeight);
        panel->put_OffsetBottom(expanded ? 0 : kCondensedMargin);
        panel->Update();
    }
    offerControl(host_.control(u"quickFind.expand.btn"), !expanded);
    offerControl(host_.control(u"quickFind.condense.btn"), expanded);
    // The button that opens it says so itself.
    offerControl(host_.control(u"quickFind.title.stxt"), expanded);
    ShowIdleLayout();
}

void QuickScanPanel::ShowIdleLayout() const {
    // False both while condensed and during a scan, so one condition hides the choices in either
    // case.
    const bool isIdle = isExpanded_ && !isScanning_;
    for (const Box& box : kBoxes) offerControl(host_.control(box.id), isIdle);
    for (const std::u16string_view id : {kChangedBox,
                                         kScanButton,
                                         {u"quickFind.source.stxt"},
                                         {u"quickFind.source.combobox"},
                                         {u"quickFind.cat.frame"}}) {
        offerControl(host_.control(id), isIdle);
    }
    // The date has a meaning only while its box is ticked.
    offerControl(host_.control(kDate), isIdle && isChecked(kChangedBox));
    EnableWindow(
        host_.control(kScanButton),
        isIdle && std::ranges::any_of(kBoxes, [&](const Box& box) { return isChecked(box.id); }));

    offerControl(host_.control(u"quickFind.progress.stxt"), isScanning_);
    offerControl(host_.control(u"quickFind.cancel.btn"), isScanning_);
    // During a scan the bar belongs to the progress reports, so it is hidden only outside one.
    if (!isScanning_) showProgress(-1);
}

// What is chosen

void QuickScanPanel::Reset() {
    // Clearing comes first because ApplyRememberedSelections does nothing when remembering is
    // turned off. Ticks would then survive the reset.
    for (const Box& box : kBoxes) Button(host_.control(box.id)).check(false);
    ApplyRememberedSelections();
    setSource(plugin::documentsFolder());
    ShowIdleLayout();
}

void QuickScanPanel::restartDate() const {
    if (isChecked(kChangedBox)) DatePicker(host_.control(kDate)).setDate(GetLocalTime());
}

void QuickScanPanel::SaveSelections() const {
    if (!host_.get(setting::kRememberSelections)) return;
    for (const Box& box : kBoxes) host_.set(box.remembered, isChecked(box.id));
}

void QuickScanPanel::ApplyRememberedSelections() const {
    if (!host_.get(setting::kRememberSelections)) return;
    for (const Box& box : kBoxes) Button(host_.control(box.id)).check(host_.get(box.remembered));
}

void QuickScanPanel::BrowseSource() const {
    const ComboBox box(sourceBox());
    // Entry 0 is the one the box returns to below, so choosing it asks nothing.
    if (box.selected() == 0) return;
    const std::u16string folder =
        plugin::askForFolder(host_, host_.ownText(text::kChooseSource), plugin::documentsFolder());
    // The box hands out no longer path, and a part of one names another folder.
    const bool fits = folder.size() < drive_box::kPathBuffer;
    if (!fits)
        host_.messageBox(host_.ownText(text::kPathTooLong, shownPath(folder)), MB_ICONWARNING);
    // An empty answer keeps the folder that was set before.
    if (fits && !folder.empty()) setSource(folder);
    // Done in every case, or the box would stay on the entry that opens the question.
    box.select(0);
}

void QuickScanPanel::setSource(const std::u16string& folder) const {
    SendMessage(sourceBox(), drive_box::kSetBrowsedPath, 0,
                reinterpret_cast<LPARAM>(folder.c_str()));
}

std::u16string QuickScanPanel::source() const {
    // Filled with zeros, so the result is an empty path if the box writes nothing.
    std::array<char16_t, drive_box::kPathBuffer> path{};
    SendMessage(sourceBox(), drive_box::kGetBrowsedPath, path.size(),
                reinterpret_cast<LPARAM>(path.data()));
    return path.data();
}

bool QuickScanPanel::isChecked(std::u16string_view id) const {
    return Button(host_.control(id)).checked();
}

}  // namespace tovan::ferrow
