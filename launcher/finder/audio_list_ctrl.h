#pragma once

#include "launcher/finder/file_list.h"
#include "launcher/finder/location_rows.h"
#include "launcher/finder/music_library.h"

namespace tovan::launcher {

/// To the parent: the letter of a drive, and whether its view is entered or left.
inline constexpr UINT kDriveViewChanged = WM_USER + 10;

/// The user's music, by one location at a time. This list shows groups that open into files, and
/// the tracks of a CD; a second one in the same place shows all files.
class CAudioListCtrl : public CFileList, public SndFindListener {
  public:
    explicit CAudioListCtrl(SndFindListener& owner) : owner_(owner) {}
    ~CAudioListCtrl() override;

    bool CreateListWindows(HWND parent, const RECT& place);
    int GetControlId() const override { return 10001; }
    const CFileList& shownList() const override;
    CFileList& innerList() { return inner_; }
    /// Either list, or its header.
    bool isOwnWindow(HWND window) const;
    bool HasFocus() const;
    /// At the present location.
    bool showsNothing() const;

    // For both lists
    void ClearSelection() override;
    void SetColumnText(FileColumn column, std::u16string_view text, int width = 0) override;
    /// Never for a drive.
    void ShowSizeColumn(bool show) override;
    void SetTimeShowsSize(bool showsSize) override;
    void SetMenuItemText(FileMenuItem item, std::u16string_view text) override;
    void SetDragFormat(UINT format) override;
    void SetStateIcon(FileListItem::Kind kind, const Icon& icon) override;

    // Locations
    static Location LocationFromDrive(char16_t letter);
    /// 0 for what is no drive.
    static char16_t DriveFromLocation(Location location);
    Location location() const { return location_; }
    /// While the cache loads, its rows follow later.
    void SetLocationInternal(Location location);
    void ExpandRow(int row);
    void CollapseRow(int row);

    // Drives
    void SetShowDrives(bool show) { showsDrives_ = show; }
    bool showsDrives() const { return showsDrives_; }
    /// The one that Location::drive shows; 0 before there was any.
    char16_t GetDriveLetter() const { return driveLetter_; }
    void setDriveLetter(char16_t letter) { driveLetter_ = letter; }
    void AddDriveItem(std::u16string_view path, std::u16string_view name, LONG frames);
    void RemoveDriveItems(char16_t letter);

    // What is shown, and under which names
    void SetHideAudioLength(int seconds);
    /// Only the music in it; all for an empty one.
    void setFolder(std::u16string_view folder);
    bool knowsSongs() const { return content_.knowsSongs(); }
    void SetUnknownGroupLabel(Location location, std::u16string_view text);
    void setNoneFoundText(std::u16string_view text) { content_.noneFoundText = text; }
    void setMissingText(std::u16string_view text) { content_.missingText = text; }
    void SetGenreTable(std::u16string_view path) { content_.genres.SetGenreTable(path); }
    void SetGenreSection(std::u16string_view name) { content_.genres.SetGenreSection(name); }
    const GenreTable& genres() const { return content_.genres; }

    // Where the music comes from. A list that is fed by a media library replaces these.
    MusicLibrary& library() { return library_; }
    const MusicLibrary& library() const { return library_; }
    /// Returns whether a load runs now.
    virtual bool LoadCache(const CachePaths& paths);
    virtual DWORD SaveCache(const CachePaths& paths) { return library_.SaveCache(paths); }
    virtual void Scan() { library_.Scan(content_.filter); }
    virtual void RequestStop() { library_.RequestStop(); }
    virtual void StopScanAndWait() { library_.StopScanAndWait(); }
    virtual void StopAll() { library_.stopAll(); }
    virtual bool IsBusy() const {
        return IsCacheLoading() || IsScanRunning() || library_.isAdding();
    }
    virtual bool IsMediaLibraryList() const { return false; }
    bool IsCacheLoading() const { return library_.IsCacheLoading(); }
    bool IsScanRunning() const { return library_.IsScanRunning(); }
    /// Those of the selected songs that have gone leave the list, once their disk has told.
    void forgetMissing();
    /// Makes all rows anew from the cache, as the filter wants it now. Open groups stay open.
    void Refilter();

  protected:
    const MessageMap& messages() const override;
    /// Files must stay below their groups.
    bool sortsOnClick() const override { return false; }

    // What the library tells. The rows are brought up to date, then the owner hears it.
    void OnCacheLoaded() override;
    void OnScanStarted() override;
    void OnScanFinished(const ScanCounts& counts, bool) override;
    FileJudge fileJudge() override { return owner_.fileJudge(); }
    void OnProgress(FindProgress& progress) override;
    bool QueryStop() override { return owner_.QueryStop(); }
    void OnPlaylistRefreshStarted() override { owner_.OnPlaylistRefreshStarted(); }
    void OnScanFoldersMissing() override { owner_.OnScanFoldersMissing(); }
    void OnFilesChanged() override;
    void OnPlaylistRefreshFinished() override;

  private:
    bool showsDrive(char16_t letter) const;
    void SaveLocationRows();
    void FillLocation();
    bool hasSongs() const;
    void showFilesOf(int row);
    /// Once it is known to be current, or has been read again.
    void openPlaylist(const std::u16string& path);
    /// -1 for what is not listed.
    int rowOf(std::u16string_view playlist) const;
    void tellDriveView(bool entered) const;

    Answer OnDestroy();
    Answer OnSize();
    Answer OnKeyDown(int key);
    Answer OnLButtonDown(unsigned, POINT at);

    SndFindListener& owner_;
    CFileList inner_;

    Location location_ = Location::artists;
    LocationRows content_;
    char16_t driveLetter_ = 0;
    bool showsDrives_ = false;
    bool wantsSizeColumn_ = true;
    /// It opens when it has been read again.
    std::u16string awaitedPlaylist_;

    MusicLibrary library_{*this};
};

}  // namespace tovan::launcher
