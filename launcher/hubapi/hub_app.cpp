/*
 * Hands host objects to a plug-in by interface GUID. Two tables pair a GUID with the function that
 * makes or finds the object: one function type takes the plug-in, the other a task's GUID. HubApp
 * picks the table, a task query first turning the window name into the task's GUID, and handOut()
 * searches it and runs the function it finds. Neither query succeeds until a plug-in is set.
 */
#include "launcher/hubapi/hub_app.h"

#include "launcher/core/plugins/plugin.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/core/tasks/stop_question.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/hub_browse_for_path.h"
#include "launcher/hubapi/hub_common_dlg.h"
#include "launcher/hubapi/hub_config.h"
#include "launcher/hubapi/hub_disc_labeler.h"
#include "launcher/hubapi/hub_pconfig.h"
#include "launcher/hubapi/hub_quick_find.h"
#include "launcher/hubapi/hub_scheduler.h"
#include "launcher/hubapi/hub_task_file.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"

namespace tovan::launcher {
namespace {

using Object = ComPtr<IUnknown>;

/// How the object with an interface is made or found. Failures are thrown.
template <class Context>
struct HostObject {
    GUID id;
    Object (*get)(const Context&);
};

// Ignores the context, so each request gets a new object that is told nothing of the plug-in.
template <class Class, class Context>
Object plain(const Context&) {
    return makeObject<Class>().template query<IUnknown>();
}

template <class Class>
Object forTask(const GUID& task) {
    return makeObject<Class>(task).template query<IUnknown>();
}

// Turns a failed lookup into a thrown HRESULT, which becomes the result of the query.
Object orThrow(Object object, HRESULT failure) {
    if (!object) throw failure;
    return object;
}

// Init() ties the scheduler to its task by the text form of the GUID, so it has to succeed before
// the object is handed out.
Object makeScheduler(const GUID& task) {
    const auto scheduler = makeObject<HubScheduler>();
    CheckError(scheduler->Init(StringFromGUID2(task)));
    return scheduler;
}

// The IHubFunctions entry returns the one object that HubApp owns; the other entries make a new
// object per request.
constexpr HostObject<Plugin> kPluginObjects[] = {
    {idOf<IHubPConfig>, plain<HubPConfig>},
    {idOf<IHubBrowseForPath>, plain<HubBrowseForPath>},
    {idOf<IHubDiscLabeler>, plain<HubDiscLabeler>},
    {idOf<IHubTaskFile>, plain<HubTaskFile>},
    {idOf<IHubFunctions>,
     [](const Plugin& plugin) -> Object { return &plugin.GetHubApp()->functions(); }},
    {idOf<IHubConfig>,
     [](const Plugin& plugin) -> Object {
         return makeObject<HubConfig>(plugin.GetRegistryName());
     }},
};

// Lookup is by exact GUID, so an object offered under two interfaces needs two entries, as
// HubQuickFind has.
constexpr HostObject<GUID> kTaskObjects[] = {
    {idOf<IHubTaskUI>,
     [](const GUID& task) {
         IHubTaskUI* const ui = requireTaskMgr()->GetTaskUI(task);
         return orThrow(ui, E_OUTOFMEMORY);
     }},
    {idOf<IHubCommonDlg>, forTask<HubCommonDlg>},
    {idOf<IHubQuickFind>, forTask<HubQuickFind>},
    {idOf<IHubQuickFind2>, forTask<HubQuickFind>},
    {idOf<IHubScheduler>, makeScheduler},
    {idOf<IHubPlayControl>,
     [](const GUID& task) {
         return orThrow(requireTaskMgr()->GetPlayControl(task), E_OUTOFMEMORY);
     }},
    {idOf<IStopQuestion>,
     [](const GUID& task) -> Object {
         return stopQuestionOf(requireTaskMgr()->GetTaskUI(task)->progressPane());
     }},
    {idOf<IPluginTask>,
     [](const GUID& task) {
         return orThrow(requireTaskMgr()->GetPluginTaskObject(task), E_NOINTERFACE);
     }},
};

template <class Context, std::size_t size>
HRESULT handOut(const HostObject<Context> (&table)[size], const GUID& id, const Context& context,
                Object* object) {
    const auto* found = std::ranges::find(table, id, &HostObject<Context>::id);
    if (found == std::end(table)) return E_NOINTERFACE;
    return give(object, [&] { return found->get(context); });
}

}  // namespace

// Passed on so that the shared functions object works for the same plug-in as the queries.
void HubApp::SetPlugin(Plugin* plugin) {
    plugin_ = plugin;
    functions_->SetPlugin(plugin);
}

// No plug-in and an unknown window name both give E_INVALIDARG; a known task with an unlisted GUID
// gives E_NOINTERFACE.
HRESULT HubApp::QueryTaskObject(std::u16string_view taskWindowName, GUID id,
                                ComPtr<IUnknown>* object) {
    const TaskElement* task = plugin_ ? plugin_->FindTaskByWindowName(taskWindowName) : nullptr;
    return task ? handOut(kTaskObjects, id, task->guid, object) : E_INVALIDARG;
}

HRESULT HubApp::QueryPluginObject(GUID id, ComPtr<IUnknown>* object) {
    return plugin_ ? handOut(kPluginObjects, id, *plugin_, object) : E_FAIL;
}

}  // namespace tovan::launcher
