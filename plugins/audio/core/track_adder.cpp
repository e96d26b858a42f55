/*
 * Adds songs to the list without blocking the window, and reports what could not be added. The
 * work gathers the tracks, reads their tags in the background and hands them over in small turns,
 * and insert puts each turn into the list and tells whether to go on. Rows, problems and
 * cancellation are collected in one result, which finish passes to the caller. The report
 * functions then turn such problems into messages.
 */
#include "plugins/audio/core/track_adder.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/system/shown_path.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

/// The window gets its turn after that many rows, or after so long a reading of tags.
constexpr std::size_t kMostRowsAtOnce = 250;
constexpr auto kLongestTurn = 20ms;
// Adding that takes less than a second shows no pane, and so cannot be cancelled there.
constexpr auto kTimeWithoutProgress = 1s;
constexpr LONG kExplainMissing = 1;
constexpr LONG kExplainAdding = 2;

void readTags(const AudioCodecs& codecs, Track& track) {
    // Also where the texts are known: the engine then finds the file in the system's cache.
    AudioReader reader(codecs, track.path, AudioReader::For::information);
    // Texts that the track brings along are kept. Otherwise the tags count, and a file without
    // them is called by its name: Dances/1.wav becomes 1.
    if (track.texts != CdTexts()) return;
    const AudioTags tags = reader ? reader.tags() : AudioTags();
    track.texts.western = CdText{tags.title, tags.artist, tags.composer}.orElse(
        {withExtension(fileName(track.path), u"")});
}

bool isTooMany(const Problem& problem) {
    return problem.code == task_error::tooManyTracks;
}

// Two codes share the text for a missing file, and a code that is not in the table gets the one
// for an unknown error.
std::u16string GetAddFileErrorText(const plugin::TaskHost& host, HRESULT code, TypeMask accepted) {
    static constexpr std::pair<HRESULT, std::u16string_view> kReasons[] = {
        {task_error::missingAudioFile, u"missingFile"},  {E_INVALIDARG, u"missingFile"},
        {task_error::tooManyTracks, u"audiocd99Tracks"}, {task_error::noAudioFile, u"invalidFiles"},
        {task_error::typeNotAccepted, u"folderNoMusic"},
    };
    const auto* const known =
        std::ranges::find_if(kReasons, [&](const auto& each) { return each.first == code; });
    return host.skinText(format(u"audioTask.message.addfile.%s.estr",
                                known == std::end(kReasons) ? u"unknownError" : known->second),
                         BuildTypeList(accepted));
}

void listFiles(const plugin::TaskHost& host, std::u16string_view titleId, const Problems& problems,
               TypeMask accepted, LONG explainCode) {
    IHubCommonDlg& dialogs = host.dialogs();
    // The dialog's list is outside this function and may still hold files from an earlier use, so
    // it is emptied before and after.
    dialogs.ClearFilesDlg();
    for (const auto& [path, code] : problems) {
        dialogs.AddFileToFilesDlg(path, GetAddFileErrorText(host, code, accepted));
    }
    ReturnType answer = RT_Ok;
    dialogs.ShowFilesDlg(host.skinText(titleId), host.hubText(hub_text::kButtonOk),
                         FDT_OkOnly | FDT_ShowReason, explainCode, &answer);
    dialogs.ClearFilesDlg();
}

/// Once in a run of the program. True when that has told all there is about these files.
bool explainMissingMpeg4(const plugin::TaskHost& host, TypeMask accepted) {
    static bool explained = false;
    // Where MPEG-4 is accepted the first test ends the condition, and the one explanation of this
    // run is not used up.
    if (accepted & file_type::kMpeg4 || std::exchange(explained, true)) return false;
    if (host.messageBox(host.skinText(u"audioTask.message.addfile.QTRequired.estr"), MB_OKCANCEL) ==
        IDOK) {
        host.functions().LaunchHelp(u"Audio.chm::/kt_audio_supported_formats.html");
    }
    return true;
}

}  // namespace

// A position that the list does not have becomes its end. It is settled here once, and insert
// counts on from it.
TrackAdder::TrackAdder(const plugin::TaskHost& host, TrackList& list, bool readsTags, Source source,
                       int position, Done done)
    : host_(host),
      list_(list),
      position_(list.has(position) ? position : list.count()),
      done_(std::move(done)),
      work_([=, this](BackgroundWork::Owner& owner) { work(owner, source, readsTags); },
            [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {}

void TrackAdder::work(BackgroundWork::Owner& owner, const Source& source, bool readsTags) {
    Gathered found = source(owner.stopToken());
    // Must come before the first turn: insert appends to the same problems, and a later assignment
    // would wipe out what it has added.
    owner.tell([this, problems = std::move(found.problems), cd = std::move(found.cdTracks)] {
        result_.problems = problems;
        result_.cdTracks = cd;
    });
    const AudioCodecs codecs;
    const std::size_t count = found.tracks.size();
    for (std::size_t next = 0; next < count;) {
        std::vector<Track> turn;
        const auto end = Clock::now() + kLongestTurn;
        // Takes at least one track, even if its tags alone need longer than a turn, so the loop
        // always advances.
        do {
            turn.push_back(std::move(found.tracks[next++]));
            if (readsTags) readTags(codecs, turn.back());
        } while (next < count && turn.size() < kMostRowsAtOnce && Clock::now() < end);
        const int percent = static_cast<int>(100 * next / count);
        // Waits until the window has inserted the rows. False means a full disc, and no answer
        // means that the work has been given up; neither needs more tags to be read.
        if (owner.ask([=, this] { return insert(turn, percent); }) != true) return;
    }
}

/// False when the disc is full.
bool TrackAdder::insert(std::vector<Track> tracks, int percent) {
    for (Track& track : tracks) {
        // A track that is refused leaves no gap: from position 3, with the second of three
        // refused, the others become rows 3 and 4. The list notes its reason among the problems,
        // and the next test relies on finding it last.
        if (list_.insert(position_ + result_.added, std::move(track), result_.problems)) {
            ++result_.added;
        } else if (isTooMany(result_.problems.back())) {
            return false;
        }
    }
    showProgress(percent);
    return true;
}

void TrackAdder::showProgress(int percent) {
    if (Clock::now() - begun_ < kTimeWithoutProgress) return;
    if (!std::exchange(showsProgress_, true)) {
        host_.panes().progress().put_Flags(PSFT_DontShowCancelPrompt);
    }
    host_.panes().showProgress({host_.skinText(u"audioTask.progress.adding.estr")}, percent);
    // Looked at once a turn, so a cancel takes effect between two turns. Rows that are already in
    // the list stay there.
    if (host_.panes().isAborted()) work_.cancel();
}

void TrackAdder::finish(const BackgroundWork::Outcome& outcome) {
    if (showsProgress_) host_.panes().hide();
    // completed may throw what went wrong in the work. That becomes a problem without a path, and
    // the caller gets its result in this case too.
    const HRESULT failure = resultOf([&] { result_.cancelled = !outcome.completed(); });
    if (FAILED(failure)) result_.problems.push_back({{}, failure});
    // The owner may end this object.
    const Done done = done_;
    done(std::move(result_));
}

// Takes its own copy of the problems, since each step removes what it has told. Five tracks too
// many and one missing file give two messages: one for the full disc and one for the file.
void reportProblems(const plugin::TaskHost& host, Problems problems, TypeMask accepted) {
    const auto reason = [&](HRESULT code) { return GetAddFileErrorText(host, code, accepted); };
    const auto isMpeg4 = [](const Problem& each) {
        return each.code == task_error::noAudioFile && typeOf(each.path) & file_type::kMpeg4;
    };
    if (std::erase_if(problems, isTooMany)) host.messageBox(reason(task_error::tooManyTracks));
    // The search comes first, so the explanation is kept for a run in which such a file turns up.
    // If it was given before, these files stay among the problems below.
    if (std::ranges::any_of(problems, isMpeg4) && explainMissingMpeg4(host, accepted)) {
        std::erase_if(problems, isMpeg4);
    }
    if (problems.empty()) return;
    if (problems.size() == 1) {
        const auto& [path, code] = problems.front();
        host.messageBox(host.skinText(u"audioTask.message.addfile.oneProblem.estr", shownPath(path),
                                      reason(code)),
                        MB_OK | MB_ICONWARNING);
        return;
    }
    listFiles(host, u"audioTask.message.addfile.multipleproblems.estr", problems, accepted,
              kExplainAdding);
}

// Uses the list dialog even for a single file, unlike reportProblems.
void reportRemoved(const plugin::TaskHost& host, const Problems& gone) {
    if (gone.empty()) return;
    listFiles(host, u"audioTask.message.update.missingFile.estr", gone, 0, kExplainMissing);
}

}  // namespace tovan::brantor
