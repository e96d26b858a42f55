/*
 * Turns a text or a drag into entries, and those into tracks, audio CD tracks and problems.
 * addListOf() and joinList() make the text with its bars, SplitList() cuts it up, and gather()
 * runs a Gatherer over the entries. That one opens folders through ScanFolder and playlists
 * through entriesOf(), and passes loose files to addFile(), which adds them or leaves a problem.
 * What folders and playlists yield is counted in expanded_, and once that exceeds the room,
 * everything gathered is dropped for a single problem.
 */
#include "plugins/audio/core/tracks/add_list.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/interfaces/task_errors.h"
#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/formats/playlist.h"
#include "platform/shell/data_object.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/volumes.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// What lies beside the music in an album's folder, and nobody misses on the disc.
bool isCompanion(std::u16string_view path) {
    // A match is passed over without a word in a folder scan. A file named by itself never comes
    // through here, so a picture that was chosen directly still becomes a problem.
    static constexpr std::u16string_view kTypes[] = {
        u"jpg", u"jpeg", u"png", u"gif", u"bmp", u"tif", u"tiff", u"webp", u"pdf", u"txt",
        u"nfo", u"log",  u"cue", u"lrc", u"sfv", u"md5", u"db",   u"ini",  u"url"};
    // A title may begin with dots.
    return (fileName(path).starts_with(u'.') && !(typeOf(path) & file_type::kSound)) ||
           isProject(path) ||
           std::ranges::any_of(kTypes, [&](auto type) { return hasExtension(path, type); });
}

Problem problemWithNoSong(const std::u16string& path) {
    // The scan of a folder has already dropped projects and cue sheets as companions, so those two
    // answers are for paths that come through isSound().
    if (isDiscImage(path)) return problemWithImage(path);
    if (isProject(path)) return {path, kProject};
    return {path, hasExtension(path, u"cue") ? kDiscImage : task_error::noAudioFile};
}

/// The path of a whole disk ends without a name.
std::u16string folderName(std::u16string_view path) {
    const std::u16string name = fileName(path);
    if (!name.empty()) return name;
    // Both fallbacks need validFileName(): a label is free text, and a path such as "D:\" holds a
    // colon and a backslash.
    const std::u16string label = validFileName(volumeLabel(path));
    return label.empty() ? validFileName(path) : label;
}

/// The files below a folder. Links to folders are not followed, so none runs in a circle.
class ScanFolder final : private TreeVisitor {
  public:
    // The whole walk happens in here, so the lists are complete once the object exists. Files and
    // playlists are sorted afterwards, which makes their order independent of the walk; the
    // problems stay in the order in which they were met.
    ScanFolder(std::u16string_view folder, const AddRules& rules, const std::stop_token& stop)
        : rules_(rules), private_(findHostPath(folder)), stop_(stop) {
        walkAnsweringDisks(findHostPath(folder), *this);
        sortByPath(files);
        sortByPath(playlists);
    }

    std::vector<std::u16string> files;
    std::vector<std::u16string> playlists;
    Problems problems;

  private:
    bool enter(const TreeEntry& entry) override { return !private_.has(entry); }
    void leave() override {}
    void meet(const TreeEntry& entry) override {
        std::u16string path = fromHostPath(entry.path);
        // These go first and leave no problem, since nobody has asked for them by name.
        if (isDebris(entry) || private_.has(entry) || isCompanion(path)) return;
        if (entry.kind != TreeEntry::Kind::file) {
            problems.push_back(problemWith(entry));
        } else if (isPlaylist(path)) {
            // Set aside until the walk is over, because ExpandFolder() has to know all the files
            // beside them before it can tell which songs are new.
            playlists.push_back(std::move(path));
        } else if (IsSupportedAudioFile(path, rules_.accepted)) {
            files.push_back(std::move(path));
        } else {
            // Several files can lead to the same problem, as the .bin files of one disc image do,
            // which are told under their cue sheet.
            addOnce(problems, problemWithNoSong(path));
        }
    }
    bool isCancelled() const override {
        // With room for 3, the fourth file makes this true, so a huge disk is not read to its end.
        // Songs from playlists are not counted yet at this point.
        return stop_.stop_requested() || files.size() > rules_.room;
    }

    const AddRules& rules_;
    const PrivateFiles private_;
    const std::stop_token& stop_;
};

// Good for one take(), which moves the result out. It holds the rules and the stop token by
// reference, so both must outlive it.
class Gatherer {
  public:
    Gatherer(const AddRules& rules, const std::stop_token& stop) : rules_(rules), stop_(stop) {}

    Gathered take(std::vector<Track> given) {
        for (Track& each : given) {
            // A stop returns what has been gathered so far, with no problem to mark it as
            // incomplete.
            if (stop_.stop_requested()) break;
            // SplitList() sets this for its groups alone. A real folder arrives as a plain path,
            // and add() recognises it by its attributes.
            if (each.isFolder) {
                addGroup(std::move(each));
            } else {
                add(each.path);
            }
            // Checked after each entry, so that one has been expanded in full. Songs that were
            // named directly do not count. The answer is a fresh Gathered, so the tracks of
            // earlier entries go too.
            if (expanded_ > rules_.room) return {.problems = {{{}, task_error::tooManyTracks}}};
        }
        return std::move(result_);
    }

  private:
    void add(const std::u16string& path) {
        plugin::lookAt(path);
        // A missing path counts as 0 here, is taken for a file, and gets its problem further down.
        if (GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY) {
            if (!rules_.keepsFolders) return ExpandFolder(path);
            // The contents stay empty here; the folder is not opened.
            result_.tracks.push_back({.path = path, .isFolder = true, .name = folderName(path)});
        } else if (isPlaylist(path) && !isNoFile(path)) {
            ExpandPlaylist(path);
        } else {
            addFile(path);
        }
    }

    // True when the path has found a place, as a track or as a CD track. The callers add this to
    // expanded_, so CD tracks take up room, and files that became problems do not.
    bool addFile(const std::u16string& path) {
        if (IsCDTrackFile(path)) {
            result_.cdTracks.push_back(path);
        } else if (isSound(path)) {
            result_.tracks.push_back({.path = path, .name = fileName(path)});
        } else {
            return false;
        }
        return true;
    }

    /// Else it has become a problem.
    bool isSound(const std::u16string& path) {
        plugin::lookAt(path);
        const auto attributes = GetFileAttributes(path);
        const bool isThere = attributes && isReadable(path) && !isNoFile(path);
        // isThere comes first, since the attributes may only be read when there are any. A folder
        // called "a.mp3" is there but does not fit.
        const bool fits = isThere && !(*attributes & FILE_ATTRIBUTE_DIRECTORY) &&
                          IsSupportedAudioFile(path, rules_.accepted);
        if (!fits) {
            addOnce(result_.problems,
                    isThere ? problemWithNoSong(path) : Problem{path, problemWith(path)});
        }
        return fits;
    }

    // Without kept folders the group dissolves into its files, each handled as if given alone.
    // Otherwise the contents are taken out and put back one by one, with the songs in place of
    // their playlist; filling the vector while walking it would invalidate the loop.
    void addGroup(Track group) {
        if (!rules_.keepsFolders) {
            for (const Track::Content& file : group.contents) add(file.source);
            return;
        }
        // A playlist stands for its songs.
        for (Track::Content& file : std::exchange(group.contents, {})) {
            if (!isPlaylist(file.source)) {
                group.contents.push_back(std::move(file));
                continue;
            }
            for (const std::u16string& song : entriesOf(file.source)) {
                group.contents.push_back({fileName(song), song});
            }
        }
        // The condition also does the sorting: a CD track moves to cdTracks and leaves the group,
        // a sound stays, and the rest leaves with a problem.
        std::erase_if(group.contents, [&](const Track::Content& file) {
            return IsCDTrackFile(file.source) ? addFile(file.source) : !isSound(file.source);
        });
        // A group that has lost all its files gives no row.
        if (!group.contents.empty()) result_.tracks.push_back(std::move(group));
    }

    void ExpandFolder(const std::u16string& folder) {
        const ScanFolder scan = lookOnceAwake([&] { return ScanFolder(folder, rules_, stop_); });
        for (const std::u16string& file : scan.files) expanded_ += addFile(file);
        // An album's playlist names the very files that lie beside it.
        std::set<std::u16string> known(scan.files.begin(), scan.files.end());
        for (const std::u16string& playlist : scan.playlists) {
            for (const std::u16string& file : entriesOf(playlist)) {
                // A song beside the playlist, or in two playlists of this folder, is taken once.
                // Files that already failed are known as well, so they are not tried again.
                if (known.insert(file).second) expanded_ += addFile(file);
            }
        }
        // Added after the problems of the songs, an order that the tests rely on.
        std::ranges::copy(scan.problems, std::back_inserter(result_.problems));
        // A folder with nothing but covers gives neither files nor problems, and would otherwise
        // vanish without a word.
        if (known.empty() && scan.problems.empty()) {
            result_.problems.push_back({folder, task_error::typeNotAccepted});
        }
    }

    // Drops no repeats, unlike ExpandFolder().
    void ExpandPlaylist(const std::u16string& playlist) {
        for (const std::u16string& file : entriesOf(playlist)) expanded_ += addFile(file);
    }

    std::vector<std::u16string> entriesOf(const std::u16string& playlist) {
        // Songs that are out of reach are to be told, like those that are missing.
        auto files = readPlaylist(playlist, RemoteEntries::keptAsWritten);
        // No value means that the playlist could not be read, and an empty one that it names no
        // songs; each gets its own problem below.
        if (files && !files->empty()) return onceAwake(std::move(*files));
        result_.problems.push_back(
            {playlist, files ? task_error::noAudioFile : problemWith(playlist)});
        return {};
    }

    /// Nobody has chosen those themselves, so the others do without what is out of reach.
    std::vector<std::u16string> onceAwake(std::vector<std::u16string> songs) {
        SilentSongs silent(songs);
        if (silent.empty()) return songs;
        silent.awaitDisks();
        // The first look dates from before the wait. Looking again keeps the songs whose disks
        // have answered by now, and only those still silent are taken out.
        silent = SilentSongs(songs);
        std::erase_if(songs, [&](const std::u16string& song) {
            if (silent.has(song))
                addOnce(result_.problems, problemWithSilent(song, silent.diskOf(song)));
            return silent.has(song);
        });
        return songs;
    }

    const AddRules& rules_;
    const std::stop_token& stop_;
    Gathered result_;
    std::size_t expanded_ = 0;
};

std::u16string quotedIn(std::u16string_view tag) {
    const std::size_t open = tag.find(u'"');
    const std::size_t close = tag.rfind(u'"');
    // In <DIR name="Live" the quotes are at 10 and 15, which gives the 4 characters from 11. With
    // one quote or none the positions are equal, and the name is empty.
    return std::u16string(open < close ? tag.substr(open + 1, close - open - 1) : u"");
}

}  // namespace

// Cuts off one piece at a time, up to ">" for a tag and up to "|" for a path. From <DIR
// name="Live">a|b|</DIR>c| come a folder with a and b, and then c as a track of its own, because
// "</DIR" does not begin with "<DIR" and so ends the group.
std::vector<Track> SplitList(std::u16string_view addList) {
    std::vector<Track> given;
    given.reserve(static_cast<std::size_t>(std::ranges::count(addList, u'|')));
    bool inGroup = false;
    while (!addList.empty()) {
        const bool isTag = addList.starts_with(u'<');
        const std::u16string_view entry = addList.substr(0, addList.find(isTag ? u'>' : u'|'));
        // The last piece may lack its separator: for "a" the size plus one is 2 but only 1 is
        // left, and removing more than that is undefined.
        addList.remove_prefix(std::min(entry.size() + 1, addList.size()));
        if (isTag) {
            inGroup = entry.starts_with(u"<DIR");
            if (inGroup) given.push_back({.isFolder = true, .name = quotedIn(entry)});
        } else if (!entry.empty() && inGroup) {
            // back() is the open group, since inGroup turns true only together with a new entry,
            // and nothing else is appended until it is false again.
            given.back().contents.push_back({fileName(entry), std::u16string(entry)});
        } else if (!entry.empty()) {
            given.push_back({.path = std::u16string(entry)});
        }
    }
    return given;
}

std::u16string joinList(const std::vector<std::u16string>& paths) {
    std::u16string list;
    for (const std::u16string& path : paths) list.append(path).append(u"|");
    return list;
}

std::u16string addListOf(IDataObject& data) {
    // Files win when the data offers both.
    if (const auto files = filesIn(data); !files.empty()) return joinList(files);
    STGMEDIUM medium;
    if (FAILED(data.GetData({RegisterClipboardFormat(u"_SndFindDragItemFormat_")}, &medium))) {
        return {};
    }
    const auto bytes = medium.hGlobal.bytes();
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // A global memory block can be larger than its text, so the text ends at the first null, or
    // with the block if there is none.
    return fromAnsi(text.substr(0, text.find('\0')));
}

// Each call has a Gatherer of its own, so calls share no state through it.
Gathered gather(std::vector<Track> given, const AddRules& rules, const std::stop_token& stop) {
    return Gatherer(rules, stop).take(std::move(given));
}

}  // namespace tovan::brantor
