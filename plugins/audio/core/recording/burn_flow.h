#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "plugins/audio/core/recording/busy_state.h"
#include "plugins/audio/core/recording/song_check.h"
#include "plugins/audio/core/tracks/compilation.h"
#include "plugins/audio/core/tracks/track_list.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/engine_run.h"

namespace tovan::brantor {

/// A recording, from the press of the button to its end.
class BurnFlow {
  public:
    struct Owner {
        /// A recording has begun or ended.
        std::function<void()> changed;
        /// Brings the list up to date with its files, in the middle of a recording. `done` hears
        /// whether the user has waited for the disks.
        std::function<void(std::function<void(bool waited)> done)> lookAtSongs;
    };

    BurnFlow(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine, Compilation& disc,
             TrackList& list, BusyState& busy, Owner owner);

    /// Without those songs, as its user has chosen.
    void StartBurn(const std::vector<std::u16string>& leftOut);
    bool isRunning() const { return run_.isRunning(); }

  private:
    plugin::RunScript script();
    bool confirmClosing() const;
    /// Of what the list has by now.
    void checkSongs();
    void record();
    plugin::Completion completion() const;
    std::optional<plugin::Failure> failure(HRESULT code, bool atStart) const;
    /// Of the present run, or else the last.
    ComPtr<Ostrel::IDriveQv> recorder() const;
    /// Whether somebody was waited for since the files were checked, and any has changed or come
    /// back since then. Nothing when the user has given up meanwhile.
    std::optional<bool> isOutdated();
    void lookAgain();
    /// In the middle of a run.
    void lookAtSongs();
    void finish(plugin::Outcome outcome);
    /// What has been found unusable leaves the disc, and the list says so.
    void giveUpRefused();
    std::u16string noFilesText() const;
    /// For a run that has ended before its first block. Its user may have agreed to have the disc
    /// erased.
    std::u16string discUnchanged() const;

    void OnFileCheckBegin();
    void OnFileCheckProgress(LONG percent, LONG secondsLeft, VARIANT_BOOL* cancel);
    void OnPlaylistCheckProgress(LONG percent, VARIANT_BOOL* cancel);
    void OnFileCheckInError(std::u16string_view path, FileErrorType reason, VARIANT_BOOL*);
    void OnFileError(FileErrorType reason, Ostrel::IFileInfoQv* file, VARIANT_BOOL* cancel);
    void OnFileCheckEnd(VARIANT_BOOL* cancel);

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    Compilation& disc_;
    TrackList& list_;
    BusyState& busy_;
    const Owner owner_;
    /// What is being recorded.
    std::vector<Track> tracks_;
    LeftOutSongs leftOut_;
    /// The songs that could not be read to their ends, or are none.
    std::map<std::u16string, SongState> refused_;
    SongFindings findings_;
    /// TaskHost::waits() by then.
    int waits_ = 0;
    plugin::DiskQuestion disks_{host_};
    /// The engine's run ends before its first block, and another one follows.
    bool looksAgain_ = false;
    plugin::EngineRun<Ostrel> run_;
    // The engine's task has one kind or the other.
    EventSink<Ostrel::IAudioTaskQvEvents> audioEvents_;
    EventSink<Ostrel::IPlaylistTaskQvEvents> playlistEvents_;
    /// Between the claim of the drive and the start of the engine.
    std::optional<SongCheck> songCheck_;
};

}  // namespace tovan::brantor
