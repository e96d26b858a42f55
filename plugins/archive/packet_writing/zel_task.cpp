/*
 * Connects the window of the packet writing task with PacketDisc: buttons, dropped files and the
 * file dialog end in its calls to format, finish or copy. Loading and activation start two timers,
 * one that fires once to bring up the task's own disc and one that keeps the gauge current. The
 * small window shares all of this but has a drive box and a gauge of its own, and miniMode_
 * decides which gauge is served.
 */
#include "plugins/archive/packet_writing/zel_task.h"

#include "platform/controls/combo_box.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/commands.h"
#include "plugins/framework/drive_controls.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

constexpr int kAddDataTitle = 104;

constexpr WPARAM kBudgetTimer = 1;
constexpr DWORD kBudgetPeriod = 3000;
/// Its disk may take its time, for which no change of the task waits.
constexpr WPARAM kDiscTimer = 2;
/// To a bit budget; wParam: percent.
constexpr UINT kSetPercent = WM_USER + 500;

constexpr std::u16string_view kDropWindows[] = {u"zeltask.dropwnd.ctrl", u"zelMini.dropwnd.ctrl"};
struct Instruction {
    std::u16string_view control;
    int text;
};
constexpr Instruction kAboutDiscs[] = {{u"zelTask.instructions1.text", 135},
                                       {u"zelTask.instructions2.text", 136}};
constexpr std::u16string_view kMiniDrives = u"zelMini.destdrive.combobox";
constexpr std::u16string_view kMiniBudget = u"zel.miniBitbudget.ctl";

}  // namespace

ZelTask::ZelTask() : PluginTask(kClassId) {
    // Hidden until a copy needs it: PacketDisc::add() shows the button and end() hides it again.
    host_.taskUI().ShowActionButton(false);
    host_.taskUI().ShowMiniOpenFile(false);
}

const MessageMap& ZelTask::messages() const {
    static const MessageMap map{
        onCommand(command::kZelAddData, &ZelTask::AddData),
        onCommand(command::kZelFormat, &ZelTask::FormatDisc),
        onCommand(command::kZelMakeCompatible, &ZelTask::MakeCompatible),
        on<WM_COMMAND>(&ZelTask::OnCommand),
        on<WM_TIMER>(&ZelTask::OnTimer),
    };
    return map;
}

// Life

void ZelTask::OnLoadTask() {
    for (const std::u16string_view id : kDropWindows) {
        // The targets call back into this object, so OnUnloadTask() has to revoke them.
        const auto target = makeObject<plugin::FileDropTarget>(
            host_.control(id), plugin::FileDropTarget::Mode::plain,
            [this](IDataObject& data, POINT) { DropFiles(data); });
        // Only a target that is registered is kept, so that no other is revoked later.
        if (SUCCEEDED(target->Register())) dropTargets_.push_back(target);
    }
    host_.taskUI().SetDeviceExcludes(host_.product(u"DeviceExclude"));
    host_.taskUI().ShowTutorialButton(true);
    host_.set(TPLT_DestSelStyle, DSST_Optical | DSST_RecordOnly);
    host_.taskUI().SetUsedKB(0);
    OnActivate();
}

void ZelTask::OnUnloadTask() {
    // The member is emptied first, so a second unload finds nothing to revoke.
    for (const auto& target : std::exchange(dropTargets_, {})) target->Revoke();
}

void ZelTask::OnActivate() {
    // Setting a timer that already runs restarts it, so repeated calls still leave one of each.
    SetTimer(hwnd(), kDiscTimer, 0);
    SetTimer(hwnd(), kBudgetTimer, kBudgetPeriod);
}

void ZelTask::OnDeactivate() {
    KillTimer(hwnd(), kBudgetTimer);
    KillTimer(hwnd(), kDiscTimer);
}

HRESULT ZelTask::EnterMiniMode() {
    miniMode_ = true;
    OnActivate();
    // Needs miniMode_ to be set already, since the update does nothing without it.
    return resultOf([&] { UpdateMiniBitbudget(); });
}

HRESULT ZelTask::LeaveMiniMode() {
    // The timers run on, and the next tick serves the gauge of the large window.
    miniMode_ = false;
    return S_OK;
}

HRESULT ZelTask::ExecCmd(CmdType command, const VARIANT&, LONG*) {
    return plugin::guardedCall([&] {
        if (command == CT_Help || command == CT_Tutorial)
            host_.functions().LaunchHelp(u"Data_data_disc.chm::/data_data_disc.html");
    });
}

// Files

void ZelTask::AddData() {
    const plugin::FileDialog dialog{
        .title = host_.ownText(kAddDataTitle),
        .button = host_.hubText(hub_text::kButtonChoose),
        .folder = plugin::documentsFolder(),
        .flags = plugin::FileDialog::kSeveralFiles | BFFDT_ALLOWFOLDERSELECT,
        .browser = host_.browser(vn::kIHubBrowseForPath)};
    const std::vector<std::u16string> paths = dialog.open(host_);
    host_.hubApp().PumpMessages(0);
    // No check for an empty choice is needed, since PacketDisc::add() returns on one.
    disc_.copy(hwnd(), paths);
}

HRESULT ZelTask::Drop(IDataObject* data, DWORD, POINT, DWORD*) {
    return plugin::guardedCall([&] {
        if (data) DropFiles(*data);
    });
}

// The drive and its gauge

Answer ZelTask::OnCommand(int, int code, HWND control) {
    // The test for null matters when the small window has no drive box: both sides would be null
    // then and seem equal.
    if (code != CBN_SELCHANGE || !control || control != host_.control(kMiniDrives)) return passOn();
    const ComboBox box(control);
    // A row without a path leaves the current drive as it is, but the gauge is still refreshed.
    if (const std::u16string path = plugin::pathInRow(box, box.selected()); !path.empty())
        host_.taskUI().SetCurrentPath(path);
    UpdateMiniBitbudget();
    return 0;
}

void ZelTask::OnTimer(WPARAM timer) {
    if (timer == kDiscTimer) {
        // Stopped at its first tick, which makes it a timer that fires once per activation.
        KillTimer(hwnd(), kDiscTimer);
        showInstructions();
        return runOnOwnStack([this] { disc_.showOwnDisc(); });
    }
    // What comes here is the tick of the budget timer.
    if (miniMode_) return UpdateMiniBitbudget();
    host_.taskUI().SetUsedKB(0);
}

void ZelTask::showInstructions() const {
    const auto words = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    for (const auto& [control, text] : kAboutDiscs)
        SetWindowText(host_.control(control), words.ownText(text));
}

void ZelTask::UpdateMiniBitbudget() {
    // While a job runs the gauge keeps its last value and the disc is not asked for its space.
    if (!miniMode_ || host_.get(TPBT_Running)) return;
    SendMessage(host_.control(kMiniBudget), kSetPercent, static_cast<WPARAM>(disc_.percentUsed()));
}

}  // namespace tovan::ferrow
