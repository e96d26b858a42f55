#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/known_file.h"

namespace tovan::launcher {

/// The project files that an outside media library knows.
class ProjectLibrary {
  public:
    virtual ~ProjectLibrary() = default;

    /// These may throw.
    virtual bool openQuery() = 0;
    virtual void closeQuery() = 0;
    /// Of the categories for which IsProjectCategoryName() holds, with or without "file::".
    virtual std::vector<std::u16string> projectPaths() = 0;
};

bool IsProjectCategoryName(std::u16string_view name);

/// A list of the most recently used files, in the user's registry as the values "01" (the newest),
/// "02" and so on. Those of the key below have what is known of the same files beside their paths.
/// Suite::recentProjects() is that of the projects.
class MRUConfig {
  public:
    static constexpr std::u16string_view kProjectsKey =
        uR"(SOFTWARE\Zembo\Mavelin33\Preference\Recent)";
    static constexpr int kProjectsCapacity = 6;

    explicit MRUConfig(std::u16string_view key, int capacity = 10)
        : key_(key), capacity_(capacity) {}

    /// Puts the path on top, from wherever it stood. Paths that lead to one file count as one, also
    /// those at which it was before, and the list names the file itself.
    void Add(std::u16string_view path);
    void Remove(std::u16string_view path);
    /// The file has another path now. One that is not in the list stays out.
    void follow(const KnownFile& file);
    /// The oldest first, each where its disk is mounted now; the media library's files before the
    /// list's own, which may be gone.
    std::vector<std::u16string> GetList() const;
    /// What is known of the one that GetList() has under that path.
    KnownFile known(std::u16string_view path) const;

    // Whatever fails in the library only leaves its files out.
    void OpenMediaLibrary(std::unique_ptr<ProjectLibrary> library);
    void CloseMediaLibrary();
    void EnsureConnected();
    void Disconnect();

  private:
    std::u16string keyOfKnown() const { return key_ + u"\\Known"; }
    std::vector<KnownFile> newestFirst() const;
    void store(const std::vector<KnownFile>& newestFirst) const;

    std::u16string key_;
    int capacity_;
    std::unique_ptr<ProjectLibrary> library_;
    bool queryOpen_ = false;
};

}  // namespace tovan::launcher
