/*
 * Connects a task's window with its core and keeps no state of the list itself. Messages arrive
 * through answer, which picks one of the private handlers, and most of these pass straight on to
 * the core or its view. Host and core are held by reference and must outlive the object.
 */
#pragma once

#include "platform/window/message_loop.h"
#include "plugins/audio/core/audio_task_core.h"

namespace tovan::brantor {

/// Turns what the user does in a task's window into operations of its core.
class TaskWindow : public MessageTarget {
  public:
    TaskWindow(const plugin::TaskHost& host, AudioTaskCore& core) : host_(host), core_(core) {}

    Answer answer(const MSG& message);

  private:
    // Fetched anew at each use, so no second reference to the view has to be kept valid.
    TrackView& view() const { return core_.list().view(); }

    void OnBrowse();
    void RequestNewTask() { host_.ui().SendTaskCmd(TCT_New); }
    void RequestSave() { host_.functions().SendWindowCmd(WCT_Save); }
    void OnSaveAsPlaylist() { core_.SaveAsPlaylist(); }
    void OnRemove() { core_.DeleteSelectedRows(); }
    void OnMoveUp() { core_.MoveSelectedUp(); }
    void OnMoveDown() { core_.MoveSelectedDown(); }
    void OnProperties() { core_.EditTrackProperties(); }

    Answer OnSize(SizeKind, SIZE size);
    void OnGetDispInfo(NMLVDISPINFO& cell) { view().OnGetDispInfo(cell); }
    Answer OnCustomDraw(NMCUSTOMDRAW& draw) { return view().OnCustomDraw(draw); }
    void OnItemChanged() { core_.OnSelectionChanged(); }
    bool OnListKeyDown(NMLVKEYDOWN& press);
    /// The buttons beside the list have no use for its keys.
    bool passToList(const MSG& message);
    void OnListEndLabelEdit(NMLVLABELEDIT& edit);
    void ShowContextMenu(HWND, POINT screen);

    const plugin::TaskHost& host_;
    AudioTaskCore& core_;
    // Declared last, so it is destroyed first and no key can reach passToList when the other
    // members are gone. It captures this, so the object must stay where it was made.
    const MessageFilter keys_{[this](const MSG& message) { return passToList(message); }};
};

}  // namespace tovan::brantor
