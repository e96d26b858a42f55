#pragma once

#include <memory>

#include "launcher/frames/frame_base.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

class MiniView;

/// The launcher's small window, in the shape and size of a picture of the skin. It is shown in the
/// place of the full-mode frame, and the two close together.
class MiniFrame final : public FrameBase {
  public:
    MiniFrame();
    ~MiniFrame() override;

    /// Hidden, where it stood last time.
    HWND Create();
    MiniView& view() const { return *view_; }

  private:
    const MessageMap& messages() const override;
    bool PreTranslateMessage(MSG& message);
    bool CreateMiniView();

    LRESULT OnCreate();
    void OnClose();
    Answer OnDestroy();
    Answer OnSize(SizeKind kind, SIZE client);
    bool OnHelpKey();
    void leaveMiniMode();
    void save();

    Region outline_;
    std::unique_ptr<MiniView> view_;
    MessageFilter filter_;
};

}  // namespace tovan::launcher
