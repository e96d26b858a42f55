/*
 * Runs OwnFiles::isLeftOut() over a table of paths, built from the folders that the current user
 * really has; the files themselves need not exist.
 */
#include "platform/shell/own_files.h"

#include <gtest/gtest.h>

#include "platform/shell/special_folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

TEST(OwnFiles, AreNoneOfTheUsersAndNoneThatSomebodyAsksFor) {
    const std::string home = homeFolder();
    const std::string data = toHostPath(SHGetFolderPath(CSIDL_APPDATA));
    const std::string launcher = data + "/Zembo/Mavelin";
    const std::string settings = userDataFolder();
    const std::string documents = toHostPath(SHGetFolderPath(CSIDL_PERSONAL));
    // Each row names the folder that was asked for, a path in it, and whether that path is passed
    // over. "registry.db" is left out of the home but not of the settings folder, because there
    // the asked folder is itself the suite's. Names such as " notes" and "Mavelin33.log.txt" only
    // begin like a place and must not match.
    const struct {
        std::string asked;
        std::string path;
        bool isOwn;
    } kCases[] = {
        {home, settings, true},
        {home, settings + "/registry.db", true},
        {home, settings + " notes", false},
        {settings, settings + "/registry.db", false},
        {home, data + "/Tovan/Tasks/1.job", true},
        {home, data + "/VnDataLastRun.dat", true},
        {home, launcher + "/Untold news", true},
        {home, launcher + "/of a later version", true},
        // What nobody has saved yet is their work.
        {home, launcher, false},
        {home, launcher + "/Unsaved/1.zembo", false},
        {home, launcher + "/Unsaved/reserve", true},
        {documents, documents + "/Mavelin33.log", true},
        {documents, documents + "/Mavelin33.log.txt", false},
        {home, data + "/another program", false},
    };
    const OwnFiles own;
    for (const auto& [asked, path, isOwn] : kCases)
        EXPECT_EQ(own.isLeftOut(path, asked), isOwn) << path << " in " << asked;
}

}  // namespace
}  // namespace tovan
