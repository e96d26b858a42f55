/*
 * Registers the codecs of two built libraries when an object is made and unregisters them when it
 * goes, by calling the libraries' own entry points.
 */
#pragma once

#include <gtest/gtest.h>

#include "platform/system/modules.h"

namespace tovan {

/// The suite's own codecs, installed for the time of a test.
class InstalledCodecs {
  public:
    InstalledCodecs() { callModules("DllRegisterServer"); }
    InstalledCodecs(const InstalledCodecs&) = delete;
    InstalledCodecs& operator=(const InstalledCodecs&) = delete;
    ~InstalledCodecs() { callModules("DllUnregisterServer"); }

  private:
    // A function of its own, since ASSERT_TRUE returns from where it stands and cannot be used in
    // a constructor or destructor.
    static void callModules(const char* name) {
        const std::u16string program = GetModuleFileName();
        // Cut at the last tests folder: C:\out\tests\all.exe leads to the libraries in
        // C:\out\program.
        const std::u16string build = program.substr(0, program.rfind(u"\\tests\\"));
        for (const char16_t* module : {u"Pelagor.dll", u"AudioCodecs.dll"}) {
            const HMODULE library = LoadLibrary(build + u"\\program\\" + module);
            auto* const call = entry<int()>(library, name);
            ASSERT_TRUE(call) << name;
            EXPECT_GE(call(), 0);
            FreeLibrary(library);
        }
    }
};

}  // namespace tovan
