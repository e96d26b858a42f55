/*
 * Shows a web page whose address is built from the link key of the pane's task. The first
 * activation sets the page buttons and goes home to that address; later ones leave the page as it
 * is. Help opens a topic of its own for one key and the main help for the others.
 */
#include "launcher/core/help.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/core/web_links.h"
#include "launcher/panes/web/task_web.h"
#include "launcher/skin/xml_window_factory.h"

namespace tovan::launcher {
namespace {

/// The page of the maker's web site that its task names by a link key.
class TaskRedirectPage : public TaskWeb {
  public:
    void OnActivate() override {
        // Asked before TaskWeb::OnActivate(), which clears the flag; afterwards the answer would
        // be false and the buttons would not be set.
        if (goesHomeOnActivation() && Get()) showPageButtons(Get()->guid, true);
        TaskWeb::OnActivate();
    }

  private:
    std::u16string linkKey() const {
        const auto* const task = dynamic_cast<const FullTaskElement*>(Get());
        return task ? task->linkKey : std::u16string();
    }
    void GoHome() override { Navigate(BuildRedirectURL(linkKey())); }
    void Help() override {
        if (linkKey() != u"Resources") return TaskWeb::Help();
        ShowHelpTopic(u"Kt_Online_Help.chm::/kt_main_resources.html");
    }
};

XMLWindowFactoryImpl<TaskRedirectPage> taskRedirectPageFactory(u"taskRedirectPage");

}  // namespace
}  // namespace tovan::launcher
