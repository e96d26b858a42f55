#pragma once

#include <string>

#include "launcher/core/tasks/category_element.h"
#include "platform/base/guid.h"

/// Tasks, as skins define them.
namespace tovan::launcher {

class MiniTaskElement;

class TaskElement {
  public:
    virtual ~TaskElement() = default;

    /// Throws for a number or a truth value that doesn't read as one.
    virtual void Load(XMLSkin* owner, const XMLAttributeParser& attributes);
    /// Where the names in the definition are looked up: its own skin, else the main one.
    XMLSkin* skinOrMain() const;

    GUID guid;
    /// The name of the skin element that its window is made from.
    std::u16string windowName;
    /// The definition is complete.
    bool loaded = false;
    /// Null for the launcher's own tasks.
    XMLSkin* skin = nullptr;
};

/// The program that a task of a skin-only plug-in starts.
struct TaskLaunch {
    /// Empty for any other task.
    std::u16string target;
    std::u16string parameters;
    std::u16string workingDirectory;
    /// The target is started itself, not opened by the shell.
    bool createProcess = false;
    bool minimizeAtLaunch = false;
    bool restoreAtClose = false;
    bool tovanLauncher = false;
};

/// A task of the full mode.
class FullTaskElement : public TaskElement {
  public:
    void Load(XMLSkin* owner, const XMLAttributeParser& attributes) override;
    /// "Record". The main skin is loaded after the tasks.
    std::u16string actionText() const;

    /// Under "tasks" in its skin.
    std::u16string definitionName;
    ref_ptr<CategoryElement> category;
    /// The highest stands first.
    int priority = 0;
    std::u16string displayName;
    std::u16string longName;
    std::u16string description;
    /// Names the verb on the big button among the main skin's texts.
    std::u16string action;
    std::u16string buttonId;
    std::u16string menuText;
    std::u16string menuToolText;

    // On the welcome page
    bool addQuickLink = false;
    std::u16string linkText;
    std::u16string smallIconId;
    /// The definition whose uses are counted in the place of this one's.
    std::u16string quickLinkTask;

    // Its window
    /// The skin element that takes the place of its own.
    std::u16string includeTask;
    bool dontDrawBackground = false;
    /// It shows its category's picture.
    bool categoryBackground = false;
    /// It covers the whole task area, title bar and all.
    bool noBackground = false;
    /// Names the web page of a built-in task.
    std::u16string linkKey;
    /// Its form in mini mode, if it has one.
    MiniTaskElement* miniTask = nullptr;

    /// It does something when it is chosen, and has no window.
    bool isCommandTask = false;
    TaskLaunch launch;

  private:
    void ReadAttributes(const XMLAttributeParser& attributes);
};

/// A task of the mini mode.
class MiniTaskElement : public TaskElement {
  public:
    void Load(XMLSkin* owner, const XMLAttributeParser& attributes) override;
    /// Null when no skin has it.
    ref_ptr<ButtonElement> GetButton() const;

    /// The window name of the task that it stands for.
    std::u16string fullTask;
    std::u16string buttonId;
    std::u16string toolTip;
    std::u16string openFileToolTip;
    COLORREF color = 0;
    /// The mini view shows it with controls of its own; the task's window stays where it is.
    bool isDiscTask = false;
};

}  // namespace tovan::launcher
