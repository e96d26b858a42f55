#include "launcher/frames/full/project_files.h"

#include <algorithm>
#include <chrono>

#include "launcher/core/config/config.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/disk_wait.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/plugins/plugin_hub.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/tasks/window_title.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/scoped_flag.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_dialogs.h"
#include "launcher/frames/frame_strings.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/hub_functions.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "launcher/projects/legacy_task_file.h"
#include "launcher/projects/task_file.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

namespace {

constexpr std::u16string_view kProject = u"zembo";
constexpr std::u16string_view kFormerProject = u"tovan";
constexpr std::u16string_view kLegacyJob = u"qvj";

bool isFile(std::u16string_view path) {
    const auto attributes = path.empty() ? std::nullopt : GetFileAttributes(path);
    return attributes && !(*attributes & FILE_ATTRIBUTE_DIRECTORY);
}

/// Also one that somebody has given another name. A damaged one is known by its type.
bool isProject(std::u16string_view path) {
    return hasExtension(path, kProject) || hasExtension(path, kFormerProject) ||
           TaskFile::isOne(path);
}

bool isOfOlderType(std::u16string_view path) {
    return hasExtension(path, kFormerProject) || hasExtension(path, kLegacyJob);
}

std::optional<JobFileType> jobTypeOf(const std::u16string& path) {
    return awaitDisk([path] {
        LegacyTaskFile file;
        return file.Load(path) ? file.jobType() : JFT_Unknown;
    });
}

/// Every sentence about a file that was not opened names it, since another project may be on the
/// screen. `detail` is its second insert.
void tellNotOpened(std::u16string_view path, int why, std::u16string_view detail) {
    ShowAppMessageBox(FormatMessage(LoadResString(why), {shownName(path), detail}));
}

// %1: the name that it has or had.
constexpr int kAskSaveLost = 41114;
constexpr int kAskReplaceOther = 41128;
// Why the Save window comes, in its title. %1: the name that it had.
constexpr int kSaveLostAs = 41118;
constexpr int kSaveAwayAs = 41119;
/// %1: a file that is to be opened, %2: the project that is open.
constexpr int kMakesRoomFor = 41115;
/// The same if both are one. %2: its name.
constexpr int kOpensAgain = 41129;

/// IDNO stands for another name.
int askToOverwrite(std::u16string_view path, int question, UINT buttons) {
    return ShowAppMessageBox(
        FormatMessage(LoadResString(question), {shownName(path)}), buttons | MB_ICONQUESTION, {},
        {LoadResString(text::kButtonOverwrite), LoadResString(text::kButtonOtherName)});
}

/// Its folder tells it from others of its name.
void tellMissing(std::u16string_view path) {
    ShowAppMessageBox(FormatMessage(LoadResString(text::kFileNotFound), {shownPath(path)}));
}

/// Another project that the task has just been given, by the same click or by the start, is there
/// in a moment. With songs on a disk that sleeps it is not, and the task counts as at work.
void awaitProjectBefore(const HubTaskUI& task) {
    constexpr std::chrono::seconds kPatience(2);
    constexpr DWORD kPollMilliseconds = 50;
    const auto deadline = std::chrono::steady_clock::now() + kPatience;
    while (task.GetBool(kIsOpeningProject) && std::chrono::steady_clock::now() < deadline &&
           MessageLoop::pump(kPollMilliseconds))
        continue;
}

std::u16string productName() {
    return GetSuite().GetConfig()->GetProductName();
}

bool wantsOtherFolder() {
    return ShowAppMessageBox(
               FormatMessage(LoadResString(text::kFolderNotWritable), {productName()}),
               MB_OKCANCEL | MB_ICONWARNING, {}, {LoadResString(text::kButtonOtherFolder)}) == IDOK;
}

/// The plug-in's own part of a task file, in a temporary file.
class Unwrapped {
  public:
    Unwrapped(const std::u16string& file, bool headerOnly)
        : file_(file),
          result_(TaskFile::Load(file, path, task, headerOnly)),
          reason_(GetLastError()) {}
    Unwrapped(const Unwrapped&) = delete;
    Unwrapped& operator=(const Unwrapped&) = delete;
    ~Unwrapped() {
        if (*this) DeleteFile(path);
    }

    explicit operator bool() const { return SUCCEEDED(result_); }
    void tellWhyNot() const {
        result_ == TaskFile::kNoTaskFile
            ? tellNotOpened(file_, text::kNotAProject, productName())
            : tellNotOpened(file_, text::kProjectUnreadable, trim(systemMessage(reason_)));
    }

    std::u16string path;
    GUID task;

  private:
    const std::u16string file_;
    const HRESULT result_;
    const DWORD reason_;
};

/// Nothing when the file cannot be had; the user knows why.
std::shared_ptr<const Unwrapped> unwrap(const std::u16string& file, bool headerOnly) {
    const auto data =
        awaitDisk([=] { return std::make_shared<const Unwrapped>(file, headerOnly); });
    if (!data) return nullptr;
    if (!**data) (*data)->tellWhyNot();
    return **data ? *data : nullptr;
}

/// Our own types and those of the other applications, as one entry of a filter.
std::u16string knownFilesFilter() {
    std::vector<std::u16string> types{toUpper(kProject), toUpper(kFormerProject),
                                      toUpper(kLegacyJob)};
    for (const ExternalAppRecord& app : GetSuite().GetConfig()->GetExternalApps().all()) {
        for (const std::u16string_view each : split(app.projectFileExts, u"|")) {
            std::u16string type = toUpper(each);
            std::erase_if(type, [](char16_t c) { return c == u'.' || c == u'*'; });
            if (!type.empty() && std::ranges::count(types, type) == 0) types.push_back(type);
        }
    }
    const auto joined = [&](std::u16string_view between) {
        std::u16string all;
        for (const std::u16string& type : types)
            all.append(all.empty() ? u"" : between).append(u"*." + type);
        return all;
    };
    return LoadResString(text::kFilterKnownFiles) + u" (" + joined(u", ") + u")|" + joined(u";") +
           u"|";
}

}  // namespace

/// Where a save puts a project, as far as that follows from its file.
enum class ProjectFiles::Destination {
    itsFile,
    /// Which has another version by now.
    changedFile,
    /// Beside its file, which is of an older type.
    besideIt,
    newName,
    // The same, and the user hears why.
    insteadOfLost,
    insteadOfAway,
    /// Its disk keeps silent. Only who saves waits for that.
    unknown,
};

ProjectFiles::Destination ProjectFiles::destinationOf(const Project::FileNews& file) {
    using enum Project::FileState;
    // Whoever has renamed it would get a second one.
    if (file.state == lost) return Destination::insteadOfLost;
    // Nobody would find it again once its disk is back.
    if (file.state == away) return Destination::insteadOfAway;
    if (isOfOlderType(file.file)) return Destination::besideIt;
    // Any other file was imported, and a project must not take its place.
    if (!isProject(file.file)) return Destination::newName;
    return file.state == outdated ? Destination::changedFile : Destination::itsFile;
}

ProjectFiles::Destination ProjectFiles::knownDestination(const GUID& task,
                                                         std::u16string_view next) {
    const auto file = tasks_.projectWatch().lookBriefly(task, next);
    if (!file) return Destination::unknown;
    return askAwakeDisk([file] { return destinationOf(*file); }).value_or(Destination::unknown);
}

std::optional<ProjectFiles::Destination> ProjectFiles::awaitDestination(const GUID& task) {
    const Project project = tasks_.GetTaskUI(task)->project();
    const auto look = [project] {
        const Project::FileNews news = project.lookAtFile();
        return std::pair(news, destinationOf(news));
    };
    const auto found = awaitDisk(look, project.file());
    if (!found) return std::nullopt;
    tasks_.projectWatch().note(task, project, found->first);
    return found->second;
}

// Opening

void ProjectFiles::OnFileOpen() {
    if (tasks_.isMiniMode()) return;
    std::u16string filter = knownFilesFilter();
    std::vector<std::u16string> registered;
    for (const auto& plugin : tasks_.plugins().all()) {
        if (const PluginHub* host = plugin->GetHubApp())
            host->functions().GetOpenFileFilters(registered);
    }
    for (const std::u16string& each : registered) filter += each;
    if (const auto path = chooseProjectToOpen(GetSuite().GetMainWindow(), filter))
        OpenFile(*path, true);
}

void ProjectFiles::openRecent(std::u16string_view path) {
    const auto today = awaitDisk([file = GetSuite().recentProjects().known(path)] {
        const std::u16string place = file.today();
        return isFile(place) ? place : u"";
    });
    if (today) today->empty() ? tellMissing(path) : void(OpenFile(*today, true));
}

bool ProjectFiles::openArgument(std::u16string_view path) {
    // An empty disc drive has no attributes either.
    const auto isMissing = awaitDisk([file = std::u16string(path)] {
        return !file.empty() && !GetFileAttributes(file) && !IsCdRomPath(file);
    });
    if (isMissing == true) tellMissing(path);
    return isMissing == false && OpenFile(path, false);
}

bool ProjectFiles::OpenFile(std::u16string_view path, bool mayUseShell) {
    if (opening_) return false;
    const ScopedFlag opening(opening_);
    const std::u16string file(path);
    if (awaitDisk([file] { return isFile(file); }) != true) return false;
    const auto isOwn = awaitDisk([file] { return isProject(file); });
    if (!isOwn) return false;
    return *isOwn ? openTaskFile(file) : openRegisteredFile(file, mayUseShell);
}

bool ProjectFiles::openTaskFile(const std::u16string& path) {
    const auto header = unwrap(path, true);
    return header && OpenTaskProject(header->task, path, true);
}

bool ProjectFiles::openRegisteredFile(const std::u16string& path, bool mayUseShell) {
    std::optional<JobFileType> job;
    if (hasExtension(path, kLegacyJob) && !(job = jobTypeOf(path))) return false;
    if (job == JFT_Unknown || job == JFT_Ulvar_Video || job == JFT_Ulvar_Unsupported) {
        tellNotOpened(path, job == JFT_Unknown ? text::kNotAProject : text::kProjectTaskMissing,
                      productName());
        return false;
    }
    for (const auto& plugin : tasks_.plugins().all()) {
        const PluginHub* host = plugin->GetHubApp();
        if (!host) continue;
        const auto registration =
            job ? host->functions().FindLegacyJobRegistration(*job)
                : host->functions().FindFileRegistration(GetFileExtension(path));
        if (!registration) continue;
        if (registration->notifyTask) return OpenTaskProject(registration->taskId, path, false);
        tasks_.SetString(prop::kLoadProject, path);
        tasks_.NotifyPlugin(plugin->GetRegistryName(), PluginRequest::loadProjectFile);
        return false;
    }
    if (job) {
        tellNotOpened(path, text::kProjectTaskMissing, productName());
    } else if (mayUseShell) {
        ShellOpen(path);
    } else {
        tellNotOpened(path, text::kForTasks, {});
    }
    return false;
}

bool ProjectFiles::OpenTaskProject(GUID id, const std::u16string& path, bool isOwn) {
    id = tasks_.MapLegacyTaskGuid(id).value_or(id);
    const FullTaskElement* task = tasks_.GetFullTaskElement(id);
    if (!task) {
        tellNotOpened(path, text::kProjectTaskMissing, productName());
        return false;
    }
    awaitProjectBefore(*tasks_.GetTaskUI(id));
    if (tasks_.news().isAtWork(id)) {
        tellNotOpened(path, text::kTaskIsRunning, task->displayName);
        return false;
    }
    // A save would take it away.
    if (tasks_.GetTaskUI(id)->project().keptCopy() == path) return list_.SelectTask(id);
    if (keepsItsProject(*task, path)) return false;
    // Not before the question: the user may just have saved to this very file, by whatever path.
    // The project that is there gives way only to one that could be read.
    const auto data = isOwn ? unwrap(path, false) : nullptr;
    if (isOwn && !data) return false;
    if (!makeRoomForProject(*task)) return false;

    tasks_.SetString(prop::kLoadProject, path);
    tasks_.SetString(prop::kProjectData, data ? data->path : u"");
    tasks_.NotifyTask(id, prop::kLoadProject);
    return true;
}

bool ProjectFiles::keepsItsProject(const TaskElement& task, std::u16string_view next) {
    const HubTaskUI& ui = *tasks_.GetTaskUI(task.guid);
    const bool wanted =
        !tasks_.news().isAtWork(task.guid) &&
        (ui.GetBool(TPBT_EnableSaveMenu) ? AskToSaveTask(task, next)
                                         : ui.project().isChanged() && ConfirmDiscard(task.guid));
    // A schedule may have started the task while the question was open.
    const bool stays = wanted || tasks_.news().isAtWork(task.guid);
    if (stays) list_.SelectTaskAndNotify(task.guid);
    return stays;
}

bool ProjectFiles::SwitchToTask(const TaskElement& task) {
    return !keepsItsProject(task) && list_.SelectTaskIfAllowed(task.guid);
}

/// The task hears that a project follows, so it may keep what it has until that has proved whole.
bool ProjectFiles::makeRoomForProject(const TaskElement& task) {
    const VARIANT projectFollows(VARIANT_BOOL(true));
    const LONG answer = tasks_.GetTaskWindow(task.guid)
                            ? tasks_.sendCommand(task.guid, CT_New, projectFollows, true)
                            : LONG{true};
    if (!answer) return false;
    if (answer != kKeepsProjectUntilLoaded) tasks_.setProject(task.guid, {});
    return list_.SelectTask(task.guid);
}

// Work that is not saved

bool ProjectFiles::AskToSaveTask(const TaskElement& task, std::u16string_view next) {
    const Destination destination = knownDestination(task.guid, next);
    if (!tasks_.GetTaskUI(task.guid)->hasUnsavedProject()) return false;
    const bool replaces = destination == Destination::changedFile;
    const Project& project = tasks_.GetTaskUI(task.guid)->project();
    const bool isOpenedAgain = !next.empty() && project.isIn(next);
    const std::u16string name =
        nameOfProject(*tasks_.GetTaskUI(task.guid), isOpenedAgain ? u"" : next);
    const std::u16string reason =
        next.empty() ? u""
                     : FormatMessage(LoadResString(isOpenedAgain ? kOpensAgain : kMakesRoomFor),
                                     {nameBeside(next, project.file()), name});
    const std::u16string question = FormatMessage(
        LoadResString(replaces                                    ? kAskReplaceOther
                      : destination == Destination::insteadOfLost ? kAskSaveLost
                                                                  : text::kAskSaveProject),
        {name});
    showWhatIsAsked(task.guid);
    const int answer = ShowAppMessageBox(
        joined({reason, question}, u"\n\n"), MB_YESNOCANCEL | MB_ICONQUESTION, {},
        {LoadResString(replaces ? text::kButtonOverwrite : text::kButtonSave),
         LoadResString(text::kButtonDontSave), LoadResString(text::kButtonCancel)});
    return answer == IDYES ? save(task.guid, destination) == SaveResult::notSaved : answer != IDNO;
}

void ProjectFiles::showWhatIsAsked(const GUID& task) {
    if (!tasks_.isMiniMode()) list_.SelectTask(task);
}

bool ProjectFiles::ConfirmDiscard(const GUID& task) {
    showWhatIsAsked(task);
    return ShowAppMessageBox(
               LoadResString(text::kAskDiscard), MB_YESNO | MB_ICONQUESTION, {},
               {LoadResString(text::kButtonDiscard), LoadResString(text::kButtonCancel)}) != IDYES;
}

std::optional<std::set<GUID>> ProjectFiles::offerToSaveAll() {
    std::set<GUID> givenUp;
    for (const CategoryTasks& category : tasks_.categories()) {
        for (const TaskElement* task : category.tasks) {
            // It is still in its file, or in the copy that the next start opens.
            if (tasks_.GetTaskUI(task->guid)->GetBool(kIsOpeningProject)) continue;
            if (AskToSaveTask(*task)) return std::nullopt;
            if (tasks_.GetTaskUI(task->guid)->hasUnsavedProject()) givenUp.insert(task->guid);
        }
    }
    return givenUp;
}

// Saving

void ProjectFiles::OnFileSave() {
    const TaskElement* task = tasks_.GetCurrentTaskElement();
    if (task) SaveProject(task->guid);
}

void ProjectFiles::OnFileSaveAs() {
    const TaskElement* task = tasks_.GetCurrentTaskElement();
    if (task) SaveProjectAs(task->guid);
}

bool ProjectFiles::consentsToSave(const GUID& task) {
    tasks_.SetBool(prop::kMaySave, true);
    tasks_.NotifyTask(task, prop::kMaySave);
    return tasks_.GetBool(prop::kMaySave);
}

SaveResult ProjectFiles::SaveProject(const GUID& task) {
    return save(task, std::nullopt);
}

SaveResult ProjectFiles::save(const GUID& task, std::optional<Destination> agreed) {
    const HubTaskUI* ui = tasks_.GetTaskUI(task);
    if (!ui || !ui->GetBool(TPBT_EnableSaveMenu)) return SaveResult::nothingToSave;
    if (!consentsToSave(task)) return SaveResult::notSaved;

    // Much may have become of the file while its user was asked.
    auto destination = awaitDestination(task);
    // Who is leaving the work saves it elsewhere sooner than they stay for its disk.
    if (!destination && agreed) destination = Destination::insteadOfAway;
    if (!destination) return SaveResult::notSaved;
    const std::u16string file = ui->project().file();
    std::optional<SaveResult> result;
    switch (*destination) {
        case Destination::changedFile:
            if (agreed != destination) {
                const int answer = askToOverwrite(file, kAskReplaceOther, MB_YESNOCANCEL);
                if (answer == IDCANCEL) return SaveResult::notSaved;
                if (answer == IDNO) break;
            }
            [[fallthrough]];
        case Destination::itsFile:
            result = CommitSavePath(task, file, true);
            break;
        case Destination::besideIt:
            result = CommitSavePath(task, withExtension(file, kProject), false);
            break;
        default:
            break;
    }
    return result ? *result : saveUnderNewName(task, *ui, *destination);
}

SaveResult ProjectFiles::SaveProjectAs(const GUID& task) {
    const HubTaskUI* ui = tasks_.GetTaskUI(task);
    if (!ui || !ui->GetBool(TPBT_EnableSaveMenu)) return SaveResult::nothingToSave;
    return consentsToSave(task) ? saveUnderNewName(task, *ui, Destination::newName)
                                : SaveResult::notSaved;
}

SaveResult ProjectFiles::saveUnderNewName(const GUID& task, const HubTaskUI& ui, Destination why) {
    const bool isAway = why == Destination::insteadOfAway;
    const std::u16string title =
        isAway || why == Destination::insteadOfLost
            ? FormatMessage(LoadResString(isAway ? kSaveAwayAs : kSaveLostAs),
                            {shownName(ui.project().file())})
            : u"";
    std::u16string proposed = ui.project().file();
    if (proposed.empty()) proposed = ui.GetString(TPST_TaskFile);
    // The extension alone would make a hidden file.
    if (proposed.empty()) proposed = validFileName(nameOfProject(ui));
    // That of an imported file is of another type.
    proposed = withExtension(proposed, kProject);
    while (const auto path =
               chooseProjectName(GetSuite().GetMainWindow(), proposed, title, isAway)) {
        if (const auto result = CommitSavePath(task, *path, false)) return *result;
        // Another name belongs into the folder that was chosen for the first.
        proposed = *path;
    }
    return SaveResult::notSaved;
}

std::optional<SaveResult> ProjectFiles::CommitSavePath(const GUID& task, const std::u16string& path,
                                                       bool overwriteApproved) {
    const auto isWritable =
        awaitDisk([path] { return IsFolderWritable(parentFolder(path)); }, path);
    if (!isWritable) return SaveResult::notSaved;
    if (!*isWritable) {
        if (wantsOtherFolder()) return std::nullopt;
        return SaveResult::notSaved;
    }
    if (!overwriteApproved) {
        const auto isTaken = awaitDisk([path] { return isFile(path); }, path);
        if (!isTaken) return SaveResult::notSaved;
        if (*isTaken && askToOverwrite(path, text::kAskOverwrite, MB_YESNO) != IDYES)
            return std::nullopt;
    }
    return tasks_.saveProject(task, path);
}

}  // namespace tovan::launcher
