#include "launcher/hubcontrols/hub_images.h"

#include "launcher/skin/xml_window_factory.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<HubStaticImage> imageFactory(u"hubStaticImage");
XMLWindowFactoryImpl<TaskBarImage> barFactory(u"taskBarImage");

}  // namespace

const MessageMap& TaskBarImage::messages() const {
    static const MessageMap map({on<WM_CREATE>(&TaskBarImage::OnCreate)},
                                TovanStaticImage::messages());
    return map;
}

LRESULT TaskBarImage::OnCreate() {
    ModifyStyle(hwnd(), 0, WS_TABSTOP);
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    return XMLWindowImpl::OnCreate();
}

}  // namespace tovan::launcher
