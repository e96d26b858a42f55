#pragma once

#include <span>

#include "platform/controls/list_view.h"
#include "plugins/audio/convert/source_disc.h"
#include "plugins/framework/size_watch.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// The tracks of the CD, each with a check box that says whether it is converted.
class SourceList {
  public:
    explicit SourceList(const plugin::TaskHost& host);

    HWND hwnd() const { return list_; }

    /// All are checked then. Without any, the list gives its place to what lies behind it.
    void show(std::span<const SourceTrack> tracks) const;
    /// Their numbers on the disc.
    std::vector<LONG> checkedTracks() const;
    void CheckAll() const { list_.check(-1, true); }
    void UncheckAll() const { list_.check(-1, false); }

    /// Whether the key was one of the list's own.
    bool OnListKeyDown(int key) const;

  private:
    void fitColumns() const;

    const plugin::TaskHost& host_;
    const ListView list_;
    const plugin::SizeWatch watch_{list_, [this] { fitColumns(); }};
};

}  // namespace tovan::brantor
