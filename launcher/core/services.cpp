#include "launcher/core/services.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {
namespace {

ref_ptr<TaskMgr> findTaskMgr() {
    const Suite* suite = findSuite();
    return suite ? suite->GetTaskMgr() : nullptr;
}

}  // namespace

ref_ptr<TaskMgr> requireTaskMgr() {
    ref_ptr<TaskMgr> tasks = findTaskMgr();
    if (!tasks) throw E_FAIL;
    return tasks;
}

ref_ptr<Config> currentConfig() {
    const Suite* suite = findSuite();
    const ref_ptr<Config> config = suite ? suite->GetConfig() : nullptr;
    return config ? config : std::make_shared<Config>();
}

XMLWindow* findFullView() {
    const ref_ptr<TaskMgr> tasks = findTaskMgr();
    if (!tasks || !tasks->shell().taskView) return nullptr;
    return tasks->shell().taskView->areaWindow().parent();
}

}  // namespace tovan::launcher
