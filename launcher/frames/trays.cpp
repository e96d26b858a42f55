/*
 * Moves a drive's tray in a fixed order: playback from it stops, the tasks are asked, the drive is
 * checked for other users, and only then does it open or close. Each step can end the attempt, and
 * the tasks hear of the move only after it has succeeded.
 */
#include "launcher/frames/trays.h"

#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/player.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {
namespace {

/// Keeps a path in a set while it lives.
class Marked {
  public:
    // The path must not be in the set yet: insert() would give the entry that is there, and the
    // inner object would erase it for the outer one. tasksAgree() checks for that first.
    Marked(std::set<std::u16string>& set, const std::u16string& path)
        : set_(set), entry_(set.insert(path).first) {}
    Marked(const Marked&) = delete;
    Marked& operator=(const Marked&) = delete;
    ~Marked() { set_.erase(entry_); }

  private:
    std::set<std::u16string>& set_;
    const std::set<std::u16string>::iterator entry_;
};

}  // namespace

bool hasTray(std::u16string_view which) {
    const auto drive = findDrive(*GetSuite().GetEngine(), which);
    return !isSet(drive.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_Simulated);
}

void Trays::move(std::u16string_view which) {
    const auto drive = findDrive(*GetSuite().GetEngine(), which);
    if (!drive) return;
    const std::u16string path = valueOf(drive, &Ostrel::IDriveQv::get_Path).str();
    stopPlayingFrom(path);
    if (!tasksAgree(path)) return;

    // First, since one with an engine of its own looks like another program.
    if (tasks_.FindPathOwner(path)) {
        CenteredMsgBox(tasks_.whyDriveIsTaken(path), MB_OK);
        return;
    }
    BSTR holder;
    VARIANT_BOOL available;
    if (FAILED(drive->IsAvailable(&holder, &available)) || !available) {
        CenteredMsgBox(text::kDriveBusy, MB_OK);
        return;
    }
    // Read only now, after any questions to the user. An open tray is closed, and one in any other
    // state is ejected.
    const bool open = valueOf(drive, &Ostrel::IDriveQv::get_TrayState) == TST_Open;
    if (FAILED(open ? drive->Close(VARIANT_FALSE) : drive->Eject(VARIANT_FALSE))) {
        CenteredMsgBox(text::kDriveBusy, MB_OK);
        return;
    }
    tasks_.SetString(prop::kDriveMoved, path);
    tasks_.BroadcastProperty(prop::kDriveMoved);
}

bool Trays::tasksAgree(const std::u16string& drive) {
    // A second press while the first question is still open counts as a refusal, and move() then
    // ends without a message.
    if (beingAskedAbout_.contains(drive)) return false;
    const Marked asking(beingAskedAbout_, drive);
    // The property has to be set before the question, which itself doesn't say which drive is
    // meant.
    tasks_.SetString(prop::kDriveToMove, drive);
    return tasks_.allTasksAgree(prop::kMayMoveMedia);
}

}  // namespace tovan::launcher
