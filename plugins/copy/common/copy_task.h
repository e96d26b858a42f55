#pragma once

#include <memory>

#include "platform/controls/tool_tip.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/plugin_task.h"
#include "plugins/framework/task_host.h"

namespace tovan::caddeck {

/// Base of all that a copy task is while its window stands.
class CopyTaskUIBase {
  public:
    virtual ~CopyTaskUIBase() = default;

    void ExecCmd(CmdType command, const VARIANT& data);

    // From the launcher
    /// The user comes to the page, or leaves it.
    virtual void setSeen(bool isSeen) = 0;
    virtual void OnMiniMode(bool /*isMini*/) {}
    virtual void OnOptionsClosed() {}
    virtual void OnDestinationChanged() {}
    /// A drive has come or gone, another task has taken one, or it may hold another disc.
    virtual void OnDrivesChanged() = 0;

    // From the window; false leaves the message to others.
    virtual bool OnCommand(int id, int code, HWND control) = 0;
    virtual bool OnToolTipGetText(NMTTDISPINFO& request) const = 0;

  protected:
    explicit CopyTaskUIBase(std::u16string_view taskWindowName);

    virtual void Go() = 0;
    /// After a failure, or for one more disc.
    virtual void again() { Go(); }
    /// The user has left the last pane of a run.
    virtual void Finish() = 0;
    virtual void makeLabel() {}
    /// The small window has a button for that.
    virtual void chooseOriginal() {}
    virtual void LoadImageFile(std::u16string_view /*path*/) {}
    virtual HWND initialFocus() const = 0;
    virtual std::u16string_view helpTopic() const = 0;
    virtual std::u16string_view tutorial() const = 0;

    /// Before a run that needs an image's disk. `next` is told whether the user still wants it.
    void onceAwake(std::function<bool()> question, std::function<void(bool goesOn)> next);

    const plugin::TaskHost host_;

  private:
    plugin::DiskQuestion disk_{host_};
    /// While its answer is awaited.
    std::shared_ptr<const void> atWork_;
};

/// The COM class of a copy task, which passes on to its `Page` what the launcher says.
template <class Dispatch, class Page>
class CopyTask final : public plugin::PluginTask<Dispatch> {
  public:
    static constexpr GUID kClassId = Page::kClassId;

    CopyTask() : plugin::PluginTask<Dispatch>(kClassId) {}

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override {
        // An image is no project, and stays out of the recent ones.
        if (command == CT_LoadProject) *result = 0;
        return plugin::guardedCall([&] { tell(&CopyTaskUIBase::ExecCmd, command, data); });
    }

  private:
    using Base = CopyTaskUIBase;

    std::u16string_view windowClassName() const override { return Page::kWindowClass; }
    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_COMMAND>(&CopyTask::OnCommand),
            onNotify(TTN_GETDISPINFO, &CopyTask::OnToolTipGetText),
        };
        return map;
    }

    void OnLoadTask() override { page_ = std::make_unique<Page>(this->taskWindowName()); }
    void OnUnloadTask() override { page_.reset(); }
    void OnActivate() override { tell(&Base::setSeen, true); }
    void OnDeactivate() override { tell(&Base::setSeen, false); }
    void OnMiniModeActivate() override { tell(&Base::OnMiniMode, true); }
    void OnMiniModeDeactivate() override { tell(&Base::OnMiniMode, false); }
    void OnOptionsClosed(bool) override { tell(&Base::OnOptionsClosed); }
    void OnDriveUseChanged() override { tell(&Base::OnDrivesChanged); }
    void OnUIChange(UIChangeNotifyType) override { tell(&Base::OnDestinationChanged); }

    Answer OnCommand(int id, int code, HWND control) {
        return page_ && page_->OnCommand(id, code, control) ? Answer(0) : passOn();
    }
    Answer OnToolTipGetText(NMTTDISPINFO& request) {
        return page_ && page_->OnToolTipGetText(request) ? Answer(0) : passOn();
    }

    void tell(auto handler, const auto&... arguments) {
        if (page_) std::invoke(handler, *page_, arguments...);
    }

    /// From loading to unloading.
    std::unique_ptr<Base> page_;
};

}  // namespace tovan::caddeck
