/*
 * Connects a task of the launcher with an `AudioTaskCore`, which does the work. Loading builds the
 * host, then the core, then the input window, each of which is given the one before; unloading
 * takes down input and core in the opposite order. Between the two, commands, notices and window
 * messages are handed on. Calls that may come outside this time test `core_` or `input_` first.
 */
#pragma once

#include "plugins/audio/core/task_window.h"
#include "plugins/audio/plugin.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::brantor {

/// A task that puts together a disc of the kind `OwnDisc`. It only passes on to its core.
template <class OwnDisc, class Dispatch, class... More>
class AudioTask : public plugin::PluginTask<Dispatch, IPluginQuickFindNotify, More...> {
  public:
    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override {
        // What the result stays when the command throws.
        if (result) *result = false;
        // An exception leaves the lambda before `answer` is stored, so the false set above stays
        // as the result.
        return withCore([&] {
            const LONG answer = core_->ExecCmd(command, data);
            if (result) *result = answer;
        });
    }

    HRESULT NotifyAddFile(std::u16string_view files) override {
        return withCore([&] { core_->AddFiles(files); });
    }
    HRESULT NotifyStartScan() override {
        return withCore([&] { core_->quickFind().ApplyQuickFindSettings(); });
    }
    HRESULT NotifySetBusy(VARIANT_BOOL busy) override {
        return withCore([&] { core_->setFinderBusy(busy); });
    }

  protected:
    using plugin::PluginTask<Dispatch, IPluginQuickFindNotify, More...>::PluginTask;

    /// Does nothing before the task is loaded. Errors are shown to the user.
    template <class Work>
    HRESULT withCore(Work work) {
        // A call before loading or after unloading ends here with a failure, and `work` is not
        // run.
        if (!core_) return E_UNEXPECTED;
        return plugin::guardedCall(work);
    }

    std::u16string_view windowClassName() const override { return this->taskWindowName(); }
    const MessageMap& messages() const override {
        static const MessageMap map{onMessages(0, WM_USER, &AudioTask::OnMessage)};
        return map;
    }

    void OnLoadTask() override {
        host_.emplace(Plugin::instance().host(), this->taskWindowName());
        core_.emplace(*host_, std::make_unique<OwnDisc>(*host_));
        input_.emplace(*host_, *core_);
    }
    void OnUnloadTask() override {
        // `Unload` runs under the guard, so that an error in it does not keep the two resets from
        // happening.
        withCore([&] { core_->Unload(); });
        // The input was built with a reference to the core and has to go first.
        input_.reset();
        core_.reset();
    }
    void OnActivate() override {
        withCore([&] {
            core_->setSeen(true);
            core_->quickFind().restoreExpanded();
            core_->UpdateControls();
        });
    }
    void OnDeactivate() override {
        if (!core_) return;
        core_->setSeen(false);
        // While work is under way nothing is stored here; `Unload` stores the state in any case.
        if (!core_->isRunning()) core_->quickFind().SaveQuickFindExpanded();
    }
    void OnOptionsClosed(bool saved) override {
        if (!core_ || !saved) return;
        core_->quickFind().ApplyQuickFindSettings();
        core_->UpdateControls();
    }
    void OnUIChange(UIChangeNotifyType) override {
        withCore([&] { core_->UpdateControls(); });
    }
    // Without a core there are no tracks to ask about, and saving is allowed.
    bool OnCanSaveTasks() override { return !core_ || core_->maySave(); }

    std::optional<plugin::TaskHost> host_;
    std::optional<AudioTaskCore> core_;

  private:
    Answer OnMessage(const MSG& message) { return input_ ? input_->answer(message) : passOn(); }

    std::optional<TaskWindow> input_;
};

}  // namespace tovan::brantor
