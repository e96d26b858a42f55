/*
 * Takes the problems left over from adding files, gives some kinds a message of their own, and
 * tells the rest in a message box or, for two or more, in a list. The steps share one vector and
 * take out of it what they have dealt with, so their order counts and what has been told is not
 * told again. For a project, the track list first fills in what it knows of its missing songs, as
 * long as it still exists.
 */
#include "plugins/audio/core/adding/problem_reports.h"

#include <algorithm>
#include <map>

#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/passing_question.h"

namespace tovan::brantor {
namespace {

constexpr LONG kExplainAdding = 2;

// For showing only: problems and songs are matched by path.
const std::u16string& nameOf(const Problem& problem) {
    return problem.title.empty() ? problem.path : problem.title;
}

bool isTooMany(const Problem& problem) {
    return problem.code == task_error::tooManyTracks;
}

std::u16string GetAddFileErrorText(const plugin::TaskHost& host, const Problem& problem,
                                   TypeMask accepted) {
    static constexpr std::pair<HRESULT, std::u16string_view> kReasons[] = {
        {task_error::tooManyTracks, u"audiocd99Tracks"},
        {task_error::noAudioFile, u"invalidFiles"},
        {task_error::typeNotAccepted, u"folderNoMusic"},
        {kLinkedFolder, u"linkedFolder"},
        {kNoFile, u"noFile"},
        {kProject, u"project"},
        {kDiscImage, u"discImage"},
        {kOtherDiscImage, u"otherDiscImage"},
    };
    // Song states come before the table. For a song out of reach the reason also depends on its
    // disk and title, so it is built from the problem and not from the code alone.
    const SongState state = stateIn(problem.code);
    const bool isOutOfReach =
        isGone(state) || state == SongState::forbidden || state == SongState::unreadable;
    if (isOutOfReach) {
        return reasonText(host, {problem.path, state, problem.silentDisk, problem.title,
                                 problem.isUnplugged}) +
               u'.';
    }
    // A code that is not in the table gets the text for an unknown error. The accepted types are
    // handed to whichever text is chosen.
    const auto* const known = std::ranges::find_if(
        kReasons, [&](const auto& each) { return each.first == problem.code; });
    return host.skinText(format(u"audioTask.message.addfile.%s.estr",
                                known == std::end(kReasons) ? u"unknownError" : known->second),
                         BuildTypeList(accepted));
}

void ReportAddFileError(const plugin::TaskHost& host, const Problem& problem, TypeMask accepted,
                        TrackList::From from) {
    host.messageBox(
        host.skinText(from == TrackList::From::project
                          ? u"audioTask.message.openProject.oneProblem.estr"
                          : u"audioTask.message.addfile.oneProblem.estr",
                      shownPath(nameOf(problem)), GetAddFileErrorText(host, problem, accepted)),
        MB_OK | MB_ICONWARNING | kLastWord);
}

// Only the codes in the map have a shorter text. The others read as they do in the message for a
// single problem.
void listFiles(const plugin::TaskHost& host, const Problems& problems, TypeMask accepted,
               TrackList::From from) {
    // A cell has no room for the list of types, nor for two sentences.
    static const std::map<HRESULT, std::u16string_view> kShorter = {
        {task_error::noAudioFile, u"audioTask.message.addfile.invalidInList.estr"},
        {kDiscImage, u"audioTask.message.addfile.discImageInList.estr"},
    };
    std::vector<plugin::FileListDialog::File> files;
    for (const Problem& each : problems) {
        const auto shorter = kShorter.find(each.code);
        files.push_back({nameOf(each), shorter == kShorter.end()
                                           ? GetAddFileErrorText(host, each, accepted)
                                           : host.skinText(shorter->second)});
    }
    plugin::FileListDialog{
        .title = host.skinText(from == TrackList::From::project
                                   ? u"audioTask.message.openProject.multipleproblems.estr"
                                   : u"audioTask.message.addfile.multipleproblems.estr"),
        .flags = FDT_OkOnly | FDT_ShowReason,
        .explainCode = kExplainAdding}
        .show(host, files);
}

/// Once in a run of the program. True when that has told all there is about these files.
bool explainMissingMpeg4(const plugin::TaskHost& host, TypeMask accepted) {
    static bool explained = false;
    // The right-hand side both asks and marks, and runs only where MPEG-4 is not accepted. A call
    // that accepts it therefore does not use up the one explanation.
    if (accepted & file_type::kMpeg4 || std::exchange(explained, true)) return false;
    // Either answer counts as told; OK opens the help as well.
    if (host.messageBox(host.skinText(u"audioTask.message.addfile.QTRequired.estr"), MB_OKCANCEL,
                        {host.skinText(u"audioTask.button.readMore.estr")}) == IDOK) {
        host.functions().LaunchHelp(u"Audio.chm::/kt_audio_supported_formats.html");
    }
    return true;
}

/// Its user may have done that on purpose, so it is no failure.
void tellTakenOut(const plugin::TaskHost& host, Problems& problems) {
    std::vector<std::u16string> songs;
    // The predicate also gathers the paths, which works because erase_if asks it once for each
    // element.
    std::erase_if(problems, [&](const Problem& each) {
        const bool isTakenOut = stateIn(each.code) == SongState::takenOut;
        if (isTakenOut) songs.push_back(each.path);
        return isTakenOut;
    });
    if (songs.empty()) return;
    host.messageBox(host.skinText(u"audioTask.message.openProject.takenOut.estr", namesOf(songs)),
                    MB_OK | kLastWord);
}

// A problem whose code stateIn reads as there counts as lacking whatever the list says. The others
// count only while their path is among the list's missing songs, so one such path is enough for
// true.
bool lacksAnyOf(const TrackList& list, const Problems& problems) {
    const std::vector<MissingSong> missing = list.missingSongs();
    return std::ranges::any_of(problems, [&](const Problem& each) {
        return stateIn(each.code) == SongState::there ||
               std::ranges::count(missing, each.path, &MissingSong::path) > 0;
    });
}

/// The list knows more of what is missing in it. Several rows may have one path.
void noteWhatIsKnown(const TrackList& list, Problems& problems) {
    // The keys are views of the problems' paths and the values point to the problems, so neither
    // the paths nor the vector's size may change while the map is in use. Problems with equal
    // paths stay in their order.
    std::multimap<std::u16string_view, Problem*> byPath;
    for (Problem& each : problems) byPath.emplace(each.path, &each);
    for (const MissingSong& song : list.missingSongs()) {
        const auto found = byPath.lower_bound(song.path);
        if (found == byPath.end() || found->first != song.path) continue;
        Problem& problem = *found->second;
        // A song that names no silent disk leaves the problem's own entry alone, while title and
        // isUnplugged are overwritten in any case.
        if (!song.silentDisk.empty()) problem.silentDisk = song.silentDisk;
        problem.title = song.title;
        problem.isUnplugged = song.isUnplugged;
        // This problem is used up, so the next song with the same path gets the next one. Two rows
        // of one file thus fill two problems, not the first one twice.
        byPath.erase(found);
    }
}

/// A disk may be back, or another project open, before anybody has read the next message.
void tellWhileLacking(const plugin::TaskHost& host, const Problems& problems,
                      const std::weak_ptr<const TrackList>& project) {
    const plugin::PassingQuestion passing(host, [=] {
        const auto list = project.lock();
        return list && lacksAnyOf(*list, problems);
    });
}

}  // namespace

void reportProblems(const plugin::TaskHost& host, TrackAdder::Result result, TypeMask accepted,
                    TrackList::From from, const std::weak_ptr<const TrackList>& project) {
    // The result is passed by value, so problems can be taken out here without touching an object
    // that the caller keeps.
    Problems& problems = result.problems;
    std::erase_if(problems, [](const Problem& each) {
        // Nothing is wrong with a file whose user has given up, nor with one that the disc has all
        // the same. Replaced ones are asked about.
        return each.code == E_ABORT || stateIn(each.code) == SongState::merged ||
               each.code == kReplacedSong;
    });
    const auto isMpeg4 = [](const Problem& each) {
        return each.code == task_error::noAudioFile && typeOf(each.path) & file_type::kMpeg4;
    };
    // However many tracks were too many, they make one message. It speaks of a full disc only if
    // something was added; otherwise it is the reason text for that code, which needs no path
    // here.
    if (std::erase_if(problems, isTooMany)) {
        host.messageBox(result.added > 0
                            ? host.skinText(u"audioTask.message.addfile.audiocdFull.estr")
                            : GetAddFileErrorText(host, {u"", task_error::tooManyTracks}, accepted),
                        MB_OK | kLastWord);
    }
    // Looking for such a file first saves the explanation for a time when it is needed. If it has
    // been given before, these files stay in and are reported like the rest.
    if (std::ranges::any_of(problems, isMpeg4) && explainMissingMpeg4(host, accepted)) {
        std::erase_if(problems, isMpeg4);
    }
    tellTakenOut(host, problems);
    if (problems.empty()) return;
    if (from == TrackList::From::project) {
        // Has to come before the reports, whose texts use the titles and disks noted here. If the
        // project has been closed, there is no list to ask and the problems stay as they are.
        if (const auto list = project.lock()) noteWhatIsKnown(*list, problems);
        tellWhileLacking(host, problems, project);
    }
    if (problems.size() == 1) return ReportAddFileError(host, problems.front(), accepted, from);
    listFiles(host, problems, accepted, from);
}

}  // namespace tovan::brantor
