#include "plugins/audio/core/project_keeper.h"

#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/window/background_question.h"
#include "plugins/framework/files.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::brantor {
namespace {

/// As when the music is on a drive that is not plugged in. One that sleeps is still there.
bool haveAllGone(const AudioProjectFile& project) {
    const auto areGone = [project] {
        bool namesFiles = false;
        for (const auto& [source, rest] : project.entries) {
            if (source.empty()) continue;
            if (plugin::FileExists(source)) return false;
            namesFiles = true;
        }
        return namesFiles;
    };
    return askAwakeDisk(areGone).value_or(false);
}

}  // namespace

ProjectKeeper::ProjectKeeper(const plugin::TaskHost& host, Disc& disc, TrackList& list,
                             TrackAdding& adding, std::function<void()> changed)
    : host_(host), disc_(disc), list_(list), adding_(adding), changed_(std::move(changed)) {
    SetDefaultTaskFile();
}

void ProjectKeeper::SetDefaultTaskFile() const {
    host_.set(TPST_TaskFile, plugin::MakeProjectFileName(disc_.kind().projectName));
}

void ProjectKeeper::NewProject() {
    host_.panes().hide();
    list_.clear();
    hasFile_ = false;
    missing_ = {};
    keepsMissing_ = false;
    SetDefaultTaskFile();
    changed_();
}

bool ProjectKeeper::canSave() const {
    if (!list_.hasStagedTracks()) return true;
    host_.messageBox(host_.skinText(u"audioTask.message.save.StagedFiles.estr"));
    return false;
}

bool ProjectKeeper::maySave() {
    if (!canSave()) return false;
    AudioProjectFile project = disc_.toProject(list_.tracks());
    if (keepsMissing_ || missing_.putBackInto(project).empty()) return true;
    const int answer = host_.messageBox(
        host_.skinText(u"audioTask.message.save.missingTracks.estr"),
        MB_YESNOCANCEL | MB_ICONQUESTION,
        {host_.hubText(hub_text::kVerbKeep), host_.skinText(u"audioTask.button.leaveOut.estr")});
    keepsMissing_ = answer == IDYES;
    if (answer == IDNO) missing_ = {};
    return answer != IDCANCEL;
}

std::vector<std::u16string> ProjectKeeper::missingSongs() const {
    AudioProjectFile project = disc_.toProject(list_.tracks());
    std::vector<std::u16string> songs;
    for (auto& [source, rest] : missing_.putBackInto(project)) {
        // A folder inside another has no source.
        if (!source.empty()) songs.push_back(std::move(source));
    }
    return songs;
}

bool ProjectKeeper::SaveProject(std::u16string_view path) {
    if (isOpening_ || list_.hasStagedTracks()) return false;
    AudioProjectFile project = disc_.toProject(list_.tracks());
    missing_.putBackInto(project);
    if (!project.Save(path)) return false;
    hasFile_ = true;
    host_.set(TPBT_Modified, false);
    return true;
}

bool ProjectKeeper::LoadProject(std::u16string_view path) {
    const auto project = read(path);
    if (!project || haveAllGone(*project)) {
        host_.messageBox(host_.skinText(project ? u"audioTask.message.projectFilesGone.estr"
                                                : u"audioTask.message.damagedProject.estr"),
                         MB_OK | MB_ICONERROR);
        return false;
    }
    NewProject();
    hasFile_ = true;
    isOpening_ = true;
    adding_.addProject(disc_.fromProject(*project),
                       [this, project = *project](bool opened) { finishOpening(project, opened); });
    return true;
}

void ProjectKeeper::finishOpening(const AudioProjectFile& project, bool opened) {
    isOpening_ = false;
    if (opened) {
        missing_ = MissingEntries(project, disc_.toProject(list_.tracks()));
        return;
    }
    // The next save would else put what has been found in the place of the whole project.
    NewProject();
    host_.ui().SendTaskCmd(kProjectNotOpened);
}

std::optional<AudioProjectFile> ProjectKeeper::read(std::u16string_view path) const {
    const auto signature = disc_.kind().signature;
    const auto job = AudioProjectFile::isOlderJob(path) ? host_.service<IHubTaskFile>() : nullptr;
    return job ? AudioProjectFile::import(*job, path, signature)
               : AudioProjectFile::Load(path, signature);
}

}  // namespace tovan::brantor
