#include "launcher/projects/project.h"

#include "launcher/foundation/places.h"

namespace tovan::launcher {

Project Project::openedFrom(std::u16string_view file) {
    return Project().savedTo(file, {});
}

Project Project::recoveredFrom(std::u16string_view keptCopy, std::u16string_view file) {
    Project project = file.empty() ? Project() : openedFrom(file);
    project.change();
    return project.keptIn(keptCopy);
}

bool Project::sharesFileWith(const Project& other) const {
    return !file_.empty() && realFile_ == other.realFile_;
}

void Project::setModified(bool modified) {
    if (modified) {
        change();
    } else if (file_.empty() && keptCopy_.empty()) {
        written_ = revision_;
    }
}

Project Project::savedTo(std::u16string_view file, const Project& writer) const {
    Project saved = *this;
    saved.file_ = file;
    saved.realFile_ = behindLinks(file);
    saved.written_ = writer.revision_;
    saved.keptCopy_.clear();
    return saved;
}

Project Project::keptIn(std::u16string_view copy) const {
    Project kept = *this;
    kept.keptCopy_ = copy;
    kept.kept_ = revision_;
    return kept;
}

Project Project::withoutFile() const {
    Project alone = *this;
    alone.file_.clear();
    alone.realFile_.clear();
    alone.change();
    return alone;
}

}  // namespace tovan::launcher
