#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/window/background_work.h"
#include "plugins/audio/core/disc.h"
#include "plugins/framework/engine_run.h"

namespace tovan::brantor {

/// A recording, from the press of the button to its end, and whether the task is busy.
class BurnFlow {
  public:
    /// `changed` hears when a recording has begun and how it has ended.
    BurnFlow(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine, Disc& disc,
             const std::vector<Track>& tracks, std::function<void()> changed);

    void StartBurn();
    bool isRunning() const { return run_.isRunning(); }
    /// Sections of other work, which may be nested.
    void SetBusy(bool enter);

  private:
    plugin::RunScript script();
    bool confirmClosing() const;
    void checkSongs();
    void finishSongCheck(const BackgroundWork::Outcome& outcome);
    bool confirmDamagedSongs() const;
    void record();
    plugin::Completion completion() const;
    std::optional<plugin::Failure> failure(HRESULT code, bool atStart) const;
    std::u16string noFilesText() const;
    void showBusy() const;

    void OnFileCheckBegin();
    void OnFileCheckProgress(LONG percent, LONG secondsLeft, VARIANT_BOOL* cancel);
    void OnPlaylistCheckProgress(LONG percent, VARIANT_BOOL* cancel);
    void OnFileCheckInError(std::u16string_view path, FileErrorType reason, VARIANT_BOOL*);
    void OnFileError(FileErrorType reason, Ostrel::IFileInfoQv* file, VARIANT_BOOL* cancel);
    void OnFileCheckEnd(VARIANT_BOOL* cancel);

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    Disc& disc_;
    const std::vector<Track>& tracks_;
    const std::function<void()> changed_;
    int busySections_ = 0;
    /// Files that the check has refused.
    std::vector<std::u16string> leftOut_;
    /// Songs that nothing can play, but that go onto the disc if the user wants it.
    std::vector<std::u16string> damaged_;
    plugin::EngineRun<Ostrel> run_;
    // The engine's task has one kind or the other.
    EventSink<Ostrel::IAudioTaskQvEvents> audioEvents_;
    EventSink<Ostrel::IPlaylistTaskQvEvents> playlistEvents_;
    /// Between the claim of the drive and the start of the engine.
    std::optional<BackgroundWork> songCheck_;
};

}  // namespace tovan::brantor
