/*
 * Tests the adapters that put the older vn interfaces in front of the launcher's objects. Each
 * test starts from HubAppTrans, acts through an older interface and checks the outcome, mostly in
 * the launcher's own properties or texts. So a wrong translation shows up even where the adapter's
 * call itself succeeds.
 */
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/hub_app.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/system/modules.h"
#include "plugins/archive/host_api/hub_app_trans.h"
#include "plugins/archive/testing/all_tasks_scene.h"

namespace tovan::ferrow {
namespace {

struct OlderInterface : AllTasksScene {
    OlderInterface() : AllTasksScene(kZelTaskClass) {
        // HubAppTrans needs two objects: the IHubApp of the plug-in that has this task, and the
        // IHubFunctions which that IHubApp hands out.
        IHubApp* const host = launcher.tasks().plugins().FindByTask(kZelTaskClass)->GetHubApp();
        ComPtr<IUnknown> functions;
        CheckError(host->QueryPluginObject(idOf<IHubFunctions>, &functions));
        app = makeObject<vn::HubAppTrans>(host, functions.query<IHubFunctions>());
    }

    // Goes through the adapter's own lookup, so each test covers QueryTaskObject() too.
    template <class Interface>
    ComPtr<Interface> ofTask() const {
        ComPtr<IUnknown> object;
        CheckError(app->QueryTaskObject(kZelWindow, idOf<Interface>, &object));
        return object.query<Interface>();
    }

    ComPtr<vn::IHubApp5> app;
};

TEST_F(OlderInterface, TranslatesIdsAndHandsOutNoEmptyAdapter) {
    ComPtr<IUnknown> object;
    // Asked for by the older id, yet what comes back has the launcher's interface: plug-in objects
    // are not wrapped.
    app->QueryPluginObject(vn::kIHubPConfig, &object);
    EXPECT_TRUE(object.query<IHubPConfig>());
    // An empty class id will do, as the adapter ignores it.
    app->QueryPluginObjectForClass({}, vn::kIHubConfig, &object);
    EXPECT_TRUE(object.query<IHubConfig>());
    ofTask<vn::IHubTaskUI>()->FindChildXMLWindow(u"zelTask.sep", vn::kIHubXMLWindow, &object);
    EXPECT_TRUE(object.query<IHubXMLWindow>());

    // The pointer still holds the element found above, so the next check proves that a failed
    // lookup clears it.
    EXPECT_EQ(app->QueryTaskObject(u"noSuchTask", idOf<vn::IHubTaskUI>, &object), E_INVALIDARG);
    EXPECT_FALSE(object);
    // The launcher's own id for this interface is refused; only the older one leads to an adapter.
    EXPECT_EQ(app->QueryTaskObject(kZelWindow, idOf<IHubTaskUI>, &object), E_NOINTERFACE);
}

TEST_F(OlderInterface, SpeaksTheLaunchersProperties) {
    const auto older = ofTask<vn::IHubTaskUI>();
    older->SetCursor(CT_Busy);
    EXPECT_EQ(ui().GetLong(TPLT_Cursor, -1), CT_Busy);
    // A value that the adapter does not take over ends as the normal cursor.
    older->SetCursor(static_cast<CursorType>(5));
    EXPECT_EQ(ui().GetLong(TPLT_Cursor, -1), CT_Normal);

    // 0x400 and 8 come through as they are; 0x8000, 0x4000 and 0x100 are gone, and 0x2000 has
    // appeared, which gives 0x2408.
    older->SetBitbudgetStyle(0x8000 | 0x4000 | 0x400 | 0x100 | 8);
    EXPECT_EQ(ui().GetLong(TPLT_BitbudgetStyle), 0x2408);
    // The browse flag is not passed on in the gauge's style. It shows in the destination style
    // instead, whose value depends on the mode: 18 for 4, 11 for 8.
    for (const auto& [mode, destinations] : {std::pair(4, 18), std::pair(8, 11)}) {
        older->SetBitbudgetStyle(vn::kBudgetWithBrowse | mode);
        EXPECT_EQ(ui().GetLong(TPLT_BitbudgetStyle), mode);
        EXPECT_EQ(ui().GetLong(TPLT_DestSelStyle), destinations);
    }

    older->ShowProgress(true, true);
    older->ShowError(EFT_ShowCancel, u"wrong", {});
    EXPECT_EQ(paneText(), "wrong");
    older->HideError();
    older->ShowProgress(true, true);
    older->ShowComplete(CFT_ShowDone, u"ready");
    EXPECT_EQ(paneText(), "ready");
}

TEST_F(OlderInterface, KeepsSchedules) {
    const auto scheduler = ofTask<vn::IHubScheduler>();
    ComPtr<vn::IHubScheduledTask> schedule;
    ASSERT_EQ(scheduler->Create(&schedule), S_OK);
    schedule->put_TaskName(u"Nightly");
    schedule->put_ScheduleType(ST_Daily);
    schedule->put_ScheduleFlags(SFT_NoEndDate);
    schedule->SetRepeatDaily(1);
    schedule->SetValidBegin(2040, 1, 1);
    LONG id = 0;
    // Add() gives the id by which Get() and Remove() find the schedule afterwards.
    ASSERT_EQ(scheduler->Add(schedule.get(), &id), S_OK);

    ComPtr<vn::IHubScheduledTask> stored;
    ASSERT_EQ(scheduler->Get(id, &stored), S_OK);
    EXPECT_EQ(valueOf(stored, &vn::IHubScheduledTask::get_TaskName).str(), u"Nightly");
    EXPECT_EQ(scheduler->Remove(id), S_OK);
}

TEST_F(OlderInterface, AnswersByName) {
    CheckError(RegisterTypeLib(kPluginApiLibrary, GetModuleFileName()));
    // Calls a member as a script would: looks up the number of the name, then invokes it. The
    // arguments go in reverse order, as IDispatch expects them.
    const auto call = [](IDispatch& object, std::u16string_view name, WORD use,
                         std::vector<VARIANT> lastFirst = {}) {
        DISPID id = 0;
        VARIANT result;
        CheckError(object.GetIDsOfNames(name, &id));
        CheckError(object.Invoke(id, use, lastFirst, &result));
        return result;
    };
    EXPECT_EQ(call(*app, u"AppName", DISPATCH_PROPERTYGET),
              VARIANT(valueOf(app, &vn::IHubApp::get_AppName)));
    // Reversed, this is SetSpanCount(bd, 7).
    call(*ofTask<vn::IHubTaskUI>(), u"SetSpanCount", DISPATCH_METHOD, {7, vn::SpanMedia::bd});
    EXPECT_EQ(ui().GetLong(TPLT_SpanCountBD), 7);

    const VARIANT schedule = call(*ofTask<vn::IHubScheduler>(), u"Create", DISPATCH_METHOD);
    // The reference is valid only as long as the VARIANT above, which holds the object.
    IDispatch& created = *schedule.get<ComPtr<IDispatch>>()->get();
    call(created, u"TaskName", DISPATCH_PROPERTYPUT, {u"Nightly"});
    EXPECT_EQ(call(created, u"TaskName", DISPATCH_PROPERTYGET), VARIANT(u"Nightly"));
}

}  // namespace
}  // namespace tovan::ferrow
