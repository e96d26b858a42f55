/*
 * Fills the applications pane with a link for each configured program while the pane is being
 * created. The base's OnCreate goes first, because the captions and group frames are then looked
 * up among the children. Each record goes to one of two frames by its launch area and is bound
 * below the link before it. Afterwards the pane answers activation with its page buttons and the
 * help command with its topic.
 */
#include "launcher/panes/links/task_applications.h"

#include "launcher/core/config/config.h"
#include "launcher/core/help.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/panes/links/task_app_launch_btn.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskApplications> taskApplicationsFactory(u"taskApplications");

constexpr int kUtilitiesArea = 1;
constexpr int kCaptionPadding = 4;
constexpr int kApplicationGap = 8;

}  // namespace

const MessageMap& TaskApplications::messages() const {
    static const MessageMap map({on<WM_CREATE>(&TaskApplications::OnCreate)}, TaskPane::messages());
    return map;
}

LRESULT TaskApplications::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    fitCaption(u"appGroup.stxt", text::kApplicationsGroup);
    fitCaption(u"utilGroup.stxt", text::kUtilitiesGroup);
    AddAppButtons();
    return result;
}

// Measures the text in the welcomeLink font. If the caption or that font is not in the skin, the
// caption keeps its size.
void TaskApplications::fitCaption(std::u16string_view id, int stringId) {
    XMLWindow* const caption = FindChildWindow(id, true);
    const auto font = GetSkin()->findFont(u"welcomeLink.efont");
    if (!caption || !font) return;
    caption->SizeWindowToText(LoadResString(stringId), kCaptionPadding, font->GetHFont());
}

void TaskApplications::AddAppButtons() {
    const ExternalApps& applications = GetSuite().GetConfig()->GetExternalApps();
    for (int i = 0; i < applications.GetCount(); ++i) AddAppButton(applications.GetApp(i), i);
}

// An area other than 1 counts as an application. The index runs across both groups, which keeps
// the ids apart.
void TaskApplications::AddAppButton(const ExternalAppRecord& application, int index) {
    XMLWindow* const group = FindChildWindow(
        application.launchArea == kUtilitiesArea ? u"utilsGroup.frame" : u"appGroup.frame");
    if (!group) return;
    const auto& before = group->children();
    // Has to be read before place adds the new link, or the link would be bound to itself. It is
    // null when the frame is empty or ends in something other than a link, and the new link then
    // stays where the template puts it.
    const auto* above = before.empty() ? nullptr : dynamic_cast<LinkButton*>(before.back().get());

    const auto link = std::make_shared<TaskAppLaunchBtn>();
    link->SetSkin(GetSkin());
    link->SetApplication(application);
    link->defineLook(index, {{u"upText", u"link.eclr"}});
    if (!LinkButton::place(link, *group, TaskAppLaunchBtn::kTag, index + 1,
                           LinkButton::idOfLink(index))) {
        return;
    }
    if (above) link->bind(kTop, above->id(), kApplicationGap);
    // Only asks for the width; the layout in the next line applies it.
    link->fitToTitle();
    group->RepositionChildren();
}

void TaskApplications::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    if (id == prop::kActive && properties.GetBool(prop::kActive)) showPageButtons(task, true);
    if (id == prop::kCommand && properties.GetLong(prop::kCommand) == CT_Help) {
        ShowHelpTopic(u"Kt_Online_Help.chm::/kt_main_applications.html");
    }
}

}  // namespace tovan::launcher
