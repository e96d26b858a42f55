#include "launcher/projects/project.h"

#include <cstdlib>

#include "launcher/foundation/places.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/file_details.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {
namespace {

/// In an origin. No path can hold it.
constexpr char16_t kAfterField = u'\0';

}  // namespace

Project Project::openedFrom(std::u16string_view file, std::u16string_view data) {
    return Project().savedTo(file, {}, data);
}

Project Project::recoveredFrom(std::u16string_view keptCopy, std::u16string_view origin) {
    const auto next = [&origin] {
        const std::size_t end = std::min(origin.find(kAfterField), origin.size());
        const std::u16string field(origin.substr(0, end));
        origin.remove_prefix(std::min(end + 1, origin.size()));
        return field;
    };
    const auto nextVersion = [&] { return std::strtoull(toUtf8(next()).c_str(), nullptr, 10); };
    Project project;
    project.file_ = next();
    // Not today's: somebody else may have written the file since, or its disk be away. Without a
    // version, the user decides.
    project.version_ = nextVersion();
    project.known_ = KnownFile::fromText(next());
    project.perhaps_ = nextVersion();
    // Earlier versions of the program have not stored it.
    if (project.known_.path.empty() && !project.file_.empty())
        project.known_ = knownFileAt(project.file_);
    // Its disk may have come back under another name, and the task asks for its file at once.
    if (std::u16string today = project.known_.onItsDisk(); today != project.known_.path)
        project.file_ = project.known_.path = std::move(today);
    project.isRecovered_ = true;
    project.change();
    return project.keptIn(keptCopy);
}

std::u16string Project::origin() const {
    if (file_.empty()) return {};
    return file_ + kAfterField + format(u"%u", version_.value_or(0)) + kAfterField + known_.text() +
           kAfterField + format(u"%u", perhaps_.value_or(0));
}

bool Project::sharesFileWith(const Project& other) const {
    return !file_.empty() && !other.file_.empty() && known_.isSameAs(other.known_);
}

bool Project::isIn(std::u16string_view file) const {
    return !file_.empty() && known_.isSameAs(knownFileAt(file));
}

Project::FileNews Project::lookAtFile(std::u16string_view found) const {
    if (file_.empty()) return {};
    KnownFile today = known_;
    // Nobody looks for a lost one again and again: there may be thousands of folders.
    const bool isMissed = fileState_ == FileState::lost && found.empty();
    today.path = isMissed ? known_.onItsDisk() : known_.today(found);
    // As its user knows it, by whatever links, unless they have opened it behind a broken one.
    const bool hasMoved = today.path != known_.path ||
                          (!found.empty() && !finalPath(file_) && finalPath(found) == today.path);
    FileNews news{.file = hasMoved ? today.path : file_};
    news.state = stateAt(news.file, today);
    const bool isThere = news.state == FileState::asItWas || news.state == FileState::outdated;
    news.known = isThere ? KnownFile::at(news.file) : today;
    return news;
}

Project::FileState Project::stateAt(const std::u16string& file, const KnownFile& known) const {
    // This also mounts a disk that waits to be asked for.
    const ContentVersion version = versionOf(file);
    const DWORD reason = GetLastError();
    // Another one of its name may be in its place, even with a copy of the project.
    if (known.isDiskAway()) return FileState::away;
    // A link to the file may be on another disk than the file.
    const auto isUnplugged = [](const std::u16string& path) {
        return stateOfFolder(parentFolder(path)) == FolderState::disconnected;
    };
    const bool isAway = isUnplugged(file) || isUnplugged(known.path);
    if (version != 0 && (version == version_ || version == perhaps_)) return FileState::asItWas;
    if (isAway) return FileState::away;
    if (version != 0) return version_ ? FileState::outdated : FileState::asItWas;
    if (reason != ERROR_FILE_NOT_FOUND && reason != ERROR_PATH_NOT_FOUND) return FileState::away;
    // There may have been none yet.
    return version_ == 0 ? FileState::asItWas : FileState::lost;
}

void Project::noteFileState(FileState state) {
    if (state != FileState::away) fileState_ = state;
    if (!isChanged()) forgetKeptCopy();
}

void Project::note(const FileNews& news) {
    if (news.state != FileState::away) {
        file_ = news.file;
        known_ = news.known;
    }
    noteFileState(news.state);
}

void Project::setModified(bool modified) {
    if (modified) {
        change();
    } else if (file_.empty() && !isRecovered_) {
        written_ = revision_;
    }
}

Project Project::savedTo(std::u16string_view file, const Project& writer,
                         std::u16string_view data) const {
    Project saved = *this;
    saved.file_ = file;
    saved.known_ = knownFileAt(file);
    saved.version_ = data.empty() ? askAwakeDisk([file = saved.file_] { return versionOf(file); })
                                  : versionWithData(data);
    saved.perhaps_.reset();
    saved.fileState_ = FileState::asItWas;
    saved.written_ = writer.revision_;
    saved.forgetKeptCopy();
    saved.isRecovered_ = false;
    return saved;
}

Project Project::perhapsSavedWith(std::u16string_view data) const {
    Project same = *this;
    same.perhaps_ = versionWithData(data);
    // The next start has to know as well.
    same.kept_.reset();
    return same;
}

Project Project::keptIn(std::u16string_view copy, bool isWhole) const {
    Project kept = *this;
    kept.keptCopy_ = copy;
    if (isWhole) kept.kept_ = revision_;
    return kept;
}

void Project::forgetKeptCopy() {
    keptCopy_.clear();
    kept_.reset();
}

Project Project::withoutFile() const {
    Project alone = *this;
    alone.file_.clear();
    alone.known_ = {};
    alone.fileState_ = FileState::asItWas;
    alone.change();
    return alone;
}

}  // namespace tovan::launcher
