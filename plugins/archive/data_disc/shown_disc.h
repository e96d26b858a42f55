#pragma once

#include "engine/interfaces/file_sources.h"
#include "plugins/archive/data_disc/disc_appender.h"

namespace tovan::ferrow {

/// To which disc the next files go, and what the list has of it. Who presses "Record" has approved
/// what is shown at that moment. Whatever is waited for or asked behind the press may end with
/// another disc, or with other files on the same one: to those nothing is recorded before they were
/// seen.
class ShownDisc {
  public:
    ShownDisc(const DiscAppender& appender, ComPtr<DataDiscRecorder::Container> list)
        : name_(appender.continuedDisc()),
          image_(appender.imageOfProject()),
          list_(std::move(list)) {}

    /// What the user calls it; empty for a new one.
    const std::u16string& name() const { return name_; }
    bool isSameDisc(const ShownDisc& other) const {
        return name_ == other.name_ && image_ == other.image_;
    }
    /// Whether nobody who has seen the one `before` can miss anything here, or find anything new.
    /// Of the files of the project, the recording itself asks.
    bool isAsSeen(const ShownDisc& before) const;

    /// What its user has done to files of the disc that are others by now.
    std::vector<DiscEdit> outdatedEdits() const;

  private:
    std::u16string name_;
    std::u16string image_;
    ComPtr<DataDiscRecorder::Container> list_;
};

}  // namespace tovan::ferrow
