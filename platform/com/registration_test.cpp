/*
 * Registers a sample server, reads the registry back, unregisters the server and checks what is
 * gone and what remains. The two classes of kServer differ in their optional settings, so the
 * threading model and the AppID are seen both present and absent.
 */
#include "platform/com/registration.h"

#include <gtest/gtest.h>

#include "platform/system/registry.h"

namespace tovan {
namespace {

constexpr TypeLibrary kLibrary{"{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A01}"_guid, u"Test Library"};
// Plugin keeps the defaults, while Task turns off the threading model and the AppID. create stays
// null in both, as no object is made here.
const Server kServer{
    .name = u"Sample",
    .appId = "{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A02}"_guid,
    .library = kLibrary,
    .classes = {{"{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A03}"_guid, u"Plugin"},
                {.id = "{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A04}"_guid,
                 .name = u"Task",
                 .threadingModel = u"",
                 .hasAppId = false}},
};

std::u16string read(const std::u16string& path, std::u16string_view name = u"") {
    const RegistryKey key = RegistryKey::open(Hive::classesRoot, path);
    // The two texts tell a missing key from a key that lacks the value.
    return key ? key.text(name).value_or(u"no value") : u"no key";
}

TEST(Registration, EntersClassesAndTakesThemOutAgain) {
    const std::u16string plugin = u"CLSID\\{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A03}";
    const std::u16string task = u"CLSID\\{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A04}";
    const std::u16string appId = u"{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A02}";
    // A leftover below the class key; registering has to remove it, as checked further down.
    RegistryKey::create(Hive::classesRoot, plugin + u"\\LocalServer32");

    ASSERT_EQ(registerServer(kServer, u"C:\\sample.dll"), S_OK);
    EXPECT_EQ(read(u"Sample.Plugin\\CurVer"), u"Sample.Plugin.1");
    EXPECT_EQ(read(u"Sample.Plugin.1"), u"Plugin Class");
    EXPECT_EQ(read(plugin + u"\\InprocServer32"), u"C:\\sample.dll");
    EXPECT_EQ(read(plugin + u"\\InprocServer32", u"ThreadingModel"), u"Apartment");
    EXPECT_EQ(read(plugin, u"AppID"), appId);
    EXPECT_EQ(read(plugin + u"\\LocalServer32"), u"no key");
    EXPECT_EQ(read(task + u"\\InprocServer32", u"ThreadingModel"), u"no value");
    EXPECT_EQ(read(task, u"AppID"), u"no value");
    EXPECT_EQ(read(u"AppID\\Sample.DLL", u"AppID"), appId);
    EXPECT_TRUE(isRegistered(kLibrary));
    // The directory of the registered file.
    EXPECT_EQ(read(u"TypeLib\\{3C1E70D2-11A4-4E0B-9D2C-6B1F5D0C2A01}\\1.0\\HELPDIR"), u"C:\\");

    ASSERT_EQ(unregisterServer(kServer), S_OK);
    EXPECT_EQ(read(plugin), u"no key");
    EXPECT_EQ(read(u"Sample.Plugin"), u"no key");
    EXPECT_EQ(read(u"Sample.Plugin.1"), u"no key");
    // unregisterServer() does not touch the AppID keys.
    EXPECT_EQ(read(u"AppID\\" + appId), u"Sample");
    EXPECT_FALSE(isRegistered(kLibrary));
}

}  // namespace
}  // namespace tovan
