/*
 * Asks what to do about songs whose files have moved, have copies elsewhere or have changed, and
 * applies the answer to the track list. offer() goes through kQuestions and lets the user put each
 * off, while settle() must have them answered before it calls record. Files and project may change
 * while a question is open, so askWhile() watches it, and carryOut() looks again and applies the
 * answer only to the same songs. After an answer the same question or the whole round is repeated,
 * until the list has nothing more to ask.
 */
#include "plugins/audio/core/replaced_songs.h"

#include <algorithm>

#include "launcher/hubapi/interfaces/added_properties.h"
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
std::set<Places> byFolder(const FoundSongs& songs) {
    const auto foldersOf = [](const FoundSong& found) {
        return Places(parentFolder(found.song.path), parentFolder(found.foundAt));
    };
    // Counts first, because whether a song is told by its folder depends on the others. Three
    // songs from D:\Old with copies in E:\New become one line with the two folders, as the set
    // holds it once. A single song keeps its own line with both paths.
    std::map<Places, int> counts;
    for (const FoundSong& each : songs) ++counts[foldersOf(each)];
    std::set<Places> lines;
    for (const FoundSong& each : songs) {
        const std::u16string& path = each.song.path;
        const Places folders = foldersOf(each);
        const bool isOne = !(typeOf(path) & file_type::kSound) || counts[folders] == 1;
        lines.insert(isOne ? Places(path, each.foundAt) : folders);
    }
    return lines;
}

}  // namespace

/// What a song may have become, in the order in which that is asked.
struct ReplacedSongs::Question {
    // Called again while the question is open and before the answer is applied, to see whether it
    // is still about the same songs.
    FoundSongs (TrackList::*songs)() const;
    std::u16string_view text;
    /// Names a song and what was found of it; empty where that is at its place.
    std::u16string_view line;
    std::u16string_view yes;
    /// To use the other file, where both are there.
    std::u16string_view no;
};

// The empty fields decide how a question works, so a new entry has to keep them consistent.
// Without a line, songs are named by nameOf(). Without a "no", there is no second file to choose,
// and choiceBy() takes that answer for a refusal.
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

void ReplacedSongs::use(const FoundSongs& songs) {
    list_.choosePresentFiles(songs);
    changed_();
    // Else the next look finds them.
    if (!adding_.isRunning()) adding_.lookAtSongs([] {});
}

void ReplacedSongs::offer(std::size_t next) {
    // Past the last question the round ends. Each question with no songs passes on to the next.
    if (next == std::size(kQuestions)) return;
    const Question& question = kQuestions[next];
    // The reference may outlive this call, since it leads into the static table.
    const auto present = [this, &question] { return (list_.*question.songs)(); };
    const FoundSongs songs = present();
    if (songs.empty()) return offer(next + 1);
    runOnOwnStack([=, this, &question, project = project_] {
        const auto passing = askWhile([=] { return present() == songs; });
        const int answer =
            question.no.empty()
                ? ask(question, songs, MB_YESNO, host_.hubText(kNotNow))
                : ask(question, songs, MB_YESNOCANCEL | MB_DEFBUTTON3, host_.skinText(question.no));
        // Comes first: with another project open, even asking again would be about the wrong list.
        if (project != project_) return;
        // The songs have changed meanwhile, so the same question is put again with those of now.
        if (passing.hasPassed()) return offer(next);
        const Choice choice = choiceBy(question, answer);
        if (!choice) return offer(next + 1);
        // Returns to the same question, not the next, after another look at the files. Songs that
        // appeared meanwhile are thus asked about too.
        carryOut(choice, songs, present,
                 [=, this] { adding_.lookAtSongs([=, this] { offer(next); }); });
    });
}

void ReplacedSongs::settle(Record record, FoundSongs leftOut) {
    adding_.lookAtSongs([this, record = std::move(record), leftOut = std::move(leftOut)] {
        // Folders are settled before single songs, and then everything starts over with a fresh
        // look.
        if (!list_.exchangedFolders().empty())
            return settleFolders([=, this] { settle(record, leftOut); });
        ChosenSongs without;
        // Each question that still has songs leaves this loop by a return. So its end is reached
        // only when nothing is open.
        for (const Question& question : kQuestions) {
            const auto present = [=, this, &question] {
                FoundSongs songs = (list_.*question.songs)();
                // What the user already leaves out is not asked about again.
                std::erase_if(songs, [&](const auto& song) { return leftOut.contains(song); });
                return songs;
            };
            const FoundSongs songs = present();
            if (songs.empty()) {
                // Collected from what the list reports now, not from leftOut. With a and b left
                // out and a back in its place, only b is recorded without.
                for (const FoundSong& each : (list_.*question.songs)()) without.insert(each.song);
                continue;
            }
            const unsigned project = project_;
            const auto passing =
                askWhile([=, this] { return !adding_.isRunning() && present() == songs; });
            // With no other song ready, leaving these out would leave nothing to record. The
            // second button then cancels, and a third is not needed unless there is another file
            // to choose.
            const bool hasOthers = list_.counts().ready > 0;
            const std::u16string second = !question.no.empty() ? host_.skinText(question.no)
                                          : hasOthers
                                              ? host_.skinText(u"audioTask.button.leaveOut.estr")
                                              : host_.hubText(hub_text::kVerbCancel);
            const bool hasCancel = hasOthers || !question.no.empty();
            const int answer =
                ask(question, songs, hasCancel ? MB_YESNOCANCEL | MB_DEFBUTTON3 : MB_YESNO, second);
            // If songs are being added just then, nothing follows: neither a new question nor the
            // recording.
            if (passing.hasPassed())
                return askAnew(project, [=, this] { settle(record, leftOut); });
            if (const Choice choice = choiceBy(question, answer))
                return carryOut(choice, songs, present, [=, this] { settle(record, leftOut); });
            // A "no" that means the other file has been carried out above. What remains is leaving
            // out, if that was on offer, or giving up, which ends without a call of record.
            if (answer != IDNO || !hasCancel) return;
            // Any of them may be back by now.
            FoundSongs all = leftOut;
            // Adds to the earlier ones and starts again, so the next round passes over these songs
            // and comes to the next question.
            all.insert(songs.begin(), songs.end());
            return settle(record, all);
        }
        // Reached with each question answered. The set is empty when nothing is left out.
        record(without);
    });
}

void ReplacedSongs::settleFolders(const std::function<void()>& goOn) {
    const auto present = [this] { return list_.exchangedFolders(); };
    const FoundSongs folders = present();
    std::vector<std::u16string> lines;
    // Where the other folder was not found, the line has just the path.
    for (const FoundSong& folder : folders) {
        const std::u16string now = shownPath(folder.song.path);
        lines.push_back(folder.foundAt.empty()
                            ? now
                            : host_.skinText(u"audioTask.message.displaced.line.estr", now,
                                             shownPath(folder.foundAt)));
    }
    const unsigned project = project_;
    const auto passing =
        askWhile([=, this] { return !adding_.isRunning() && present() == folders; });
    // Nobody can have one that was not found.
    const bool areFound =
        std::ranges::none_of(folders, &std::u16string::empty, &FoundSong::foundAt);
    const std::u16string_view text =
        areFound ? u"audioTask.message.displaced.estr" : u"jukeboxCDTask.message.otherFolder.estr";
    const LONG buttons = areFound ? MB_YESNOCANCEL | MB_DEFBUTTON3 : MB_OKCANCEL | MB_DEFBUTTON2;
    const int answer =
        host_.messageBox(host_.skinText(text, joined(lines, u"\n")), buttons | MB_ICONQUESTION,
                         {areFound ? host_.skinText(u"audioTask.button.usePresent.estr")
                                   : host_.hubText(hub_text::kVerbRecord),
                          areFound ? host_.skinText(u"audioTask.button.useAdded.estr") : u""});
    if (passing.hasPassed()) return askAnew(project, goOn);
    if (answer == IDCANCEL) return;
    // "No" exists only where all were found. Both "yes" and OK accept the folders as they are now.
    carryOut(answer == IDNO ? &TrackList::chooseAddedFolders : &TrackList::acceptFolders, folders,
             present, goOn);
}

void ReplacedSongs::carryOut(Choice choice, const FoundSongs& songs,
                             const std::function<FoundSongs()>& present,
                             const std::function<void()>& goOn) {
    // The look comes first, so that present() compares with the disks of now. If the songs differ,
    // the choice is dropped, but goOn still runs and can ask about the new ones. For another
    // project neither happens.
    adding_.lookAtSongs([=, this, project = project_] {
        if (project != project_) return;
        if (present() == songs) {
            (list_.*choice)(songs);
            changed_();
        }
        goOn();
    });
}

plugin::PassingQuestion ReplacedSongs::askWhile(const std::function<bool()>& isTrue) const {
    // The project is compared first, so isTrue() is not asked about a list that has been
    // exchanged.
    return {host_, [=, this, project = project_] { return project == project_ && isTrue(); }};
}

void ReplacedSongs::askAnew(unsigned project, const std::function<void()>& ask) const {
    if (project == project_ && !adding_.isRunning()) ask();
}

ReplacedSongs::Choice ReplacedSongs::choiceBy(const Question& question, int answer) {
    const bool isNo = answer == IDNO && !question.no.empty();
    if (answer != IDYES && !isNo) return nullptr;
    // Where both are there, "yes" is for what has the song's place.
    const bool isFound = isNo || (question.no.empty() && !question.line.empty());
    return isFound ? &TrackList::chooseFound : &TrackList::choosePresentFiles;
}

std::u16string ReplacedSongs::nameOf(const ChosenSong& song) const {
    // Matches just rows marked as replaced. For other songs there is no row, and the name is the
    // path alone.
    const auto row = std::ranges::find_if(list_.tracks(), [&](const Track& track) {
        return track.chosen() == song && track.state == SongState::replaced;
    });
    const std::u16string title = row == list_.tracks().end() ? u"" : row->ownTitle();
    const std::u16string path = shownPath(song.path);
    std::u16string name =
        title.empty() ? path : host_.skinText(u"audioTask.message.titled.line.estr", title, path);
    // Also guards the uses of row below.
    if (row == list_.tracks().end()) return name;
    const auto next = list_.successorOf(*row);
    if (next.isOtherSong)
        name = host_.skinText(u"audioTask.message.otherRecording.line.estr", name);
    // Each step wraps the name made so far, so a song may be told as another recording and with a
    // new title at once.
    return next.title == row->texts.shown(false).title
               ? name
               : host_.skinText(u"audioTask.message.newTitle.line.estr", name, next.title);
}

int ReplacedSongs::ask(const Question& question, const FoundSongs& songs, LONG buttons,
                       const std::u16string& second) const {
    std::vector<std::u16string> lines;
    const auto addBoth = [&](const std::u16string& song, const std::u16string& found) {
        lines.push_back(host_.skinText(question.line, shownPath(song), shownPath(found)));
    };
    // Copies are the one question told by folders, since whole folders are often copied. The
    // others name each song.
    if (question.songs == &TrackList::copies) {
        for (const auto& [song, copy] : byFolder(songs)) addBoth(song, copy);
    } else {
        for (const FoundSong& each : songs)
            question.line.empty() ? lines.push_back(nameOf(each.song))
                                  : addBoth(each.song.path, each.foundAt);
    }
    return host_.messageBox(host_.skinText(question.text, firstOf(lines)),
                            buttons | MB_ICONQUESTION, {host_.skinText(question.yes), second});
}

}  // namespace tovan::brantor
