/*
 * Carries out the calls of the older task interface that need more than one plain forward.
 * Progress, completion and errors go to three panes that the constructor fetches once, and the
 * methods keep these in step, so that progress goes away when a result or an error is shown.
 * Window lookups translate interface ids and wrap the file view in an adapter. The remaining
 * methods turn older flags and values into properties of the launcher's task.
 */
#include "plugins/archive/host_api/hub_task_ui_trans.h"

#include "plugins/archive/host_api/hub_view_manager_trans.h"

namespace tovan::ferrow::vn {

// The methods use the panes without a check, so a pane that can't be had must end the construction
// here.
HubTaskUITrans::HubTaskUITrans(ComPtr<tovan::IHubTaskUI> host) : host_(std::move(host)) {
    CheckError(host_->get_ProgressPane(&progress_));
    CheckError(host_->get_CompletePane(&complete_));
    CheckError(host_->get_ErrorPane(&error_));
}

// Panes

HRESULT HubTaskUITrans::ShowProgress(VARIANT_BOOL show, VARIANT_BOOL cancelAllowed) {
    // The flags go in before Show, so the pane appears with its cancel setting in place. A call
    // that hides the pane sets them as well: ShowProgress(false, false) leaves PSFT_DisableCancel
    // behind until the next call sets other flags.
    progress_->put_Flags(cancelAllowed ? PSFT_Default : PSFT_DisableCancel);
    progress_->Show(show);
    return S_OK;
}

HRESULT HubTaskUITrans::ShowProgressWithFlags(ProgressScreenFlagType flags) {
    progress_->Show(true);
    progress_->put_Flags(flags);
    // Clears what an earlier run left in the pane, so that new progress starts from zero.
    progress_->put_Percent(0);
    progress_->put_SecondsRemaining(0);
    return S_OK;
}

HRESULT HubTaskUITrans::UpdateProgress(std::u16string_view title, std::u16string_view status,
                                       LONG percent, LONG secondsLeft, VARIANT_BOOL* aborted) {
    progress_->put_Title(title);
    progress_->put_Status(status);
    progress_->put_Percent(percent);
    progress_->put_SecondsRemaining(secondsLeft);
    // The caller learns of a cancel here: each update also asks the pane whether the user has
    // aborted, and the result of that question is the result of the call.
    return progress_->get_Aborted(aborted);
}

HRESULT HubTaskUITrans::HideProgress() {
    progress_->Show(false);
    progress_->put_Percent(0);
    progress_->put_SecondsRemaining(0);
    return S_OK;
}

HRESULT HubTaskUITrans::ShowComplete(CompleteFlagType flags, std::u16string_view text) {
    complete_->put_Flags(flags);
    complete_->put_Text(text);
    complete_->Show(true);
    // Progress goes away after the completion pane is up. ShowError does it the other way round
    // and hides progress first.
    return ShowProgress(false, false);
}

HRESULT HubTaskUITrans::ShowError(ErrorFlagType flags, std::u16string_view text,
                                  std::u16string_view advancedText) {
    ShowProgress(false, false);
    error_->put_Flags(flags);
    error_->put_Text(text);
    error_->put_AdvancedText(advancedText);
    error_->Show(true);
    return S_OK;
}

// Windows

HRESULT HubTaskUITrans::FindChildXMLWindow(std::u16string_view xmlId, GUID id,
                                           ComPtr<IUnknown>* object) {
    // Both versions of the older view interface get the same adapter. Other ids go to the
    // launcher, with kIHubXMLWindow replaced by the id of IHubXMLWindow and the rest unchanged.
    if (id != idOf<IHubViewManager> && id != idOf<IHubViewManager2>) {
        return host_->FindChildXMLWindow(xmlId, id == kIHubXMLWindow ? idOf<IHubXMLWindow> : id,
                                         object);
    }
    return resultOf([&] {
        // The launcher is asked for its own view interface, not for the id the caller gave. A
        // failure leaves the block through CheckError before *object is written.
        ComPtr<IUnknown> view;
        CheckError(host_->FindChildXMLWindow(xmlId, idOf<tovan::IHubViewManager>, &view));
        *object = makeObject<HubViewManagerTrans>(view.query<tovan::IHubViewManager>());
    });
}

// The middle number plays no part. A failed lookup returns before child is used.
HRESULT HubTaskUITrans::GetChildWindowHandle(std::u16string_view xmlId, LONG, LONG* window) {
    ComPtr<IUnknown> child;
    const HRESULT found = GetXMLWindow(xmlId, &child);
    return FAILED(found) ? found : child.query<IHubXMLWindow>()->get_hWnd(window);
}

HRESULT HubTaskUITrans::GetCursor(CursorType* cursor) {
    // Starts as CT_Normal, so a read that writes nothing still gives the caller a normal cursor.
    LONG stored = CT_Normal;
    host_->GetPropertyLong(TPLT_Cursor, CT_Normal, &stored);
    if (stored == CT_Busy || stored == CT_Normal) *cursor = static_cast<CursorType>(stored);
    return S_OK;
}

HRESULT HubTaskUITrans::SetCursor(CursorType cursor) {
    // Stores just the two values that GetCursor hands back: every cursor other than CT_Busy is
    // written as CT_Normal.
    return host_->SetPropertyLong(TPLT_Cursor, cursor == CT_Busy ? CT_Busy : CT_Normal);
}

// Properties

HRESULT HubTaskUITrans::SetBitbudgetStyle(LONG style) {
    // These bits are passed on as they stand. kBudgetBD is translated to BBST_BD on its own, and
    // other bits are dropped from the budget style.
    constexpr LONG kSame = BBST_ModeMask | BBST_CD | BBST_DVD | BBST_DVD9 | BBST_UsedOverTotal;
    constexpr LONG kModesWithFolders = LONG{BBST_Default} | LONG{BBST_DataTask};
    const HRESULT result = host_->SetPropertyLong(
        TPLT_BitbudgetStyle, (style & kSame) | (style & kBudgetBD ? LONG{BBST_BD} : 0));
    // The destination selector is touched only if the budget style was accepted and
    // kBudgetWithBrowse is set. One bit of kModesWithFolders is then enough to choose browsing
    // with hard disk paths; otherwise the choice is optical drives and browsing, with
    // DSST_RecordOnly.
    if (FAILED(result) || !(style & kBudgetWithBrowse)) return result;
    return setDestinations(style & kModesWithFolders
                               ? DSST_Browse | DSST_ShowHDDPaths
                               : DSST_Optical | DSST_Browse | DSST_RecordOnly);
}

HRESULT HubTaskUITrans::SetFixedPath(std::u16string_view path) {
    const HRESULT result = host_->SetPropertyString(TPST_FixedPath, path);
    // The current path follows the fixed one, but stays as it was if the fixed path could not be
    // set.
    return FAILED(result) ? result : SetCurrentPath(path);
}

HRESULT HubTaskUITrans::SetTaskFlag(TaskFlag which, VARIANT_BOOL value) {
    if (which == TaskFlag::modified) host_->SetPropertyBool(TPBT_Modified, value);
    if (which == TaskFlag::enableSaveMenu) host_->SetPropertyBool(TPBT_EnableSaveMenu, value);
    // Flags without a property here are accepted and change nothing.
    return S_OK;
}

HRESULT HubTaskUITrans::SetSpanCount(SpanMedia media, LONG count) {
    static constexpr std::pair<SpanMedia, TaskUIPropertyLongType> kCounts[] = {
        {SpanMedia::cd, TPLT_SpanCountCD},     {SpanMedia::dvd, TPLT_SpanCountDVD},
        {SpanMedia::dvd9, TPLT_SpanCountDVD9}, {SpanMedia::bd, TPLT_SpanCountBD},
        {SpanMedia::hdDvd, TPLT_SpanCountHD},
    };
    for (const auto& [kind, property] : kCounts) {
        // At most one row matches. A medium that is not in the table sets no property, and the
        // caller still gets S_OK.
        if (kind == media) host_->SetPropertyLong(property, count);
    }
    return S_OK;
}

HRESULT HubTaskUITrans::NavigateToURL(std::u16string_view url) {
    return resultOf([&] {
        std::u16string escaped;
        for (const char16_t letter : url) {
            // Replaces spaces alone: "a b" becomes "a%20b", while a "%20" that is already there
            // stays as it is.
            escaped += letter == u' ' ? u"%20" : std::u16string(1, letter);
        }
        host_->SetPropertyString(TPST_NavigateToURL, escaped);
    });
}

}  // namespace tovan::ferrow::vn
