/*
 * Keeps the names of the root's items in playing order beside the container that holds the files
 * themselves. Whatever adds an item goes through insertItem, which changes the order only when the
 * container has taken the file or folder. Filters have to be set before songs are added, since a
 * song's type is checked on the way in. When the playlist is generated, folders without music go,
 * names are changed to ones that all readers of the disc take, and the tree is walked with those
 * new names to write the lines. The changes are kept for GetChangedName.
 */
#include "engine/tasks/playlist_task_qv.h"

#include <algorithm>
#include <functional>

#include "engine/disclib/audio_check_job.h"
#include "engine/disclib/tree_adder.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/free_names.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

/// A line of an M3U playlist. Players of all systems take slashes.
std::string lineFor(std::u16string_view path) {
    // The path's leading backslash leaves no slash, as nothing is in the line yet: "\Songs\a.mp3"
    // becomes "Songs/a.mp3", which is relative to the playlist in the root.
    std::string line;
    for (const std::u16string_view name : split(path, u"\\")) {
        line += (line.empty() ? "" : "/") + toHostName(name);
    }
    // This sign would make it a comment.
    return (line.starts_with('#') ? "./" : "") + line + "\r\n";
}

// What the library cuts off in the names of Joliet.
constexpr std::size_t kMostJolietLetters = 103;

bool isCommon(char16_t letter) {
    // Joliet reserves the semicolon, and no text is left of bytes that were none.
    return letter >= u' ' && letter != u';' && letter != u'\uFFFD' &&
           kInvalidInFileNames.find(letter) == kInvalidInFileNames.npos;
}

/// A name that Rock Ridge and Joliet both take, and every system that reads them.
std::u16string commonName(std::u16string_view name) {
    std::u16string common = fromUtf8(toHostName(name));
    std::ranges::replace_if(common, std::not_fn(isCommon), u'_');
    common = fittingName(common, {}, kMostJolietLetters);
    // Comes after the cut, which can itself leave a dot or a space at the end. Replacing the
    // letter keeps the length within the limit.
    if (common.ends_with(u'.') || common.ends_with(u' ')) common.back() = u'_';
    return common;
}

/// Renames the entries of a folder to what all who read the disc take for the same names, and for
/// different ones. Those of `taken` are in that folder too.
void giveCommonNames(FileList& files, const std::u16string& folder,
                     std::vector<std::u16string>& names, std::span<const std::u16string> taken) {
    // Two rounds: names that are fine already keep theirs, wherever they stand in the list, and
    // only then do the others get what is free. With "a;b.mp3" before "a_b.mp3", the second stays
    // as it is and the first, which would become the same, has to take another name.
    FreeNames given(kMostJolietLetters);
    for (const std::u16string& name : taken) given.takeAsItIs(name);
    // These point into `names`, which therefore must not grow or shrink until the second round is
    // over. Writing through them keeps the order of play.
    std::vector<std::u16string*> others;
    for (std::u16string& name : names) {
        if (commonName(name) != name || !given.takeAsItIs(name)) others.push_back(&name);
    }
    for (std::u16string* const name : others) {
        const std::u16string common = given.take(commonName(*name));
        files.rename(joinPath(folder, *name), common);
        *name = common;
    }
}

}  // namespace

bool PlaylistTaskQv::isItem(LONG index) const {
    return index >= 0 && static_cast<std::size_t>(index) < items_.size();
}

// Without a filter nothing is accepted.
bool PlaylistTaskQv::isAccepted(std::u16string_view name) const {
    return std::ranges::any_of(extensions_,
                               [&](const auto& each) { return hasExtension(name, each); });
}

HRESULT PlaylistTaskQv::AddFilter(std::u16string_view extension) {
    // ".mp3", "mp3" and "*.mp3" all mean the same.
    extensions_.push_back(typeExtension(u'.' + std::u16string(extension)));
    return S_OK;
}

HRESULT PlaylistTaskQv::AddItem(std::u16string_view name, std::u16string_view source, LONG index) {
    // An empty source stands for a new, empty folder, so there is no disk to ask.
    std::optional<DWORD> attributes = FILE_ATTRIBUTE_DIRECTORY;
    if (!source.empty()) {
        const auto look = [path = std::u16string(source)](const std::stop_token&) {
            return GetFileAttributes(path);
        };
        const HRESULT looked =
            resultOf([&] { attributes = container_->askDisks(look, FileContainerQv::kOneFile); });
        if (FAILED(looked)) return looked;
    }
    if (!attributes) return E_INVALIDARG;
    return insertItem(name, index, [&](const std::u16string& path) {
        if (*attributes & FILE_ATTRIBUTE_DIRECTORY) return addFolder(source, path);
        return isAccepted(source) ? container_->AddFile(source, path) : task_error::typeNotAccepted;
    });
}

HRESULT PlaylistTaskQv::AddFoundItem(std::u16string_view name, const FoundFile& song, LONG index) {
    return insertItem(name, index, [&](const std::u16string& path) {
        return isAccepted(fromHostPath(song.path)) ? container_->AddFoundFile(path, song)
                                                   : task_error::typeNotAccepted;
    });
}

// An index equal to the count appends: with three items, 0 to 3 are valid. A name is refused when
// anything in the root has it, be it an item or an extra file.
HRESULT PlaylistTaskQv::insertItem(std::u16string_view name, LONG index,
                                   const std::function<HRESULT(const std::u16string& path)>& add) {
    if (index != static_cast<LONG>(items_.size()) && !isItem(index)) return E_INVALIDARG;
    const std::u16string path = u"\\" + std::u16string(name);
    if (files()->find(path)) return task_error::nameExists;
    const HRESULT added = add(path);
    if (SUCCEEDED(added)) items_.insert(items_.begin() + index, std::u16string(name));
    return added;
}

HRESULT PlaylistTaskQv::addFolder(std::u16string_view source, const std::u16string& path) {
    if (source.empty()) return container_->AddFolder(path, FILE_ATTRIBUTE_DIRECTORY, 0, 0);
    // Players know no links. The folder is new, so no name in it is taken.
    const auto add = [list = files(), from = std::u16string(source),
                      path](const std::stop_token& stop) {
        const TreeRecord tree(findHostPath(from), TopLink::followed,
                              [stop] { return stop.stop_requested(); });
        // Whatever the adder asks is answered with no, without asking the client.
        TreeAdder adder(*list, TreeAdder::For::players, [](const auto&...) { return RRT_No; });
        if (!stop.stop_requested()) adder.add(tree, path);
        return true;
    };
    const HRESULT added = resultOf([&] { container_->askDisks(add, FileContainerQv::kOneFile); });
    if (FAILED(added)) return added;
    // Judged by what has arrived in the list, at any depth. A folder without one accepted file is
    // taken out again, so that it does not become an item.
    if (holdsMusic(*files(), path)) return S_OK;
    files()->remove(path);
    return task_error::typeNotAccepted;
}

bool PlaylistTaskQv::holdsMusic(const FileList& files, const std::u16string& path) const {
    return std::ranges::any_of(files.entries(path), [&](const recorder::CatalogEntry& entry) {
        return entry.folder ? holdsMusic(files, path + u'\\' + entry.name) : isAccepted(entry.name);
    });
}

HRESULT PlaylistTaskQv::GetItem(LONG index, ComPtr<Build::IFileInfoQv>* file) {
    *file = nullptr;
    if (!isItem(index)) return E_INVALIDARG;
    return container_->GetFileInfo(u"\\" + items_[static_cast<std::size_t>(index)], file);
}

HRESULT PlaylistTaskQv::get_ItemCount(LONG* count) {
    *count = static_cast<LONG>(items_.size());
    return S_OK;
}

HRESULT PlaylistTaskQv::RemoveItem(LONG index) {
    if (!isItem(index)) return E_INVALIDARG;
    const auto item = items_.begin() + index;
    // The container comes first, as the path is made from the name that is then erased. The item
    // leaves the order even if the container reports a failure, which the caller still gets.
    const HRESULT removed = container_->RemoveFile(u"\\" + *item);
    items_.erase(item);
    return removed;
}

HRESULT PlaylistTaskQv::ReorderItem(LONG from, LONG to) {
    if (!isItem(from) || !isItem(to)) return E_INVALIDARG;
    const auto begin = items_.begin();
    // `to` is the index that the item has afterwards. Of A B C D, moving 0 to 2 gives B C A D, and
    // moving 3 to 1 gives A D B C. Those in between shift by one, and equal indexes change
    // nothing.
    if (from < to) {
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    } else {
        std::rotate(begin + to, begin + from, begin + from + 1);
    }
    return S_OK;
}

HRESULT PlaylistTaskQv::ClearItems() {
    for (const std::u16string& item : items_) container_->RemoveFile(u"\\" + item);
    items_.clear();
    return S_OK;
}

// Takes any type, as an extra file gets no line in the playlist unless it is an item too. Its name
// is remembered so that no item is given the same one.
HRESULT PlaylistTaskQv::AddExtraFile(std::u16string_view name, std::u16string_view source) {
    const HRESULT added = container_->AddFile(source, u"\\" + std::u16string(name));
    if (SUCCEEDED(added)) extraFiles_.emplace_back(name);
    return added;
}

HRESULT PlaylistTaskQv::ClearExtraFiles() {
    for (const std::u16string& name : extraFiles_) container_->RemoveFile(u"\\" + name);
    extraFiles_.clear();
    return S_OK;
}

HRESULT PlaylistTaskQv::put_PlaylistName(std::u16string_view name) {
    playlistName_ = name;
    return S_OK;
}

HRESULT PlaylistTaskQv::GetChangedName(LONG index, BSTR* own, BSTR* onDisc) {
    // An index past the end is no error but gives two empty names, so a caller can count up from 0
    // until nothing comes. The names are those of the last generated playlist, without their
    // folders.
    const bool exists = index >= 0 && index < std::ssize(changedNames_);
    const ChangedName name = exists ? changedNames_[index] : ChangedName();
    *own = name.own;
    *onDisc = name.onDisc;
    return S_OK;
}

/// A song that could be read when it was checked is told like those that could not.
HRESULT PlaylistTaskQv::OnJobEnd(Job& job, HRESULT result) {
    // The base class always handles the end first. Its result stands unless a song turns out to be
    // unreadable.
    const HRESULT ended = FilesTask::OnJobEnd(job, result);
    const std::u16string song = unreadableFile(job, ended);
    if (song.empty()) return ended;
    tellChecks().problem(problemOf(song, songTrouble(job.GetErrorInfo().result)));
    return task_error::readFailed;
}

GeneratedFile PlaylistTaskQv::generateFile(FileList& files) {
    changedNames_.clear();
    for (const std::u16string& item : items_) {
        // Its songs have been left out, and all else in it was there for them.
        const std::u16string path = u"\\" + item;
        const auto entry = files.find(path);
        // This also takes a folder that was added empty and has got no music since.
        if (entry && entry->folder && !holdsMusic(files, path)) files.remove(path);
    }
    // A copy, so items_ keeps the names that the client gave, whatever they become on the disc.
    // Items that are no longer among the files are dropped before anything is renamed.
    std::vector<std::u16string> names = items_;
    std::erase_if(names, [&](const auto& name) { return !files.find(u"\\" + name); });
    std::vector<std::u16string> taken = extraFiles_;
    // The playlist's own name is reserved as well: an item that has it is renamed, and the
    // playlist is not.
    taken.push_back(playlistName_);
    std::string playlist = "#EXTM3U\r\n";
    play(files, u"\\", std::move(names), taken, playlist);
    return {playlistName_, std::move(playlist)};
}

/// Players find the files from where the playlist is.
void PlaylistTaskQv::play(FileList& files, const std::u16string& folder,
                          std::vector<std::u16string> names, std::span<const std::u16string> taken,
                          std::string& playlist) {
    // Renaming keeps the positions, so old and new names can be compared one by one.
    const std::vector<std::u16string> own = names;
    giveCommonNames(files, folder, names, taken);
    for (std::size_t each = 0; each < names.size(); ++each) {
        if (names[each] != own[each]) changedNames_.push_back({own[each], names[each]});
    }
    for (const std::u16string& name : names) {
        // Made from the new names, those of the folders above included, so each line matches what
        // is on the disc.
        const std::u16string path = joinPath(folder, name);
        if (const auto entry = files.find(path); !entry || !entry->folder) {
            // Other files, such as pictures, stay on the disc under their common names but get no
            // line.
            if (entry && isAccepted(path)) playlist += lineFor(path);
            continue;
        }
        std::vector<std::u16string> inside;
        // Only the root has an order chosen by the client; inside a folder the sorted one counts.
        // The names are collected first because the call below renames these entries. It gets
        // nothing as taken, since all that the folder holds is in the list.
        for (const recorder::CatalogEntry& each : files.sortedEntries(path))
            inside.push_back(each.name);
        play(files, path, std::move(inside), {}, playlist);
    }
}

}  // namespace tovan::engine
