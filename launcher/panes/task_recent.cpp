#include "launcher/core/tasks/task_listeners.h"
#include "launcher/panes/task_pane.h"
#include "launcher/skin/xml_window_factory.h"

namespace tovan::launcher {
namespace {

/// A pane that a skin may put into a page. It shows what its element holds, and nothing else.
class TaskRecent : public TaskPane, public TaskWindowNotify {
  public:
    void OnTaskNotify(const GUID&, PropBag&, PropertyId) override {}
};

XMLWindowFactoryImpl<TaskRecent> taskRecentFactory(u"taskRecent");

}  // namespace
}  // namespace tovan::launcher
