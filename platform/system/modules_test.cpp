/*
 * Loads the real library system_test.dll, which lies beside the test program, and follows it
 * through counting, lookup and unloading. Its entry 3010 returns the library's own handle and
 * takes the address of a counter, which goes up when the library ends. So the tests can see when
 * the end comes, and whether the code can still be called afterwards. Damaged files are made in
 * the home folder.
 */
#include "platform/system/modules.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// Beside the program of the tests.
std::u16string pathOf(std::u16string_view name) {
    const std::u16string program = GetModuleFileName();
    return joinPath(parentFolder(program), name);
}

TEST(Modules, AreCountedAndHearOfTheirBeginningAndEnd) {
    const HMODULE module = LoadLibrary(pathOf(u"SYSTEM_test.dll"));
    ASSERT_TRUE(module);
    // Another spelling finds the same file, so this only raises the count to 2, and two calls of
    // FreeLibrary are needed below.
    EXPECT_EQ(LoadLibrary(pathOf(u"system_test.dll")), module);
    EXPECT_EQ(GetModuleFileName(module), pathOf(u"system_test.dll"));

    int ends = 0;
    auto* const attached = entry<HMODULE(int*)>(module, 3010);
    ASSERT_TRUE(attached);
    EXPECT_EQ(attached(&ends), module);
    EXPECT_EQ(moduleOf(reinterpret_cast<void*>(attached)), module);

    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_EQ(ends, 0);
    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_EQ(ends, 1);
    // The handle of an unloaded module finds nothing any more, so one call too many fails and does
    // no harm.
    EXPECT_FALSE(FreeLibrary(module));
    EXPECT_FALSE(GetModuleHandle(pathOf(u"system_test.dll")));
}

TEST(Modules, MissingOnesAndMissingEntriesAreOrdinary) {
    // A bare name is looked for in the program's folder only, whatever the system has elsewhere.
    EXPECT_FALSE(LoadLibrary(u"Wtsapi32.dll"));
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);

    const HMODULE module = LoadLibrary(pathOf(u"system_test.dll"));
    // The second one belongs to a library that the module uses.
    for (const char* name : {"ordinal3011", "printf"}) {
        EXPECT_FALSE(GetProcAddress(module, name));
        EXPECT_EQ(GetLastError(), ERROR_PROC_NOT_FOUND);
    }
    FreeLibrary(module);
    EXPECT_FALSE(GetProcAddress(module, 3010));
    // This address lies in the test program itself, which LoadLibrary has not loaded.
    EXPECT_FALSE(moduleOf(&typeid(Modules_MissingOnesAndMissingEntriesAreOrdinary_Test)));
}

TEST(Modules, KeepTheirCodeForThreadsThatAreLeftToThemselves) {
    const HMODULE module = LoadLibrary(pathOf(u"system_test.dll"));
    int ends = 0;
    auto* const attached = entry<HMODULE(int*)>(module, 3010);
    attached(&ends);
    // Nothing takes this back, so it also holds for tests that run later in the same process.
    keepCodeLoaded();
    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_EQ(ends, 1);
    // This call would crash if FreeLibrary had removed the code from memory.
    EXPECT_EQ(attached(&ends), module);
}

TEST(Modules, DamagedOnesAreRefused) {
    const auto file = std::filesystem::path(std::getenv("HOME")) / "damaged.dll";
    // The text is in two parts because E is a hexadecimal digit and would otherwise be read as
    // part of \x7F.
    std::ofstream(file) << "\x7F"
                           "ELF but no more";
    EXPECT_FALSE(LoadLibrary(fromHostPath(file.native())));
    EXPECT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT);

    std::filesystem::copy_file(toHostPath(pathOf(u"system_test.dll")), file,
                               std::filesystem::copy_options::overwrite_existing);
    // The beginning with its valid header remains, so the fault shows only further on. The refused
    // file was never listed, so the same path is examined afresh.
    std::filesystem::resize_file(file, 4096);
    EXPECT_FALSE(LoadLibrary(fromHostPath(file.native())));
    EXPECT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT);
    std::filesystem::remove(file);
}

}  // namespace
}  // namespace tovan
