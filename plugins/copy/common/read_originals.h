#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// What a copy was given as its original, one disc after the other: people change the discs and the
/// drives between two attempts, and an attempt that was broken off looks like the original. So none
/// of them, nor a disc that cannot be told from one, is erased without a warning, whichever drive
/// it lies in and whatever is the source by now. To the next copy, they are discs like any other.
class ReadOriginals {
  public:
    explicit ReadOriginals(const TaskHost& host) : host_(host) {}

    /// The disc in `source` is what that recorder's next disc is to be made of.
    void add(const Drive& source, const Drive& recorder);
    /// The copy is over.
    void forget() { discs_.clear(); }
    /// The disc that is being copied, or was last.
    const Disc& current() const { return current_; }

    /// Another attempt starts, or another disc.
    void begin() { mayBeErased_ = false; }
    /// Asks for the disc of the copy; false when the user gives up. `isRead`: all of its original
    /// is on the hard disk by now, which matters to who may be about to erase that.
    bool askForDisc(IUnknown& drive, const Drive& recorder, NeedMediaType needed, bool isRead);
    /// The user has let this copy erase what may be one of them.
    bool mayBeErased() const { return mayBeErased_; }

  private:
    bool mayInclude(const Disc& disc) const;

    const TaskHost& host_;
    std::vector<Disc> discs_;
    Disc current_;
    bool mayBeErased_ = false;
};

}  // namespace tovan::caddeck
