#include "engine/tasks/found_files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <unordered_map>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/free_names.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

using recorder::Result;
/// By their paths on the host: what its user has taken out, and why it does not come.
using StayedOut = std::map<std::string, FileErrorType>;

/// The rest is only told.
bool isKept(const FileScan::File& file) {
    return file.kind == TreeEntry::Kind::file || file.kind == TreeEntry::Kind::link;
}

std::u16string folderOf(const FileScan::Category& category) {
    std::u16string folder;
    for (const std::u16string_view name : split(category.name, u"\\:"))
        folder.append(u"\\").append(name);
    std::ranges::replace(folder, u'/', u'_');
    return folder;
}

/// "\home\ann" for "/home/ann": people know their paths without the suite's drive letters.
std::u16string wholePath(const TreeEntry& folder, const FileList& files) {
    const std::filesystem::path host = files.movedSource().pathBefore(folder.path);
    std::u16string path;
    for (const std::filesystem::path& name : host.relative_path()) {
        if (!name.empty()) path.append(u"\\").append(fromHostName(name.native()));
    }
    return path;
}

/// Where a folder that was searched stands in `base`, the root or a category's folder. Several get
/// a folder each, as does one that a later scan brings: numbers that tell their files apart would
/// change from one backup to the next, and have one overwrite another.
std::u16string placeOfSearched(const FileScan& scan, const FileScan::Folder& top,
                               const std::u16string& base, FileList& files) {
    const std::u16string name = fileName(wholePath(top.entry, files));
    bool isAlone = true;
    bool isNameShared = false;
    for (const FileScan::Folder& other : scan.folders()) {
        if (other.parent || &other == &top) continue;
        isNameShared |= equalIgnoringCase(fileName(wholePath(other.entry, files)), name);
        isAlone = false;
    }
    if (files.claimForScans(base, isAlone ? top.entry.path : "") && isAlone) return base;
    const std::u16string named = base + u'\\' + name;
    const auto there = files.find(named);
    const bool isOthers = there && !there->source.empty() && !there->onDisc &&
                          there->source != fromHostPath(top.entry.path);
    const bool isFree =
        !name.empty() && !isNameShared && !isOthers && files.claimForScans(named, top.entry.path);
    return isFree ? named : base + wholePath(top.entry, files);
}

/// The scan's folders below one folder of the disc, each made when it is first needed.
class Placing {
  public:
    Placing(const FileScan& scan, ScanFlagType layout, std::u16string base, FileList& files,
            Belongings known = {})
        : scan_(scan),
          layout_(layout),
          base_(std::move(base)),
          files_(files),
          known_(std::move(known)) {}

    /// What its user has taken out with a folder: that one, or one around it. Null for nothing.
    /// They have asked for the one that is searched.
    const TreeEntry* takenOutWith(std::uint32_t index) {
        const FileScan::Folder& folder = scan_.folders()[index];
        if (!known_.isAnyTakenOut() || !folder.parent) return nullptr;
        const TreeEntry* const around = takenOutWith(*folder.parent);
        return around || !staysOut(folder.entry) ? around : &folder.entry;
    }
    const StayedOut& stayedOut() const { return stayedOut_; }

    const std::u16string& makeFolder(std::uint32_t index) {
        if (const auto made = made_.find(index); made != made_.end()) return made->second;
        const FileScan::Folder& folder = scan_.folders()[index];
        if (folder.parent) makeFolder(*folder.parent);
        const std::u16string path = pathOf(folder);
        if (path != base_) files_.add(path, folder.entry);
        return made_[index] = path;
    }

    void add(const FileScan::File& file) {
        const FileScan::Folder& folder = scan_.folders()[file.folder];
        const std::string& above = folder.entry.path;
        const TreeEntry entry{.kind = file.kind,
                              .path = above + (above.ends_with('/') ? "" : "/") + file.name,
                              .size = file.size,
                              .lastWrite = file.lastWrite,
                              .identity = file.identity,
                              .error = file.error};
        if (const TreeEntry* const around = takenOutWith(file.folder)) {
            if (isKept(file) && isNew(entry, folder.entry))
                stayedOut_[around->path] = FET_TakenOutHasNews;
            return;
        }
        if (staysOut(entry)) return;
        const std::u16string inside =
            (isKept(file) ? makeFolder(file.folder) : pathOf(folder)) + u'\\';
        const std::u16string name = fromHostName(file.name);
        std::u16string path = inside + name;
        for (FreeNames names; files_.add(path, entry) == Result::exists;
             path = inside + names.take(name)) {
            // It was chosen or found before.
            if (files_.has(path, entry)) return;
        }
    }

  private:
    bool staysOut(const TreeEntry& entry) {
        const bool isOut = known_.of(entry) == Belongings::Standing::takenOut;
        if (isOut) stayedOut_.emplace(entry.path, FET_TakenOut);
        return isOut;
    }
    /// Nobody can have taken it out.
    bool isNew(const TreeEntry& entry, const TreeEntry& folder) const {
        return known_.of(entry) == Belongings::Standing::unknown &&
               !known_.isPlaceOfTakenOut(folder.identity, entry.path);
    }

    std::u16string pathOf(const FileScan::Folder& folder) {
        if (folder.parent) {
            return pathOf(scan_.folders()[*folder.parent]) + u'\\' +
                   fromHostName(folder.entry.name());
        }
        if (layout_ & SFT_KeepPathStructure) return wholePath(folder.entry, files_);
        const auto [place, isNew] = tops_.try_emplace(&folder);
        if (isNew) place->second = placeOfSearched(scan_, folder, base_, files_);
        return place->second;
    }

    const FileScan& scan_;
    const ScanFlagType layout_;
    const std::u16string base_;
    FileList& files_;
    const Belongings known_;
    StayedOut stayedOut_;
    std::unordered_map<std::uint32_t, std::u16string> made_;
    std::unordered_map<const FileScan::Folder*, std::u16string> tops_;
};

/// Whether it has something for the disc.
bool hasFound(const FileScan& scan, FileScan::Categories category) {
    const auto isFile = [=](const FileScan::File& file) {
        return file.categories & category && isKept(file);
    };
    const auto isOfIt = [=](const FileScan::Folder& folder) {
        return (folder.categories & category) != 0;
    };
    return std::ranges::any_of(scan.files(), isFile) ||
           (scan.takesEverything(category) && std::ranges::any_of(scan.folders(), isOfIt));
}

StayedOut addCategories(const FileScan& scan, FileScan::Categories which, Placing placing) {
    // An empty folder is worth keeping where everything is kept.
    if (scan.takesEverything(which)) {
        for (std::uint32_t i = 0; i < scan.folders().size(); ++i) {
            if (scan.folders()[i].categories & which && !placing.takenOutWith(i))
                placing.makeFolder(i);
        }
    }
    for (const FileScan::File& file : scan.files()) {
        if (file.categories & which) placing.add(file);
    }
    return placing.stayedOut();
}

}  // namespace

std::vector<IFileSourcesQv::NotAdded> addFound(const FileScan& scan, ScanFlagType layout,
                                               FileList& files) {
    for (const TreeEntry& top : scan.refused()) {
        files.leaveOut(wholePath(top, files), top.path, FET_BusyFile);
    }
    if (layout != SFT_FoldersByCategory) {
        addCategories(scan, ~FileScan::Categories(), {scan, layout, u"", files});
        return {};
    }
    // A category may share files with the next, and what was found earlier makes room.
    std::vector<Belongings> known;
    for (const FileScan::Category& category : scan.categories()) {
        const std::u16string folder = folderOf(category);
        known.push_back(files.find(folder) ? files.belongingsIn(folder) : Belongings());
    }
    StayedOut stayedOut;
    auto of = known.begin();
    for (FileScan::Categories bit = 1; const FileScan::Category& category : scan.categories()) {
        const std::u16string folder = folderOf(category);
        if (hasFound(scan, bit)) files.beginFound(folder);
        for (const auto& [source, reason] :
             addCategories(scan, bit, {scan, layout, folder, files, std::move(*of++)})) {
            if (reason == FET_TakenOutHasNews || !stayedOut.contains(source))
                stayedOut[source] = reason;
        }
        bit <<= 1;
    }
    std::vector<IFileSourcesQv::NotAdded> notAdded;
    for (const auto& [source, reason] : stayedOut)
        notAdded.push_back({fromHostPath(source), reason});
    return notAdded;
}

}  // namespace tovan::engine
