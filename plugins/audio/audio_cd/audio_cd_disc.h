/*
 * Presents the rows of an audio CD to the engine as one task with a track for each, and keeps
 * beside it what belongs to the whole album, its CD-Text and UPC. Row numbers go straight to the
 * engine's task in erase and move, so its tracks have to stand in the order of the rows, and a
 * result that reports a failure goes through CheckError. The texts of a track win over those of
 * the album. A project carries both the album and the tracks.
 */
#pragma once

#include "engine/interfaces/track_order.h"
#include "plugins/audio/audio_cd/audio_cd_project.h"
#include "plugins/audio/core/tracks/compilation.h"
#include "plugins/audio/dialogs/cd_properties.h"

namespace tovan::brantor {

/// An audio CD with CD-Text, one track for each row.
class AudioCdDisc final : public Compilation {
  public:
    explicit AudioCdDisc(const plugin::TaskHost& host);

    const DiscKind& kind() const override;
    TypeMask accepted() const override { return accepted_; }
    AddRules rules(std::size_t rows) const override;
    bool insert(int row, Track& track, Problems& problems) override;
    void update(int row, const Track& track) override;
    void erase(int row) override { CheckError(task_->DeleteTrack(row)); }
    void move(int from, int to) override { CheckError(task_->MoveTrack(from, to)); }
    void clear() override;
    void UpdateUsedSize() override;
    void UpdateMiniTaskText(int rows, int ready) const override;
    // A UPC alone makes this true, since Album compares its code as well as its texts.
    bool hasOwnTexts() const override { return album_ != Album(); }
    CdText textsOf(const Track& track, bool doubleByte) const override {
        return track.texts.shown(doubleByte).orElse(textsForAll(doubleByte));
    }
    void editProperties(const Rows& rows, const std::function<void(const Edits&)>& change) override;
    // An empty std::function must not be called, so without an open dialog this gives no edits.
    Edits typedEdits() const override { return typed_ ? typed_().tracks : Edits(); }
    std::optional<EncoderSettings> formatOfCdTracks() override;

    IUnknown* engineTask() const override { return task_.get(); }
    void prepare(Tracks tracks) override;
    bool hasUsableFiles(Tracks, const RefusedSongs&) const override;
    plugin::ProgressText describe(const plugin::Progress& progress, Tracks tracks) const override;
    std::u16string tooLargeText(bool atStart) const override;
    std::u16string remark(Tracks tracks) const override;
    void label(IHubDiscLabeler& labeler, Tracks tracks) const override;

    AudioProjectFile toProject(Tracks tracks) const override;
    ProjectRows fromProject(const AudioProjectFile& project) override;
    std::vector<PlaylistEntry> toPlaylist(Tracks tracks) const override;

  private:
    ComPtr<Ostrel::ITrackQv> trackFor(const Track& row) const;
    bool isValid(int row) const;
    /// Names the tracks that sound otherwise than their files.
    std::u16string changedTracksNote(Tracks tracks) const;
    struct Edited {
        Album album;
        Edits tracks;
    };
    /// Only what is different now was typed.
    Edited editedBy(const CDProperties& before, const CDProperties& now) const;
    /// What somebody has typed for the album holds for each track that has none of its own.
    CdText textsForAll(bool doubleByte) const;
    CdText standIns(std::u16string_view title, std::u16string_view artist, bool doubleByte) const;
    void ApplyDiscCDText(Tracks tracks, bool doubleByte) const;
    void PrepareTrackCDText(Tracks tracks, bool doubleByte);

    // Held by reference, so the host must outlive the disc.
    const plugin::TaskHost& host_;
    // Const, so a disc stays with one engine task for life: clear has to empty that task and
    // cannot exchange it.
    const ComPtr<ITrackOrderQv> task_;
    const TypeMask accepted_;
    Album album_;
    /// While its properties are being edited.
    std::function<Edited()> typed_;
};

}  // namespace tovan::brantor
