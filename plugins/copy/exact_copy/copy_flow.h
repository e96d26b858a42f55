#pragma once

#include "plugins/copy/exact_copy/direct_copy.h"
#include "plugins/copy/exact_copy/disc_label.h"
#include "plugins/copy/exact_copy/staged_copy.h"

namespace tovan::caddeck {

/// A copy from the first disc to the last: chooses its kind, and keeps what is needed of the
/// original once that has left the drive.
class CopyFlow {
  public:
    struct Hooks {
        /// The drives are claimed, and nothing has been read yet. May be missing.
        std::function<void(const Drive& source)> beforeCopy;
        std::function<void(Outcome)> ended;
    };

    CopyFlow(const TaskHost& host, Hooks hooks);

    /// Without reading the original again if its image is still there.
    void start(const Drive& source, const Drive& recorder);
    /// The copy is over, with all that was made of its original; what follows is another copy.
    void Finish();
    /// The original, once there is a copy of it: whoever makes another means another of the same.
    const Disc& copied() const { return copied_; }

    bool goesThroughImage(const Drive& source, const Drive& recorder) const;
    const StagedCopy& staged() const { return staged_; }
    const DiscLabel& label() const { return label_; }

  private:
    Afterword afterword();
    bool takeTurn(const Drive& source, const Drive& recorder);
    void lock(bool locked) const;
    void startFittingKind(const Drive& recorder);
    bool readsOriginal();
    void OnEnd(Outcome outcome);

    const TaskHost& host_;
    const Hooks hooks_;
    ReadOriginals originals_{host_};
    StagedCopy staged_;
    DirectCopy direct_;
    RawCopy raw_;
    Drive source_;
    Disc copied_;
    DiscLabel label_;
    std::u16string remark_;
};

}  // namespace tovan::caddeck
