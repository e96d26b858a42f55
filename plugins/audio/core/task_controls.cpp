#include "plugins/audio/core/task_controls.h"

#include <algorithm>

#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/window/input.h"
#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {

TaskControls::TaskControls(const plugin::TaskHost& host, const DiscKind& kind)
    : host_(host), kind_(kind) {}

void TaskControls::setHint(TypeMask accepted, bool hasQuickFind) const {
    const std::u16string id =
        kind_.id(hasQuickFind ? u"tooltip.estr" : u"nomedialibrary.tooltip.estr");
    // Tracks of CDs are no files that anybody could drop.
    SetWindowText(find(u"tooltip.stxt"),
                  host_.skinText(id, BuildTypeList(accepted & ~file_type::kCda)));
}

void TaskControls::enableButtons(int rows, int selected, int firstSelected) const {
    enable(remove_, selected > 0);
    enable(properties_, selected > 0);
    enable(moveUp_, selected == 1 && firstSelected > 0);
    enable(moveDown_, selected == 1 && firstSelected < rows - 1);
    enable(save_, rows > 0);
    host_.set(kIsEmptyProject, rows == 0);
    enable(saveAsPlaylist_, rows > 0);
}

void TaskControls::enable(HWND button, bool enabled) const {
    if (!button) return;
    // Else the keyboard would be left nowhere.
    if (!enabled && GetFocus() == button) SetFocus(list_);
    EnableWindow(button, enabled);
}

std::u16string TaskControls::missingText(const std::vector<MissingSong>& songs) const {
    const SongState state = songs.front().state;
    const bool isSame = std::ranges::all_of(songs, [&](const MissingSong& song) {
        return song.state == state && song.silentDisk.empty();
    });
    return isSame ? textId(u"status", state) : u"audioTask.status.mixed.estr";
}

std::u16string TaskControls::readyText(int ready) const {
    const bool hasOneLevel = kind_.isAudioCD && host_.get(setting::kNormalizeTracks);
    return kind_.id(ready == 1    ? u"status.one.estr"
                    : hasOneLevel ? u"status.oneLevel.estr"
                                  : u"status.many.estr");
}

void TaskControls::showStatus(const Status& now) const {
    ShowWindow(dropZone_, now.rows == 0 && !now.isAdding ? Show::show : Show::hide);
    const std::u16string id = now.isAdding           ? u"audioTask.progress.adding.estr"
                              : now.rows == 0        ? u"audioTask.status.empty.estr"
                              : !now.missing.empty() ? missingText(now.missing)
                                                     : readyText(now.ready);
    // The launcher has its own words for a task that can be cancelled.
    host_.set(TPST_ActionStatus, now.isRunning && !now.isAdding
                                     ? u""
                                     : host_.skinText(id, host_.formatNumber(now.ready),
                                                      host_.formatNumber(now.lacking)));
}

}  // namespace tovan::brantor
