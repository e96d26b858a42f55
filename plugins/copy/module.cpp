/*
 * Gives the plug-in its outward face through objects at namespace scope. Five window entries tie
 * three page classes to their windows, and one more entry adds the option page. The server table
 * pairs class ids with names and creating functions, which is how COM callers get their objects.
 * Launch stands apart from these and just passes its command line on.
 */
#include "platform/base/text.h"
#include "platform/com/server.h"
#include "plugins/copy/burn_image/burn_image_page.h"
#include "plugins/copy/exact_copy/exact_copy_page.h"
#include "plugins/copy/options/copy_page.h"
#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/save_image/save_image_page.h"
#include "plugins/copy/script/caddeck_app.h"
#include "plugins/framework/launcher_program.h"
#include "plugins/framework/plugin_wnd_entry.h"

/// All that "Caddeck.dll" offers: its tasks, its option page, an entry and its classes.
namespace tovan::caddeck {
namespace {

using plugin::PluginWndEntry;

const PluginWndEntry<ExactCopy> exactCopyWindow(kExactCopyWindow);
const PluginWndEntry<BurnImage> burnImageWindow(kBurnImageWindow);
const PluginWndEntry<SaveImage> saveImageWindow(kSaveImageWindow);
// A task id of its own goes with this window and the next, so one page class, ExactCopy, serves
// three windows.
const PluginWndEntry<ExactCopy> inAudioWindow(kExactCopyInAudioTask, kExactCopyInAudioWindow);
const PluginWndEntry<ExactCopy> inDataWindow(kExactCopyInDataTask, kExactCopyInDataWindow);

plugin::PluginOptDlgEntry<CopyOptionPage> optionPage(dialog::kCopyOptions, u"Copy", 100);

}  // namespace

/// Starts the launcher with that command line, for callers that know only this library.
MODULE_ENTRY void Launch(HWND, HMODULE, const char* commandLine, int /*show*/) {
    plugin::launch(u"Mavelin33.exe", commandLine);
}

}  // namespace tovan::caddeck

// Defined outside tovan::caddeck, since a namespace member can be defined only in its own
// namespace or an enclosing one. Hence the caddeck:: prefixes in the table.
const tovan::Server tovan::thisServer{
    .name = u"Caddeck",
    .appId = "{78B5373F-89AA-4EFE-A7F6-BC1A7901F258}"_guid,
    .library = caddeck::kCaddeckLib,
    .classes =
        {
            {caddeck::kPluginClass, u"Plugin", createObject<caddeck::Plugin>},
            {caddeck::kExactCopyClass, u"ExactCopy", createObject<caddeck::ExactCopy>},
            {caddeck::kBurnImageClass, u"BurnImage", createObject<caddeck::BurnImage>},
            {caddeck::kSaveImageClass, u"SaveImage", createObject<caddeck::SaveImage>},
            {caddeck::kCaddeckAppClass, u"CaddeckApp", createObject<caddeck::CaddeckApp>},
        },
};
