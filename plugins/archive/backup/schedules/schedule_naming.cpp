/*
 * Asks for the name under which a schedule is saved, until it is free, may replace the one that
 * has it, or the user gives up. The dialog only edits the text; askForScheduleName() trims it,
 * looks it up among the schedules and writes name and id into the caller's schedule.
 */
#include "plugins/archive/backup/schedules/schedule_naming.h"

#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

constexpr UINT kNameDialog = 147;

}  // namespace

ScheduleNameDialog::ScheduleNameDialog(const plugin::PluginHost& host, std::u16string name)
    : CDialogImpl(host.library(), kNameDialog), title_(host.appName()), name_(std::move(name)) {}

const MessageMap& ScheduleNameDialog::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&ScheduleNameDialog::OnInitDialog),
        onCommand(kName, EN_CHANGE, &ScheduleNameDialog::OnNameChange),
        onCommand(IDOK, &ScheduleNameDialog::OnOK),
    };
    return map;
}

void ScheduleNameDialog::OnInitDialog() {
    SetWindowText(hwnd(), title_);
    SetDlgItemText(hwnd(), kName, name_);
    // Sets the OK button for the name that the dialog begins with.
    OnNameChange();
}

void ScheduleNameDialog::OnNameChange() {
    // A name of nothing but blanks counts as empty.
    EnableWindow(GetDlgItem(hwnd(), IDOK), !trim(GetDlgItemText(hwnd(), kName)).empty());
}

void ScheduleNameDialog::OnOK() {
    // Read while the dialog still has its controls; name() gives it afterwards.
    name_ = GetDlgItemText(hwnd(), kName);
    EndDialog(hwnd(), IDOK);
}

bool askForScheduleName(const plugin::TaskHost& host, const Schedules& schedules,
                        BackupSchedule& schedule) {
    // Kept apart, because each round overwrites the name in `schedule`.
    const std::u16string own = schedule.name;
    while (true) {
        ScheduleNameDialog dialog(host, schedule.name);
        // Giving up in a later round leaves the name and id of the last try in `schedule`.
        if (host.ask(dialog) != IDOK) return false;
        schedule.name = trim(dialog.name());
        if (schedule.name.empty()) continue;

        const auto other = schedules.findByName(schedule.name);
        // With the id of the other schedule, saving replaces that one; a free name makes a new
        // one.
        schedule.id = other ? other->id : kNoSchedule;
        if (!other) return true;
        // Who leaves the name as it is has changed that very schedule.
        const bool isOwn = equalIgnoringCase(schedule.name, own);
        const int answer =
            host.messageBox(host.ownText(text::kAskReplaceSchedule, schedule.name),
                            MB_YESNOCANCEL | MB_ICONWARNING | (isOwn ? UINT{} : MB_DEFBUTTON2),
                            host.verbs(hub_text::kVerbReplace, hub_text::kVerbAnotherName));
        // No starts over with the name just entered; cancelling ends with false.
        if (answer != IDNO) return answer == IDYES;
    }
}

}  // namespace tovan::ferrow
