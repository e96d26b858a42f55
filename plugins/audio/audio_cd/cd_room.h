#pragma once

#include <optional>

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/event_sink.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// How much room the tracks take and leave: on the blank CD in the chosen recorder, or else on a
/// usual one. In mini mode the text in the drop area tells that, and follows when a disc comes or
/// goes.
class CdRoom {
  public:
    CdRoom(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine,
           ComPtr<Ostrel::IAudioTaskQv> task);

    LONG usedSeconds() const;
    void UpdateMiniTaskText() const;

  private:
    /// Nothing unless a blank CD is in.
    std::optional<LONG> secondsOnBlank() const;
    /// Negative for too many tracks.
    LONG secondsLeft() const;
    std::u16string text() const;
    void OnMediaChange() { UpdateMiniTaskText(); }

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    const ComPtr<Ostrel::IAudioTaskQv> task_;
    EventSink<Ostrel::IEngineQvEvents> mediaEvents_;
};

}  // namespace tovan::brantor
