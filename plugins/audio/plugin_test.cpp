#include <gmock/gmock.h>

#include "launcher/core/plugins/plugin.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {
namespace {

struct AudioPlugin : plugin::PluginScene {
    AudioPlugin() : PluginScene({.plugin = kBrantor}) {}
};

TEST_F(AudioPlugin, IsStartedByTheLauncher) {
    EXPECT_THAT(toUtf8(launcher.log()), testing::HasSubstr("Brantor.Plugin"));
    EXPECT_THAT(toUtf8(launcher.log()), testing::Not(testing::HasSubstr("elected to not load")));
}

}  // namespace
}  // namespace tovan::brantor
