#pragma once

#include "platform/controls/list_view.h"
#include "platform/window/message_map.h"
#include "plugins/audio/core/tracks/compilation.h"

namespace tovan::brantor {

/// Shows the tracks in the skin's list view, which keeps no texts of its own but asks for them.
class TrackView {
  public:
    TrackView(const plugin::TaskHost& host, const Compilation& disc,
              const std::vector<Track>& tracks);

    const ListView& list() const { return list_; }
    std::vector<int> selection() const;
    /// And no other.
    void select(int row) const;
    void selectAll() const { list_.setItemState(-1, LVIS_SELECTED, LVIS_SELECTED); }
    /// -1 for none.
    int rowAt(POINT screen) const;

    void insertRow(int row) const;
    /// After the tracks or the settings have changed.
    void refresh();
    void markPlaying(int row);
    void fitColumns(LONG width) const;

    void OnGetDispInfo(NMLVDISPINFO& cell) const;
    Answer OnCustomDraw(const NMCUSTOMDRAW& draw) const;

  private:
    void SetupListView() const;
    void SetupListIcons();
    bool isHidden(const Column& column, LONG width) const;
    bool isIdle(const Column& column) const;
    std::u16string longestNumber(Column::Field field) const;
    std::u16string textOf(int row, Column::Field field) const;
    int GetFileIconIndex(int row) const;

    const plugin::TaskHost& host_;
    const Compilation& disc_;
    const DiscKind& kind_;
    const std::vector<Track>& tracks_;
    const ListView list_;
    bool preferDoubleByte_ = false;
    int playing_ = -1;
    int folderIcon_ = 0;
    int fileIcon_ = 0;
    int playingIcon_ = 0;
};

}  // namespace tovan::brantor
