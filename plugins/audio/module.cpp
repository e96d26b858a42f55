#include "platform/com/server.h"
#include "plugins/audio/plugin.h"
#include "plugins/framework/plugin_wnd_entry.h"

/// All that "Brantor.dll" offers: its tasks, its option pages and its classes.
namespace tovan::brantor {
namespace {

using plugin::PluginWndEntry;

}  // namespace
}  // namespace tovan::brantor

const tovan::Server tovan::thisServer{
    .name = u"Brantor",
    .appId = "{5814AE0D-5F5F-426A-A1C5-C8EF4DD86674}"_guid,
    .library = brantor::kBrantorLib,
    .classes =
        {
            {brantor::kPluginClass, u"Plugin", createObject<brantor::Plugin>},
        },
};
