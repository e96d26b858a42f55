#pragma once

#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/image_watch.h"
#include "plugins/framework/own_image.h"

/// The disc that is to be copied, or saved as an image.
namespace tovan::caddeck {

/// What a task reads from its drive. An image that the user has chosen, or has seen on the page,
/// stays the original whatever other tasks record or choose there meanwhile, and also while it
/// cannot be opened: then there is nothing to read.
class Original {
  public:
    Original(const TaskHost& host, ImageWatch& watch);

    /// Has the user choose an image for a simulated drive, also while another task has that. False
    /// when they choose none.
    bool choose(const Drive& drive);
    /// Nothing more is to be made of it.
    void forget();
    DiscSummary summary(const Drive& drive);
    /// The user leaves the page: an image that it has shown stays its own.
    void keepSeen(const Drive& drive);
    /// The file of the image has changed. Whether it can be opened now, the next summary() tells.
    void lookAgain();

    /// At the big button. Without an image the user chooses one now, or the engine would close the
    /// tray, and read whatever was ejected last. False when they do not.
    bool require(const Drive& drive);
    /// Right before each reading: puts the image into its drive, once it is the task's turn there
    /// and at all `others` that the run needs. A real disc must still be the one that was in when
    /// the user began, `shown`; else they are asked for the original. False when there is nothing
    /// to read, which the user knows.
    bool putIn(const Drive& drive, const Disc& shown, std::vector<plugin::SharedPlace> others = {});

  private:
    /// The original is what is in the drive now.
    void take(const Drive& drive, DiscSummary summary);
    std::optional<plugin::ImageAbsence> claimReal(const Drive& drive, const Disc& shown,
                                                  std::vector<plugin::SharedPlace> places) const;
    /// Why the drive does not hold that disc.
    std::optional<Failure> lookFor(const Disc& shown, const Drive& drive) const;
    std::optional<Failure> askForOriginal(const Drive& drive) const;
    bool isChosen(const Drive& drive) const { return !image_.path().empty() && drive == drive_; }
    bool isPutOut(const Drive& drive) const;

    const TaskHost& host_;
    ImageWatch& watch_;
    /// Only asked about the image.
    const ComPtr<Ostrel::IRecordImageTaskQv> inspector_;
    Drive drive_;
    plugin::OwnImage image_;
    /// What the image held when it was last in the drive, whichever task had put it in.
    DiscSummary summary_;
    /// By its file, whatever the drive still knows of it.
    bool isUnusable_ = false;
};

/// For the line beside the big button, as long as something speaks against a start, or puts it off:
/// the drive has nothing to read, or another task has it, or the recorder. Else empty.
std::u16string obstacleTo(const TaskHost& host, const DiscSummary& original, const Drive& source,
                          const Drive& recorder = nullptr);

/// Something may be missing on the disc, since its recording was stopped.
bool isIncomplete(const Disc& disc);
/// Whether the disc is to be read. The user is warned of one that is incomplete. Drives that do not
/// write DVD-R DL may misread one, so the user is warned of that too, or the product refuses.
bool mayReadOriginal(const TaskHost& host, const Drive& source);
/// How a copy or an image of the disc may differ from it; mostly empty.
std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc);

}  // namespace tovan::caddeck
