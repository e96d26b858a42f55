#pragma once

#include <vector>

#include "launcher/core/task_objects/hub_panes.h"
#include "launcher/core/task_objects/task_paths.h"
#include "launcher/core/tasks/outcome.h"
#include "launcher/hubapi/interfaces/drive_use.h"
#include "launcher/hubapi/interfaces/reports.h"
#include "launcher/projects/project.h"

namespace tovan::launcher {

class HubControlArea;
class TaskMgr;
struct PluginTaskInfo;

/// A plug-in's hold on the launcher's window for one task. It keeps the TPLT_, TPST_ and TPBT_
/// properties and those of `ui_prop`, which the launcher reads as `ui.GetBool(TPBT_Running)`; only
/// TPBT_Modified and kProjectFile belong to the project.
class HubTaskUI final : public ComObject<IHubTaskUI2, IHubDriveUse, IHubReports>,
                        public PropChangeNotifier {
  public:
    /// An entry of the task's own in the destination box.
    struct DestinationItem {
        std::u16string text;
        std::u16string data;
        /// Behind the drives.
        bool insertAfter = false;
    };

    /// The player's hold on a drive. No task gets the drive while this lives.
    class PathClaim {
      public:
        PathClaim(HubTaskUI& holder, std::u16string_view path) : holder_(&holder), path_(path) {}
        PathClaim(PathClaim&&) = default;
        ~PathClaim() {
            if (holder_) holder_->ReleasePath(path_);
        }

      private:
        ComPtr<HubTaskUI> holder_;
        std::u16string path_;
    };

    /// While this lives, the plug-in opens or saves the project of that file. It may not be the
    /// task's yet, nor ever become it.
    class ProjectInHand {
      public:
        ProjectInHand(HubTaskUI& ui, std::u16string_view file) : ui_(&ui) { ui.fileInHand_ = file; }
        ProjectInHand(const ProjectInHand&) = delete;
        ~ProjectInHand() { ui_->fileInHand_.reset(); }

      private:
        const ComPtr<HubTaskUI> ui_;
    };

    explicit HubTaskUI(TaskMgr& tasks);
    ~HubTaskUI() override;

    HRESULT get_ErrorPane(ComPtr<IHubErrorPane>* pane) override;
    HRESULT get_ProgressPane(ComPtr<IHubProgressPane>* pane) override;
    HRESULT get_CompletePane(ComPtr<IHubCompletePane>* pane) override;
    HRESULT get_ControlArea(ComPtr<IHubControlArea>* area) override;
    HRESULT FindChildXMLWindow(std::u16string_view windowId, GUID id,
                               ComPtr<IUnknown>* object) override;
    HRESULT SendTaskCmd(TaskCmdType command) override;

    HRESULT SetPropertyLong(TaskUIPropertyLongType id, LONG value) override;
    HRESULT GetPropertyLong(TaskUIPropertyLongType id, LONG fallback, LONG* value) override;
    HRESULT SetPropertyString(TaskUIPropertyStringType id, std::u16string_view value) override;
    HRESULT GetPropertyString(TaskUIPropertyStringType id, std::u16string_view fallback,
                              BSTR* value) override;
    HRESULT SetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL value) override;
    HRESULT GetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL fallback,
                            VARIANT_BOOL* value) override;
    HRESULT SetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& value) override;
    HRESULT GetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& fallback,
                               VARIANT* value) override;

    HRESULT UsePath(std::u16string_view path, BSTR* owner, VARIANT_BOOL* ok) override;
    HRESULT UnusePath(std::u16string_view path) override;
    HRESULT UnusePaths() override;
    HRESULT GetOtherUser(std::u16string_view drive, BSTR* task) override;
    HRESULT AwaitDisc(std::u16string_view drive, IUnknown* disc) override;

    HRESULT Tell(RunEnd end, std::u16string_view text, VARIANT_BOOL isNews,
                 ComPtr<IHubReport>* report) override;

    HRESULT AddDestinationItem(VARIANT_BOOL afterDrives, std::u16string_view text,
                               std::u16string_view data) override;
    HRESULT RemoveDestinationItem(std::u16string_view text) override;
    HRESULT RefreshDestinationItems() override;

    // For the launcher itself
    NotifierType GetNotifierType() const override { return NotifierType::taskUI; }
    void Attach(TaskElement* task) override;
    /// The task manager ends; a plug-in that keeps this object talks to nobody from now on.
    void disconnect();

    HubProgressPane& progressPane() const { return *progressPane_; }
    HubCompletePane& completePane() const { return *completePane_; }
    HubErrorPane& errorPane() const { return *errorPane_; }
    HubControlArea& controlArea() const;
    const Project& project() const { return project_; }
    /// For TaskMgr::setProject().
    Project exchangeProject(Project project) { return std::exchange(project_, std::move(project)); }
    /// Whether the user would lose work that could be saved.
    bool hasUnsavedProject() const;

    /// Of the run that a pane tells of now.
    std::optional<Outcome> outcome() const;
    /// Whether the task's own window is to be seen.
    bool IsNoPaneShowing() const;
    /// Whether that window can be used.
    bool takesInput() const;
    /// Whether a press of the big button has an effect. All that shows the button goes by this.
    bool canStart() const;
    const std::vector<DestinationItem>& destinations() const { return destinations_; }

    /// Nothing, and in `owner` who has it, when the path is taken.
    [[nodiscard]] std::optional<PathClaim> ClaimPath(std::u16string_view path,
                                                     std::u16string& owner);
    /// Whether this task, or the player for it, has the path.
    bool hasTaken(std::u16string_view path) const { return paths_.get(path).isTaken(); }
    /// Whether it is the player that has it.
    bool playsFrom(std::u16string_view path) const { return paths_.get(path).usedByPlayer; }
    /// The task, this or another, that has taken the path; null when it is free.
    const PluginTaskInfo* FindPathOwner(std::u16string_view path) const;
    /// That task's name, or the player's when it plays for the task.
    std::optional<std::u16string> GetPathOwnerName(std::u16string_view path) const;
    /// The name of another task that works with the drive; nothing when there is none.
    std::optional<std::u16string> otherUserOf(std::u16string_view drive) const;

    /// Whether the task waits for the drive to read that disc, or one that cannot be told from it.
    bool awaitsDisc(std::u16string_view drive, IUnknown* disc) const;

    /// How the project fits a destination.
    bool isOverfull() const { return capacityAt(GetString(TPST_CurrentPath)).isOverfull(); }
    Capacity capacityAt(std::u16string_view path) const { return paths_.get(path).capacity; }
    void setCapacity(std::u16string_view path, const Capacity& capacity);

  private:
    class Report;

    bool isStarting() const;
    std::vector<PropChangeNotifier*> parts() const;
    void setUsed(std::u16string_view path, bool used);
    void ReleasePath(std::u16string_view path);

    TaskMgr* tasks_;
    Project project_;
    std::optional<std::u16string> fileInHand_;
    TaskPaths paths_;
    std::vector<DestinationItem> destinations_;
    const ComPtr<HubProgressPane> progressPane_;
    const ComPtr<HubCompletePane> completePane_;
    const ComPtr<HubErrorPane> errorPane_;
    const ComPtr<HubControlArea> controlArea_;
};

}  // namespace tovan::launcher
