#pragma once

#include "launcher/core/tasks/task_object.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/base/guid.h"

namespace tovan::launcher {

class CategoryElement;
class TaskMgr;

/// Base of the panes: a skinned window that serves a task, takes part in the tab order and lets its
/// children handle their own notifications. What the skin leaves out is simply not shown.
class TaskPane : public XMLWindowImpl, public TaskObject {
  protected:
    const MessageMap& messages() const override;

    static TaskMgr& tasks();
    /// That of its task; null unless that is a task of the full mode.
    const CategoryElement* category() const;

    /// The child's window; none when the skin lacks it.
    HWND part(std::u16string_view id) const;
    /// Shows and enables the children, or hides and disables them.
    void offer(std::initializer_list<std::u16string_view> ids, bool offered) const;
    void showCategoryBackground();
    /// For the pages that start no work: no action button, and help only where there is some.
    static void showPageButtons(const GUID& task, bool help);

    LRESULT OnCreate();
    LRESULT OnSize();
};

/// Answers a button's click or its accelerator, but none of its other notifications.
template <class Member>
MessageMap::Entry onPress(int id, Member member) {
    constexpr WORD kAccelerator = 1;
    MessageMap::Entry entry = onCommand(id, member);
    entry.call = [call = std::move(entry.call)](MessageTarget& target, const MSG& message) {
        return HIWORD(message.wparam) <= kAccelerator ? call(target, message) : passOn();
    };
    return entry;
}

}  // namespace tovan::launcher
