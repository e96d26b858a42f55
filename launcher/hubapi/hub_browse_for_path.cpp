/*
 * Runs the launcher's file and folder dialogs with settings that a plug-in stores beforehand. The
 * setters only fill members; each call that opens an open, save or folder dialog builds a new one
 * from them, so settings carry over from one call to the next. Cancelling is reported as an empty
 * result, not as an error.
 */
#include "launcher/hubapi/hub_browse_for_path.h"

#include "launcher/core/task_objects/out_value.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/hubapi/media_prompt/disc_image_dialog.h"
#include "launcher/skin/skin_app.h"

namespace tovan::launcher {

HRESULT HubBrowseForPath::put_ButtonText(std::u16string_view text) {
    return give(&buttonText_, text);
}

HRESULT HubBrowseForPath::put_DefaultFilter(LONG index) {
    return give(&defaultFilter_, index);
}

HRESULT HubBrowseForPath::put_DefaultFile(std::u16string_view name) {
    return give(&defaultFile_, name);
}

HRESULT HubBrowseForPath::put_Title(std::u16string_view title) {
    return give(&title_, title);
}

HRESULT HubBrowseForPath::put_Filter(std::u16string_view filter) {
    return give(&filter_, filter);
}

HRESULT HubBrowseForPath::put_StartPath(std::u16string_view path) {
    return give(&startPath_, path);
}

HRESULT HubBrowseForPath::put_Flags(LONG flags) {
    return give(&flags_, static_cast<DWORD>(flags));
}

HRESULT HubBrowseForPath::put_Parent(LONG window) {
    return give(&parent_, HWND(window));
}

HRESULT HubBrowseForPath::get_SaveIndex(LONG* index) {
    return give(index, saveIndex_);
}

HRESULT HubBrowseForPath::BrowseForFile(SAFEARRAY* paths) {
    return give(paths, [&] {
        std::vector<std::u16string> chosen;
        const bool confirmed = dialog().GetOpenFileNames(buttonText_, title_, filter_, startPath_,
                                                         owner(), flags(), chosen);
        return confirmed ? SAFEARRAY(chosen) : SAFEARRAY();
    });
}

HRESULT HubBrowseForPath::BrowseForFolder(BSTR* folder) {
    return give(folder, [&] {
        // A working copy, since the dialog writes the chosen folder into it and the stored start
        // path must stay as set.
        std::u16string chosen = startPath_;
        return dialog().BrowseForFolder(owner(), title_, chosen) ? chosen : std::u16string();
    });
}

HRESULT HubBrowseForPath::BrowseForFileSave(BSTR* path) {
    return give(path, [&] {
        OpenSaveDialog save = dialog();
        std::u16string folder = startPath_;
        std::u16string chosen;
        const bool confirmed =
            save.GetSaveFileName(buttonText_, title_, filter_, folder, owner(), flags(), chosen);
        // Read after the dialog closes and also when it was cancelled, so get_SaveIndex() tells of
        // the latest save dialog either way.
        saveIndex_ = save.filterIndex();
        return confirmed ? chosen : std::u16string();
    });
}

HRESULT HubBrowseForPath::ChooseDiscImage(BSTR* path) {
    // Uses none of the stored settings.
    return give(path, [] { return chooseDiscImage(); });
}

OpenSaveDialog HubBrowseForPath::dialog() const {
    // Made anew each time, so nothing chosen in an earlier dialog leaks into the next one.
    OpenSaveDialog made;
    made.SetFileName(defaultFile_);
    made.SetFilterIndex(defaultFilter_);
    return made;
}

HWND HubBrowseForPath::owner() const {
    // Without a parent from the plug-in, the dialog belongs to the launcher's main window.
    return parent_ ? parent_ : GetSkinApp().GetMainWindow();
}

DWORD HubBrowseForPath::flags() const {
    // 0 stands for not set, so a plug-in cannot ask for a dialog without flags.
    return flags_ != 0 ? flags_ : kUsualFileFlags;
}

}  // namespace tovan::launcher
