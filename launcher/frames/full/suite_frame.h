#pragma once

#include <memory>
#include <optional>
#include <set>

#include "launcher/core/shell.h"
#include "launcher/frames/frame_base.h"
#include "launcher/frames/frame_placement.h"
#include "launcher/frames/full/busy_guard.h"
#include "launcher/frames/full/handed_over_files.h"
#include "launcher/frames/full/main_menu.h"
#include "launcher/frames/full/project_files.h"
#include "platform/controls/command_bar.h"

namespace tovan::launcher {

class PlayerSession;
class SuiteView;

/// The launcher's main window. It has no border of the system's: the skin shapes it, and its view
/// is its caption. Closing it ends the program's message loop.
class SuiteFrame final : public FrameBase, public ProjectFrame {
  public:
    /// Of the message loop.
    static constexpr int kExitCode = 1;

    SuiteFrame();
    ~SuiteFrame() override;

    // Start-up, in this order. The mini-mode frame is made before the last step.
    /// Hidden, where it stood last time.
    HWND Create();
    void RestoreMaximizedState();
    void ShowStartTask();

    SuiteView& view() const { return *view_; }
    ProjectFiles& projects() { return *projects_; }
    bool IsIdle() const;

    /// While a pop-up of its own has the focus.
    void SetKeepActiveLook(bool keep);
    void BuildEjectMenu();
    void announceDrive(std::u16string_view path) { busyGuard_->announceDrive(path); }

    void SwitchToTask(const TaskElement& task) override { projects_->SwitchToTask(task); }
    void PostUpdateRecentMenu() override;
    bool isClosing() const override { return closing_; }
    bool isEnding() const override;

  private:
    const MessageMap& messages() const override;
    bool PreTranslateMessage(MSG& message);
    static SizeLimits GetSkinMinMax();

    LRESULT OnCreate();
    void OnClose() { close(true); }
    void OnCloseForLogOff() { close(false); }
    void OnEndSession(WPARAM ends);
    void OnDestroy();
    LRESULT OnSize(SizeKind kind, SIZE client);
    void OnGetMinMaxInfo(MINMAXINFO& info);
    LRESULT OnCtlColor(DC& dc);
    Answer OnSetText(std::u16string_view text);
    Answer OnNcActivate(bool active);
    Answer OnButtonDown(const MSG& message);
    Answer OnMenuSelect(int item, UINT flags, HMENU opened);
    bool OnHelpKey();

    bool OnQueryEndSession(WPARAM, LPARAM reason) { return busyGuard_->mayEndSession(reason); }
    LRESULT OnPowerBroadcast(WPARAM event);
    void OnSessionChange(WPARAM event);
    LRESULT OnDeviceChange(WPARAM event) { return busyGuard_->answerDeviceEvent(event); }

    /// Nobody has asked it to end, or its user has decided against that.
    bool isStaying() const;
    bool OnHandedOverFile();
    bool OnRunSchedule(WPARAM id);
    bool OnAskWhetherElsewhere(WPARAM x11, LPARAM wayland);
    bool BuildRecentMenu();

    void OnCommand(int id);
    void OnCommandRange(int id);
    void OnToggleCategoryMode();

    bool CreateSuiteView();
    void createCommandBar();
    void BuildMenus();
    void selectStartTask(std::optional<GUID> recovered);
    void toggleFakeOperation();
    /// By its user's choice, or since they log off.
    void close(bool isChosen);
    /// As soon as the notice has gone over which its user closes the program.
    void closeAfterNotice();
    /// Asks whoever has a say, in the order that this alone decides.
    bool mayClose();
    /// Whether a task has something to ask or to tell before the program ends, to which its user is
    /// then led. The `stopped` ones are heard on the way out.
    bool hasToSee(const std::set<GUID>& stopped);
    /// Saves what its user wants to keep. False when they would rather stay.
    bool agreesOnProjects();
    /// From here on nobody can keep it open.
    void endProgram();
    void storePlacement() const;

    const ref_ptr<TaskMgr> tasks_;
    const SizeLimits limits_;
    CommandBar commandBar_;
    Brush menuGround_;
    // From WM_CREATE on
    std::optional<MainMenu> mainMenu_;
    std::unique_ptr<PlayerSession> player_;
    std::unique_ptr<SuiteView> view_;
    std::optional<ProjectFiles> projects_;
    std::optional<HandedOverFiles> handedOver_;
    std::optional<BusyGuard> busyGuard_;

    bool keepActiveLook_ = false;
    bool hasStarted_ = false;
    /// While its user is asked what keeps the program open.
    bool closing_ = false;
    /// Nothing does any more.
    bool ending_ = false;
    /// The tasks whose unsaved work the user has given up while closing.
    std::set<GUID> givenUp_;
    Subscription subscription_;
    MessageFilter filter_;
};

}  // namespace tovan::launcher
