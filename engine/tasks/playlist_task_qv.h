#pragma once

#include <functional>
#include <span>

#include "engine/tasks/files_task.h"

namespace tovan::engine {

/// Records audio files as files, with a playlist of all of them. Its items are what stands in the
/// root of the disc, in the order in which it is played.
class PlaylistTaskQv
    : public FilesTask<PlaylistNames<Build::PlaylistTaskQv>, Build::IPlaylistTaskQvEvents> {
  public:
    HRESULT ReorderItem(LONG from, LONG to) override;
    HRESULT AddItem(std::u16string_view name, std::u16string_view source, LONG index) override;
    HRESULT GetItem(LONG index, ComPtr<Build::IFileInfoQv>* file) override;
    HRESULT get_ItemCount(LONG* count) override;
    HRESULT RemoveItem(LONG index) override;
    HRESULT ClearItems() override;
    HRESULT AddFilter(std::u16string_view extension) override;
    HRESULT AddExtraFile(std::u16string_view name, std::u16string_view source) override;
    HRESULT ClearExtraFiles() override;
    HRESULT put_PlaylistName(std::u16string_view name) override;
    HRESULT GetChangedName(LONG index, BSTR* own, BSTR* onDisc) override;
    HRESULT AddFoundItem(std::u16string_view name, const FoundFile& song, LONG index) override;

  private:
    HRESULT OnJobEnd(Job& job, HRESULT result) override;
    bool generatesFile() const override { return !playlistName_.empty(); }
    GeneratedFile generateFile(FileList& files) override;
    void play(FileList& files, const std::u16string& folder, std::vector<std::u16string> names,
              std::span<const std::u16string> taken, std::string& playlist);

    /// `add` puts it at a path of the disc.
    HRESULT insertItem(std::u16string_view name, LONG index,
                       const std::function<HRESULT(const std::u16string& path)>& add);
    HRESULT addFolder(std::u16string_view source, const std::u16string& path);
    bool holdsMusic(const FileList& files, const std::u16string& path) const;
    bool isItem(LONG index) const;
    bool isAccepted(std::u16string_view name) const;

    /// Names in the root of the disc.
    std::vector<std::u16string> items_;
    std::vector<std::u16string> extraFiles_;
    std::vector<std::u16string> extensions_;
    std::u16string playlistName_;
    struct ChangedName {
        std::u16string own;
        std::u16string onDisc;
    };
    std::vector<ChangedName> changedNames_;
};

}  // namespace tovan::engine
