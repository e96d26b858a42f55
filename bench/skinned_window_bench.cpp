/*
 * Measures a skinned window with many bound elements: how long it takes to lay out and paint in a
 * new size, and to light up one button and put it out. Each row builds a Scene from the same
 * definition and pictures before its first lap. Both call UpdateWindow inside the lap, because
 * painting would otherwise wait until the message loop gets to it.
 */
#include "bench/comparison.h"
#include "launcher/controls/controls_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/skin_scene.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/message_loop.h"

namespace tovan::bench {
namespace {

using namespace launcher;

// The definition below uses this tag; nothing refers to the constant by name.
const XMLWindowFactoryImpl<XMLWindowImpl> panelTag(u"panel");

constexpr SIZE kFrame{1280, 1024};

std::string field(const std::string& color) {
    return "<svg xmlns='http://www.w3.org/2000/svg' width='30' height='30'>"
           "<rect width='30' height='30' rx='7' fill='" +
           color + "'/></svg>";
}

/// Ten panels with a picture, seven buttons and six labels each, all bound to the right edge: with
/// the picture of the frame 151 elements.
std::string definition() {
    std::u16string panels;
    for (int panel = 0; panel < 10; ++panel) {
        // The panels are 90 high and start 100 apart, so the last one ends at 990, inside the
        // frame's 1024.
        panels += format(
            u"<panel boundLeft='parent' boundRight='parent' boundTop='parent'"
            u" offsetTop='%d' height='90'>"
            u"<image image='up' zorder='1' boundToParentOnAllSides='true'/>",
            panel * 100);
        for (int i = 0; i < 13; ++i) {
            // Both strings take the same two numbers. The id runs on through all panels, so panel
            // 2 begins with button26. The offset starts again at 0 for the labels, which stand in
            // a row of their own below the buttons, 100 wide and 10 apart.
            panels += format(i < 7 ? u"<pushButton id='button%d' button='plain' string='record'"
                                     u" boundRight='parent' offsetRight='%d' boundTop='parent'"
                                     u" offsetTop='5' width='100' height='30'/>"
                                   : u"<staticText id='label%d' transparent='true' font='text'"
                                     u" normalText='text' string='record' boundRight='parent'"
                                     u" offsetRight='%d' boundTop='parent' offsetTop='45'"
                                     u" width='100' height='20'/>",
                             panel * 13 + i, i % 7 * 110);
        }
        panels += u"</panel>";
    }
    // The margins of 8 hold the corners, whose radius is 7, so stretching only touches the
    // straight parts between them.
    const std::string nine = " stretchLeft='8' stretchRight='8' stretchTop='8' stretchBottom='8'/>";
    return "<colors><text red='233' green='236' blue='242'/></colors>"
           "<fonts><text fontName='Inter' fontSize='10'/></fonts>"
           "<bitmaps><up file='up.svg' alpha='true'" +
           nine + "<glow file='glow.svg' alpha='true'" + nine +
           "</bitmaps><buttons><plain up='up' glow='glow' upText='text' font='text'/></buttons>"
           "<window><image image='up' zorder='1' boundToParentOnAllSides='true'/>" +
           toUtf8(panels) + "</window>";
}

struct Scene : SkinScene<UIControlsSkin> {
    Scene()
        : SkinScene(definition(), kFrame,
                    {{"up.svg", field("#2A2F3A")},
                     {"glow.svg", field("#333948")},
                     {"text.xml", "<strings><record string='Record'/></strings>"}}) {}
};

void resize(Laps& laps) {
    Scene scene;
    LONG smaller = 0;
    while (laps.next()) {
        // Alternates between 7 and 0, so each lap really changes the size: 1273 x 1017, then 1280
        // x 1024 again.
        smaller = 7 - smaller;
        MoveWindow(scene.frame, {0, 0, kFrame.cx - smaller, kFrame.cy - smaller});
        UpdateWindow(scene.frame);
    }
}

void lightUp(Laps& laps) {
    Scene scene;
    // The fourth button of the first panel.
    const HWND button = scene.frame[u"button3"];
    while (laps.next()) {
        SendMessage(button, WM_MOUSEMOVE);
        UpdateWindow(scene.frame);
        // Puts the button back as it was, so that all laps start alike. A lap holds two paintings,
        // one hot and one at rest.
        SendMessage(button, WM_MOUSELEAVE);
        UpdateWindow(scene.frame);
    }
}

using namespace std::chrono_literals;

const Row size{"lay out and paint 150 skinned elements in another size", Limit{resize, 8ms}};
const Row hot{"show a skinned button hot and at rest again", Limit{lightUp, 600us}};

}  // namespace
}  // namespace tovan::bench
