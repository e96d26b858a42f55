#include "platform/com/server.h"
#include "plugins/copy/plugin.h"

const tovan::Server tovan::thisServer{
    .name = u"Caddeck",
    .appId = "{78B5373F-89AA-4EFE-A7F6-BC1A7901F258}"_guid,
    .library = caddeck::kCaddeckLib,
    .classes =
        {
            {caddeck::kPluginClass, u"Plugin", createObject<caddeck::Plugin>},
        },
};
