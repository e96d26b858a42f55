#include "codec/manager/codec_manager.h"

#include <gtest/gtest.h>

#include "codec/loader.h"
#include "codec/manager/testing/test_codecs.h"
#include "codec/testing/installed_codecs.h"
#include "platform/base/path_text.h"
#include "platform/system/registry.h"

namespace tovan::pelagor {
namespace {

using enum CodecResult;
using namespace test_codecs;

class Sink final : public ComponentObjectBase<ICodecCallback> {
  public:
    explicit Sink(CodecResult answer) : answer_(answer) {}
    void destroy() override { delete this; }
    std::u16string_view GetClassName() const override { return u"Sink"; }
    CodecResult CallbackFirst(DWORD, ICodecProperties*) override {
        ++events;
        return answer_;
    }
    CodecResult CallbackSecond(DWORD, ICodecProperties*) override { return notHandled; }

    int events = 0;

  private:
    const CodecResult answer_;
};

/// Codecs that are installed for one test, in an order that the test gives.
class CodecManagerTest : public testing::Test {
  protected:
    ~CodecManagerTest() override {
        RegistryKey::open(Hive::localMachine, u"Software").deleteTree(u"Zembo");
        RegistryKey::open(Hive::classesRoot, u"").deleteTree(u"ZEMBOCLSID");
    }

    static void install(std::initializer_list<GUID> codecs,
                        std::u16string_view name = u"TestCodecs.dll") {
        const std::u16string program = GetModuleFileName();
        const std::u16string folder = joinPath(parentFolder(program), u"");
        for (const GUID& codec : codecs) ASSERT_TRUE(installCodec(codec, folder + name.data()));
    }

    static std::u16string nameOf(const ComPtr<ICodecDecoder>& decoder) {
        return decoder ? textProperty(*decoder, codec_property::kFormats) : u"none";
    }
};

TEST_F(CodecManagerTest, WorksWithoutCodecs) {
    const ComPtr<ICodecManager> manager(new CCodecMain);
    ComPtr<ICodecDecoder> decoder;
    ComPtr<ICodecProperties> codec;
    std::vector<ComPtr<ICodecDecoder>> decoders;
    EXPECT_EQ(manager->CreateDecoder(0, &decoder), badIndex);
    EXPECT_EQ(manager->CreateDecoderForFile(u"C:\\a.mp3", &decoder), noCodecForFile);
    EXPECT_EQ(manager->CreateDecoderForFile(u"C:\\a.b\\mp3", &decoder), invalidArgument);
    EXPECT_EQ(manager->CreateDecodersForFile(u"C:\\a.mp3", &decoders), ok);
    EXPECT_EQ(manager->CreateNamedCodec(u"WINDOWS", &codec), noNamedCodec);
}

TEST_F(CodecManagerTest, LeavesOutWhatCannotBeLoaded) {
    install({kThrowsWhenMade, kFirst, kThrowsWhenUsed});
    install({"{7E57C0DE-0009-4000-8000-000000000001}"_guid}, u"Missing.dll");
    RegistryKey::create(Hive::localMachine, u"Software\\Zembo\\AudioCodec3\\enum\\no class id");
    install({kSecond});

    const ComPtr<ICodecManager> manager(new CCodecMain);
    DWORD count = 0;
    manager->GetDecoderCount(&count);
    EXPECT_EQ(count, 3u);
    ComPtr<ICodecDecoder> decoder;
    EXPECT_EQ(manager->CreateDecoderForFile(u"C:\\a.bad", &decoder), outOfMemory);
    EXPECT_FALSE(decoder);
    EXPECT_EQ(manager->CreateDecoder(2, &decoder), ok);
    EXPECT_EQ(nameOf(decoder), u"second");
}

TEST_F(CodecManagerTest, TakesTheCodecThatWasInstalledFirst) {
    install({kSecond, kFirst, kNamed, kHandler});
    const ComPtr<ICodecManager> manager(new CCodecMain);
    for (const char16_t* path : {u"C:\\a.MP3", u"C:\\b.c\\a.b.mpeg3", u"C:\\a.m3p"}) {
        ComPtr<ICodecDecoder> decoder;
        EXPECT_EQ(manager->CreateDecoderForFile(path, &decoder), ok);
        EXPECT_EQ(nameOf(decoder), u"second");
    }
    std::vector<ComPtr<ICodecDecoder>> decoders;
    EXPECT_EQ(manager->CreateDecodersForFile(u"C:\\a.mp3", &decoders), ok);
    ASSERT_EQ(decoders.size(), 2u);
    EXPECT_EQ(nameOf(decoders[1]), u"first");

    ComPtr<ICodecProperties> codec;
    EXPECT_EQ(manager->CreateNamedCodec(u"WINDOWS", &codec), ok);
    EXPECT_EQ(manager->CreateNamedCodec(u"C:\\a.windows", &codec), ok);
    // Files for handlers go by their extension as it is.
    ComPtr<ICodecObject> handler;
    EXPECT_EQ(manager->CreateHandlerForFile(u"C:\\a.MP2", &handler), ok);
    EXPECT_EQ(manager->CreateHandlerForFile(u"C:\\a.mpa", &handler), noCodecForFile);
}

TEST_F(CodecManagerTest, TellsObjectsHowToLoadWhatTheyNeed) {
    install({kFirst, kSecond});
    const auto settings = RegistryKey::create(Hive::localMachine, u"Software\\Zembo\\AudioCodec3");
    EXPECT_TRUE(settings.set(u"FilterPath", u"C:\\usual"));
    EXPECT_TRUE(settings.set(u"ForceLocalLoading", 1));
    const auto codecs = settings.open(u"enum");
    EXPECT_TRUE(codecs.open(codecs.subkeys()[0]).set(u"ForceLocalLoading", 0));
    EXPECT_TRUE(codecs.open(codecs.subkeys()[1]).set(u"FilterPath", u"C:\\own"));

    const ComPtr<ICodecManager> manager(new CCodecMain);
    const std::pair<std::u16string, bool> expected[] = {{u"C:\\usual", true}, {u"C:\\own", false}};
    for (DWORD index = 0; index < 2; ++index) {
        ComPtr<ICodecDecoder> decoder;
        ASSERT_EQ(manager->CreateDecoder(index, &decoder), ok);
        EXPECT_EQ(textProperty(*decoder, codec_property::kFilterPath), expected[index].first);
        EXPECT_EQ(decoder->GetBool(codec_property::kForceLocalLoading), expected[index].second);
    }
}

TEST_F(CodecManagerTest, TellsTheLengthOfAFile) {
    install({kFirst});
    const ComPtr<ICodecManager> manager(new CCodecMain);
    ComPtr<ICodecProperties> info;
    AudioProperties properties;
    EXPECT_EQ(manager->GetFileInfo(u"C:\\a.mp3", &info, &properties), ok);
    EXPECT_EQ(info->GetLong(codec_property::kLength), 2);
    EXPECT_EQ(properties.channels, 2u);
    EXPECT_EQ(manager->GetFileInfo(u"C:\\a.mp3", nullptr, nullptr), ok);
    EXPECT_EQ(manager->GetFileInfo(u"X:\\a.mp3", &info, nullptr), failed);
    EXPECT_FALSE(info);
}

TEST_F(CodecManagerTest, PassesOnWhatCodecsReport) {
    install({kFirst});
    ComPtr<ICodecManager> manager(new CCodecMain);
    const ComPtr<Sink> silent(new Sink(notHandled));
    const ComPtr<Sink> content(new Sink(ok));
    const ComPtr<Sink> angry(new Sink(static_cast<CodecResult>(7)));
    for (Sink* sink : {silent.get(), content.get(), angry.get(), content.get()}) {
        EXPECT_EQ(manager->AdviseCallback(idOf<ICodecCallback>, sink), ok);
    }
    EXPECT_EQ(manager->UnadviseCallback(idOf<ICodecCallback>, angry.get()), failed);

    ComPtr<ICodecDecoder> decoder;
    ASSERT_EQ(manager->CreateDecoder(0, &decoder), ok);
    EXPECT_EQ(decoder->GetLong(kSinksThatHandled), 3);
    EXPECT_EQ(decoder->GetLong(kLastSinkResult), 0);
    EXPECT_EQ(silent->events, 1);

    EXPECT_EQ(manager->UnadviseCallback(kRemovedCallback, content.get()), ok);
    ASSERT_EQ(manager->CreateDecoder(0, &decoder), ok);
    EXPECT_EQ(content->events, 3);
    EXPECT_EQ(decoder->GetLong(kSinksThatHandled), 2);
}

TEST(CAC3CallbackDistribute, AnswersWithTheFirstFailure) {
    CAC3CallbackDistribute callbacks;
    CodecPropertyBag details;
    EXPECT_EQ(callbacks.CallbackFirst(1, &details), notHandled);
    for (const int answer : {0, 7, 9}) {
        const ComPtr<Sink> sink(new Sink(static_cast<CodecResult>(answer)));
        callbacks.AddSink(idOf<ICodecCallback>, sink.get());
    }
    EXPECT_EQ(callbacks.CallbackFirst(1, &details), static_cast<CodecResult>(7));
    EXPECT_EQ(callbacks.CallbackSecond(1, &details), notHandled);
}

TEST(CodecModule, MakesManagersOnceItIsRegistered) {
    ComPtr<ICodecManager> manager;
    EXPECT_EQ(ZmCreateInstance(kCodecManagerClass, &manager), notInstalled);
    {
        const InstalledCodecs installed;
        ASSERT_EQ(ZmCreateInstance(kCodecManagerClass, &manager), ok);
        void* other = nullptr;
        EXPECT_EQ(ZmCreateInstance(kCodecManagerClass, idOf<ICodecDecoder>, &other), noInterface);
        EXPECT_FALSE(other);
        DWORD count = 0;
        manager->GetEncoderCount(&count);
        EXPECT_EQ(count, 7u);
        manager = nullptr;
        ComponentLoaderShutdown();
    }
    EXPECT_EQ(ZmCreateInstance(kCodecManagerClass, &manager), notInstalled);
}

TEST_F(CodecManagerTest, LoadsCodecsAtTheirFirstUse) {
    install({kFirst}, u"Missing.dll");
    const ComPtr<ICodecManager> manager(new CCodecMain);
    install({kFirst, kSecond});
    DWORD count = 0;
    manager->GetDecoderCount(&count);
    EXPECT_EQ(count, 1u);
}

}  // namespace
}  // namespace tovan::pelagor
