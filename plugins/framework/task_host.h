#pragma once

#include <functional>

#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/message_box.h"
#include "plugins/framework/plugin_host.h"
#include "plugins/framework/task_panes.h"

namespace tovan::plugin {

/// The names of a question's first two buttons. An empty one stays "Yes", "Cancel" and so on.
struct Verbs {
    std::u16string first;
    std::u16string second;
};

/// What the launcher is to one task: all of the plug-in's host, and the task's properties, panes,
/// dialogs and controls. A task has one and lends it to its parts.
///
///     TaskHost host_{thisPlugin().host(), taskWindowName()};
class TaskHost : public PluginHost {
  public:
    /// Throws when the launcher has no task of that name.
    TaskHost(const PluginHost& plugin, std::u16string_view taskWindowName);
    /// The same for one of the task's runs.
    TaskHost in(TaskPanes::Place place) const;
    /// The same for one of several that the task works for. `phrase` makes of a message one that
    /// says whose it is.
    using Phrase = std::function<std::u16string(const std::u16string& text)>;
    TaskHost speakingFor(Phrase phrase) const;

    IHubTaskUI& ui() const { return *ui_; }
    /// For who is about to ask, or to tell, something.
    IHubCommonDlg& dialogs() const {
        noteWait();
        return *dialogs_;
    }
    const TaskPanes& panes() const { return panes_; }
    /// IHubQuickFind, IHubPlayControl or IHubScheduler; none when the launcher has none.
    template <class Interface>
    ComPtr<Interface> taskService() const {
        ComPtr<IUnknown> object;
        if (app()) app()->QueryTaskObject(name_, idOf<Interface>, &object);
        return object.template query<Interface>();
    }

    /// How often the task, or this run of it, has waited for its user or for another task. Either
    /// may take hours, so what was known of files before such a wait holds no longer.
    int waits() const { return *waits_; }
    void noteWait() const { ++*waits_; }

    using PluginHost::get;
    using PluginHost::set;
    LONG get(TaskUIPropertyLongType property) const;
    bool get(TaskUIPropertyBoolType property) const;
    std::u16string get(TaskUIPropertyStringType property) const;
    void set(TaskUIPropertyLongType property, LONG value) const;
    void set(TaskUIPropertyBoolType property, bool value) const;
    void set(TaskUIPropertyStringType property, std::u16string_view value) const;

    /// A control of the skin; none when the task's window has no such.
    HWND control(std::u16string_view xmlId) const;
    /// What a dialog or a pane is to say, with whose message it is. Message boxes do that by
    /// themselves.
    std::u16string phrased(const std::u16string& text) const;
    /// The button that was pressed; IDCANCEL when the program ends first.
    int messageBox(std::u16string_view text, LONG flags = MB_OK, const Verbs& verbs = {}) const;
    /// The same for a dialog of the plug-in's own. It opens only where its user is, belongs to the
    /// window that they use, and can be left for later, like any question of the task.
    int ask(CDialogImpl& dialog) const;
    /// Of the launcher's own: `messageBox(text, MB_YESNO, verbs(kVerbReplace, kVerbKeep))`.
    Verbs verbs(int first, int second = hub_text::kVerbCancel) const;
    /// For the next message box or ShowAskDlg.
    void nameButtons(const Verbs& verbs) const;
    /// Offers help and tutorial, and leaves out the drives that the product does without.
    void applyProductSettings() const;

  private:
    std::u16string name_;
    ComPtr<IHubTaskUI> ui_;
    ComPtr<IHubCommonDlg> dialogs_;
    TaskPanes panes_;
    Phrase phrase_;
    std::shared_ptr<int> waits_ = std::make_shared<int>(0);
};

}  // namespace tovan::plugin
