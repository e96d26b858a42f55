#pragma once

#include "platform/window/input_pause.h"
#include "plugins/archive/host_api/older_host.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/own_image.h"

namespace tovan::ferrow {

/// Packet writing on the disc in the destination drive. Whatever does not happen is told.
///
/// The disc does one thing after the other. A copy begins with the choice of the files, whose disk
/// may still sleep, and not with their first byte.
class PacketDisc {
  public:
    explicit PacketDisc(const OlderHost& host);
    /// Stops a copy of whose end nobody could be told.
    ~PacketDisc();

    // The owner is disabled meanwhile. These return as soon as they have to wait, since another
    // task may be waiting for the drive, and tell how they have ended.

    /// Asks before it erases anything. Where discs are images, it makes a new one.
    void FormatDisc(HWND owner);
    void MakeCompatible(HWND owner);
    void copy(HWND owner, const std::vector<std::u16string>& files);

    /// Has the bar name the disc that will be used, when somebody comes to the task.
    void showOwnDisc();

    /// 0 without a disc.
    int percentUsed() const;

  private:
    using Launch = HRESULT (Quillet::IZelDataTask::*)(std::u16string_view drivePath);

    /// What the disc is doing.
    struct Work {
        Work(HWND owner, std::u16string drive)
            : owner(owner), drive(std::move(drive)), pause(owner) {}

        const HWND owner;
        /// The user may choose another meanwhile.
        const std::u16string drive;
        const InputPause pause;
    };

    enum class OwnDisc { found, gone, notNow };
    /// Before each work with it: the task's own, where another may have taken its place. Why it
    /// cannot be had now has been told.
    OwnDisc findOwnDisc(HWND owner);
    /// For work that no other disc will do for, which tells as well when it is gone.
    bool hasOwnDisc(HWND owner);
    /// Somebody may have continued the task's image as a data disc, or replaced it. Only the image
    /// tells, and one that takes no more files is the task's no longer.
    bool keepsOwnDisc();
    /// Asks that between begin() and the work, which has ended when this is false.
    bool mayWork(int status);
    /// The engine does not always know at once.
    bool takesFiles(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// Which disc the user is asked about: an image has the name of its file.
    std::u16string nameOf(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// False, and that has been told, when there is no disc to work on. A simulated recorder makes
    /// one when it is asked to format it.
    bool isUsable(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// Whether its user gives up what is on it, or an image that still takes files.
    bool mayFormat(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// The next files get an image of their own. What the drive says of the last one may be older.
    bool beginsImage() const;
    /// The bar names the disc that will be used, be it one that is yet to be made.
    void showNextDisc() const;
    /// True when the files cannot go to this disc now.
    bool CheckNeedsFormat(HWND owner, const ComPtr<Quillet::IDiscQv>& disc);
    void format(HWND owner);
    void finish(HWND owner);
    void add(HWND owner, const std::vector<std::u16string>& files);
    /// After begin(), up to end().
    bool run(Launch launch, int status);
    void tell(bool hasWorked, int done, int failed) const;
    /// False, and that has been told, while the disc is at work.
    bool isFree() const;
    /// False when it is not free, or another task has the drive.
    bool begin(HWND owner);
    void end();
    void showStatus(int status, LONG percent = 0) const;

    void startCopy(const std::vector<std::u16string>& files);
    /// Shows how far the copy is, and cancels it if that is wanted, or tells how it has ended.
    void followCopy();
    // Of the last copy
    std::u16string resultText() const;
    std::u16string newNames() const;

    const OlderHost& host_;
    plugin::OwnImage own_{host_, plugin::PluginSetting<std::u16string>{u"OwnFileDisc"}};
    ComPtr<Quillet::IZelDataTask> engineTask_;
    std::optional<Work> work_;
    plugin::DiskQuestion disks_{host_};
    /// Of the last copy. Its result names them, since others may be dropped while that is open,
    /// which takes none.
    std::vector<std::u16string> copied_;
    /// As long as the engine copies.
    std::optional<MessageWindow> clock_;
};

}  // namespace tovan::ferrow
