#pragma once

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_listeners.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/panes/task_pane.h"
#include "launcher/panes/web/loading_label.h"
#include "platform/browser/web_browser.h"
#include "platform/com/event_sink.h"

namespace tovan::launcher {

using WebBrowserEvent = EventSink<DWebBrowserEvents2>;

/// A page in the task area. What cannot be shown gives way to a local page that says so.
class TaskWeb : public TaskPane,
                public WebPane,
                public TaskWindowNotify,
                public PropChangeListener {
  public:
    ~TaskWeb() override;

    void Navigate(std::u16string_view address) override;
    void GoBack() override { browser_->GoBack(); }
    void GoForward() override { browser_->GoForward(); }
    /// The first time it goes home.
    void OnActivate() override;
    void SetPluginTask(IUnknown* windowObject) override;
    /// How far below the pane's top the page begins, from the next layout on.
    void SetTopOffset(int offset) { topOffset_ = offset; }
    IWebBrowser2& browser() const { return *browser_; }

    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;

  protected:
    const MessageMap& messages() const override;

    virtual void NavigateOfflinePage();
    /// Has the task given the command CT_Home, later.
    virtual void RequestHome();
    virtual void GoHome() {}
    virtual void Help();
    bool goesHomeOnActivation() const { return homeOnActivation_; }

  private:
    void setActive(const GUID& task, bool active);
    void execute(PropBag& properties);
    void NotifyPluginTask(TaskNotifyType type);

    // What the browser tells
    void OnCommandStateChange(LONG command, VARIANT_BOOL enable);
    void OnBeforeNavigate(std::u16string_view address, VARIANT_BOOL* cancel);
    void OnNavigateComplete();
    void HandleNavigateError(std::u16string_view address, LONG status, VARIANT_BOOL* cancel);
    void OnNavigateError();

    LRESULT OnCreate();
    void OnDestroy();
    LRESULT OnSize();
    void OnSetFocus();
    void OnTimer() { label_.UpdateLoadingText(); }
    Answer OnCtlColorStatic(DC& dc);

    HWND host_;
    ComPtr<IWebBrowser2> browser_;
    LoadingLabel label_;
    Brush ground_;
    int topOffset_ = 0;

    ComPtr<IPluginTask> pluginTask_;
    ComPtr<IPluginCmdTarget> commandTarget_;

    bool active_ = false;
    bool homeOnActivation_ = true;
    /// The next navigation tries to go online, whatever the machine says of its connection.
    bool retryRequested_ = false;
    int errors_ = 0;

    WebBrowserEvent events_{
        this, onEvent(DWebBrowserEvents2::CommandStateChange, &TaskWeb::OnCommandStateChange),
        onEvent(DWebBrowserEvents2::BeforeNavigate2, &TaskWeb::OnBeforeNavigate),
        onEvent(DWebBrowserEvents2::NavigateComplete2, &TaskWeb::OnNavigateComplete),
        onEvent(DWebBrowserEvents2::NavigateError, &TaskWeb::HandleNavigateError)};
};

}  // namespace tovan::launcher
