/*
 * Builds the list of areas that a task offers, mirrors it in the box and carries out a choice made
 * there or by id. RebuildControlAreaList() has to come first, since it sets the task and the
 * player that SelectControlArea() writes to. Without a task the list is empty, so no lookup
 * succeeds and neither pointer is used.
 */
#include "launcher/frames/full/control_area_selector.h"

#include <algorithm>

#include "launcher/controls/shown_window.h"
#include "launcher/core/player.h"
#include "launcher/core/task_objects/hub_control_area.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {

ControlAreaSelector::ControlAreaSelector(const XMLWindow& view)
    : box_(childWindow(view, u"midcontrol.cmb")),
      hasPlayback_(hasPlayer() && view.FindChildWindow(u"controlAreaPlayback") != nullptr) {}

ControlAreaSelector::~ControlAreaSelector() = default;

std::vector<ControlAreaSelector::Area> ControlAreaSelector::listAreas() const {
    std::vector<Area> areas;
    if (!task_) return areas;
    const auto addOwn = [&](bool inFront) {
        for (const auto& entry : task_->controlArea().entries()) {
            if (entry->flags & CAST_Visible && bool(entry->flags & CAST_AddToFront) == inFront) {
                areas.push_back({entry->guid, AreaKind::plugin, entry->name});
            }
        }
    };
    // The task's own areas stand on both sides of the fixed ones: those flagged for the front
    // here, the others at the end.
    addOwn(true);
    if (task_->progressPane().isShown()) {
        areas.push_back({progressAreaId_, AreaKind::progress, LoadResString(text::kAreaProgress)});
    } else {
        areas.push_back({destinationAreaId_, AreaKind::destination,
                         LoadResString(text::kDestinationSelection)});
    }
    const bool wantsPlayer = task_->IsNoPaneShowing() && player_->GetBool(play_prop::kShowControls);
    // A busy player keeps its area on offer even when this task does not want the controls.
    if (hasPlayback_ && (wantsPlayer || thePlayer->isBusy())) {
        areas.push_back({playbackAreaId_, AreaKind::playback, LoadResString(text::kAreaPlayback)});
    }
    addOwn(false);
    return areas;
}

void ControlAreaSelector::RebuildControlAreaList(HubTaskUI* task, HubPlayControl* player) {
    if (task != task_.get()) {
        // Has to happen before task_ changes, as the window belongs to the old task. A plug-in
        // area can only have been selected from a task's list, so task_ is not null here.
        if (current_.kind == AreaKind::plugin) task_->controlArea().ShowEntry(current_.id, false);
        current_ = {};
    }
    task_ = task;
    player_ = player;
    areas_ = listAreas();
    box_.resetContent();
    // Added in the order of areas_, because followBox() uses the box's index for that list.
    for (const Area& area : areas_) box_.addString(area.name);
    // With one area there is nothing to choose.
    presentWindow(box_, areas_.size() > 1);
    if (!task) return;

    const bool playing = player->GetBool(play_prop::kPlaybackAreaChosen);
    // The first id that is listed wins, so a visible progress pane goes before the area the task
    // remembers. With a task, either progress or the destination is listed, so one of them matches
    // at the latest.
    for (const GUID& wanted : {progressAreaId_, playing ? playbackAreaId_ : GUID(),
                               task->GetGuid(ui_prop::kControlArea), destinationAreaId_}) {
        if (SelectControlAreaById(wanted)) return;
    }
}

bool ControlAreaSelector::SelectControlAreaById(const GUID& id) {
    const auto found = std::ranges::find(areas_, id, &Area::id);
    if (found == areas_.end()) return false;
    box_.select(static_cast<int>(found - areas_.begin()));
    SelectControlArea(*found);
    return true;
}

bool ControlAreaSelector::offersPlayback() const {
    return std::ranges::count(areas_, playbackAreaId_, &Area::id) > 0;
}

void ControlAreaSelector::followBox() {
    // A negative index becomes a huge one here and fails the check below.
    const auto index = static_cast<std::size_t>(box_.selected());
    if (index < areas_.size()) SelectControlArea(areas_[index]);
}

void ControlAreaSelector::SelectControlArea(const Area& area) {
    // Making a plug-in's window may have the list built anew, so this works on copies.
    const Area before = std::exchange(current_, area);
    const Area now = current_;
    // Both choices are stored before a plug-in's window is touched, so a list that is rebuilt
    // meanwhile already finds the new one.
    player_->SetBool(play_prop::kPlaybackAreaChosen, now.kind == AreaKind::playback);
    task_->SetGuid(ui_prop::kControlArea, now.id);
    // Selecting the same area again, as a rebuild does, must not hide and show its window.
    if (before.id == now.id) return;
    if (before.kind == AreaKind::plugin) task_->controlArea().ShowEntry(before.id, false);
    if (now.kind == AreaKind::plugin) task_->controlArea().ShowEntry(now.id, true);
}

}  // namespace tovan::launcher
