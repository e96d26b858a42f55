/*
 * Declares the window that a skin places and a plug-in drives. Calls come from two sides: the
 * overrides of FileView from the plug-in, the handlers through the map that messages() returns.
 * Both sides work on parts_, so the overrides of FileView need the window to exist, while
 * ReadAttributes() does without it.
 */
#pragma once

#include <memory>

#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/controls/combo_box_ex.h"
#include "platform/controls/list_view.h"

namespace tovan::launcher {

class FontElement;

/// The file view, "viewManager" in a plug-in's skin: the folders and files of a data disc, to look
/// at and to change. The plug-in drives it through IHubViewManager.
class CViewManager final : public XMLWindowImpl, public FileView {
  public:
    CViewManager();
    // Defined in the source file, where Parts is complete, as unique_ptr needs it to be for the
    // deletion.
    ~CViewManager() override;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

    void SetFileContainer(IUnknown& container) override;
    void SetBootablePath(std::u16string_view path) override;
    std::u16string bootablePath() const override;
    void SetVolumeLabel(std::u16string_view label) override;
    std::u16string GetVolumeLabel() override;
    void SetLabelMaxLength(int length) override;
    void enableVolumeLabel(bool enable) override;
    void setBrowsePath(std::u16string_view path) override;
    std::u16string browsePath() const override;
    void SetTipText(std::u16string_view text) override;
    void NavigateTo(std::u16string_view folder) override;
    std::u16string currentPath() const override;
    // Unlike NavigateTo(), it does not enter the folder in the history.
    void ShowFolder(std::u16string_view folder) override;
    void ClearNavHistory() override;
    void AddFiles() override;
    void Empty() override;
    bool IsModified() const override;

  private:
    struct Parts;

    const MessageMap& messages() const override;
    LRESULT OnCreate();
    Answer OnDestroy();
    Answer OnSize();
    Answer OnSetFont(const Font& font);
    void OnSetFocus();
    void OnTimer(WPARAM timer);
    void OnContextMenu(HWND clicked, POINT screen);
    void OnToolbarCommand(int command);
    /// No brush: the view shows through.
    LRESULT OnToolbarColor() const { return 0; }
    Answer OnToolTipGetText(NMTTDISPINFO& tip);

    void OnAddressChosen();
    void OnAddressDropDown();
    void OnAddressEndEdit(const NMCBEENDEDIT& edit);

    void OnGetDispInfo(NMLVDISPINFO& cell);
    void OnItemChanged();
    void OnColumnClick(const NMLISTVIEW& click);
    void OnDoubleClick(const NMLISTVIEW& click);
    // True forbids the edit, which is how a list view reads the answer.
    bool OnBeginLabelEdit(NMLVLABELEDIT& edit);
    bool OnEndLabelEdit(const NMLVLABELEDIT& edit);
    // True when a shortcut has run, false for a key that is none.
    bool OnListKey(int key);

    // Once the container is bound or emptied: resets the label, drops the boot image and shows the
    // root.
    void startAnew();

    // Null when the skin names no font; OnCreate() then sends none to the children.
    ref_ptr<FontElement> font_;
    /// From the creation of the window on.
    std::unique_ptr<Parts> parts_;
};

}  // namespace tovan::launcher
