#pragma once

#include "launcher/hubcontrols/destinations.h"
#include "launcher/hubcontrols/icon_combo_box.h"
#include "platform/controls/tool_tip.h"

namespace tovan::launcher {

class HubTaskUI;

/// The destination box: recorders, disks, what a task adds, and a folder of the user's choice.
/// Plug-ins talk to it by the messages of hubapi/interfaces/drive_box_messages.h.
///
/// The oldest box is the primary one, that of the full mode. Boxes that are linked follow its
/// choice, and it follows theirs; its parent then gets CBN_SELCHANGE.
class DriveComboBox : public IconComboBox {
  public:
    DriveComboBox();
    ~DriveComboBox() override;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// The tip invites to choose, so it is shown only while there is a choice.
    void SetToolTipText(std::u16string text) override;

    // What the next FillItems() lists
    /// Bits of DestSelStyleType.
    void SetDestSelStyle(LONG style);
    void SetDeviceExcludes(std::u16string_view pattern) { filter_.deviceExcludes = pattern; }
    /// The task whose destinations() are listed too, if any.
    void SetExtraDestinations(const HubTaskUI* task) { task_ = task; }

    /// What was selected stays so, if it is still there. A drive stays also while it is unplugged.
    /// An open list shows what it did until it closes, so that a click means what it hits.
    void FillItems();
    static void RefreshAll();
    void SetDVDOnly(bool dvdOnly);

    // Each is empty where there is no path.
    std::u16string GetItemPath(int index) const;
    std::u16string GetSelectedPath() const { return GetItemPath(items().selected()); }
    const std::u16string& GetBrowsedPath() const { return browsedPath_; }

    /// False when no item has it; the first one is selected then.
    bool SelectPath(std::u16string_view path);
    /// Becomes the first item, and the selected one.
    void SetBrowsedPath(std::u16string_view path);

  protected:
    const MessageMap& messages() const override;
    std::u16string fitText(const DC& dc, std::u16string text, LONG width) const override;

  private:
    bool isLinked() const { return link_ && filter_.recorderOnly; }
    void listItems(std::u16string_view chosen);
    /// -1 when no item has it.
    int indexOf(std::u16string_view path) const;
    /// The same, but a drive that is unplugged is listed for it.
    int itemFor(std::u16string_view path);
    void InsertBrowsedItem();
    void insert(int index, Destination row);
    /// Whether that has changed the selection.
    bool follow(const DriveComboBox& other);
    void tellLinkedBoxes();

    LRESULT OnCreate();
    void OnListClosed();
    void OnGetDispInfo(NMTTDISPINFO& tip) const;
    LRESULT OnRefill();
    LRESULT OnGetItemPath(const MSG& message);
    LRESULT OnSetBrowsedPath(const MSG& message);
    LRESULT OnGetBrowsedPath(const MSG& message);
    void OnSetDvdOnly(const MSG& message) { SetDVDOnly(message.wparam != 0); }

    DestinationFilter filter_;
    bool link_ = false;
    LONG destSelStyle_ = 0;
    const HubTaskUI* task_ = nullptr;
    std::u16string browsedPath_;
    std::u16string tip_;
    std::vector<Destination> rows_;
    /// It is to be filled once the list has closed.
    bool isOutdated_ = false;
};

}  // namespace tovan::launcher
