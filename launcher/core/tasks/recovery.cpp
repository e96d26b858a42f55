#include "launcher/core/tasks/recovery.h"

#include <algorithm>
#include <set>

#include "launcher/core/config/mru_config.h"
#include "launcher/core/home_claim.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/kept_room.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/kept_text.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/projects/task_file.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/held_file.h"
#include "platform/system/host_folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// Of the language library. %1: the task, %2: the file.
constexpr int kNotRecovered = 41102;
// %1: the task.
constexpr int kNotKept = 41109;
constexpr int kWithoutDisc = 41110;
constexpr int kWithoutLastChanges = 41111;

std::u16string usualFolder() {
    return joinPath(GetAppDataFolder(), u"Unsaved");
}

/// For a launcher that cannot have the usual one. No other has the same runtime folder on the same
/// computer.
std::u16string folderApart() {
    std::string session = machineId() + runtimeFolder().native();
    std::ranges::replace(session, '/', '-');
    return usualFolder() + u" " + fromUtf8(session);
}

/// An ordinary project file.
std::u16string copyOf(const GUID& task) {
    return joinPath(folderOfKeptCopies(), StringFromGUID2(task) + u".zembo");
}

/// Beside the copy, what Project::recoveredFrom() needs of the session before.
std::u16string originFileOf(std::u16string_view copy) {
    return withExtension(copy, u".origin");
}

/// Beside a copy that lacks something, or in its place: the next start tells of it. An empty one
/// stands for the last changes, and finds room on any disk.
std::u16string lackFileOf(std::u16string_view copy) {
    return withExtension(copy, u".lack");
}
constexpr std::u16string_view kLacksChanges = u"";
constexpr std::u16string_view kLacksDisc = u"CD";

KeptRoom room() {
    return KeptRoom(joinPath(folderOfKeptCopies(), u"reserve"));
}

/// The tasks whose projects are being reopened, once for each start that has come to no proper end
/// since. If the program crashes over one, it must not do so at every start. But it may also have
/// been killed, or the power gone.
std::u16string attempts() {
    return joinPath(folderOfKeptCopies(), u"reopening");
}
constexpr int kMostAttempts = 2;

bool mayTryAgain(const GUID& task) {
    const std::u16string tried = readKeptText(attempts()).value_or(u"");
    return std::ranges::count(split(tried, u"\n"), StringFromGUID2(task)) < kMostAttempts;
}

void noteAttempt(const GUID& task) {
    const std::u16string tried = readKeptText(attempts()).value_or(u"");
    const bool isNoted =
        room().write([&] { return keepText(attempts(), tried + StringFromGUID2(task) + u"\n"); });
    if (!isNoted) LogMessage(u"Unsaved projects are reopened on a full disk.");
}

bool keep(TaskMgr& tasks, const GUID& task) {
    CreateDirectory(folderOfKeptCopies());
    const auto draft = draftProject(tasks, task, joinPath(folderOfKeptCopies(), u"writing.tmp"));
    if (!draft || !makeKeptCopy(*draft)) return false;
    // The session may go on.
    tasks.setProject(task, draft->project.keptIn(draft->copy, draft->isWhole));
    return true;
}

bool recover(TaskMgr& tasks, const GUID& task) {
    noteAttempt(task);
    const std::u16string copy = copyOf(task);
    std::u16string data;
    GUID writer;
    if (FAILED(TaskFile::Load(copy, data, writer))) return false;
    Project project = projectInKeptCopy(copy);
    const HubTaskUI::ProjectInHand inHand(*tasks.GetTaskUI(task), project.file());
    const bool taken = writer == task && tasks.CreateTaskWindow(task) &&
                       tasks.sendCommand(task, CT_LoadProject, VARIANT(BSTR(data)));
    DeleteFile(data);
    if (!taken) return false;

    if (!project.file().empty())
        tasks.GetTaskUI(task)->SetString(TPST_TaskFile, fileName(project.file()));
    tasks.setProject(task, std::move(project));
    return true;
}

void tellWhatLacks(const FullTaskElement& task, bool hasCopy) {
    const std::u16string file = lackFileOf(copyOf(task.guid));
    const auto lack = readKeptText(file);
    if (!lack) return;
    const int text = !hasCopy ? kNotKept : *lack == kLacksDisc ? kWithoutDisc : kWithoutLastChanges;
    const LateDialog message{.text = FormatMessage(LoadResString(text), {task.displayName})};
    if (askLate(message, MB_OK | MB_ICONWARNING) == IDOK) DeleteFile(file);
}

void noteLack(std::u16string_view copy, std::u16string_view lack) {
    if (!keepText(lackFileOf(copy), lack)) LogMessage(u"Nobody will hear what %s lacks.", copy);
}

void deleteFilesOf(std::u16string_view copy) {
    DeleteFile(copy);
    DeleteFile(originFileOf(copy));
    DeleteFile(lackFileOf(copy));
}

bool moveKeptCopy(std::u16string_view from, std::u16string_view to) {
    if (!MoveFile(from, to)) return false;
    MoveFile(originFileOf(from), originFileOf(to));
    MoveFile(lackFileOf(from), lackFileOf(to));
    return true;
}

bool hasCopy(const GUID& task) {
    return GetFileAttributes(copyOf(task)) || GetFileAttributes(typedCopyOf(task));
}

/// What a session has left there comes back once there is room for it in the usual folder.
void fetchCopyFromApart(const GUID& task) {
    if (HomeClaim::keepsCopiesApart() || hasCopy(task)) return;
    CreateDirectory(folderOfKeptCopies());
    for (const std::u16string& copy : {typedCopyOf(task), copyOf(task)}) {
        const std::u16string apart = joinPath(folderApart(), fileName(copy));
        if (!moveKeptCopy(apart, copy)) MoveFile(lackFileOf(apart), lackFileOf(copy));
    }
}

/// For a copy that the user is to find among others.
std::u16string freePlaceFor(const std::u16string& name) {
    const std::u16string wanted = joinPath(folderOfKeptCopies(), name + u".zembo");
    std::u16string place = wanted;
    for (int number = 2; GetFileAttributes(place); ++number) {
        place = format(u"%s (%d).zembo", withExtension(wanted, u""), number);
    }
    return place;
}

/// Its files may only be out of reach for now. Under a new name it neither fails at every start,
/// nor does the next copy take its place.
void setAside(TaskMgr& tasks, const FullTaskElement& task) {
    const std::u16string copy = copyOf(task.guid);
    const std::u16string file = projectInKeptCopy(copy).file();
    const std::u16string aside =
        freePlaceFor(file.empty() ? task.displayName : withExtension(fileName(file), u""));
    const bool moved = moveKeptCopy(copy, aside);
    const std::u16string& place = moved ? aside : copy;
    // Nobody would look for it in that folder.
    GetSuite().recentProjects().Add(place);
    if (const auto& frame = tasks.shell().projectFrame) frame->PostUpdateRecentMenu();
    tellLate(FormatMessage(LoadResString(kNotRecovered), {task.displayName, shownPath(place)}),
             MB_ICONWARNING);
}

std::vector<const FullTaskElement*> allOf(const TaskMgr& tasks) {
    std::vector<const FullTaskElement*> all;
    for (const CategoryTasks& category : tasks.categories()) {
        all.insert(all.end(), category.tasks.begin(), category.tasks.end());
    }
    return all;
}

/// Nobody would look for them in that folder, so those that other projects have driven from the
/// menu come back to it until the user has decided.
void offerCopiesSetAside(const TaskMgr& tasks) {
    std::set<std::u16string> others;
    for (const FullTaskElement* task : allOf(tasks)) {
        others.insert({fileName(copyOf(task->guid)), fileName(typedCopyOf(task->guid))});
    }
    MRUConfig& recent = GetSuite().recentProjects();
    // Both are the same for a launcher that keeps its copies apart.
    for (const std::u16string& folder : std::set{folderOfKeptCopies(), folderApart()}) {
        for (const FileEntry& entry : FindFiles(joinPath(folder, u"*.zembo"))) {
            const std::u16string copy = behindLinks(joinPath(folder, entry.name));
            if (!others.contains(entry.name) && !std::ranges::count(recent.GetList(), copy))
                recent.Add(copy);
        }
    }
}

bool keepUnsaved(TaskMgr& tasks, const FullTaskElement& task) {
    if (!tasks.projectWatch().wouldLoseWork(task.guid)) return true;
    const HubTaskUI& ui = *tasks.GetTaskUI(task.guid);
    // All of it is still in the copy from which it is being opened.
    if (ui.GetBool(kIsOpeningProject) || isKeptForNextStart(task.guid, ui.project())) return true;
    // The plug-in needs room as well.
    if (room().write([&] { return keep(tasks, task.guid); })) return true;
    LogMessage(u"The unsaved project of %s could not be kept.", task.displayName);
    return false;
}

void giveUp(TaskMgr& tasks, const GUID& task) {
    deleteKeptCopy(tasks.GetTaskUI(task)->project().keptCopy());
    // It may just have been made.
    deleteKeptCopy(copyOf(task));
    deleteTypedCopy(task);
}

}  // namespace

std::u16string folderOfKeptCopies() {
    return HomeClaim::keepsCopiesApart() ? folderApart() : usualFolder();
}

std::u16string typedCopyOf(const GUID& task) {
    return withExtension(copyOf(task), u".typed.zembo");
}

std::optional<ProjectDraft> draftProject(TaskMgr& tasks, const GUID& task,
                                         const std::u16string& data) {
    const Project project = tasks.GetTaskUI(task)->project();
    const bool isWritten = tasks.sendCommand(task, CT_SaveProject, VARIANT(BSTR(data)));
    // If not, the plug-in calls it changed again.
    const bool isWhole = tasks.GetTaskUI(task)->project().hasSameContent(project);
    // Or it takes what it has written for saved.
    tasks.setProject(task, project);
    if (isWritten) return ProjectDraft{task, project, isWhole, data, copyOf(task)};
    DeleteFile(data);
    noteLack(copyOf(task), kLacksChanges);
    return std::nullopt;
}

bool keepRoomForCopies() {
    CreateDirectory(folderOfKeptCopies());
    return room().keep();
}

bool makeKeptCopy(const ProjectDraft& draft) {
    const bool isMade = room().write([&] {
        return keepText(originFileOf(draft.copy), draft.project.origin()) &&
               SUCCEEDED(TaskFile::Save(draft.task, draft.data, draft.copy));
    });
    if (isMade && draft.isWhole) {
        DeleteFile(lackFileOf(draft.copy));
    } else {
        noteLack(draft.copy, isMade ? kLacksDisc : kLacksChanges);
    }
    // For the next one, and for what the plug-in writes at the end of the session.
    if (const auto made = FindFiles(draft.copy); isMade && !made.empty())
        room().keep(std::max(KeptRoom::kUsual, 3 * made.front().size));
    DeleteFile(draft.data);
    return isMade;
}

void deleteTypedCopy(const GUID& task) {
    deleteFilesOf(typedCopyOf(task));
}

void forgetLack(const GUID& task) {
    DeleteFile(lackFileOf(copyOf(task)));
}

void keepUnsavedProjects(TaskMgr& tasks) {
    tasks.changeKeeper().stop();
    for (const FullTaskElement* task : allOf(tasks)) {
        // What was being typed is in the project by now, unless a dialog is open and the session
        // may go on.
        if (keepUnsaved(tasks, *task) && !TextEntry::isOpen()) deleteTypedCopy(task->guid);
    }
    if (TextEntry::isOpen()) tasks.changeKeeper().followTyping();
}

void keepRecoveredProjects(TaskMgr& tasks) {
    tasks.changeKeeper().stop();
    for (const FullTaskElement* task : allOf(tasks)) {
        const bool isUnsaved = tasks.projectWatch().wouldLoseWork(task->guid);
        const Project& project = tasks.GetTaskUI(task->guid)->project();
        const bool isUndecided = project.isRecovered() || (isUnsaved && project.hasLostItsFile());
        isUndecided ? void(keepUnsaved(tasks, *task)) : giveUp(tasks, task->guid);
    }
}

void keepUndecidedProjects(TaskMgr& tasks, const std::set<GUID>& givenUp) {
    tasks.changeKeeper().stop();
    for (const FullTaskElement* task : allOf(tasks)) {
        const bool isUndecided =
            !givenUp.contains(task->guid) && tasks.projectWatch().wouldLoseWork(task->guid);
        isUndecided ? void(keepUnsaved(tasks, *task)) : giveUp(tasks, task->guid);
    }
}

std::optional<GUID> recoverProjects(TaskMgr& tasks) {
    std::optional<GUID> recovered;
    for (const FullTaskElement* task : allOf(tasks)) {
        fetchCopyFromApart(task->guid);
        if (GetFileAttributes(typedCopyOf(task->guid))) {
            deleteFilesOf(copyOf(task->guid));
            moveKeptCopy(typedCopyOf(task->guid), copyOf(task->guid));
        }
        if (!GetFileAttributes(copyOf(task->guid))) {
            tellWhatLacks(*task, false);
        } else if (mayTryAgain(task->guid) && recover(tasks, task->guid)) {
            recovered = recovered.value_or(task->guid);
            tellWhatLacks(*task, true);
        } else {
            setAside(tasks, *task);
        }
    }
    offerCopiesSetAside(tasks);
    tasks.changeKeeper().begin();
    tasks.projectWatch().begin();
    return recovered;
}

void endRecovery() {
    DeleteFile(attempts());
}

bool isKeptForNextStart(const GUID& task, const Project& project) {
    // One that was set aside is not reopened from there.
    return !project.needsKeeping() && project.keptCopy() == copyOf(task);
}

bool isKeptCopy(std::u16string_view project) {
    const std::u16string folder = parentFolder(project);
    return equalIgnoringCase(folder, usualFolder()) || equalIgnoringCase(folder, folderApart());
}

Project projectInKeptCopy(std::u16string_view copy) {
    return Project::recoveredFrom(copy, readKeptText(originFileOf(copy)).value_or(u""));
}

void leaveKeptCopy(TaskMgr& tasks, const GUID& task, std::u16string_view copy) {
    if (copy == copyOf(task)) setAside(tasks, *tasks.GetFullTaskElement(task));
}

void deleteKeptCopy(std::u16string_view copy) {
    if (copy.empty()) return;
    deleteFilesOf(copy);
    GetSuite().recentProjects().Remove(copy);
}

}  // namespace tovan::launcher
