#pragma once

#include <map>

#include "engine/disclib/audio_check_job.h"
#include "engine/disclib/disc_jobs.h"
#include "engine/interfaces/track_order.h"
#include "engine/tasks/disc_task.h"
#include "engine/tasks/track_levels.h"

namespace tovan::engine {

/// Records an audio CD from files of any kind. Every file is looked at to its end first; those that
/// cannot be played are left out, as far as the client agrees.
class AudioTaskQv
    : public Task<TrackOrder<Build::AudioTaskQv, Build::ITrackQv>, Build::IAudioTaskQvEvents> {
  public:
    HRESULT get_TrackCount(LONG* count) override;
    HRESULT GetTrack(LONG index, ComPtr<Build::ITrackQv>* track) override;
    HRESULT SetTrack(LONG index, Build::ITrackQv* track) override;
    HRESULT InsertTrack(LONG index, Build::ITrackQv* track) override;
    HRESULT DeleteTrack(LONG index) override;
    HRESULT MoveTrack(LONG from, LONG to) override;
    HRESULT MakeTrack(std::u16string_view path, LONG length,
                      ComPtr<Build::ITrackQv>* track) override;
    HRESULT SetStandInTitles(std::u16string_view western, std::u16string_view japanese) override;
    HRESULT GetTrackChanges(LONG index, LONG* changes) override;
    HRESULT ClearTracks() override;
    HRESULT get_Used(LONG* blocks) override;
    HRESULT put_EnableWriteCDText(VARIANT_BOOL enable) override;
    HRESULT put_EnableNormalize(VARIANT_BOOL enable) override;
    HRESULT put_NormalizeLevel(LONG percent) override;
    HRESULT put_EnablePreEmphasis(VARIANT_BOOL enable) override;
    /// The check is always a thorough one.
    HRESULT put_ExtendedAudioCheck(VARIANT_BOOL) override { return S_OK; }
    HRESULT put_UPC(std::u16string_view upc) override;
    HRESULT GetAudioFileInfo(std::u16string_view path, LONG* length, AudioFileType* type,
                             VARIANT_BOOL* ok) override;
    HRESULT unused15() override { return E_NOTIMPL; }
    HRESULT unused16() override { return E_NOTIMPL; }
    HRESULT SetCDText(std::u16string_view title, std::u16string_view performer,
                      std::u16string_view composer) override;
    HRESULT SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                         std::u16string_view composer) override;
    HRESULT get_ValidTrackCount(LONG* count) override;
    HRESULT IsTrackValid(LONG index, VARIANT_BOOL* valid) override;
    HRESULT IsProperVersionOfQuickTimeInstalled(VARIANT_BOOL* installed) override;
    HRESULT get_TaskSectorSizeFromTooFullError(LONG* blocks) override;

    // Only Ostrel's clients see these.
    HRESULT CanBurn(std::u16string_view type, VARIANT_BOOL* can);
    HRESULT GetTags(std::u16string_view path, BSTR* title, BSTR* album, BSTR* performer,
                    BSTR* composer);

  private:
    struct Entry {
        std::u16string file;
        recorder::Track track;
        /// False once a check has found that it cannot be played.
        bool isValid = true;
        AudioCheckJob::Found found;
    };
    struct Recording {
        recorder::AudioDisc disc;
        std::vector<NewAudioTrack> tracks;
        /// Of each of the client's tracks, a mask of TrackChange.
        std::map<LONG, LONG> changes;
    };

    MediaRequirement neededMedia(StartDiscTaskType what) override;
    std::unique_ptr<Job> makePreparation(StartDiscTaskType phase, int done) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;
    recorder::Disc discWithTexts() const override;

    bool hasTrack(LONG index) const;
    /// Of all tracks, or of those that the check has not left out.
    std::uint32_t blocks(bool isChecked = false) const;
    /// Throws when there is no room for so many, and remembers them.
    void checkRoom(std::uint32_t blocks);
    AudioCheckJob::Client tellChecks();
    bool tellNormalizing();
    Recording recording() const;

    std::vector<Entry> tracks_;
    recorder::AudioDisc disc_;
    std::u16string westernStandIn_;
    std::u16string japaneseStandIn_;
    bool writesText_ = false;
    bool normalizes_ = false;
    int level_ = 90;
    bool preEmphasis_ = false;
    /// Whether the check of the files has come that far.
    bool isNormalizing_ = false;
    std::uint32_t blocksNeeded_ = 0;
    /// Kept after the run: a client may ask to verify it later.
    std::optional<Recording> recorded_;
};

}  // namespace tovan::engine
