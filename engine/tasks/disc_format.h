#pragma once

#include <array>

#include "engine/builds.h"
#include "outside/recorder/values.h"

namespace tovan::engine {

/// What a client wants of the data discs that a task makes, which differs between the families of
/// media.
class DiscFormat {
  public:
    struct Kind {
        FileSystemTypeQv systems = FST_ISO9660L2Relaxed | FST_Joliet;
        RecordModeType mode = RMT_DiscAtOnce | RMT_CloseDisc;
    };
    Kind& of(recorder::Family family) { return kinds_[static_cast<std::size_t>(family)]; }

    /// All but the file systems.
    recorder::DataOptions texts;
    recorder::DataOptions options(recorder::Family family) {
        recorder::DataOptions all = texts;
        all.fileSystems = of(family).systems;
        all.isXa = of(family).mode & RMT_Mode2XA;
        return all;
    }

  private:
    std::array<Kind, 5> kinds_;
};

}  // namespace tovan::engine
