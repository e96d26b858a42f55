#pragma once

#include "engine/interfaces/track_order.h"
#include "platform/com/event_sink.h"
#include "plugins/audio/audio_cd/audio_cd_project.h"
#include "plugins/audio/core/disc.h"

namespace tovan::brantor {

/// An audio CD with CD-Text, one track for each row.
class AudioCdDisc final : public Disc {
  public:
    explicit AudioCdDisc(const plugin::TaskHost& host);

    const DiscKind& kind() const override;
    TypeMask accepted() const override { return accepted_; }
    AddRules rules(std::size_t rows) const override;
    bool insert(int row, Track& track, Problems& problems) override;
    HRESULT update(int row, const Track& track) override;
    void erase(int row) override { CheckError(task_->DeleteTrack(row)); }
    void move(int from, int to) override { CheckError(task_->MoveTrack(from, to)); }
    void clear() override;
    void UpdateUsedSize() override;
    void UpdateMiniTaskText() const override;
    bool isOverfull() const override { return secondsLeft() < 0; }
    bool editProperties(std::map<int, Track>& rows) override;
    std::optional<EncoderSettings> formatOfCdTracks() override;

    IUnknown* engineTask() const override { return task_.get(); }
    void prepare(Tracks tracks) override;
    bool hasUsableFiles(Tracks) const override;
    plugin::ProgressText describe(const plugin::Progress& progress, Tracks tracks) const override;
    std::u16string tooLargeText(bool atStart) const override;
    std::u16string remark(Tracks tracks) const override;
    void label(IHubDiscLabeler& labeler, Tracks tracks) const override;

    AudioProjectFile toProject(Tracks tracks) const override;
    std::vector<Track> fromProject(const AudioProjectFile& project) override;
    std::vector<PlaylistEntry> toPlaylist(Tracks tracks) const override;

  private:
    TypeMask GetAudioCDTypeMask() const;
    bool CanBurnFileType(TypeMask type) const;
    bool CanBurnM4A() const;
    bool isValid(int row) const;
    LONG usedSeconds() const;
    /// Nothing unless a blank CD is in.
    std::optional<LONG> secondsOnBlank() const;
    LONG secondsLeft() const;
    std::u16string roomText() const;
    CdText unknownTexts(std::u16string_view titleName, bool doubleByte) const;
    void ApplyDiscCDText(Tracks tracks, bool doubleByte) const;
    void PrepareTrackCDText(Tracks tracks, bool doubleByte);
    void OnMediaChange() { UpdateMiniTaskText(); }

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    const ComPtr<ITrackOrderQv> task_;
    const TypeMask accepted_;
    Album album_;
    EventSink<Ostrel::IEngineQvEvents> mediaEvents_;
};

}  // namespace tovan::brantor
