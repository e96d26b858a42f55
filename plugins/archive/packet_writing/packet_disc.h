#pragma once

#include "plugins/archive/host_api/older_host.h"
#include "plugins/framework/own_image.h"

namespace tovan::ferrow {

/// Packet writing on the disc in the destination drive. Whatever does not happen is told.
class PacketDisc {
  public:
    explicit PacketDisc(const OlderHost& host);
    /// Stops a copy of whose end nobody could be told.
    ~PacketDisc();

    /// Asks before it erases anything.
    void FormatDisc();
    void MakeCompatible();
    /// Returns at once; the owner is disabled until the files are on the disc. followCopy() is to
    /// be called again and again then, as long as it says so.
    bool copy(HWND owner, const SAFEARRAY& files);
    /// Shows how far a copy is, and cancels it if that is wanted, or tells how it has ended; false
    /// when there is none any more.
    bool followCopy();

    /// 0 without a disc.
    int percentUsed() const;

  private:
    using Launch = HRESULT (Quillet::IZelDataTask::*)(std::u16string_view drivePath);

    /// Before each work with it: the task's own, where another may have taken its place. False when
    /// nothing is to follow.
    bool findOwnDisc();
    /// The engine does not always know at once.
    bool takesFiles(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// False, and that has been told, when there is no disc to work on. A simulated recorder makes
    /// one when it is asked to format it.
    bool isUsable(const ComPtr<Quillet::IDiscQv>& disc) const;
    /// True when the files cannot go to this disc now.
    bool CheckNeedsFormat(const ComPtr<Quillet::IDiscQv>& disc);
    bool run(Launch launch, int status, int done, int failed);
    /// False when another task has the drive.
    bool begin();
    void showStatus(int status, ProgressScreenFlagType flags = PSFT_DisableCancel) const;
    void end() const;
    /// Of the last copy.
    std::u16string resultText() const;

    const OlderHost& host_;
    plugin::OwnImage own_{host_, plugin::PluginSetting<std::u16string>{u"OwnFileDisc"}};
    ComPtr<Quillet::IZelDataTask> engineTask_;
    bool isCopying_ = false;
};

}  // namespace tovan::ferrow
