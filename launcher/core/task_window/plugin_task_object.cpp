/*
 * Carries the launcher's notices and questions to the task object of a plug-in. The constructor
 * asks that object for six interfaces, not all of which it needs to have. forward() offers a
 * changed property to handlers that each pick out the ids they know. Some of these changes are
 * mere news; others are questions, whose answer is written back into the same property for the
 * launcher to read.
 */
#include "launcher/core/task_window/plugin_task_object.h"

#include "launcher/core/plugins/call_plugin.h"
#include "launcher/hubapi/interfaces/drive_use.h"
#include "launcher/hubapi/interfaces/reports.h"

namespace tovan::launcher {

PluginTaskObject::PluginTaskObject(const ComPtr<IUnknown>& object)
    : task_(object.query<IPluginTask>()),
      commands_(object.query<IPluginCmdTarget>()),
      drives_(object.query<IPluginDriveNotify>()),
      quickFind_(object.query<IPluginQuickFindNotify>()),
      fileView_(object.query<IPluginViewManagerEvents>()),
      fileView2_(object.query<IPluginViewManagerEvents2>()) {}

void PluginTaskObject::load(const GUID& id) const {
    // The id goes first, so the plug-in knows which task it is by the time it hears TNT_LoadTask.
    callPlugin(task_, &IPluginTask::SetTaskID, id);
    NotifyTask(TNT_LoadTask);
}

// `answer` is both the default and the result: if the plug-in writes nothing, the caller gets back
// what it passed in.
LONG PluginTaskObject::NotifyTask(TaskNotifyType type, const VARIANT& data, LONG answer) const {
    callPlugin(task_, &IPluginTask::NotifyTask, type, data, &answer);
    return answer;
}

LONG PluginTaskObject::ExecCmd(LONG command, const VARIANT& data, LONG answer) const {
    // Here too the caller's `answer` stands unless the plug-in overwrites it.
    callPlugin(commands_, &IPluginCmdTarget::ExecCmd, static_cast<CmdType>(command), data, &answer);
    return answer;
}

bool PluginTaskObject::execFileCommand(CmdType command, std::u16string_view path) const {
    // Starts at 0, so a plug-in that succeeds but writes no answer counts as not having done the
    // command.
    LONG done = 0;
    const HRESULT result = callPlugin(commands_, &IPluginCmdTarget::ExecCmd, command, path, &done);
    return SUCCEEDED(result) && done != 0;
}

void PluginTaskObject::forward(PropBag& properties, PropertyId id) const {
    // Without the interface a question is not put at all, and the property keeps the value it had.
    if (drives_) OnDriveNotify(properties, id);
    if (task_) OnTaskStateNotify(properties, id);
    if (task_) OnFileViewNotify(id);
    OnQuickFindNotify(properties, id);
}

void PluginTaskObject::OnDriveNotify(PropBag& properties, PropertyId id) const {
    if (id == prop::kMayMoveMedia) {
        // Consent is the default; the plug-in has to write false to keep the medium in place.
        // kDriveToMove must be set before this question is raised, as it is read here.
        VARIANT_BOOL allowed = true;
        callPlugin(drives_, &IPluginDriveNotify::NotifyPreMoveMedia,
                   properties.GetString(prop::kDriveToMove), true, &allowed);
        properties.SetBool(prop::kMayMoveMedia, allowed);
    } else if (id == prop::kDriveMoved) {
        // This property is signal and content in one: its value names the drive.
        callPlugin(drives_, &IPluginDriveNotify::NotifyPostMoveMedia,
                   properties.GetString(prop::kDriveMoved), true);
    }
}

void PluginTaskObject::OnTaskStateNotify(PropBag& properties, PropertyId id) const {
    // Passes in 1, so silence means yes and only an answer of 0 refuses.
    const auto agrees = [&](TaskNotifyType question) { return NotifyTask(question, {}, 1) != 0; };
    switch (id) {
        case prop::kActive:
            NotifyTask(properties.GetBool(prop::kActive) ? TNT_Activate : TNT_Deactivate);
            break;
        case prop::kPostActivate:
            NotifyTask(TNT_PostActivateTask);
            break;
        case prop::kDestination:
            callPlugin(task_, &IPluginTask::NotifyUIChange, UICNT_DestSelChanged);
            break;
        case prop::kDrivesChanged:
            NotifyTask(kDriveUseChanged);
            break;
        case prop::kReportsWanted:
            NotifyTask(kReportsWanted);
            break;
        case prop::kOptionsOpened:
            NotifyTask(TNT_OptionsOpened);
            break;
        case prop::kOptionsClosed:
            NotifyTask(TNT_OptionsClosed, properties.GetBool(prop::kOptionsClosed));
            break;
        case prop::kMayClose:
            // The answer replaces the value of the property that put the question.
            properties.SetBool(prop::kMayClose, agrees(TNT_QueryClose));
            break;
        case prop::kMaySave:
            properties.SetBool(prop::kMaySave, agrees(TNT_CanSaveTasks));
            break;
    }
}

void PluginTaskObject::OnFileViewNotify(PropertyId id) const {
    using Events = IPluginViewManagerEvents2;
    if (id == prop::kContainerChangeBegin) callPlugin(fileView_, &Events::ContainerChangeBegin);
    if (id == prop::kContainerChangeEnd) callPlugin(fileView_, &Events::ContainerChangeEnd);
    if (id == prop::kContainerChange) callPlugin(fileView_, &Events::ContainerChange);
    // Overflow goes through the second interface; a plug-in that has only the first still hears of
    // the other three events.
    if (id == prop::kContainerOverflow) callPlugin(fileView2_, &Events::ContainerOverflow);
}

void PluginTaskObject::OnQuickFindNotify(const PropBag& properties, PropertyId id) const {
    using Events = IPluginQuickFindNotify;
    if (id == prop::kStartScan) {
        callPlugin(quickFind_, &Events::NotifyStartScan);
    } else if (id == prop::kFilesToAdd) {
        callPlugin(quickFind_, &Events::NotifyAddFile, properties.GetString(prop::kFilesToAdd));
    } else if (id == prop::kQuickFindBusy) {
        // With no value stored, quick find is reported as busy.
        callPlugin(quickFind_, &Events::NotifySetBusy,
                   properties.GetBool(prop::kQuickFindBusy, true));
    }
}

}  // namespace tovan::launcher
