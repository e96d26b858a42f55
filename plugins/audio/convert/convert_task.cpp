/*
 * Passes on to a ConvertPage what the launcher and the task window report, and keeps no state of a
 * conversion itself. The page is made when the task is loaded and destroyed when it is unloaded.
 * The handlers in between test for it first, so an event outside that span does nothing or is
 * passed on. Commands of the launcher come through ExecCmd, clicks and notifications through the
 * message map, and keys through NotifyPreTranslateMessage.
 */
#include "plugins/audio/convert/convert_task.h"

#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/window/input.h"
#include "plugins/audio/convert/convert_page.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::brantor {

ConvertTask::ConvertTask()
    : PluginTask(kClassId), host_(plugin::thisPlugin().host(), taskWindowName()) {}

// Defined here because the unique_ptr needs the whole ConvertPage to delete it, and the header
// only declares that class.
ConvertTask::~ConvertTask() = default;

// From the launcher

void ConvertTask::OnLoadTask() {
    page_ = std::make_unique<ConvertPage>(host_);
}

void ConvertTask::OnUnloadTask() {
    page_.reset();
}

void ConvertTask::OnActivate() {
    if (page_) page_->setSeen(true);
}

void ConvertTask::OnDeactivate() {
    if (page_) page_->setSeen(false);
}

void ConvertTask::OnOptionsClosed(bool saved) {
    if (page_ && saved) page_->showPlan();
}

void ConvertTask::OnDriveUseChanged() {
    if (page_) page_->refresh();
}

void ConvertTask::OnUIChange(UIChangeNotifyType) {
    // The kind of change is ignored. What counts is that the path now has the value that stands
    // for browsing.
    if (page_ && host_.get(TPST_CurrentPath) == drive_box::kBrowsePath) page_->browse();
}

HRESULT ConvertTask::ExecCmd(CmdType command, const VARIANT&, LONG*) {
    if (!page_) return E_FAIL;
    switch (command) {
        case CT_Go:
        case CT_Error_Retry:
            // A retry is a fresh start: the page takes the tracks that are checked and the folder
            // that is chosen by then.
            return guarded([&] { return page_->StartConvert(); }, E_FAIL);
        case CT_Complete_Done:
        case CT_Error_Cancel:
            host_.panes().hide();
            break;
        case CT_Help:
            host_.functions().LaunchHelp(u"create_mp3s.chm::/kt_convert_audio.html");
            break;
        case CT_Tutorial:
            host_.functions().LaunchTutorial(u"Convert_to_mp3.htm");
            break;
        case CT_SetInitialFocus:
            SetFocus(page_->source().tray().hwnd());
            break;
        default:
            break;
    }
    // The launcher takes no notice of it.
    return E_FAIL;
}

// From the window

const MessageMap& ConvertTask::messages() const {
    static const MessageMap map{
        on<WM_COMMAND>(&ConvertTask::OnCommand),
        onNotify(LVN_ITEMCHANGED, &ConvertTask::OnListItemChanged),
        onNotify(TTN_GETDISPINFO, &ConvertTask::OnToolTipGetText),
    };
    return map;
}

Answer ConvertTask::OnCommand(int id, int code, HWND control) {
    if (!page_) return passOn();
    if (code == CBN_SELCHANGE && control == page_->source().box()) {
        page_->OnSourceSelChange();
    } else if (id == command::kNewProject) {
        page_->NewProject();
    } else if (id == command::kEject) {
        page_->chooseDisc();
    } else if (id == command::kCheckAll) {
        page_->list().CheckAll();
    } else if (id == command::kUncheckAll) {
        page_->list().UncheckAll();
    } else {
        return passOn();
    }
    return 0;
}

HRESULT ConvertTask::NotifyPreTranslateMessage(MSG* message, VARIANT_BOOL* handled) {
    // Without a page this is false before the list is asked for, and the key then counts as not
    // handled.
    const bool isListKey =
        page_ && message->message == WM_KEYDOWN && message->window == page_->list().hwnd();
    return resultOf([&] {
        *handled = isListKey && page_->list().OnListKeyDown(static_cast<int>(message->wparam));
    });
}

Answer ConvertTask::OnListItemChanged(NMLISTVIEW& change) {
    // The state image is the check box: 1 is unchecked, 2 is checked. Checking turns 0x1000 into
    // 0x2000, and their difference, 0x3000, lies in the mask. A mere selection changes lower bits
    // and gives 0.
    const bool isCheck = (change.oldState ^ change.newState) & LVIS_STATEIMAGEMASK;
    if (page_ && isCheck) page_->showStatus();
    return passOn();
}

Answer ConvertTask::OnToolTipGetText(NMTTDISPINFO& request) {
    return page_ && page_->source().tray().answer(request) ? Answer(0) : passOn();
}

}  // namespace tovan::brantor
