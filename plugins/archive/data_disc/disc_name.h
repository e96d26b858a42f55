#pragma once

#include <functional>

#include "plugins/archive/data_disc/disc_appender.h"

namespace tovan::ferrow {

/// The name above the list. What the user writes there is wanted until a disc has it, whichever
/// disc the project adds to by then. Where they have written nothing, it is that of the disc.
class DiscName {
  public:
    DiscName(const OlderHost& host, ComPtr<vn::IHubViewManager2> view, const DiscAppender& appender)
        : host_(host), view_(std::move(view)), appender_(appender) {}

    /// Empty when the user has written nothing that the disc does not have.
    std::u16string wanted() const;
    void show(const std::u16string& wanted) const;
    /// While the disc or the list becomes another.
    void keepDuring(const std::function<void()>& change) const;
    /// What the disc gets that is recorded now.
    std::u16string toRecord() const;

  private:
    const OlderHost& host_;
    const ComPtr<vn::IHubViewManager2> view_;
    const DiscAppender& appender_;
};

}  // namespace tovan::ferrow
