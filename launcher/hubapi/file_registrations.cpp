/*
 * Keeps two tables, one by job type and one by filter text, and looks up who opens a file.
 */
#include "launcher/hubapi/file_registrations.h"

#include "platform/base/text.h"

namespace tovan::launcher {

void FileRegistrations::add(JobFileType type, FileRegistration registration) {
    jobs_[type] = std::move(registration);
}

void FileRegistrations::add(std::u16string_view filter, FileRegistration registration) {
    files_[std::u16string(filter)] = std::move(registration);
}

const FileRegistration* FileRegistrations::find(JobFileType type) const {
    const auto found = jobs_.find(type);
    // The pointer leads into the map. Later additions leave it valid, though one for the same type
    // overwrites what it points to.
    return found == jobs_.end() ? nullptr : &found->second;
}

const FileRegistration* FileRegistrations::find(std::u16string_view extension) const {
    const std::u16string wanted = toUpper(extension);
    // Where several filters match, the order of their texts decides, not that of the calls to
    // add(). "iso" becomes "ISO" and is found in "*.cue;*.iso" once that is in capitals too.
    for (const auto& [filter, registration] : files_) {
        // An empty text is found in every filter, but a file without an extension is not of every
        // kind.
        const bool listed = !wanted.empty() && toUpper(filter).find(wanted) != filter.npos;
        if (listed || filter.find(u"*.*") != filter.npos) return &registration;
    }
    return nullptr;
}

std::vector<std::u16string> FileRegistrations::openFileFilters() const {
    std::vector<std::u16string> filters;
    for (const auto& [filter, registration] : files_) {
        if (registration.openFileFilter) filters.push_back(filter);
    }
    return filters;
}

}  // namespace tovan::launcher
