#pragma once

#include "plugins/archive/backup/schedules/schedules.h"

namespace tovan::ferrow {

/// What the launcher's button does with the backup on the page. The line beside it says the same.
enum class GoAction {
    makeOnce,
    makeSchedule,
    /// The schedule that is shown is another by now, which its user saves, or has made only once.
    saveChanges,
    /// And makes it.
    saveSchedule,
    /// What runs every few minutes finds no disc by itself.
    needFolder,
};

/// What that depends on.
struct GoChoices {
    /// Nobody has a backup repeated by what they do not see: as long as the schedule panel is
    /// closed, only what is saved counts. The choice stays there until the panel is opened again.
    Repeat repeat() const { return isPanelOpen ? chosen : saved.value_or(Repeat()); }
    /// The page is the schedule that is shown, as it was saved.
    bool isAsSaved() const { return saved && repeat() == *saved && !isOtherBackup; }
    GoAction action() const;

    /// Of the schedule that is shown; nothing without one.
    std::optional<Repeat> saved;
    /// In the schedule panel.
    Repeat chosen;
    bool isPanelOpen = false;
    /// The page backs up something else than that schedule, or to another place.
    bool isOtherBackup = false;
    bool isForDisc = false;
};

}  // namespace tovan::ferrow
