#include "plugins/audio/core/replaced_songs.h"

#include <ranges>

#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"
#include "plugins/audio/core/tracks/file_types.h"

namespace tovan::brantor {
namespace {

/// Of the launcher.
constexpr int kNotNow = 41953;

/// Where something was, and where its copy is.
using Places = std::pair<std::u16string, std::u16string>;

/// Several songs that are missing from one folder, and have copies in another, are told by those.
std::set<Places> byFolder(const TrackList::Found& songs) {
    const auto foldersOf = [](const auto& song) {
        return Places(parentFolder(song.first.path), parentFolder(song.second));
    };
    std::map<Places, int> counts;
    for (const auto& song : songs) ++counts[foldersOf(song)];
    std::set<Places> lines;
    for (const auto& song : songs) {
        const Places folders = foldersOf(song);
        const bool isOne = !(typeOf(song.first.path) & file_type::kSound) || counts[folders] == 1;
        lines.insert(isOne ? Places(song.first.path, song.second) : folders);
    }
    return lines;
}

}  // namespace

/// What a song may have become, in the order in which that is asked.
struct ReplacedSongs::Question {
    TrackList::Found (TrackList::*songs)() const;
    std::u16string_view text;
    /// Names a song and what was found of it; empty where that is at its place.
    std::u16string_view line;
    std::u16string_view yes;
    /// To use the other file, where both are there.
    std::u16string_view no;
};

const ReplacedSongs::Question ReplacedSongs::kQuestions[] = {
    {&TrackList::displacedSongs, u"audioTask.message.displaced.estr",
     u"audioTask.message.displaced.line.estr", u"audioTask.button.usePresent.estr",
     u"audioTask.button.useAdded.estr"},
    {&TrackList::copies, u"audioTask.message.copied.estr", u"audioTask.message.copied.line.estr",
     u"audioTask.button.useCopies.estr"},
    {&TrackList::outdatedSongs,
     u"audioTask.message.outdated.estr",
     {},
     u"audioTask.button.usePresent.estr"},
    {&TrackList::changedSongs,
     u"audioTask.message.replaced.estr",
     {},
     u"audioTask.contextMenu.usePresent.estr"},
};

void ReplacedSongs::use(const ChosenSongs& songs) {
    list_.choosePresentFiles(songs);
    changed_();
    // Else the next look finds them.
    if (!adding_.isRunning()) adding_.lookAtSongs([] {});
}

void ReplacedSongs::offer(std::size_t next) {
    if (next == std::size(kQuestions)) return;
    const Question& question = kQuestions[next];
    const TrackList::Found songs = (list_.*question.songs)();
    if (songs.empty()) return offer(next + 1);
    runOnOwnStack([=, this, &question, project = project_] {
        askWhile([=, this, &question] { return (list_.*question.songs)() == songs; });
        const int answer =
            question.no.empty()
                ? ask(question, songs, MB_YESNO, host_.hubText(kNotNow))
                : ask(question, songs, MB_YESNOCANCEL | MB_DEFBUTTON3, host_.skinText(question.no));
        if (project != project_) return;
        const bool isChanged = apply(question, songs, answer);
        if (isChanged && !adding_.isRunning())
            return adding_.lookAtSongs([=, this] { offer(next); });
        offer(next + 1);
    });
}

void ReplacedSongs::settle(Record record, ChosenSongs leftOut) {
    adding_.lookAtSongs([this, record = std::move(record), leftOut = std::move(leftOut)]() mutable {
        const int folders = settleFolders();
        if (folders == IDCANCEL) return;
        // Their songs are still to be looked at.
        if (folders == IDNO) return settle(record, leftOut);
        for (const Question& question : kQuestions) {
            const auto present = [=, this, &question] {
                TrackList::Found songs = (list_.*question.songs)();
                std::erase_if(songs,
                              [&](const auto& song) { return leftOut.contains(song.first); });
                return songs;
            };
            const TrackList::Found songs = present();
            if (songs.empty()) continue;
            askWhile([=, this] { return !adding_.isRunning() && present() == songs; });
            const bool hasOthers = list_.countReady() > 0;
            const std::u16string second = !question.no.empty() ? host_.skinText(question.no)
                                          : hasOthers
                                              ? host_.skinText(u"audioTask.button.leaveOut.estr")
                                              : host_.hubText(hub_text::kVerbCancel);
            const bool hasCancel = hasOthers || !question.no.empty();
            const int answer =
                ask(question, songs, hasCancel ? MB_YESNOCANCEL | MB_DEFBUTTON3 : MB_YESNO, second);
            // The lengths of the others are still to be found out.
            if (apply(question, songs, answer)) return settle(record, leftOut);
            if (answer != IDNO || !hasCancel) return;
            for (const auto& [song, found] : songs) leftOut.insert(song);
        }
        record(leftOut);
    });
}

int ReplacedSongs::settleFolders() {
    const auto folders = list_.exchangedFolders();
    if (folders.empty()) return IDYES;
    std::vector<std::u16string> lines;
    for (const auto& [now, added] : folders) {
        lines.push_back(added.empty() ? shownPath(now)
                                      : host_.skinText(u"audioTask.message.displaced.line.estr",
                                                       shownPath(now), shownPath(added)));
    }
    askWhile([=, this] { return !adding_.isRunning() && list_.exchangedFolders() == folders; });
    // Nobody can have one that was not found.
    const bool areFound =
        std::ranges::none_of(folders | std::views::values, &std::u16string::empty);
    const std::u16string_view text =
        areFound ? u"audioTask.message.displaced.estr" : u"jukeboxCDTask.message.otherFolder.estr";
    const LONG buttons = areFound ? MB_YESNOCANCEL | MB_DEFBUTTON3 : MB_OKCANCEL | MB_DEFBUTTON2;
    const int answer =
        host_.messageBox(host_.skinText(text, joined(lines, u"\n")), buttons | MB_ICONQUESTION,
                         {areFound ? host_.skinText(u"audioTask.button.usePresent.estr")
                                   : host_.hubText(hub_text::kVerbRecord),
                          areFound ? host_.skinText(u"audioTask.button.useAdded.estr") : u""});
    if (answer == IDCANCEL) return answer;
    answer == IDNO ? list_.chooseAddedFolders() : list_.acceptFolders();
    changed_();
    return answer;
}

void ReplacedSongs::askWhile(const std::function<bool()>& isTrue) const {
    const auto question = ComPtr(&host_.dialogs()).query<IHubPassingQuestion>();
    if (!question) return;
    question->AskWhile([=, this, project = project_] { return project == project_ && isTrue(); });
}

bool ReplacedSongs::apply(const Question& question, const TrackList::Found& songs, int answer) {
    const bool isNo = answer == IDNO && !question.no.empty();
    if (answer != IDYES && !isNo) return false;
    // Where both are there, "yes" is for what has the song's place.
    if (isNo || (question.no.empty() && !question.line.empty())) {
        list_.chooseFound(songs);
    } else {
        const auto chosen = songs | std::views::keys;
        list_.choosePresentFiles({chosen.begin(), chosen.end()});
    }
    changed_();
    return true;
}

std::u16string ReplacedSongs::nameOf(const ChosenSong& song) const {
    const auto row = std::ranges::find_if(list_.tracks(), [&](const Track& track) {
        return track.chosen() == song && track.state == SongState::replaced;
    });
    const std::u16string title = row == list_.tracks().end() ? u"" : row->texts.shown(false).title;
    const std::u16string path = shownPath(song.path);
    const std::u16string name =
        title.empty() || title == shownName(withExtension(song.path, u""))
            ? path
            : host_.skinText(u"audioTask.message.titled.line.estr", title, path);
    const std::u16string other = row == list_.tracks().end() ? u"" : list_.songThere(*row);
    return other.empty() ? name
                         : host_.skinText(u"audioTask.message.otherSong.line.estr", name, other);
}

int ReplacedSongs::ask(const Question& question, const TrackList::Found& songs, LONG buttons,
                       const std::u16string& second) const {
    std::vector<std::u16string> lines;
    const auto addBoth = [&](const std::u16string& song, const std::u16string& found) {
        lines.push_back(host_.skinText(question.line, shownPath(song), shownPath(found)));
    };
    if (question.songs == &TrackList::copies) {
        for (const auto& [song, copy] : byFolder(songs)) addBoth(song, copy);
    } else {
        for (const auto& [song, found] : songs)
            question.line.empty() ? lines.push_back(nameOf(song)) : addBoth(song.path, found);
    }
    return host_.messageBox(host_.skinText(question.text, firstOf(lines)),
                            buttons | MB_ICONQUESTION, {host_.skinText(question.yes), second});
}

}  // namespace tovan::brantor
