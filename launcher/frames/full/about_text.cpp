#include "launcher/frames/full/about_text.h"

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/disc_library.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {

namespace {

constexpr char16_t kLineEnd[] = u"\r\n";

/// None for an empty text.
std::u16string line(int id, std::u16string_view text) {
    return text.empty() ? u"" : FormatMessage(LoadResString(id), {text}).append(kLineEnd);
}

std::u16string both(const std::u16string& first, const std::u16string& second) {
    return first.empty() || second.empty() ? first + second : first + u", " + second;
}

std::u16string details(std::u16string_view version, std::u16string_view build,
                       std::u16string_view rights, const std::u16string& more = {}) {
    return line(text::kAboutVersion, version) + line(text::kAboutBuild, build) +
           line(text::kAboutRights, rights) + (more.empty() ? more : more + kLineEnd) + kLineEnd;
}

}  // namespace

std::u16string aboutText() {
    const Config& config = *GetSuite().GetConfig();
    const std::u16string rights = u"© " + Config::GetBrandName();
    const std::u16string build = config.GetSuiteBuildNumber();
    const std::u16string oem = config.GetSuiteOEM();

    std::u16string text = config.GetFullProductName().append(kLineEnd);
    text += details(config.GetSuiteVersionNumber(),
                    build.empty() || oem.empty() ? u"" : both(build, oem), rights);
    text += line(text::kAboutComponent, u"ZE Vuzuve");
    text += details({}, both(GetDiscLibraryVersion(), GetDiscDriverVersion()), rights);
    text += line(text::kAboutComponent, Config::GetBrandName() + u" Core");
    text += details(config.GetStoredText(), both(config.GetBuildNumber(), config.GetBuildOEM()),
                    rights);
    for (const auto& plugin : GetSuite().GetTaskMgr()->plugins().all()) {
        // Plug-ins that are only a skin say nothing about themselves.
        if (plugin->GetName().empty()) continue;
        text += line(text::kAboutComponent, plugin->GetName());
        text += details(plugin->GetVersion(), plugin->GetBuild(), plugin->GetRightsNotice(),
                        plugin->GetAdditionalInfo());
    }
    return text;
}

}  // namespace tovan::launcher
