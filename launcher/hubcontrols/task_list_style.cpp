#include "launcher/hubcontrols/task_list_style.h"

#include <algorithm>

#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {

TaskListStyle TaskListStyle::read(XMLSkin& skin, const XMLAttributeParser& attributes) {
    const auto bitmap = [&](std::u16string_view attribute) {
        const auto name = attributes.GetValue(attribute);
        return name ? skin.findBitmap(*name) : nullptr;
    };
    const auto font = [&](std::u16string_view attribute) {
        const auto name = attributes.GetValue(attribute);
        const auto element = name ? skin.findFont(*name) : nullptr;
        return element ? element->CreateGdiPlusFont() : Font::system();
    };
    const auto color = [&](std::u16string_view attribute, SysColor fallback) {
        return skin.readColor(attributes, attribute).value_or(GetSysColor(fallback));
    };
    const auto length = [&](std::u16string_view attribute, LONG fallback) {
        return std::max(1, attributes.getCoordinate(attribute, fallback));
    };
    const TaskListStyle plain;
    const COLORREF ground = color(u"itemBackClr", SysColor::window);
    return {
        .openIcon = bitmap(u"openIcon"),
        .closeIcon = bitmap(u"closeIcon"),
        .openBar = bitmap(u"openBar"),
        .closeBar = bitmap(u"closeBar"),
        .currentTaskIcon = bitmap(u"currentTaskIcon"),
        .finishedIcon = bitmap(u"finishedIcon"),
        .incompleteIcon = bitmap(u"incompleteIcon"),
        .failedIcon = bitmap(u"failedIcon"),
        .moreTab = {bitmap(u"showMoreUpIcon"), bitmap(u"showMoreDownIcon"),
                    bitmap(u"showMoreBack")},
        .categoryFont = font(u"categoryFont"),
        .categorySelFont = font(u"categorySelFont"),
        .taskFont = font(u"taskFont"),
        .categoryItemClr = color(u"categoryItemClr", SysColor::windowText),
        .categoryItemSelClr = color(u"categoryItemSelClr", SysColor::windowText),
        .categoryBackFlashClr = color(u"categoryBackFlashClr", SysColor::buttonShadow),
        .itemTextClr = color(u"itemTextClr", SysColor::windowText),
        .itemTextSelClr = color(u"itemTextSelClr", SysColor::hotLight),
        .itemBackClr = ground,
        .itemBackSelClr = skin.readColor(attributes, u"itemBackSelClr").value_or(ground),
        .taskProgressBackClr = color(u"taskProgressBackClr", SysColor::buttonShadow),
        .taskProgressFillClr = color(u"taskProgressFillClr", SysColor::highlight),
        .headerHeight = length(u"headerHeight", plain.headerHeight),
        .taskHeight = length(u"taskHeight", plain.taskHeight),
        .iconLeft = length(u"iconLeft", plain.iconLeft),
        .iconTextGap = length(u"iconTextGap", plain.iconTextGap),
    };
}

const ref_ptr<BitmapElement>& TaskListStyle::signOf(Outcome outcome) const {
    if (outcome == Outcome::failed) return failedIcon;
    return outcome == Outcome::complete ? finishedIcon : incompleteIcon;
}

void TaskListStyle::paintWork(DC& dc, POINT from, LONG width, int percent) const {
    RECT line = RECT::at(from, {width, kWorkHeight});
    dc.FillRect(line, taskProgressBackClr);
    line.right = line.left + std::clamp(percent, 0, 100) * width / 100;
    dc.FillRect(line, taskProgressFillClr);
}

}  // namespace tovan::launcher
