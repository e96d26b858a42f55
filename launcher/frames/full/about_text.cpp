/*
 * Puts together the product's description as text with one entry for each part. aboutText collects
 * names, versions and builds from the configuration, the disc library and the plug-ins, and
 * component turns each set into an entry that ends its own line. Its pieces are formatted by said,
 * so a missing value brings no label with it.
 */
#include "launcher/frames/full/about_text.h"

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/disc_library.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {

namespace {

constexpr char16_t kLineEnd[] = u"\r\n";

std::u16string ourRights() {
    return u"© " + Config::GetBrandName();
}

std::u16string said(int id, std::u16string_view what) {
    // An empty value gives an empty piece instead of a label with nothing behind it.
    return what.empty() ? u"" : FormatMessage(LoadResString(id), {what});
}

/// A part of the suite in one line. Who made it stands there only if it is somebody else.
std::u16string component(std::u16string_view name, std::u16string_view version,
                         std::u16string_view build, std::u16string_view rights = {},
                         std::u16string_view more = {}) {
    // The whole notice is compared, so one that differs from ours in a single character is shown.
    const std::u16string maker(rights == ourRights() ? u"" : rights);
    std::u16string line =
        joined({said(text::kAboutComponent, name), said(text::kAboutVersion, version),
                said(text::kAboutBuild, build), said(text::kAboutRights, maker)},
               u", ");
    // Further text gets a line of its own below the entry.
    if (!more.empty()) line.append(kLineEnd).append(more);
    return line + kLineEnd;
}

}  // namespace

std::u16string aboutText() {
    const Config& config = *GetSuite().GetConfig();
    const std::u16string build = config.GetSuiteBuildNumber();
    // Without a build number the maker is left out too, or it would stand alone in the build's
    // place.
    const std::u16string maker = build.empty() ? u"" : config.GetSuiteOEM();

    std::u16string text = component(config.GetFullProductName(), config.GetSuiteVersionNumber(),
                                    joined({build, maker}, u", "));
    // The second line end makes a blank line between the product and its parts.
    text += said(text::kAboutRights, ourRights()) + kLineEnd + kLineEnd;
    text += component(u"ZE Vuzuve", {},
                      joined({GetDiscLibraryVersion(), GetDiscDriverVersion()}, u", "));
    text += component(Config::GetBrandName() + u" Core", config.GetStoredText(),
                      joined({config.GetBuildNumber(), config.GetBuildOEM()}, u", "));
    for (const auto& plugin : GetSuite().GetTaskMgr()->plugins().all()) {
        // Plug-ins that are only a skin say nothing about themselves.
        if (plugin->GetName().empty()) continue;
        // Only plug-ins pass rights and further text; the entries above leave both empty and so
        // name no maker.
        text += component(plugin->GetName(), plugin->GetVersion(), plugin->GetBuild(),
                          plugin->GetRightsNotice(), plugin->GetAdditionalInfo());
    }
    return text;
}

}  // namespace tovan::launcher
