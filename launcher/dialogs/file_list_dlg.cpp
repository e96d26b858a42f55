/*
 * Shows the collected files in a sortable list and turns the pressed button into a ReturnType.
 * AddEntry() fills a map that is kept between showings; show() stores the wording and options and
 * runs the dialog. OnInitDialog() builds it in a fixed order: buttons, rows, sorting, and last
 * closeUp(), which measures the filled list and fits the window to it. If the caller gave a
 * condition, a timer polls it and closes the dialog when it no longer holds.
 */
#include "launcher/dialogs/file_list_dlg.h"

#include <algorithm>
#include <ranges>

#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/list_view_sort.h"
#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/static_text.h"
#include "platform/dialogs/question_ground.h"
#include "platform/dialogs/system_icon.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

enum FileListControl { kIcon = 144, kText = 145, kList = 146, kExplain = 147 };
enum Column { kFileColumn, kReasonColumn };

constexpr LONG kAroundVerb = 16;
constexpr int kLeastRows = 3;
constexpr WPARAM kPollTimer = 1;
constexpr DWORD kPollMilliseconds = 100;

}  // namespace

FileListDlg::FileListDlg() : CDialogImpl(languageLibrary(), dialog::kFileList) {}

void FileListDlg::AddEntry(std::u16string_view file, std::u16string_view reason) {
    reasons_[std::u16string(file)] = reason;
}

void FileListDlg::Clear() {
    reasons_.clear();
    // Between showings there is no window, and the map alone is cleared.
    if (hwnd()) list().deleteAllItems();
}

std::u16string FileListDlg::firstNames() const {
    constexpr int kMost = 3;
    std::vector<std::u16string> names;
    // The map's order decides which names come first. Of five files, three are named and an
    // ellipsis follows; of three, there is none.
    for (const auto& [path, reason] : reasons_ | std::views::take(kMost))
        names.push_back(shownName(path));
    if (std::ssize(reasons_) > kMost) names.push_back(u"…");
    return joined(names, u", ");
}

ReturnType FileListDlg::show(HWND owner, Showing showing) {
    showing_ = std::move(showing);
    hasClosedByItself_ = false;
    const int button = DoModal(owner);
    // As of a message box: what comes next was not brought about by its user.
    if (hasClosedByItself_) comesByItself();
    // Escape gives IDCANCEL, as does closeIfPointless(), and both fall through to RT_No.
    return button == IDOK ? RT_Ok : button == IDYES ? RT_Yes : RT_No;
}

const MessageMap& FileListDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&FileListDlg::OnInitDialog),
        on<WM_ERASEBKGND>(&FileListDlg::PaintGround),
        on<WM_CTLCOLORSTATIC>(&FileListDlg::OnCtlColor),
        onNotify(kList, LVN_COLUMNCLICK, &FileListDlg::OnColumnClick),
        onCommand(kExplain, &FileListDlg::OnExplain),
        on<WM_TIMER>(&FileListDlg::closeIfPointless),
    };
    return map;
}

ListView FileListDlg::list() const {
    return ListView(GetDlgItem(hwnd(), kList));
}

void FileListDlg::OnInitDialog() {
    SetWindowText(hwnd(), GetSkinApp().GetAppName());
    StaticText(GetDlgItem(hwnd(), kIcon)).setIcon(LoadIcon(SystemIcon::warning));
    SetDlgItemText(hwnd(), kText, showing_.text);
    arrangeButtons();
    fillList();
    sort();
    closeUp();
    // closeIfPointless() calls the function unchecked, so the timer must not run without one. It
    // ends with the window.
    if (showing_.matters) SetTimer(hwnd(), kPollTimer, kPollMilliseconds);
}

void FileListDlg::closeIfPointless() {
    if (showing_.matters()) return;
    hasClosedByItself_ = true;
    EndDialog(hwnd(), IDCANCEL);
}

// It looks like a message box.

bool FileListDlg::PaintGround(DC& dc) {
    const RECT all = GetClientRect(hwnd());
    // This button tells the height of the band even when it is hidden, because closeUp() moves it
    // along with the others.
    const RECT button = controlPlace(hwnd(), IDNO);
    const LONG margin = all.bottom - button.bottom;
    paintQuestionGround(dc, all, button.height() + 2 * margin);
    return true;
}

HBRUSH FileListDlg::OnCtlColor(DC& dc, HWND) {
    dc.SetTextColor(GetSysColor(SysColor::windowText));
    // No background is painted behind the texts, so that what PaintGround() has drawn shows
    // through.
    return Brush::null().handle();
}

void FileListDlg::closeUp() {
    const auto move = [this](int id, LONG up) {
        placeControl(hwnd(), id, controlPlace(hwnd(), id).movedBy({0, -up}));
    };
    const HWND label = GetDlgItem(hwnd(), kText);
    const LONG textEnd = controlPlace(hwnd(), kText).bottom;
    SizeControlToText(label, {.singleLine = false, .mayBecomeNarrower = false});
    // The icon counts as well: a text that ended at 90 and now ends at 40, beside an icon down to
    // 52, spares 38. The result is negative if the text has grown, and then what lies below moves
    // down.
    const LONG spared =
        textEnd - std::max(controlPlace(hwnd(), kText).bottom, controlPlace(hwnd(), kIcon).bottom);
    move(kList, spared);

    const RECT place = controlPlace(hwnd(), kList);
    const auto row = list().itemRect(0, LVIR_BOUNDS);
    const int rows = std::max(static_cast<int>(reasons_.size()), kLeastRows);
    const LONG border = place.height() - GetClientRect(list()).height();
    // The first row's top leaves room for the header. With top 20, rows of 17 and a border of 4,
    // one file still gets three rows: 20 + 51 + 4 = 75. An empty list has no row to measure and
    // keeps its height.
    const LONG wanted = row ? row->top + rows * row->height() + border : place.height();
    const LONG height = std::min(wanted, place.height());
    placeControl(hwnd(), kList, RECT::at(place.origin(), {place.width(), height}));

    const LONG shorter = spared + place.height() - height;
    for (const int id : {int{kExplain}, int{IDOK}, int{IDYES}, int{IDNO}}) move(id, shorter);
    const SIZE client = GetClientRect(hwnd()).size();
    resizeClientArea(hwnd(), {client.cx, client.cy - shorter});
}

void FileListDlg::arrangeButtons() {
    showControls(hwnd(), {kExplain}, showing_.flags & FDT_ShowExplain);
    const bool okOnly = showing_.flags & FDT_OkOnly;
    if (okOnly) {
        // OK moves before it is sized, because the sizing starts from its present place.
        placeControl(hwnd(), IDOK, controlPlace(hwnd(), IDNO));
        showControls(hwnd(), {IDYES, IDNO}, false);
    }
    if (showing_.okCaption.empty()) {
        // As the only button it stays, with the template's caption.
        showControls(hwnd(), {IDOK}, okOnly);
        return;
    }
    const HWND ok = GetDlgItem(hwnd(), IDOK);
    SetWindowText(ok, showing_.okCaption);
    SendMessage(ok, BM_SETSTYLE, BS_PUSHBUTTON, true);
    SizeControlToText(ok, {.horizontal = Anchor::end,
                           .mayBecomeNarrower = false,
                           .mayBecomeLower = false,
                           .padding = {kAroundVerb, 0}});
}

void FileListDlg::fillList() {
    const ListView files = list();
    const bool withReason = showing_.flags & FDT_ShowReason;
    // The scroll bar's width is left free from the start, so that a long list needs no horizontal
    // bar.
    const LONG width = GetClientRect(files).width() - GetSystemMetrics(SM_CXVSCROLL);
    files.insertColumn(
        kFileColumn,
        {.text = LoadResString(text::kColumnFile), .width = width, .format = LVCFMT_PATHS});
    if (withReason) {
        files.insertColumn(kReasonColumn, {.text = LoadResString(text::kColumnReason)});
    } else {
        // An earlier showing may have been sorted by the reason, a column that is missing now.
        sortColumn_ = kFileColumn;
    }
    for (const auto& [file, reason] : reasons_) {
        const int row = files.insertItem({.text = shownPath(file)});
        if (withReason) files.setItem({.item = row, .subItem = kReasonColumn, .text = reason});
    }
    if (!withReason) return;
    // A path is known by its end, but a reason only as a whole.
    files.setColumnWidth(kReasonColumn, LVSCW_AUTOSIZE_USEHEADER);
    // Reasons get at most three quarters. Of 400, a reason column of 350 is cut to 300 and leaves
    // 100 for the files; one of 120 leaves 280.
    const LONG reasonWidth =
        std::min<LONG>((*files.header().columns())[kReasonColumn].width, width * 3 / 4);
    files.setColumnWidth(kReasonColumn, reasonWidth);
    files.setColumnWidth(kFileColumn, width - reasonWidth);
}

void FileListDlg::OnColumnClick(const NMLISTVIEW& click) {
    // Compared with the old column, so this has to come before the next line. Another column
    // starts ascending, a second click on the same one turns the order round.
    ascending_ = click.subItem != sortColumn_ || !ascending_;
    sortColumn_ = click.subItem;
    sort();
}

void FileListDlg::sort() {
    CSortClass(list(), sortColumn_).Sort(ascending_);
    list().header().markSorted(sortColumn_, ascending_);
}

void FileListDlg::OnExplain() {
    const ref_ptr<TaskMgr> tasks = GetSuite().GetTaskMgr();
    tasks->sendCommand(CT_Error_Explain);
    tasks->sendCommand(CT_Explain, showing_.explainCode);
}

}  // namespace tovan::launcher
