#pragma once

#include "launcher/core/player.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/tasks/task_listeners.h"
#include "launcher/finder/snd_find.h"
#include "launcher/panes/quick_find/quick_find_drives.h"
#include "launcher/panes/quick_find/quick_find_music.h"
#include "launcher/panes/quick_find/width_grip.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

/// The pane at the right of a task in which the user finds music and hands it to that task. There
/// is one for all tasks; condensed, only a button in the task's corner is left of it.
class TaskQuickFind : public TaskPane,
                      public QuickFindPane,
                      public QuickFindList,
                      public TaskWindowNotify,
                      public PropChangeListener,
                      private QuickFindMusic::Listener,
                      private QuickFindDrives::Listener {
  public:
    ~TaskQuickFind() override;
    void Attach(TaskElement* task) override;
    /// The parent's size decides how wide it may be.
    RECT CalcRect(const RECT& parent) override;

    bool IsEnabled() const override { return music_->isAvailable(); }
    void SetExpanded(const GUID& task, bool expanded) override;
    bool IsExpanded(const GUID& task) const override;
    void SetVisible(const GUID& task, bool visible) override;
    void EnableAudioCDView(const GUID& task, bool enable) override;
    void ShowFileSizes(const GUID& task, bool show) override;
    void hideShorterThan(int seconds) override;
    void setScanEntireSystem(bool everything) override { music_->setScansEntireSystem(everything); }
    void SetScanPath(std::u16string_view path) override { music_->setScanPath(path); }
    /// The engine's own setting decides that.
    void enableCdLookup(bool) override {}
    void SetCDDrive(IUnknown& drive) override;
    void ShowSettings() override;
    void stopScan() override { music_->stopScan(); }
    void stopLoad() override { finder_->stopLoading(); }
    bool IsScanRunning() const override { return list().IsScanRunning(); }
    bool IsCacheLoading() const override { return list().IsCacheLoading(); }
    void AddFile(std::u16string_view path) override { music_->add(path); }
    bool hasAudioFiles() const override { return !music_->isEmpty(); }

    bool IsListFocused() const override { return list().HasFocus(); }
    bool IsListWindow(HWND window) const override { return list().isOwnWindow(window); }
    void PlaySelected() override;

    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag&, PropertyId id) override;

    SndFind& finder() const { return *finder_; }

  protected:
    const MessageMap& messages() const override;

  private:
    struct Settings {
        bool visible = false;
        bool expanded = false;
        /// Drives are offered unless it says no, but a new CD is shown only when it says yes.
        std::optional<bool> offersAudioCds;
        bool showsFileSizes = true;
    };

    CAudioListCtrl& list() const { return finder_->list(); }
    Settings GetSetting(const GUID& task) const;
    /// Those of a hidden pane while no task is active, or while its run or outcome covers it.
    Settings currentSettings() const;

    void describeFinder();

    void ApplyTaskSettings(const GUID& task);
    void arrange();
    void UpdateControls();
    /// Below the search, if that goes on.
    void placeList();
    void UpdateSelectionButtons(SelectionCounts selected);
    /// False when the task is not to be disturbed.
    bool expandForUser(bool expanded);
    void Expand();
    void Condense();

    void AddSelected();
    std::u16string GetSelectedFile() const;
    void cancelScan();
    void offerFirstScan();

    void cacheLoaded() override;
    void scanStarted() override;
    void scanProgressed(const FindProgress& progress) override;
    void scanFinished() override;

    void audioCdInserted(char16_t letter) override;
    void requestedDriveGone() override;

    LRESULT OnCreate();
    Answer OnDestroy();
    void OnTimer(WPARAM id);
    void OnLButtonDown(unsigned, POINT at) { grip_.press(at); }
    void OnMouseMove(unsigned, POINT at);
    void OnDragEnd() { grip_.release(); }
    Answer OnSetCursor(HWND hit);
    void OnMenuChosen(const NMFINDERMENU& chosen);
    void OnSelectionChanged(const NMFINDERSELECTION& now) { UpdateSelectionButtons(now.counts); }
    void OnLocationChanged();
    void OnImageWanted(const NMFINDERDRIVE& wanted);

    SndFind* finder_ = nullptr;
    std::optional<QuickFindMusic> music_;
    std::optional<QuickFindDrives> drives_;
    WidthGrip grip_{*this};
    Subscription notifications_;
    Subscription changes_;
    TaskMap<Settings> settings_;

    /// The question of the first visit stands in place of the list.
    bool offersScan_ = false;
    /// Only disks that sleep are left, be it to search or to look whether their music is still
    /// there. What is known can be used meanwhile.
    bool showsFound_ = false;
    int topOfList_ = 0;
    GUID firstRunTask_;
};

}  // namespace tovan::launcher
