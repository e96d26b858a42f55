#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "plugins/audio/core/tracks/audio_track_item.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/engine_run.h"

namespace tovan::brantor {

/// Leaves the tracks that are on the drive of the first.
std::vector<std::u16string> takeThoseOfOtherDrives(std::vector<std::u16string>& cdTracks);

/// Turns tracks of audio CDs into files that can be added like any other. A track is extracted
/// once in each format, for as long as its disc stays in the drive and a row uses it.
class StagedTracks {
  public:
    /// Gets the tracks that could be read; none when the user has cancelled, or something else was
    /// in the way, which has been told.
    using Ready = std::function<void(std::vector<Track>)>;

    /// With `tellsFormat` the progress says into what a track is being converted.
    StagedTracks(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine, bool tellsFormat,
                 Ready ready);

    /// All are on one drive.
    void stage(const std::vector<std::u16string>& cdTracks, const EncoderSettings& format);
    bool isRunning() const { return run_.isRunning(); }

  private:
    using Item = std::shared_ptr<AudioTrackItem>;

    plugin::RunScript script();
    std::u16string describeCurrent() const;
    Item findStaged(const AudioTrackItem& wanted) const;
    HRESULT queue(const AudioTrackItem& item);
    void extract(const DiscIdentity& chosen);
    /// Waits for a drive that another task has. Why that disc is not in there then.
    std::optional<plugin::Failure> bring(const DiscIdentity& chosen) const;
    plugin::Failure failure(HRESULT code);
    std::u16string whyUnreadable() const;
    plugin::Failure leaveOutUnreadable();
    /// Tells the items their files. Answers those that have none.
    std::vector<Item> collectExtracted() const;
    void finish(plugin::Outcome outcome);
    void OnNoMedia(Ostrel::IDriveQv* drive);
    void OnExtractTrackStart(LONG index) { current_ = index; }

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    const bool tellsFormat_;
    const Ready ready_;
    const ComPtr<Ostrel::IExtractTrackTaskQv> task_;
    /// From discs that are still in their drives.
    std::vector<std::weak_ptr<AudioTrackItem>> reusable_;
    ComPtr<Ostrel::IDriveQv> drive_;
    /// In the order of their rows to be, and those among them that the engine has yet to extract.
    std::vector<Item> wanted_;
    std::vector<Item> queued_;
    LONG current_ = 0;
    plugin::EngineRun<Ostrel> run_;
    EventSink<Ostrel::IEngineQvEvents> mediaEvents_;
    EventSink<Ostrel::IExtractTrackTaskQvEvents> trackEvents_;
};

}  // namespace tovan::brantor
