#pragma once

#include <vector>

#include "launcher/frames/full/task_display.h"
#include "launcher/skin/xml_window.h"
#include "platform/com/com_ptr.h"
#include "platform/controls/combo_box.h"

namespace tovan::launcher {

class HubPlayControl;
class HubTaskUI;

/// The box that chooses what the middle of the full-mode view shows: progress, the destination, the
/// player, or an area of the task's own. It shows and hides the last kind itself.
class ControlAreaSelector {
  public:
    explicit ControlAreaSelector(const XMLWindow& view);
    ~ControlAreaSelector();

    /// Lists the areas of a task, or of none, and selects the one that is due.
    void RebuildControlAreaList(HubTaskUI* task, HubPlayControl* player);
    /// False when it is not listed.
    bool SelectControlAreaById(const GUID& id);
    void selectPlayback() { SelectControlAreaById(playbackAreaId_); }
    /// The user has chosen in the box.
    void followBox();

    bool offersPlayback() const;
    AreaKind kind() const { return current_.kind; }

  private:
    struct Area {
        GUID id;
        AreaKind kind = AreaKind::none;
        std::u16string name;
    };

    std::vector<Area> listAreas() const;
    void SelectControlArea(const Area& area);

    const ComboBox box_;
    /// Only a skin that has the player's controls offers them.
    const bool hasPlayback_;
    const GUID progressAreaId_ = CoCreateGuid();
    const GUID destinationAreaId_ = CoCreateGuid();
    const GUID playbackAreaId_ = CoCreateGuid();

    ComPtr<HubTaskUI> task_;
    ComPtr<HubPlayControl> player_;
    std::vector<Area> areas_;
    Area current_;
};

}  // namespace tovan::launcher
