#include "plugins/copy/script/copy_script.h"

#include "platform/base/path_text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/shown_path.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/script/copy_script_runner.h"
#include "plugins/copy/script/script_ids.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {
namespace {

const plugin::PluginSetting<std::u16string> kScriptFolder{u"SaveScriptPath"};

}  // namespace

void CopyScript::choose() {
    const std::u16string folder = host_.get(kScriptFolder);
    const plugin::FileDialog dialog{.title = host_.ownText(text::kChooseScriptTitle),
                                    .button = host_.hubText(hub_text::kButtonChoose),
                                    .filter = host_.ownText(text::kScriptFilter, host_.appName()),
                                    .folder = folder.empty() ? plugin::documentsFolder() : folder};
    std::u16string path = dialog.openOne(host_);
    if (path.empty()) return;
    path_ = std::move(path);
    host_.set(kScriptFolder, parentFolder(path_));
    label_.show(path_);
}

void CopyScript::clear() {
    path_.clear();
    label_.show(path_);
}

std::u16string CopyScript::RunCopyScript(std::u16string sourcePath) const {
    if (path_.empty()) return sourcePath;
    CopyScriptRunner runner(path_, std::move(sourcePath));
    if (!runner.Run(host_.library(), GetActiveWindow()) && runner.result() != E_ABORT) {
        const auto& fault = runner.fault();
        host_.messageBox(fault ? host_.ownText(text::kScriptFaulty, shownName(path_), fault->line,
                                               fault->description)
                               : host_.ownText(text::kScriptNotRun, shownName(path_)),
                         MB_ICONWARNING);
    }
    return runner.sourcePath();
}

}  // namespace tovan::caddeck
