/*
 * Checks which label program receives a disc's data, and in what order it is called. Fake COM
 * objects are registered under the programs' class ids, and their methods note in calls the vtable
 * slot and the arguments they were given. The helper filled prepares a labeler and then empties
 * that list, so a test sees only what the launch does. Setting oskelVersion or calling
 * installCompanion makes a program available.
 */
#include "launcher/hubapi/hub_disc_labeler.h"

#include <gmock/gmock.h>

#include "launcher/hubapi/labels/label_programs.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Text = std::u16string_view;

/// What the label programs were asked, each call with its place in the vtable.
std::vector<std::string> calls;
// The fake reports this from get_Version; while it is unset, Oskel's program counts as absent.
BSTR oskelVersion;

// Notes slot and arguments as one text, such as 11 Mix, so the tests pin the binary layout of the
// interfaces along with the values. A method declared in the wrong place shows up as a different
// number.
template <class Interface, class... Types, class... Arguments>
HRESULT record(HRESULT (Interface::*member)(Types...), Text pattern = {},
               const Arguments&... arguments) {
    // In the Itanium ABI a pointer to a virtual member begins with its offset plus one.
    const auto slot = std::bit_cast<std::array<std::uintptr_t, 2>>(member)[0] / sizeof(void*);
    // With pointers of 8 bytes, slot 28 is stored as 28 * 8 + 1 = 225, and 225 / 8 gives 28 again
    // because the division drops the extra one.
    calls.push_back(std::to_string(slot) + toUtf8(format(pattern, arguments...)));
    return S_OK;
}

template <class Interface>
struct Program : ComObject<Interface> {
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, const TypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(Text, DISPID*) override { return E_NOTIMPL; }
    HRESULT Invoke(DISPID, WORD, std::span<const VARIANT>, VARIANT*) override { return E_NOTIMPL; }
};

struct Companion : Program<IZemboLabel> {
    using I = IZemboLabel;
    // This is slot 7, the first after the three methods of IUnknown and the four of IDispatch.
    HRESULT Begin(Mode mode) override { return record(&I::Begin, u" %d", LONG{mode}); }
    HRESULT AddTrack(Text t, LONG n) override { return record(&I::AddTrack, u" %s %d", t, n); }
    HRESULT AddLine(LONG n, Text t) override { return record(&I::AddLine, u" %d %s", n, t); }
    HRESULT SetField(Field f, Text t) override {
        return record(&I::SetField, u" %d %s", LONG{f}, t);
    }
    HRESULT Show() override { return record(&I::Show); }
};

struct Oskel : Program<IOskelApplication> {
    using I = IOskelApplication;
    HRESULT Launch() override { return record(&I::Launch); }
    // A null label leaves nothing in calls, so a launch that passes none fails the comparison.
    HRESULT Open(IUnknown* label) override { return label ? record(&I::Open) : E_POINTER; }
    HRESULT put_Client(Text) override { return record(&I::put_Client); }
    HRESULT get_Version(BSTR* version) override {
        *version = oskelVersion;
        return record(&I::get_Version);
    }
};

struct OskelData : Program<IOskelDataLabel> {
    using I = IOskelDataLabel;
    HRESULT put_Description(Text t) override { return record(&I::put_Description, u" %s", t); }
    HRESULT put_Title(Text t) override { return record(&I::put_Title, u" %s", t); }
    HRESULT put_Size(Text t) override { return record(&I::put_Size, u" %s", t); }
    HRESULT put_Line(LONG n, Text t) override { return record(&I::put_Line, u" %d %s", n, t); }
};

struct OskelAudio : Program<IOskelAudioLabel> {
    using I = IOskelAudioLabel;
    HRESULT put_Artist(Text t) override { return record(&I::put_Artist, u" %s", t); }
    HRESULT put_Duration(Text t) override { return record(&I::put_Duration, u" %s", t); }
    HRESULT put_Title(Text t) override { return record(&I::put_Title, u" %s", t); }
    HRESULT put_TrackArtist(LONG n, Text t) override {
        return record(&I::put_TrackArtist, u" %d %s", n, t);
    }
    HRESULT put_TrackDuration(LONG n, Text t) override {
        return record(&I::put_TrackDuration, u" %d %s", n, t);
    }
    HRESULT put_TrackTitle(LONG n, Text t) override {
        return record(&I::put_TrackTitle, u" %d %s", n, t);
    }
};

class Labels : public testing::Test {
  protected:
    Labels() {
        registerBuiltInClass(kZemboLabelProgram, createObject<Companion>);
        registerBuiltInClass(kOskelApplication, createObject<Oskel>);
        registerBuiltInClass(kOskelDataLabel, createObject<OskelData>);
        registerBuiltInClass(kOskelAudioLabel, createObject<OskelAudio>);
    }
    // The version is global and would otherwise make Oskel's program available to the next test as
    // well.
    ~Labels() override { oskelVersion = {}; }

    void installCompanion() {
        folder.write("Quorvel9.exe");
        const auto key = RegistryKey::create(Hive::localMachine, uR"(SOFTWARE\Zembo\Quorvel\9.0)");
        // ASSERT_TRUE returns from the function when it fails, so this helper has to stay void;
        // the test that called it goes on.
        ASSERT_TRUE(key.set(u"InstallPath", folder.path(u"")));
    }
    static ComPtr<IHubDiscLabeler> filled() {
        const auto labeler = makeObject<HubDiscLabeler>();
        for (const auto& [field, text] : {std::pair{LF_DiscTitle, u"Mix"},
                                          {LF_Artist, u"All"},
                                          {LF_Description, u"Summer"},
                                          {LF_FolderCount, u"2 folders"},
                                          {LF_FileCount, u"5 files"}}) {
            EXPECT_EQ(labeler->SetString(field, text), S_OK);
        }
        // The tests expect 2048 kilobytes to appear as 2 MB, 3600 seconds as 1:00:00 and the
        // song's 61 seconds as 1:01.
        labeler->SetULong(LF_DiscSize, 2048);
        labeler->SetULong(LF_DiscDuration, 3600);
        labeler->AddAudioTrackInfo(u"Song", u"Band", 61);
        labeler->AddDataTrackInfo(u"a.txt");
        calls.clear();
        return labeler;
    }

    SuiteTexts texts;
    TemporaryFolder folder;
};

TEST_F(Labels, OskelsProgramIsPreferred) {
    oskelVersion = u"5";
    installCompanion();
    filled()->LaunchData();
    EXPECT_THAT(calls,
                ElementsAre("28", "12", "11 Mix", "9 Summer", "13 2\u00A0MB", "19 1 2 folders",
                            "19 2 5 files", "19 3 Song", "19 4 a.txt", "17"));
    filled()->LaunchAudio();
    // The data track has neither artist nor duration, yet its row is written in full, with an
    // empty artist and 0:00.
    EXPECT_THAT(calls,
                ElementsAre("28", "12", "17 Mix", "11 All", "15 1:00:00", "19 1 Band", "23 1 Song",
                            "21 1 1:01", "19 2 ", "23 2 a.txt", "21 2 0:00", "17"));
    filled()->Launch();
    EXPECT_THAT(calls, ElementsAre("28", "12", "10"));
}

TEST_F(Labels, TheCompanionProgramStandsIn) {
    installCompanion();
    filled()->LaunchData();
    // The companion gets both counts in one field, joined by a comma, and the size as a line ahead
    // of the tracks.
    EXPECT_THAT(calls, ElementsAre("7 0", "10 0 Mix", "10 12 Summer", "10 7 2 folders, 5 files",
                                   "9 1 2\u00A0MB", "9 1 Song", "9 1 a.txt", "16"));
    filled()->LaunchAudio();
    EXPECT_THAT(calls, ElementsAre("7 1", "10 0 Mix", "10 8 All", "8 Song 61", "8 a.txt 0", "16"));
}

TEST_F(Labels, WithoutAProgramNothingIsHandedOver) {
    const auto labeler = filled();
    EXPECT_EQ(labeler->LaunchAudio(), S_OK);
    // Oskel's program is asked first even when it turns out to be unusable; the launch then ends
    // with S_OK and no label.
    EXPECT_THAT(calls, ElementsAre("28", "12"));
    VARIANT_BOOL installed = true;
    labeler->IsInstalled(&installed);
    EXPECT_FALSE(installed);
    EXPECT_EQ(labeler->SetString(LF_DiscSize, u"1"), E_INVALIDARG);
    EXPECT_EQ(labeler->SetULong(LF_DiscTitle, 1), E_INVALIDARG);
}

}  // namespace
}  // namespace tovan::launcher
