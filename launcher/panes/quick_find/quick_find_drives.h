#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/event_sink.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class SndFind;

/// Keeps the tracks of the audio CDs in all drives in the finder's list.
class QuickFindDrives {
  public:
    class Listener {
      public:
        /// Its tracks are listed now.
        virtual void audioCdInserted(char16_t letter) = 0;
        /// The drive that was asked for last is empty.
        virtual void requestedDriveGone() = 0;

      protected:
        ~Listener() = default;
    };

    QuickFindDrives(ComPtr<Ostrel::IEngineQv> engine, SndFind& finder, Listener& listener);

    /// If the finder shows a drive: asks for an audio CD in it, and lists that.
    void requestShownDrive();
    /// Has the user choose another disc image for that drive, and shows its tracks once they are
    /// known.
    void chooseImage(char16_t letter);
    /// For a drive whose disc is about to be changed.
    void forget(Ostrel::IDriveQv* drive);

  private:
    enum class Titles { numbered, ofDisc };

    /// Null for one that is not there.
    ComPtr<Ostrel::IDriveQv> driveOf(char16_t letter) const;
    void queue(Ostrel::IDriveQv* drive);
    /// Whether it has audio tracks.
    bool listTracks(const ComPtr<Ostrel::IDriveQv>& drive, Titles titles);
    void bringAudioCd(const ComPtr<Ostrel::IDriveQv>& drive);
    void tellOfImageWithoutMusic(Ostrel::IDriveQv* drive);
    /// Leaves a drive that the finder offers no more.
    void refreshLocations();

    void OnNewMedia(Ostrel::IDriveQv* drive);
    void OnNoMedia(Ostrel::IDriveQv* drive);
    void OnDriveNotAvailable(Ostrel::IDriveQv* drive, std::u16string_view) { OnNoMedia(drive); }
    void OnInsertMedia(Ostrel::IDriveQv* drive, NeedMediaType, VARIANT_BOOL* cancel);

    const ComPtr<Ostrel::IEngineQv> engine_;
    SndFind& finder_;
    Listener& listener_;
    /// Null where the engine has none.
    ComPtr<Ostrel::IInsertMediaTaskQv> insertMedia_;
    ComPtr<Ostrel::IDriveQv> pendingDrive_;
    /// For which the user has chosen an image that has not been read yet.
    ComPtr<Ostrel::IDriveQv> chosenFor_;
    /// The task at which a disc was last asked for.
    GUID askedAt_{};
    bool mayAsk_ = true;
    /// Reading a disc may be slow, so it is not done inside the engine's events.
    MessageWindow queue_;
    EventSink<Ostrel::IEngineQvEvents> engineEvents_;
    EventSink<Ostrel::IDiscTaskQvEvents> taskEvents_;
};

}  // namespace tovan::launcher
