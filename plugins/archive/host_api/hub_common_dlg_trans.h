/*
 * Passes the older dialog interface on to the launcher's. Each method hands over its arguments as
 * they came and returns the launcher's result, so errors reach the plug-in unchanged. HubAppTrans
 * creates an adapter whenever a task's dialogs are asked for by the older id.
 */
#pragma once

#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "platform/com/object.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

namespace tovan::ferrow::vn {

/// The launcher's dialogs in another order.
class HubCommonDlgTrans final : public ComObject<IHubCommonDlg> {
  public:
    // The pointer must not be null, since no method checks it. HubAppTrans creates the adapter
    // only once the launcher has found the object.
    explicit HubCommonDlgTrans(ComPtr<tovan::IHubCommonDlg> host) : host_(std::move(host)) {}

    HRESULT PromptForMedia(IUnknown* drive, LONG neededMedia, PromptMediaResult* result) override {
        return host_->PromptForMedia(drive, neededMedia, result);
    }
    HRESULT ShowMsgBox(std::u16string_view message, LONG flags, LONG* result) override {
        return host_->ShowMsgBox(message, flags, result);
    }
    // The adapter keeps no list of its own: the file goes straight to the launcher's object, which
    // also shows, counts and clears the files.
    HRESULT AddFileToFilesDlg(std::u16string_view file, std::u16string_view reason) override {
        return host_->AddFileToFilesDlg(file, reason);
    }
    HRESULT ShowFilesDlg(std::u16string_view title, std::u16string_view okText,
                         FileDialogType flags, LONG explainCode, ReturnType* result) override {
        return host_->ShowFilesDlg(title, okText, flags, explainCode, result);
    }
    HRESULT ClearFilesDlg() override { return host_->ClearFilesDlg(); }
    HRESULT get_FileCountFilesDlg(LONG* count) override {
        return host_->get_FileCountFilesDlg(count);
    }
    HRESULT ShowYesToAllDlg(std::u16string_view title, std::u16string_view text,
                            ReturnType* result) override {
        return host_->ShowYesToAllDlg(title, text, result);
    }
    HRESULT ShowAskDlg(std::u16string_view title, std::u16string_view message, AskDlgType flags,
                       VARIANT_BOOL* dontAsk, AskDlgResult* result) override {
        return host_->ShowAskDlg(title, message, flags, dontAsk, result);
    }
    // As in PromptForMedia(), the drive is handed over as it came, without an adapter around it.
    HRESULT PromptForMediaWithText(IUnknown* drive, std::u16string_view text, LONG neededMedia,
                                   PromptMediaResult* result) override {
        return host_->PromptForMediaWithText(drive, text, neededMedia, result);
    }

  private:
    const ComPtr<tovan::IHubCommonDlg> host_;
};

}  // namespace tovan::ferrow::vn
