#pragma once

#include "launcher/core/task_window/child_layout.h"
#include "launcher/core/task_window/task_project.h"
#include "launcher/core/task_window/task_window_panes.h"
#include "launcher/core/task_window/xml_plugin_window.h"

namespace tovan::launcher {

class FullTaskElement;
class PluginSkin;

/// The window of a plug-in's task. It builds itself from the plug-in's skin, tells the plug-in what
/// the shell says to the task, and shows the panes that the plug-in asks for.
class XMLPluginTaskWindow final : public XMLPluginWindow,
                                  public MiniTask,
                                  public PropChangeListener,
                                  public TaskWindowNotify {
  public:
    XMLPluginTaskWindow(const ComPtr<IUnknown>& object, PluginSkin& skin, FullTaskElement& task,
                        TaskMgr& tasks);
    ~XMLPluginTaskWindow() override;

    /// Makes the window, or takes in the one that the plug-in has made itself.
    bool Create(XMLWindow& parent);

    FullTaskElement& task() const { return task_; }
    ComPtr<IPluginTask> GetPluginTask() const { return plugin_.task(); }
    /// A window inside this one learns its task now, and later that all windows are there.
    void AddPluginWindow(const ComPtr<IPluginXMLWindow>& window);

    void Activate() override;
    void Deactivate() override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

  private:
    const MessageMap& messages() const override;
    LRESULT OnCreate();
    Answer OnDestroy();
    Answer OnSetCursor();
    Answer OnLButtonDown();

    bool build();
    void createMiniChildren();
    void RegisterToolTips();
    void announce();

    bool movesToMiniView() const;
    bool isInMiniView() const;
    void OnCommandNotify(PropBag& properties, PropertyId id);
    LONG execute(LONG command, const VARIANT& data, LONG preset);
    void OnTaskUIChange(const PropBag& bag, PropertyId id);
    void SetTaskCursor(LONG cursorType);

    TaskMgr& tasks_;
    FullTaskElement& task_;
    PluginSkin& skin_;
    /// Null unless the window is the plug-in's own.
    const ComPtr<IPluginCreatedWindow> wrapped_;
    const PluginTaskObject plugin_;
    const TaskProject project_;
    TaskWindowPanes panes_;
    ChildLayout fullLayout_;
    ChildLayout miniLayout_;
    std::vector<ComPtr<IPluginXMLWindow>> awaitingPostCreate_;
    /// None until the plug-in chooses one.
    Cursor cursor_;
};

/// The one that the window is, or is in; else null.
XMLPluginTaskWindow* FindPluginTaskWindow(XMLWindow* window);

}  // namespace tovan::launcher
