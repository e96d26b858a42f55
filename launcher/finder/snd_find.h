#pragma once

#include "launcher/finder/audio_list_ctrl.h"
#include "launcher/finder/popup_tip.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/controls/combo_box.h"

namespace tovan::launcher {

// What the finder tells its parent
struct NMFINDERFILE : NMHDR {
    std::u16string path;
};
struct NMFINDERMENU : NMHDR {
    FileMenuItem item{};
};
struct NMFINDERSELECTION : NMHDR {
    SelectionCounts counts;
};
struct NMFINDERDRIVE : NMHDR {
    char16_t letter = 0;
};
inline constexpr NotifyCode<NMFINDERFILE> SFN_ACTIVATED{-1203};
inline constexpr NotifyCode<NMFINDERMENU> SFN_MENUCHOSEN{-1206};
inline constexpr NotifyCode<NMFINDERSELECTION> SFN_SELECTIONCHANGED{-1207};
inline constexpr NotifyCode<NMHDR> SFN_LOCATIONCHANGED{-1208};
inline constexpr NotifyCode<NMFINDERDRIVE> SFN_DRIVEENTERED{-1209};
inline constexpr NotifyCode<NMFINDERDRIVE> SFN_DRIVELEFT{-1210};
/// The user wants another disc image in that drive.
inline constexpr NotifyCode<NMFINDERDRIVE> SFN_IMAGEWANTED{-1211};

/// The audio finder, "sndFind": a box to choose the location, the list below it, and a line that
/// says why the list is empty. Its element may name a "font", and the pictures "closedIcon",
/// "openIcon" and "fileIcon".
class SndFind : public XMLWindowImpl, public SndFindListener {
  public:
    /// Why the list is empty; `allHidden` by the filter.
    enum class Status { emptyDrive, loading, noMusic, noPlaylists, allHidden };

    ~SndFind() override;
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    int GetControlId() const { return 10003; }

    /// It must outlive the window.
    void setOwner(SndFindListener& owner) { owner_ = &owner; }
    CAudioListCtrl& list() const { return *list_; }
    ComboBox locationBox() const { return box_; }
    HWND statusBox() const { return tip_; }

    /// The location cannot be chosen meanwhile.
    bool LoadCache(const CachePaths& paths);
    /// Ends a load for good, and shows what it has brought so far.
    void stopLoading();
    DWORD SaveCache(const CachePaths& paths) { return list_->SaveCache(paths); }
    void SetScanFolders(bool allFixedDrives, std::u16string_view folder);

    void SetLocation(Location location);
    Location GetLocation() const { return list_->location(); }
    /// The image recorder is a place to look in only while it has an image with music.
    static bool offersDrive(std::u16string_view path);
    void FillLocationCombo();

    void SetStatusText(std::u16string_view text, COLORREF color, Status which);
    /// With the text that fits the moment.
    void UpdateStatusText(bool show);
    void HideStatusText() { UpdateStatusText(false); }
    /// Shows it if the list has nothing.
    void refreshStatusText();

    void SetGenreSection(std::u16string_view name) { list_->SetGenreSection(name); }
    void SetUnknownGroupLabel(Location location, std::u16string_view text) {
        list_->SetUnknownGroupLabel(location, text);
    }
    void SetColumnTitle(FileColumn column, std::u16string_view text) {
        list_->SetColumnText(column, text);
    }
    void SetMenuItemText(FileMenuItem item, std::u16string_view text) {
        list_->SetMenuItemText(item, text);
    }

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    struct StatusText {
        std::u16string text;
        COLORREF color = 0;
    };

    void OnCacheLoaded() override;
    void OnScanStarted() override;
    void OnScanFinished(const ScanCounts& counts, bool anythingShown) override;
    void OnScanFoldersMissing() override;
    void OnFilesChanged() override;
    FileJudge fileJudge() override;
    void OnProgress(FindProgress& progress) override;
    bool QueryStop() override { return owner_ && owner_->QueryStop(); }
    void OnPlaylistRefreshStarted() override;
    void OnPlaylistRefreshFinished() override;

    void CreateList();
    void createLocationBox();
    void addImageChoice(char16_t letter);
    void selectLocationInBox();
    Status currentStatus() const;
    void layOut();
    template <class Record>
    void notify(NotifyCode<Record> code, Record record = {});

    LRESULT OnCreate();
    Answer OnDestroy();
    LRESULT OnSize();
    void OnSetFocus();
    void OnSetFont(const Font& font);
    void OnBoxChanged();
    void OnBoxClosed();
    void OnBoxChosen();
    void OnLocationChosen();
    void OnFileActivated(const MSG& message);
    void OnFilesDragged() { list_->forgetMissing(); }
    void OnMenuChosen(const MSG& message);
    void OnSelectionChanged(const MSG& message);
    void OnDriveViewChanged(const MSG& message);

    SndFindListener* owner_ = nullptr;
    ref_ptr<CAudioListCtrl> list_;
    ComboBox box_;
    bool choicePending_ = false;
    CPopupTip tip_;
    std::map<Status, StatusText> statusTexts_;
    Font font_;
};

}  // namespace tovan::launcher
