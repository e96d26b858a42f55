/*
 * Finds the controls around a task's list once, when the object is made, and offers methods that
 * set their state from numbers the caller has counted. The windows must therefore exist before
 * construction and last as long as it.
 */
#pragma once

#include "plugins/audio/core/tracks/row_counts.h"

namespace tovan::brantor {

/// The buttons and texts around the list.
class TaskControls {
  public:
    TaskControls(const plugin::TaskHost& host, const DiscKind& kind);

    HWND browseButton() const { return browse_; }
    void setHint(TypeMask accepted, bool hasQuickFind) const;
    void enableButtons(int rows, int selected, int firstSelected) const;
    struct Status {
        bool isEmpty;
        RowCounts counts;
        bool isAdding;
        bool isRunning;
    };
    /// The hint in an empty list, and the line beside the record button.
    void showStatus(const Status& now) const;

  private:
    std::u16string statusText(const Status& now) const;
    // The members below call this while they are initialized. It reads host_ and kind_, so those
    // two must stay declared before them.
    HWND find(std::u16string_view name) const { return host_.control(kind_.id(name)); }
    void enable(HWND button, bool enabled) const;

    const plugin::TaskHost& host_;
    const DiscKind& kind_;
    const HWND list_ = find(u"listbox");
    // Names are completed by the disc kind, so the same code serves tasks whose controls have
    // different names.
    const HWND browse_ = find(u"browse.btn");
    const HWND remove_ = find(u"remove.btn");
    const HWND moveUp_ = find(u"moveup.btn");
    const HWND moveDown_ = find(u"movedown.btn");
    const HWND properties_ = find(u"properties.btn");
    const HWND save_ = find(u"save.btn");
    const HWND saveAsPlaylist_ = find(u"saveasplaylist.btn");
    const HWND dropZone_ = find(u"dropZone");
};

}  // namespace tovan::brantor
