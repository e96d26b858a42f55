#include "launcher/skin/xml_window_factory.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

/// Lies unseen over the edge of the page, so that the frame can be gripped where the page reaches
/// it. In a skin it stands before the page, and so above it.
class FrameEdge : public XMLWindowImpl {
  protected:
    const MessageMap& messages() const override {
        static const MessageMap map(
            {
                on<WM_CREATE>(&FrameEdge::OnCreate),
                onMessage(WM_PAINT, &FrameEdge::OnPaint),
                onMessage(WM_NCHITTEST, &FrameEdge::OnNcHitTest),
                onMessage(WM_NCLBUTTONDOWN, &FrameEdge::passToView),
            },
            XMLWindowImpl::messages());
        return map;
    }

  private:
    LRESULT OnCreate() {
        ModifyStyleEx(hwnd(), 0, WS_EX_TRANSPARENT);
        return XMLWindowImpl::OnCreate();
    }
    /// What lies below is to be seen.
    void OnPaint() const {}
    LRESULT passToView(const MSG& message) const {
        return SendMessage(GetParent(hwnd()), message.message, message.wparam, message.lparam);
    }
    /// A maximised frame has no border.
    LRESULT OnNcHitTest(const MSG& message) const {
        const LRESULT part = passToView(message);
        return part == HTCLIENT ? LRESULT{HTTRANSPARENT} : part;
    }
};

XMLWindowFactoryImpl<FrameEdge> frameEdgeFactory(u"frameEdge");

}  // namespace
}  // namespace tovan::launcher
