#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The disc in a drive, as far as questions depend on it. All false without one.
struct DiscFacts {
    static DiscFacts of(const ComPtr<Quillet::IDriveQv>& drive);
    /// Whether it would do once it is erased.
    bool fitsWhenErased(NeedMediaType needed) const;

    MediaPhysicalType kind = MPT_None;
    bool isValid = false;
    bool isBlank = false;
    bool isErasable = false;
    /// The drive can record this kind.
    bool isCompatible = false;
    bool isDvd = false;
    bool isDvd9 = false;
    bool isBd = false;
    bool isHd = false;
};

/// Asks for discs, and about those that need a decision. What gives a bool is false when the user
/// gives up or the disc is refused.
class MediaPrompts {
  public:
    using Drive = ComPtr<Quillet::IDriveQv>;

    MediaPrompts(const plugin::TaskHost& host, Quillet::DataDiscTaskQv& task)
        : host_(host), task_(task) {}

    bool askForFirst(const Drive& drive, NeedMediaType needed) const;
    /// In place of the one that is in.
    bool askForLarger(const Drive& drive, NeedMediaType needed) const;
    /// `kind` describes the discs of the set.
    bool askForNext(const Drive& drive, NeedMediaType needed, std::u16string_view kind) const;

    /// For a disc that the engine has found fitting.
    bool check(const Drive& drive);
    // Of the disc that was checked last
    bool isBdRe() const { return isBdRe_; }
    bool leavesDoubleLayerOpen() const { return leavesOpen_; }

  private:
    std::u16string InsertMediaText(const Drive& drive, NeedMediaType needed) const;
    bool AskForMedia(const Drive& drive, std::u16string_view text, NeedMediaType needed) const;
    bool askForAnother(const Drive& drive, std::u16string_view text) const;

    bool askAboutPlusR9();
    bool askAboutMinusR9(const Drive& drive) const;
    bool refuse() const;
    RecordModeType dvdMode() const;
    void closeDvd() const;

    const plugin::TaskHost& host_;
    Quillet::DataDiscTaskQv& task_;
    bool isBdRe_ = false;
    bool leavesOpen_ = false;
};

}  // namespace tovan::ferrow
