/*
 * Declares the adapter that gives plugins the older task interface on top of the launcher's
 * IHubTaskUI. Most calls are a single write or read of one of the launcher's numbered properties,
 * and the type of the value decides between the string, long and bool calls. What concerns
 * progress, completion and errors goes to the panes instead. Several methods share one property
 * for the destination selector, so the order in which a plugin calls them matters.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/com/object.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

namespace tovan::ferrow::vn {

/// Turns calls into the launcher's properties and panes of one task.
class HubTaskUITrans final : public ComObject<IHubTaskUI4> {
  public:
    /// Throws when the launcher keeps a pane back.
    explicit HubTaskUITrans(ComPtr<tovan::IHubTaskUI> host);

    HRESULT SetActionStatus(std::u16string_view text) override {
        return host_->SetPropertyString(TPST_ActionStatus, text);
    }
    HRESULT SetActionTitle(std::u16string_view text) override {
        return host_->SetPropertyString(TPST_ActionTitle, text);
    }
    HRESULT SetCustomBitbudgetText(std::u16string_view text) override {
        return host_->SetPropertyString(TPST_CustomBitbudgetText, text);
    }
    HRESULT ShowActionButton(VARIANT_BOOL show) override {
        return host_->SetPropertyBool(TPBT_ShowActionBtn, show);
    }
    HRESULT EnableActionButton(VARIANT_BOOL enable) override {
        return host_->SetPropertyBool(TPBT_EnableActionBtn, enable);
    }
    HRESULT ShowProgress(VARIANT_BOOL show, VARIANT_BOOL cancelAllowed) override;
    HRESULT UpdateProgress(std::u16string_view title, std::u16string_view status, LONG percent,
                           LONG secondsLeft, VARIANT_BOOL* aborted) override;
    HRESULT ShowComplete(CompleteFlagType flags, std::u16string_view text) override;
    // Takes away the completion pane alone. ShowComplete has hidden the progress pane, and this
    // does not bring it back.
    HRESULT HideComplete() override { return complete_->Show(false); }
    // The second parameter has to stay because the interface has it; the method does not read it.
    HRESULT GetChildWindowHandle(std::u16string_view xmlId, LONG unused, LONG* window) override;
    HRESULT ShowError(ErrorFlagType flags, std::u16string_view text,
                      std::u16string_view advancedText) override;
    // Hides the error pane alone; progress, which ShowError took away, stays hidden until it is
    // shown anew.
    HRESULT HideError() override { return error_->Show(false); }
    // Fills a place in the interface: it must be implemented for the class to be created, and
    // reports success without doing anything.
    HRESULT reserved19(LONG, LONG, LONG) override { return S_OK; }
    HRESULT SetBitbudgetStyle(LONG style) override;
    HRESULT SetUsedKB(LONG kilobytes) override {
        return host_->SetPropertyLong(TPLT_UsedKB, kilobytes);
    }
    HRESULT SetUsedTime(LONG time) override { return host_->SetPropertyLong(TPLT_UsedTime, time); }
    HRESULT GetCurrentPath(BSTR* path) override {
        return host_->GetPropertyString(TPST_CurrentPath, {}, path);
    }
    // SetFixedPath calls this too, so a change here also affects what a plugin sees after it has
    // fixed the path.
    HRESULT SetCurrentPath(std::u16string_view path) override {
        return host_->SetPropertyString(TPST_CurrentPath, path);
    }
    HRESULT GetFixedPath(BSTR* path) override {
        return host_->GetPropertyString(TPST_FixedPath, {}, path);
    }
    HRESULT SetFixedPath(std::u16string_view path) override;
    HRESULT ShowHelpButton(VARIANT_BOOL show) override {
        return host_->SetPropertyBool(TPBT_ShowHelpBtn, show);
    }
    HRESULT GetCursor(CursorType* cursor) override;
    HRESULT SetCursor(CursorType cursor) override;
    HRESULT FindChildXMLWindow(std::u16string_view xmlId, GUID id,
                               ComPtr<IUnknown>* object) override;
    HRESULT UsePath(std::u16string_view path, BSTR* owner, VARIANT_BOOL* ok) override {
        return host_->UsePath(path, owner, ok);
    }
    HRESULT UnusePaths() override { return host_->UnusePaths(); }
    HRESULT reserved33() override { return S_OK; }
    HRESULT SetTaskFlag(TaskFlag which, VARIANT_BOOL value) override;
    // Goes to the launcher directly under the fixed name "parent" and asks for IPluginXMLWindow.
    // GetXMLWindow would ask for IHubXMLWindow instead.
    HRESULT GetParentWindow(ComPtr<IUnknown>* object) override {
        return host_->FindChildXMLWindow(u"parent", idOf<IPluginXMLWindow>, object);
    }
    HRESULT SetSpanCount(SpanMedia media, LONG count) override;
    HRESULT SendTaskCmd(TaskCmdType command) override { return host_->SendTaskCmd(command); }
    // Writes the whole selector style, not one bit of it. After SetDVDOnlyDestination(true), a
    // call of EnableDestination(true) writes DSST_NoneSet in place of DSST_DVDOnly.
    HRESULT EnableDestination(VARIANT_BOOL enable) override {
        return setDestinations(enable ? DSST_NoneSet : DSST_Disable);
    }
    HRESULT SetDVDOnlyDestination(VARIANT_BOOL only) override {
        return setDestinations(only ? DSST_DVDOnly : DSST_NoneSet);
    }
    HRESULT ShowProgressWithFlags(ProgressScreenFlagType flags) override;
    HRESULT HideProgress() override;
    // Fixes the interface id, so that the caller gives just the name. GetChildWindowHandle relies
    // on this when it asks the result for its window handle.
    HRESULT GetXMLWindow(std::u16string_view xmlId, ComPtr<IUnknown>* object) override {
        return host_->FindChildXMLWindow(xmlId, idOf<IHubXMLWindow>, object);
    }
    HRESULT SetMiniDropText(std::u16string_view text) override {
        return host_->SetPropertyString(TPST_MiniFileDropAreaText, text);
    }
    HRESULT ShowMiniOpenFile(VARIANT_BOOL show) override {
        return host_->SetPropertyBool(TPBT_ShowMiniOpenFile, show);
    }
    HRESULT ShowTutorialButton(VARIANT_BOOL show) override {
        return host_->SetPropertyBool(TPBT_ShowTutorialBtn, show);
    }
    HRESULT NavigateToURL(std::u16string_view url) override;
    HRESULT SetDeviceExcludes(std::u16string_view letters) override {
        return host_->SetPropertyString(TPST_DeviceExcludes, letters);
    }
    // The text belongs to the progress pane, not to a property. Neither UpdateProgress nor
    // HideProgress touches it, so it has to be replaced by another call of this method.
    HRESULT SetExtraProgressInfo(std::u16string_view text) override {
        return progress_->put_ExtraProgressInfo(text);
    }
    HRESULT FlashTask(VARIANT_BOOL flash) override {
        return host_->SetPropertyBool(TPBT_FlashTask, flash);
    }
    HRESULT GetDialogShowing(LONG* dialog) override {
        return host_->GetPropertyLong(TPLT_DialogShowing, 0, dialog);
    }
    // Separate from ShowError, which sets flags and both texts but not this code.
    HRESULT SetErrorExplainCode(LONG code) override { return error_->put_ErrorExplainCode(code); }
    // Showing the selector writes optical drives and browsing, whatever style was set before. A
    // plugin that wants another style has to set it after this call.
    HRESULT ShowDestination(VARIANT_BOOL show) override {
        return setDestinations(show ? DSST_Optical | DSST_Browse : DSST_Hide);
    }

  private:
    // The one place that writes TPLT_DestSelStyle in this class. SetBitbudgetStyle comes through
    // here as well, so it can replace what the three methods above have chosen.
    HRESULT setDestinations(DestSelStyleType style) {
        return host_->SetPropertyLong(TPLT_DestSelStyle, style);
    }

    const ComPtr<tovan::IHubTaskUI> host_;
    // Filled by the constructor, which throws if one is refused, and not assigned again. That is
    // why the methods use the panes without a check for null.
    ComPtr<IHubProgressPane> progress_;
    ComPtr<IHubCompletePane> complete_;
    ComPtr<IHubErrorPane> error_;
};

}  // namespace tovan::ferrow::vn
