#include "launcher/hubcontrols/hub_more_tab.h"

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {
namespace {

constexpr DWORD kFlashPeriod = 750;

}  // namespace

HubMoreTab::HubMoreTab(HWND parent, const TaskListStyle& style, Side side)
    : ListHeader(style), side_(side) {
    const std::u16string tip = LoadResString(text::kTipMoreCategories);
    create({.text = tip, .cy = style.headerHeight, .parent = parent, .id = side});
    SetToolTipText(tip);
}

void HubMoreTab::StartFlash() {
    startFlash(kFlashPeriod);
}

void HubMoreTab::paint(DC& dc) {
    const MoreTabStyle& tab = style_.moreTab;
    paintGround(dc, {.flashes = true, .bar = tab.showMoreBack.get(), .ground = style_.itemBackClr});
    dc.SelectFont(style_.categoryFont);
    dc.SetTextColor(style_.categoryItemClr);
    paintTitle(dc, LoadResString(text::kMoreCategories), style_.iconLeft,
               (side_ == kUp ? tab.showMoreUpIcon : tab.showMoreDownIcon).get());
}

}  // namespace tovan::launcher
