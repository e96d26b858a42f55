#pragma once

#include "engine/interfaces/playlist_names.h"
#include "plugins/audio/core/tracks/compilation.h"

namespace tovan::brantor {

/// A data disc whose rows are the files and folders at its top.
class JukeboxDisc final : public Compilation {
  public:
    explicit JukeboxDisc(const plugin::TaskHost& host);
    ~JukeboxDisc() override;

    const DiscKind& kind() const override;
    TypeMask accepted() const override { return file_type::kAll; }
    AddRules rules(std::size_t) const override;
    bool insert(int row, Track& track, Problems& problems) override;
    void fill(const Track& folder, std::span<const Track::Content> contents,
              Problems& problems) override;
    std::vector<Track::Content> filesIn(const Track& folder) const override;
    void takeOut(const Track& folder, std::span<const Track::Content> files) override;
    void update(int row, const Track& track) override;
    void erase(int row) override { task_->RemoveItem(row); }
    void move(int from, int to) override { CheckError(task_->ReorderItem(from, to)); }
    void clear() override { task_->ClearItems(); }
    void UpdateUsedSize() override;
    std::optional<EncoderSettings> formatOfCdTracks() override;

    IUnknown* engineTask() const override { return task_.get(); }
    void prepare(Tracks) override;
    std::vector<Track::Content> gapsIn(const Track& folder) const override;
    std::vector<Track::Content> uncheckedFiles(Tracks tracks) const override;
    bool hasUsableFiles(Tracks tracks, const RefusedSongs& refused) const override;
    plugin::ProgressText describe(const plugin::Progress& progress, Tracks) const override;
    std::u16string tooLargeText(bool atStart) const override;
    std::u16string remark(Tracks) const override;
    void label(IHubDiscLabeler& labeler, Tracks) const override;

    AudioProjectFile toProject(Tracks tracks) const override;
    ProjectRows fromProject(const AudioProjectFile& project) override;
    std::vector<PlaylistEntry> toPlaylist(Tracks tracks) const override;

  private:
    // Into a folder of the disc, under the next free name.
    HRESULT AddJukeboxFile(const FoundFile& file, std::u16string place) const;
    HRESULT AddJukeboxFolder(std::u16string place, FILETIME lastWrite) const;
    /// None where the place is free.
    ComPtr<Ostrel::IFileInfoQv> itemAt(const std::u16string& place) const;
    /// What the disc has in a row's folder, in the order in which it is played.
    std::vector<Track::Content> contentsOf(const Track& folder) const;
    /// Each folder has those as its `contents`.
    std::vector<Track> withContents(Tracks tracks) const;
    /// The rows, and what is in them.
    std::vector<Track::Content> everything(Tracks tracks) const;
    void renew(const std::u16string& place, const FileStamp& now) const;
    /// What a row has on the disc in that folder.
    void walk(const Track& row, const std::u16string& folder,
              std::vector<Track::Content>& found) const;
    void UpdateJukeboxExtraFiles();
    bool WriteAutorunFile(std::u16string_view launcher);

    const plugin::TaskHost& host_;
    const ComPtr<IPlaylistNamesQv> task_;
    const ComPtr<Ostrel::IFileContainerQv> files_;
    const ComPtr<IFileSourcesQv> sources_;
    /// Empty while there is no such file.
    std::u16string autorunPath_;
    LONG extraFiles_ = 0;
};

}  // namespace tovan::brantor
