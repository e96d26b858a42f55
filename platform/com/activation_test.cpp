#include "platform/com/activation.h"

#include <gtest/gtest.h>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/com/event_sink.h"
#include "platform/com/testing/counter.h"
#include "platform/system/modules.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

/// With the test server registered.
class Activation : public testing::Test {
  protected:
    Activation() { EXPECT_EQ(callServer("DllRegisterServer"), S_OK); }
    ~Activation() override {
        EXPECT_EQ(callServer("DllUnregisterServer"), S_OK);
        CoFreeUnusedLibraries();
        EXPECT_FALSE(GetModuleHandle(path_));
    }

    HRESULT callServer(const char* name) {
        const HMODULE module = LoadLibrary(path_);
        auto* const call = entry<HRESULT()>(module, name);
        const HRESULT result = call ? call() : E_FAIL;
        FreeLibrary(module);
        return result;
    }

    static std::u16string folder() {
        const std::u16string program = GetModuleFileName();
        return joinPath(parentFolder(program), u"");
    }

    const std::u16string path_ = folder() + u"com_test.dll";
};

TEST_F(Activation, ObjectsAreMadeByIdAndByName) {
    GUID id;
    EXPECT_EQ(CLSIDFromProgID(u"Test.Counter", &id), S_OK);
    EXPECT_EQ(id, kCounterClass);
    EXPECT_EQ(CLSIDFromProgID(u"Test.Counter.1", &id), S_OK);
    EXPECT_EQ(CLSIDFromProgID(u"Test.Counter.2", &id), CO_E_CLASSSTRING);

    ComPtr<ICounter> one, other;
    EXPECT_EQ(CoCreateInstance(id, &one), S_OK);
    EXPECT_EQ(CoCreateInstance(id, &other), S_OK);
    EXPECT_FALSE(isSameObject(one, other));
    ComPtr<IClassFactory> noFactory;
    EXPECT_EQ(CoCreateInstance(id, &noFactory), E_NOINTERFACE);
}

TEST_F(Activation, MembersAreCalledDirectlyByNumberAndByName) {
    ComPtr<ICounter> counter;
    ASSERT_EQ(CoCreateInstance(kCounterClass, &counter), S_OK);
    LONG value = 0;
    EXPECT_EQ(counter->Add(2, &value), S_OK);
    VARIANT result;
    EXPECT_EQ(counter->Invoke(2, DISPATCH_METHOD, std::vector<VARIANT>{3}, &result), S_OK);
    EXPECT_EQ(result, VARIANT(5));
    DISPID id = 0;
    EXPECT_EQ(counter->GetIDsOfNames(u"value", &id), S_OK);
    EXPECT_EQ(counter->Invoke(id, DISPATCH_PROPERTYGET, {}, &result), S_OK);
    EXPECT_EQ(result, VARIANT(5));
}

struct Watcher {
    void adding(LONG step, VARIANT_BOOL* cancel) {
        sum += step;
        if (step > limit) *cancel = true;
    }

    LONG limit;
    LONG sum = 0;
    EventSink<ICounterEvents> events{this, onEvent(ICounterEvents::OnAdd, &Watcher::adding)};
};

TEST_F(Activation, SinksOfTheProgramHearTheServer) {
    ComPtr<ICounter> counter;
    ASSERT_EQ(CoCreateInstance(kCounterClass, &counter), S_OK);
    Watcher strict{5}, lax{50};
    EXPECT_EQ(strict.events.advise(counter.get()), S_OK);
    EXPECT_EQ(lax.events.advise(counter.get()), S_OK);
    LONG value = 0;
    EXPECT_EQ(counter->Add(4, &value), S_OK);
    EXPECT_EQ(counter->Add(6, &value), E_ABORT);
    EXPECT_EQ(value, 4);
    EXPECT_EQ(strict.sum, 10);
    EXPECT_EQ(lax.sum, 10);
}

TEST_F(Activation, SingletonsLastAsLongAsSomebodyHoldsThem) {
    ComPtr<ICounter> one, other;
    ASSERT_EQ(CoCreateInstance(kSharedCounterClass, &one), S_OK);
    ASSERT_EQ(CoCreateInstance(kSharedCounterClass, &other), S_OK);
    EXPECT_TRUE(isSameObject(one, other));
    LONG value = 0;
    one->Add(1, &value);
    one = other = nullptr;
    ASSERT_EQ(CoCreateInstance(kSharedCounterClass, &one), S_OK);
    one->get_Value(&value);
    EXPECT_EQ(value, 0);
}

TEST_F(Activation, LibrariesStayWhileTheyAreInUse) {
    CoInitialize();
    EXPECT_EQ(CoInitialize(), S_FALSE);
    ComPtr<ICounter> counter;
    ASSERT_EQ(CoCreateInstance(kCounterClass, &counter), S_OK);
    CoFreeUnusedLibraries();
    EXPECT_TRUE(GetModuleHandle(path_));
    counter = nullptr;
    CoUninitialize();
    EXPECT_TRUE(GetModuleHandle(path_));
    CoUninitialize();
    EXPECT_FALSE(GetModuleHandle(path_));
}

TEST_F(Activation, WhatIsMissingIsTold) {
    const auto server = RegistryKey::open(
        Hive::classesRoot, u"CLSID\\" + StringFromGUID2(kCounterClass) + u"\\InprocServer32");
    ComPtr<ICounter> counter;
    EXPECT_EQ(CoCreateInstance(kForgottenClass, &counter), REGDB_E_CLASSNOTREG);
    EXPECT_EQ(CoCreateInstance(kCounterLibrary.id, &counter), REGDB_E_CLASSNOTREG);
    EXPECT_TRUE(server.set(u"", folder() + u"no_such.dll"));
    EXPECT_EQ(CoCreateInstance(kCounterClass, &counter), HRESULT_FROM_WIN32(ERROR_MOD_NOT_FOUND));
    EXPECT_TRUE(server.set(u"", folder() + u"system_test.dll"));
    EXPECT_EQ(CoCreateInstance(kCounterClass, &counter), HRESULT_FROM_WIN32(ERROR_PROC_NOT_FOUND));
    EXPECT_FALSE(counter);
}

class BuiltIn : public ComObject<IClassFactory> {
    HRESULT CreateInstance(IUnknown*, const GUID&, void**) override { return E_NOTIMPL; }
    HRESULT LockServer(bool) override { return S_OK; }
};

TEST(BuiltInClasses, NeedNoLibrary) {
    registerBuiltInClass(kForgottenClass, createObject<BuiltIn>);
    ComPtr<IClassFactory> object;
    EXPECT_EQ(CoCreateInstance(kForgottenClass, &object), S_OK);
}

}  // namespace
}  // namespace tovan
