#pragma once

#include <map>
#include <mutex>

#include "plugins/audio/project/audio_project_file.h"

namespace tovan::brantor {

/// Tells a file from others of its name, by its size and a sample of what it holds: the same for
/// each copy. 0 when it cannot be read. It looks at the disk.
SongMark markOf(std::u16string_view path);

/// The marks of a disc's songs, so that its project has them when it is saved, also of those that
/// are out of reach by then. Any thread may use it.
class SongMarks {
  public:
    /// What cannot be read keeps the mark that is known. Looks at the disk.
    void learn(const std::u16string& path);
    void learnFrom(const AudioProjectFile& project);
    /// 0 for one that nobody has learned.
    SongMark of(const std::u16string& path) const;
    void addTo(AudioProjectFile& project) const;

  private:
    mutable std::mutex mutex_;
    std::map<std::u16string, SongMark> marks_;
};

}  // namespace tovan::brantor
