#include "platform/com/server.h"
#include "plugins/archive/drop/zel_drop_wnd.h"
#include "plugins/archive/plugin.h"
#include "plugins/framework/plugin_wnd_entry.h"

/// All that "Ferrow.dll" offers: its windows, its option page and its classes.
namespace tovan::ferrow {
namespace {

using plugin::PluginWndEntry;

const PluginWndEntry<ZelDropWnd> dropWindow(kZelDropWindow);
const PluginWndEntry<ZelDropWnd> miniDropWindow(kZelMiniDropWindow);

}  // namespace
}  // namespace tovan::ferrow

const tovan::Server tovan::thisServer{
    .name = u"Ferrow",
    .appId = "{7C1B5E0A-52D4-4B6F-9E83-A1F40D6C2B97}"_guid,
    .library = ferrow::kFerrowLib,
    .classes =
        {
            {ferrow::kPluginClass, u"Plugin", createObject<ferrow::Plugin>},
            {ferrow::kZelDropWndClass, u"ZelDropWnd", createObject<ferrow::ZelDropWnd>},
        },
};
