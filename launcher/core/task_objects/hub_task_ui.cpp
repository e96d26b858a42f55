/*
 * Keeps what a plug-in shows and says for one task, and turns its calls into property changes,
 * path marks, reports and requests to the task manager. This object and its four parts share one
 * listener and one attached task. Several answers are worked out at each call from the project,
 * the path table, the panes and the manager instead of being stored. The manager pointer becomes
 * null in disconnect(), while plug-ins may still hold this object, so code that uses it has to
 * test it first.
 */
#include "launcher/core/task_objects/hub_task_ui.h"

#include <algorithm>

#include "engine/interfaces/disc_reading.h"
#include "launcher/core/task_objects/child_objects.h"
#include "launcher/core/task_objects/hub_control_area.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

/// Of the language library: "in use by" it.
constexpr int kMusicPlayer = 41856;

}  // namespace

HubTaskUI::HubTaskUI(TaskMgr& tasks)
    : tasks_(&tasks),
      progressPane_(makeObject<HubProgressPane>()),
      completePane_(makeObject<HubCompletePane>()),
      errorPane_(makeObject<HubErrorPane>()),
      controlArea_(makeObject<HubControlArea>()) {
    SetListener(&tasks);
    // The parts report their changes to the task manager directly, not by way of this object, so
    // each needs the listener itself.
    for (PropChangeNotifier* part : parts()) part->SetListener(&tasks);
}

HubTaskUI::~HubTaskUI() = default;

// Both the constructor and Attach() go by this list. A new part has to be added here, or it gets
// neither listener nor task.
std::vector<PropChangeNotifier*> HubTaskUI::parts() const {
    return {progressPane_.get(), completePane_.get(), errorPane_.get(), controlArea_.get()};
}

void HubTaskUI::Attach(TaskElement* task) {
    // The parts come first, so they have the new task by the time this object gets it. A null task
    // detaches all five.
    for (PropChangeNotifier* part : parts()) part->Attach(task);
    TaskObject::Attach(task);
}

void HubTaskUI::disconnect() {
    // What has no task reports to nobody.
    Attach(nullptr);
    // Cleared last, so the manager is still known while the parts are detached. From here on
    // Tell() fails with E_FAIL, SendTaskCmd() does nothing and FindPathOwner() finds nobody.
    tasks_ = nullptr;
}

bool HubTaskUI::hasUnsavedProject() const {
    // A changed project alone is not enough: while the task has its save menu off, the answer is
    // false.
    return GetBool(TPBT_EnableSaveMenu) && project_.isChanged();
}

// Panes and windows

HRESULT HubTaskUI::get_ErrorPane(ComPtr<IHubErrorPane>* pane) {
    return give(pane, errorPane_);
}

HRESULT HubTaskUI::get_ProgressPane(ComPtr<IHubProgressPane>* pane) {
    return give(pane, progressPane_);
}

HRESULT HubTaskUI::get_CompletePane(ComPtr<IHubCompletePane>* pane) {
    return give(pane, completePane_);
}

HRESULT HubTaskUI::get_ControlArea(ComPtr<IHubControlArea>* area) {
    return give(area, controlArea_);
}

HubControlArea& HubTaskUI::controlArea() const {
    return *controlArea_;
}

// An error outweighs completion: with both panes shown the run counts as failed. With neither
// there is no outcome yet, even if the progress pane is up.
std::optional<Outcome> HubTaskUI::outcome() const {
    if (errorPane_->isShown()) return Outcome::failed;
    if (!completePane_->isShown()) return std::nullopt;
    return outcomeOf(completePane_->GetLong(complete_prop::kFlags));
}

bool HubTaskUI::IsNoPaneShowing() const {
    // The progress pane counts only while it covers the task; the other two count as soon as they
    // are shown.
    return !progressPane_->coversTask() && !completePane_->isShown() && !errorPane_->isShown();
}

bool HubTaskUI::takesInput() const {
    // A run that begins must find what its user saw at the click.
    return IsNoPaneShowing() && !GetBool(TPBT_LockTaskUI) && !isStarting();
}

// The button counts as enabled until the plug-in says otherwise, hence the fallback of true.
// Unlike takesInput(), this asks no pane, so a shown result does not by itself prevent the next
// start.
bool HubTaskUI::canStart() const {
    // A task at work begins nothing else, whether a pane tells of that work or not.
    return GetBool(TPBT_EnableActionBtn, true) && !GetBool(TPBT_Running) && !isStarting();
}

bool HubTaskUI::isStarting() const {
    // The test of tasks_ guards Get() too, since disconnect() takes away the task and the manager
    // together.
    return tasks_ && tasks_->news().commandOf(Get()->guid) == CT_Go;
}

HRESULT HubTaskUI::FindChildXMLWindow(std::u16string_view windowId, GUID id,
                                      ComPtr<IUnknown>* object) {
    XMLWindow* const window = tasks_ ? tasks_->GetTaskWindow(Get()->guid) : nullptr;
    return findChildObject(window, windowId, id, object);
}

HRESULT HubTaskUI::SendTaskCmd(TaskCmdType command) {
    return resultOf([&] {
        if (!tasks_) return;
        // The first two commands concern the task's project, the third the frame, which may be
        // absent. A command that matches none of the tests has no effect.
        if (command == kProjectNotOpened) tasks_->giveBackProject(Get()->guid);
        if (command == kProjectEmptied) tasks_->setProject(Get()->guid, {});
        ProjectFrame* const frame = tasks_->shell().projectFrame.get();
        if (command == TCT_New && frame) frame->SwitchToTask(*Get());
    });
}

// Properties

HRESULT HubTaskUI::SetPropertyLong(TaskUIPropertyLongType id, LONG value) {
    return change(id, value);
}

HRESULT HubTaskUI::GetPropertyLong(TaskUIPropertyLongType id, LONG fallback, LONG* value) {
    return give(value, [&] { return GetLong(id, fallback); });
}

HRESULT HubTaskUI::SetPropertyString(TaskUIPropertyStringType id, std::u16string_view value) {
    return change(id, value);
}

HRESULT HubTaskUI::GetPropertyString(TaskUIPropertyStringType id, std::u16string_view fallback,
                                     BSTR* value) {
    return give(value, [&] {
        // Worked out, so the fallback plays no part. If the project's file is "a" and a
        // ProjectInHand names "b", the answer is "b" until that object ends, then "a" again.
        if (id == kProjectFile) return BSTR(fileInHand_.value_or(project_.file()));
        return GetBSTR(id, fallback);
    });
}

HRESULT HubTaskUI::SetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL value) {
    // The modified mark lives in the project, where GetPropertyBool() reads it back. As this goes
    // round change(), the notice has to be sent here, and it is sent even if the value stays the
    // same.
    if (id != TPBT_Modified) return change(id, bool(value));
    project_.setModified(value);
    NotifyPropChange(id);
    return S_OK;
}

HRESULT HubTaskUI::GetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL fallback,
                                   VARIANT_BOOL* value) {
    return give(value, [&] {
        // These four ids ignore the fallback and whatever was stored under them. isOverfull()
        // looks at the capacity noted for the current path; the last two are false once the
        // manager is gone.
        if (id == TPBT_Modified) return project_.isChanged();
        if (id == kIsOverfull) return isOverfull();
        if (id == kProgramEnds) return tasks_ && tasks_->isEnding();
        if (id == kIsStartRefused) return tasks_ && !tasks_->mayStartAnother();
        return GetBool(id, fallback);
    });
}

HRESULT HubTaskUI::SetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& value) {
    return change(id, value);
}

HRESULT HubTaskUI::GetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& fallback,
                                      VARIANT* value) {
    return give(value, [&] { return GetVariant(id).value_or(fallback); });
}

// Paths

const PluginTaskInfo* HubTaskUI::FindPathOwner(std::u16string_view path) const {
    return tasks_ ? tasks_->FindPathOwner(path) : nullptr;
}

std::optional<std::u16string> HubTaskUI::GetPathOwnerName(std::u16string_view path) const {
    const PluginTaskInfo* const owner = FindPathOwner(path);
    if (!owner) return std::nullopt;
    // The user hears music and sees no such task at work. The mini player has no other name.
    const bool plays = owner->taskUI->playsFrom(path) || !owner->GetFullTask();
    // The full task is used only when `plays` is false, and that already proves it is not null.
    return plays ? LoadResString(kMusicPlayer) : owner->GetFullTask()->displayName;
}

std::optional<std::u16string> HubTaskUI::otherUserOf(std::u16string_view drive) const {
    // The manager decides whether another task is at the drive; only then is a name looked up,
    // through the owner of the path.
    const bool isUsed = tasks_ && tasks_->findOtherUser(Get()->guid, drive);
    return isUsed ? GetPathOwnerName(drive) : std::nullopt;
}

HRESULT HubTaskUI::GetOtherUser(std::u16string_view drive, BSTR* task) {
    return give(task, [&] { return otherUserOf(drive).value_or(u""); });
}

HRESULT HubTaskUI::AwaitDisc(std::u16string_view drive, IUnknown* disc) {
    // A later call for the same drive replaces the disc. A null disc ends the wait, because
    // awaitsDisc() then has nothing to compare.
    return resultOf([&] { paths_.edit(drive).awaitedDisc = ComPtr(disc); });
}

bool HubTaskUI::awaitsDisc(std::u16string_view drive, IUnknown* disc) const {
    const ComPtr<IUnknown> awaited = paths_.get(drive).awaitedDisc;
    if (!awaited) return false;
    // Where no disc was in, its user still had to insert it.
    const bool isKnown = mayBeSameDisc(awaited.get(), awaited.get());
    // A disc that does not even match itself cannot be told apart from others, so whatever is in
    // the drive will do. Otherwise the disc has to match the awaited one.
    return !isKnown || mayBeSameDisc(awaited.get(), disc);
}

void HubTaskUI::setCapacity(std::u16string_view path, const Capacity& capacity) {
    // The exchange stores the new value and yields the old one, so setting the same capacity twice
    // sends one notice at most.
    if (std::exchange(paths_.edit(path).capacity, capacity) != capacity)
        NotifyPropChange(ui_prop::kCapacity);
}

HRESULT HubTaskUI::UsePath(std::u16string_view path, BSTR* owner, VARIANT_BOOL* ok) {
    if (!owner || !ok) return E_POINTER;
    return resultOf([&] {
        // A free path is granted, and so is one this task already uses. It is refused if another
        // task has it or if the player has it for this task. A refusal implies a holder, so the
        // name can be taken without a test.
        const PluginTaskInfo* const holder = FindPathOwner(path);
        *ok = !holder || (holder->taskUI.get() == this && !playsFrom(path));
        *owner = *ok ? BSTR() : BSTR(*GetPathOwnerName(path));
        if (*ok) setUsed(path, true);
    });
}

HRESULT HubTaskUI::UnusePath(std::u16string_view path) {
    // Gives up the task's own use only; a hold of the player stays until its PathClaim ends.
    return resultOf([&] { setUsed(path, false); });
}

HRESULT HubTaskUI::UnusePaths() {
    return resultOf([&] {
        // One notice covers all paths given up, and there is none if the task used no path.
        if (paths_.unuseAll()) NotifyPropChange(ui_prop::kDrivesChanged);
    });
}

// Uses are not counted: after two calls of UsePath() for a path, one UnusePath() frees it. The
// second UsePath() sends no notice.
void HubTaskUI::setUsed(std::u16string_view path, bool used) {
    if (std::exchange(paths_.edit(path).used, used) != used)
        NotifyPropChange(ui_prop::kDrivesChanged);
}

std::optional<HubTaskUI::PathClaim> HubTaskUI::ClaimPath(std::u16string_view path,
                                                         std::u16string& owner) {
    // Stricter than UsePath(): a path that this very task uses is refused as well. On success
    // `owner` is left as it was.
    if (const auto name = GetPathOwnerName(path)) {
        owner = *name;
        return std::nullopt;
    }
    // Marked before the claim exists, whose destructor takes the mark back through ReleasePath().
    // The path is held only as long as the caller keeps the claim.
    paths_.edit(path).usedByPlayer = true;
    return PathClaim(*this, path);
}

void HubTaskUI::ReleasePath(std::u16string_view path) {
    // The entry itself stays, with its capacity, its awaited disc and the task's own use.
    paths_.edit(path).usedByPlayer = false;
}

// Reports

class HubTaskUI::Report final : public ComObject<IHubReport> {
  public:
    // Uses the manager without a test, so Tell() has to make sure of it first. Only a failed run
    // becomes an error; an incomplete one is entered as a result with its own flag.
    Report(HubTaskUI& ui, RunEnd end, std::u16string_view text, bool isRead)
        : ui_(&ui),
          number_(ui.tasks_->news().addReport(
              ui.Get()->guid,
              end == RunEnd::failed ? TaskNews::Kind::error : TaskNews::Kind::result, text,
              end == RunEnd::incomplete, isRead)) {}
    ~Report() override {
        // The entry in the news lasts as long as somebody holds this object, unless the manager
        // has gone before.
        if (ui_->tasks_) ui_->tasks_->news().dropReport(number_);
    }

    HRESULT PutOnPage() override {
        return resultOf([&] {
            if (ui_->tasks_) ui_->tasks_->news().putOnPage(number_);
        });
    }
    HRESULT get_Read(VARIANT_BOOL* isRead) override {
        // Without a manager the report counts as read.
        return give(isRead,
                    [&] { return !ui_->tasks_ || ui_->tasks_->news().isReportRead(number_); });
    }

  private:
    // Keeps the task's object alive for as long as the report, so that its tasks_ can still be
    // tested in the destructor.
    const ComPtr<HubTaskUI> ui_;
    const int number_;
};

HRESULT HubTaskUI::Tell(RunEnd end, std::u16string_view text, VARIANT_BOOL isNews,
                        ComPtr<IHubReport>* report) {
    if (!tasks_) return E_FAIL;
    // What is no news is entered as read already. With a null `report`, give() returns before the
    // object is made, so nothing is entered.
    return give(report, [&] { return makeObject<Report>(*this, end, text, !isNews); });
}

// Destinations

HRESULT HubTaskUI::AddDestinationItem(VARIANT_BOOL afterDrives, std::u16string_view text,
                                      std::u16string_view data) {
    return resultOf([&] {
        // Duplicates are not looked for and no notice is sent; the plug-in calls
        // RefreshDestinationItems() once its list is as it wants it.
        destinations_.push_back({std::u16string(text), std::u16string(data), afterDrives});
    });
}

HRESULT HubTaskUI::RemoveDestinationItem(std::u16string_view text) {
    // Takes out the first match only: of "Disk" and "disk", added in that order, one call removes
    // "Disk". Finding none is a success too.
    const auto found = std::ranges::find_if(
        destinations_, [&](const auto& item) { return equalIgnoringCase(item.text, text); });
    if (found != destinations_.end()) destinations_.erase(found);
    return S_OK;
}

HRESULT HubTaskUI::RefreshDestinationItems() {
    NotifyPropChange(ui_prop::kDestinationsChanged);
    return S_OK;
}

}  // namespace tovan::launcher
