#pragma once

#include <map>
#include <string>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/frames/media/disc_facts.h"
#include "platform/com/event_sink.h"

namespace tovan::launcher {

/// Follows the engine's events and knows what is in each drive.
class DriveMedia {
  public:
    enum class Event {
        none,
        newMedia,
        noMedia,
        notAvailable,
        /// Also as long as a drive has told nothing.
        reading,
    };

    struct Drive {
        Event lastEvent = Event::none;
        /// The kind of disc, or the program that holds the drive.
        std::u16string text;
        DriveFacts facts;
    };
    /// By path: "D:\".
    using Drives = std::map<std::u16string, Drive, std::less<>>;

    class Listener {
      public:
        virtual void driveChanged() = 0;
        virtual void drivesRescanned() = 0;
        /// The engine is busy; ScanDrivesWhenIdle() is to be tried again later. `newDrive` was just
        /// connected, if any.
        virtual void scanPostponed(std::u16string_view newDrive) = 0;
        virtual bool isUsedByTask(std::u16string_view path) const = 0;
        virtual void chooseMatch(Ostrel::IMatchedDiscs& matches) = 0;
        virtual void offerSubmission(Ostrel::ISubmitDiscQv& disc) = 0;

      protected:
        ~Listener() = default;
    };

    /// Switches the engine's media monitor on. Blank discs are named in the language ("ENU").
    DriveMedia(ComPtr<Ostrel::IEngineQv> engine, std::u16string language, Listener& listener);

    const Drives& drives() const { return drives_; }
    const Drive& at(std::u16string_view path) const;
    UsualSizes usualSizes() const;

    /// Asks the engine anew what is in all drives, without an event: it tells of none while a task
    /// has the drive, and settings change how much a disc holds, also a new image.
    void reread();
    /// The same when a task has taken a drive or let go of one. An image that it has only read
    /// leaves the simulated recorder with it.
    void usersChanged();
    void ScanDrivesWhenIdle(std::u16string_view newDrive = {});

  private:
    using Events = Ostrel::IEngineQvEvents;

    void OnNewMedia(Ostrel::IDriveQv* drive);
    void OnNoMedia(Ostrel::IDriveQv* drive);
    void OnDriveNotAvailable(Ostrel::IDriveQv* drive, std::u16string_view program);
    void OnReading(Ostrel::IDriveQv* drive);
    void OnDeviceChange(VARIANT_BOOL added, LONG unitMask);
    void OnRescanNeeded() { ScanDrivesWhenIdle(); }
    void OnRescannedForDrives();
    void OnMatchedMultipleDiscs(Ostrel::IMatchedDiscs* matches) { listener_.chooseMatch(*matches); }
    void OnNoMatchedDiscFound(Ostrel::ISubmitDiscQv* disc) { listener_.offerSubmission(*disc); }

    void listNew();
    void note(Ostrel::IDriveQv* drive, Event event, std::u16string text, DiscFacts disc = {});
    void record(Ostrel::IDriveQv* drive, Event event, std::u16string text, DiscFacts disc = {});

    const ComPtr<Ostrel::IEngineQv> engine_;
    const std::u16string language_;
    Listener& listener_;
    Drives drives_;
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
