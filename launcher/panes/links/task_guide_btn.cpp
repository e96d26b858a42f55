/*
 * Makes a link that selects its attached task when clicked, used by both the guide and the quick
 * links. Its description serves as window text and, unless an attribute hides it, as the text
 * below the title.
 */
#include "launcher/panes/links/task_guide_btn.h"

#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/panes/links/task_guide_scroll_area.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/button.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskGuideBtn> taskGuideBtnFactory{std::u16string(TaskGuideBtn::kTag)};

}  // namespace

const MessageMap& TaskGuideBtn::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskGuideBtn::OnCreate),
            on<WM_SETFOCUS>(&TaskGuideBtn::OnSetFocus),
            onReflected<WM_COMMAND>(&TaskGuideBtn::OnClick),
        },
        LinkButton::messages());
    return map;
}

void TaskGuideBtn::ReadAttributes(const XMLAttributeParser& attributes) {
    hideDescription_ = attributes.GetBool(u"dontShowDesciption");
    LinkButton::ReadAttributes(attributes);
    // Follows the base's reading so that text() is filled. A description set beforehand wins over
    // the template's text.
    if (description_.empty()) description_ = text();
}

LRESULT TaskGuideBtn::OnCreate() {
    const LRESULT result = LinkButton::OnCreate();
    // Uses the description even when it is hidden from drawing. TaskQuickStart replaces this text
    // after placing the link.
    SetWindowText(hwnd(), description_);
    return result;
}

SIZE TaskGuideBtn::iconSize() const {
    const auto picture = stateImage(ButtonState::up);
    return picture ? picture->GetRect().size() : SIZE();
}

std::u16string_view TaskGuideBtn::shownDescription() const {
    return hideDescription_ ? std::u16string_view() : description_;
}

// Passes the message on after scrolling, so the button's own focus handling still runs.
Answer TaskGuideBtn::OnSetFocus() {
    if (auto* const area = dynamic_cast<TaskGuideScrollArea*>(parent())) area->reveal(hwnd());
    return passOn();
}

Answer TaskGuideBtn::OnClick(int, int code) {
    if (code != BN_CLICKED || !hasButtonName()) return passOn();
    const auto tasks = GetSuite().GetTaskMgr();
    // Without a task list or an attached task the click does nothing, but it still counts as
    // handled.
    if (tasks && tasks->shell().taskList && Get()) {
        tasks->shell().taskList->SelectTaskAndNotify(Get()->guid);
    }
    return 0;
}

}  // namespace tovan::launcher
