/*
 * Adapts the web pane to its place inside the welcome pane: it has its own offline page and its
 * own home address, and it asks its parent for home, because the parent's message map turns that
 * command into CT_Home for the task.
 */
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/web_links.h"
#include "launcher/panes/web/task_web.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// The welcome page, a part of TaskWelcome.
class TaskWelcomeWeb : public TaskWeb {
    void NavigateOfflinePage() override {
        Navigate(GetSuite().GetConfig()->GetWelcomeOfflineErrorPagePath());
    }
    void RequestHome() override { PostMessage(*parent(), WM_COMMAND, command::kWelcomeHome); }
    void GoHome() override { Navigate(BuildRedirectURL(u"Main")); }
};

XMLWindowFactoryImpl<TaskWelcomeWeb> taskWelcomeWebFactory(u"taskWelcomeWeb");

}  // namespace
}  // namespace tovan::launcher
