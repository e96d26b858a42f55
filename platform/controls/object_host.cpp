/*
 * Implements a window that creates the COM object named by its text and holds a reference to it.
 * If the object has a window, that becomes the host's child, and the host passes its size and the
 * focus on to it. AtlAxGetControl fetches the object by a registered message.
 */
#include "platform/controls/object_host.h"

#include "platform/com/activation.h"
#include "platform/controls/control.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

UINT getControlMessage() {
    static const UINT number = RegisterWindowMessage(u"WM_ATLGETCONTROL");
    return number;
}

class ObjectHost final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override { paintGround(dc, client(), WM_CTLCOLORSTATIC); }

    LRESULT created(CREATESTRUCT& create);
    void resized() { MoveWindow(GetFirstChild(window()), client()); }
    void focusCame() {
        if (const HWND inner = GetFirstChild(window())) SetFocus(inner);
    }
    // The copy adds a reference and detach() leaves it counted, so it belongs to the sender.
    LRESULT object() const { return reinterpret_cast<LRESULT>(ComPtr(object_).detach()); }

    ComPtr<IUnknown> object_;
};

const ControlClass<ObjectHost> kObjectHostClass({.className = u"AtlAxWin71"});

const MessageMap& ObjectHost::messages() const {
    static const MessageMap map{
        {
            on<WM_CREATE>(&ObjectHost::created),
            on<WM_SIZE>(&ObjectHost::resized),
            on<WM_SETFOCUS>(&ObjectHost::focusCame),
            onMessage(getControlMessage(), &ObjectHost::object),
        },
        commonMessages(),
    };
    return map;
}

LRESULT ObjectHost::created(CREATESTRUCT& create) {
    const std::optional<GUID> kind = parseGuid(create.text);
    // An answer of -1 to WM_CREATE makes the creation of the window fail.
    if (!kind || FAILED(CoCreateInstance(*kind, &object_))) return -1;
    const auto shown = object_.query<IOleObject>();
    // An object without IOleObject is kept all the same, just without a window.
    if (shown && FAILED(shown->activateInPlace(window()))) return -1;
    ModifyStyle(window(), 0, WS_CLIPCHILDREN);
    // The child may have come after the host got its size, so it is fitted here once.
    resized();
    return 0;
}

}  // namespace

ComPtr<IUnknown> AtlAxGetControl(HWND host) {
    // Takes over the reference that the answer carries; adding another one would keep the object
    // alive for good.
    return ComPtr<IUnknown>::attach(
        reinterpret_cast<IUnknown*>(SendMessage(host, getControlMessage())));
}

}  // namespace tovan
