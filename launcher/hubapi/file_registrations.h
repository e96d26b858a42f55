#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/hubapi/interfaces/job_file_types.h"
#include "platform/base/guid.h"

namespace tovan::launcher {

/// Who opens a kind of file.
struct FileRegistration {
    std::u16string taskWindowName;
    /// Filled by a look-up, if `notifyTask`.
    GUID taskId;
    /// The file goes to that task; else to the plug-in, as PCT_LoadProjectFile.
    bool notifyTask = false;
    /// The open dialog offers its filter.
    bool openFileFilter = false;
};

/// The kinds of files that one plug-in opens. The last word on a job type or a filter holds.
class FileRegistrations {
  public:
    void add(JobFileType type, FileRegistration registration);
    void add(std::u16string_view filter, FileRegistration registration);

    // Null when there is none.
    const FileRegistration* find(JobFileType type) const;
    /// The first whose filter holds "*.*", or the extension anywhere and in any case.
    const FileRegistration* find(std::u16string_view extension) const;
    std::vector<std::u16string> openFileFilters() const;

  private:
    std::map<JobFileType, FileRegistration> jobs_;
    std::map<std::u16string, FileRegistration> files_;
};

}  // namespace tovan::launcher
