#pragma once

#include <set>

#include "engine/interfaces/disc_fate.h"
#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/media_prompts.h"
#include "plugins/archive/recorder/problem_files.h"

namespace tovan::ferrow {

/// A recording on one disc or several: the engine's catalog, and disc n of m.
class DiscSetRun {
  public:
    using Drive = ComPtr<Quillet::IDriveQv>;

    DiscSetRun(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
               ProblemFiles& problems, const MediaPrompts& prompts);

    /// Shares the files out among discs like the one in the drive, and asks about those that will
    /// be on none. Until end(), nobody is asked again about what they have agreed to.
    HRESULT prepare(const Drive& drive);
    /// True for a single disc.
    bool askAboutFurtherDiscs();

    /// Of all its discs. Images also have their number in their names.
    void setLabel(std::u16string label) { label_ = std::move(label); }
    HRESULT recordDisc(StartDiscTaskType what);
    /// A disc is done. False when it was the last.
    bool advance() { return ++number_ < count_; }
    /// False when the user gives up. An image needs no other disc.
    bool askForNextDisc() const;
    /// Whether the disc whose turn it is shall be recorded once more, after it has failed for that
    /// reason. `left` is what has become of it.
    bool askToRepeat(std::u16string_view reason, DiscFate left) const;
    void end();

    /// From 0.
    LONG number() const { return number_; }
    /// 0 without a catalog.
    LONG count() const { return count_; }
    /// What an end at this disc means for those before it; empty at the first.
    std::u16string incompleteNote() const;
    /// "CD (703 MB)"
    std::u16string MediaDescription() const;

  private:
    using Events = Quillet::IDataDiscTaskQvEvents;
    using File = Quillet::IFileInfoQv;
    struct LargerMedium;

    void OnCatalogFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel);

    void plan(const Drive& drive);
    void enlargeImages(const Drive& drive);
    bool mayLeaveOutOversized(const Drive& drive);
    LONG largestForAnyMedium(const Drive& drive) const;
    void SetupCatalog();
    static const LargerMedium* mediumAbove(LONG kilobytes, const Drive& drive);
    const LargerMedium* mediumForOversized(const Drive& drive) const;
    ReturnType showOversized(const LargerMedium* offered, ExplainCode code) const;
    void changeTo(const LargerMedium& medium, const Drive& drive);
    void need(NeedMediaType media) const;
    /// What its texts speak of.
    DiscForm form() const { return makesImages_ ? DiscForm::image : DiscForm::real; }

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv> task_;
    ProblemFiles& problems_;
    const MediaPrompts& prompts_;

    /// Kilobytes by path.
    std::map<std::u16string, LONG> oversized_;
    /// What its user has agreed to.
    struct Agreed {
        std::set<std::u16string> oversized;
        LONG discs = 1;
    } agreed_;
    std::u16string label_;
    DiscFacts disc_;
    bool makesImages_ = false;
    LONG mediaKB_ = 0;
    LONG number_ = 0;
    LONG count_ = 0;
    /// Also one of no discs keeps the tray locked.
    bool hasCatalog_ = false;

    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
