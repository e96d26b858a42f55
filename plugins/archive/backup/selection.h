#pragma once

#include <optional>

#include "plugins/archive/backup/schedules/schedules.h"

namespace tovan::ferrow {

/// What the page shows: a schedule, that schedule with other choices, or a backup of its own.
struct Selection {
    struct Choices {
        BackupRecord record;
        ChosenPlaces places;
    };

    LONG schedule = kNoSchedule;
    /// What its user has chosen; nothing for a schedule as it was saved.
    std::optional<Choices> choices{};

    /// Whether its backup is that one.
    bool makes(const BackupSchedule& backup, const Schedules& schedules) const;
};

/// The one with which a backup was begun last. The page comes back with it after a restart.
class LastSelection {
  public:
    LastSelection(const plugin::PluginHost& host, const Schedules& schedules)
        : host_(host), schedules_(schedules) {}

    void note(const Selection& begun) const;
    /// Has no choices when its user wants none remembered.
    Selection read() const;

    /// What was chosen instead of what it had before is saved by now, or given up.
    void OnScheduleSaved(LONG id) const;
    /// Its id may become another one's.
    void OnScheduleDeleted(LONG id) const;

  private:
    const plugin::PluginHost& host_;
    const Schedules& schedules_;
};

}  // namespace tovan::ferrow
