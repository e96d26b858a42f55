#pragma once

#include "plugins/copy/common/disc_summary.h"
#include "plugins/framework/source_image.h"

/// The disc that is to be copied, or saved as an image.
namespace tovan::caddeck {

/// What a task reads: the disc in its drive, or where that is simulated, the page's own image. That
/// stays the original whatever other tasks do there, and also while it cannot be opened: then there
/// is nothing to read.
class Original {
  public:
    /// `changed` is called when there is news of the image.
    Original(const TaskHost& host, plugin::PluginSetting<std::u16string> remembered,
             std::function<void()> changed)
        : host_(host), changed_(std::move(changed)), image_(host, remembered, changed_) {}

    void setSeen(bool isSeen) { image_.setSeen(isSeen); }
    /// As often as the page shows its drive.
    void follow(const Drive& drive) { image_.follow(drive); }
    /// Has the user choose an image. False when they choose none.
    bool choose() { return image_.choose(); }
    /// Nothing more is to be made of it.
    void forget() { image_.forget(); }
    DiscSummary summary(const Drive& drive) const;

    /// At the big button. Without an image the user chooses one now, or the engine would close the
    /// tray, and read whatever was ejected last. False when they do not.
    bool require(const Drive& drive);
    /// Right before each reading: puts the image into its drive, once it is the task's turn there
    /// and at all `others` that the run needs. A real disc must still be the one that was in when
    /// the user began, `shown`; else they are asked for the original. False when there is nothing
    /// to read, which the user knows. For another copy of a real disc, `copied`, that very disc is
    /// asked for until it is in.
    bool putIn(const Drive& drive, const Disc& shown, std::vector<plugin::SharedPlace> others = {},
               const Disc& copied = {});

  private:
    std::optional<plugin::ImageAbsence> claimReal(const Drive& drive, const Disc& shown,
                                                  std::vector<plugin::SharedPlace> places,
                                                  const Disc& copied) const;
    /// Why the drive does not hold that disc.
    std::optional<Failure> lookFor(const Disc& shown, const Drive& drive) const;
    std::optional<Failure> bringBack(const Disc& copied, const Drive& drive) const;
    std::optional<Failure> askForOriginal(const Drive& drive, int request) const;

    const TaskHost& host_;
    const std::function<void()> changed_;
    plugin::SourceImage image_;
};

/// For the line beside the big button, as long as something speaks against a start, or puts it off:
/// the drive has nothing to read, or another task has it, or the recorder. Else empty.
std::u16string obstacleTo(const TaskHost& host, const DiscSummary& original, const Drive& source,
                          const Drive& recorder = nullptr);

/// Whether the disc is to be read. The user is warned of one that is incomplete. Drives that do not
/// write DVD-R DL may misread one, so the user is warned of that too, or the product refuses.
bool mayReadOriginal(const TaskHost& host, const Drive& source);
/// Whether the disc has several sessions that its copy joins.
bool joinsSessions(const Disc& disc);
/// What else there is to know of a copy or an image of the disc; mostly empty.
std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc);

}  // namespace tovan::caddeck
