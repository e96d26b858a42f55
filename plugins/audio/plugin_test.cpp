/*
 * Runs the built plug-in inside a launcher scene, from a copy whose product configuration each
 * test can choose. Most tests call editOptions(), which opens the options dialog, runs the given
 * steps in it and closes it with a chosen button, then compare what was stored. The helpers
 * open(), shown(), chosen() and choose() find a control by walking through the pages, so they also
 * change the page on display. LeanEdition additionally talks to a second plug-in object directly
 * through its COM interfaces.
 */
#include <gmock/gmock.h>

#include <span>

#include "launcher/core/plugins/plugin.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/hub_app.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/com/activation.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/track_bar.h"
#include "platform/controls/tree_view.h"
#include "platform/formats/scrambling.h"
#include "platform/system/host_folders.h"
#include "platform/testing/desktop_opener.h"
#include "platform/window/input.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/audio/options/audio_cd_page.h"
#include "plugins/audio/options/encoder_page.h"
#include "plugins/audio/options/normalize_page.h"
#include "plugins/audio/options/quick_find_page.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {
namespace {

using testing::ElementsAre;

/// A copy of the plug-in with a product configuration of the test's choice.
struct Edition {
    // Takes the items by value because they are scrambled in place before being written.
    explicit Edition(std::string items) {
        std::filesystem::copy(programFolder() / "Audio", copy.host(),
                              std::filesystem::copy_options::recursive);
        items.insert(0, "[All]\r\n");
        scramble(std::as_writable_bytes(std::span(items)), Scrambling::apply);
        copy.write("pconfig.dcf", items);
    }
    const TemporaryFolder copy;
};

// Edition comes first among the bases: the copy and its configuration must exist before
// PluginScene is given the path of the library, and must outlast it.
class AudioPlugin : private Edition, public plugin::PluginScene {
  protected:
    explicit AudioPlugin(std::string items = "LAMEEncoderURL=https://example.org/\r\n",
                         std::u16string language = u"ENU")
        : Edition(std::move(items)),
          PluginScene({.plugin = {copy.path(u"Brantor.dll"), kBrantor.progId},
                       .task = kConvertTaskClass,
                       .language = std::move(language)}) {}

    // The launcher's options
    static constexpr int kTree = 100;
    static constexpr int kRestore = 102;

    void editOptions(const std::function<void()>& steps, int button) {
        // Set up before the click that opens the dialog. The inner steps refer to this call's
        // parameters, so they have to run before editOptions() returns.
        boxes.will([&](HWND dialog) {
            launcher.desktop.then([&, dialog] {
                options_ = dialog;
                steps();
                press(button);
            });
        });
        click(u"options.btn");
    }
    void press(int button) { click(GetDlgItem(options_, button)); }
    // The tree keeps the window of each page as the item's parameter.
    HWND page() const {
        const TreeView tree(GetDlgItem(options_, kTree));
        return HWND::from(tree.itemParam(tree.selection()));
    }
    /// Goes to the plug-in's page that has this control.
    HWND open(int id) {
        // Home goes to the first row and each Down to the next, for at most 20 rows. The focus is
        // set anew each time, as the keys have to reach the tree.
        for (int row = 0; row < 20; ++row) {
            SetFocus(GetDlgItem(options_, kTree));
            launcher.desktop.tap(row == 0 ? VK_HOME : VK_DOWN);
            if (const HWND found = GetDlgItem(page(), id)) return found;
        }
        throw std::runtime_error("no page has the control " + std::to_string(id));
    }
    void choose(int id, std::u16string_view item) {
        const ComboBox box(open(id));
        // The search starts at the top and takes the first item that begins with the text, so
        // "MP3" must come before "MP3 VBR".
        box.select(box.findString(-1, item));
        // Selecting from code sends no notification, and without it OnKindChange() would not
        // refill the qualities.
        SendMessage(GetParent(box), WM_COMMAND, MAKELONG(id, CBN_SELCHANGE), box.hwnd().lparam());
    }
    std::string shown(int id) { return toUtf8(GetWindowText(open(id))); }
    std::string chosen(int id) {
        const ComboBox box(open(id));
        return toUtf8(box.text(box.selected()).value_or(u""));
    }
    void keepPages(const std::string& language) {
        // One control for each of the four pages; its number also goes into the name of the
        // picture, as in "options-en1109".
        for (const int id : {int{AudioCDPage::kWarnClosed}, int{NormalizePage::kLevel},
                             int{QuickFindPage::kHideShort}, int{EncoderPage::kKind}}) {
            open(id);
            keep("options-" + language + std::to_string(id), options_);
        }
    }

  private:
    HWND options_;
};

struct LeanEdition : AudioPlugin {
    // Withdraws the normalize and quick find pages and leaves the encoder link without an address.
    LeanEdition() : AudioPlugin("AudioCDOption=0\r\nHideQuickFindOption=1\r\n") {}

    /// A second one, as the launcher would make it.
    ComPtr<IPluginApp> start(std::u16string_view language, VARIANT_BOOL* started) {
        ComPtr<IPluginApp> app;
        CheckError(CoCreateInstance(kPluginClass, &app));
        // Comes before InitInstance(), during which the plug-in already asks its host for the
        // product configuration.
        app->SetHubApp(launcher.tasks().plugins().FindByTask(kConvertTaskClass)->GetHubApp());
        // The call succeeds even when the plug-in declines; only the flag tells whether it has
        // started.
        EXPECT_EQ(app->InitInstance(language, started), S_OK);
        return app;
    }
};

TEST_F(LeanEdition, AnswersTheLauncher) {
    VARIANT_BOOL started;
    const auto app = start(u"ENU", &started);
    ASSERT_TRUE(started);

    GUID task;
    // The name is found regardless of case: the window itself is called "ConvertTask".
    EXPECT_EQ(app->GetTaskID(u"converttask", &task), S_OK);
    EXPECT_EQ(task, kConvertTaskClass);
    EXPECT_EQ(app->GetTaskID(u"pushButton", &task), E_INVALIDARG);

    std::vector<std::string> pages;
    // Goes one past either end of the four indexes 0 to 3. Those out of range and those of
    // withdrawn pages fail and are skipped.
    for (LONG index = -1; index <= 4; ++index) {
        HMODULE library;
        LONG id = 0, priority = 0;
        BSTR category;
        const auto options = app.query<IPluginOptions>();
        if (FAILED(options->GetOptionsWindow(index, &library, &id, &category, &priority))) continue;
        EXPECT_TRUE(findDialog(library, static_cast<UINT>(id)));
        pages.push_back(toUtf8(format(u"%d: %d %s %d", index, id, category.view(), priority)));
    }
    // The remaining pages keep their indexes, which leaves a gap at 1 and 2.
    EXPECT_THAT(pages, ElementsAre("0: 102 Audio 100", "3: 105 ConvertTask 70"));

    VARIANT ids, items;
    app.query<IPluginXMLMap>()->GetMap(XMT_Cmd, &ids, &items);
    const auto names = ids.get<SAFEARRAY>()->elements<BSTR>();
    const auto commands = items.get<SAFEARRAY>()->elements<LONG>();
    // Eight commands each for the audio CD and the jukebox, and four for converting.
    ASSERT_EQ(names.size(), 20u);
    EXPECT_TRUE(names.front() == u"audioCDTask.browse.btn" && commands.front() == 2001);
    // The names come sorted, so the jukebox is last although the table ends with the convert task.
    EXPECT_TRUE(names.back() == u"jukeboxCDTask.saveasplaylist.btn" && commands.back() == 2009);
    // A map type the plug-in has nothing for is no error, and gives two empty values.
    EXPECT_EQ(app.query<IPluginXMLMap>()->GetMap(XMLMapType{3}, &ids, &items), S_OK);
    EXPECT_TRUE(ids.empty() && items.empty());

    IHubApp* const hub = launcher.tasks().plugins().FindByTask(kConvertTaskClass)->GetHubApp();
    // Release() returns the count that remains, so the pair reads it without changing it.
    const auto references = [&] { return hub->AddRef(), hub->Release(); };
    const auto held = references();
    // Passing null has to make the plug-in give up its reference to the hub.
    app->SetHubApp(nullptr);
    EXPECT_LT(references(), held);
}

TEST_F(LeanEdition, DeclinesWithoutItsLanguage) {
    // Starts as true, so that the false below can only come from the call.
    VARIANT_BOOL started = true;
    start(u"FRA", &started);
    EXPECT_FALSE(started);
}

TEST_F(LeanEdition, ShowsNoLinkWithoutAnAddress) {
    editOptions([&] { EXPECT_EQ(shown(EncoderPage::kLink), ""); }, IDCANCEL);
}

TEST_F(AudioPlugin, OpensTheOptionsAtThePageForConvertingWhereThatIsDone) {
    // Looks at page() directly, because open() would itself go to the page with the control.
    editOptions([&] { EXPECT_TRUE(GetDlgItem(page(), EncoderPage::kKind)); }, IDCANCEL);
}

TEST_F(AudioPlugin, TellsWhenTheDesktopCannotShowTheEncodersPage) {
    DesktopOpener opener;
    opener.searchInVain();
    const auto isTold = [&] {
        return std::ranges::any_of(boxes.take(),
                                   [](auto& text) { return text.starts_with("No program"); });
    };
    editOptions(
        [&] {
            click(open(EncoderPage::kLink));
            // The failure is still pending here; the message is due only after giveUp().
            EXPECT_FALSE(isTold());
            opener.giveUp();
            EXPECT_TRUE(comesTo(isTold));
        },
        IDCANCEL);
}

TEST_F(AudioPlugin, StoresItsOptionsOnlyWithOK) {
    // Runs twice, with Cancel and then with OK. The second run relies on the first having stored
    // nothing, since the clicks toggle the boxes and the key moves the level from where it stands.
    const auto change = [&] {
        click(open(AudioCDPage::kWarnClosed));
        EXPECT_FALSE(IsWindowVisible(open(AudioCDPage::kDoubleByte)));
        EXPECT_FALSE(IsWindowEnabled(open(NormalizePage::kLevel)));
        click(open(NormalizePage::kNormalize));
        // The slider is disabled until the box above is clicked, so it can take the focus only
        // now. One press of Left then takes the level from 90 to 89.
        SetFocus(open(NormalizePage::kLevel));
        launcher.desktop.tap(VK_LEFT);
        EXPECT_EQ(shown(NormalizePage::kLevelText), "Level: 89 %");
        // Above the limit of 180, which is what should be stored.
        SetWindowText(open(QuickFindPage::kLength), u"900");
        choose(EncoderPage::kKind, u"AC3");
        EXPECT_EQ(chosen(EncoderPage::kQuality), "High (256\u00A0kbit/s)");
        choose(EncoderPage::kKind, u"FLAC");
        EXPECT_EQ(chosen(EncoderPage::kQuality), "Lossless");
        choose(EncoderPage::kKind, u"MP3");
        EXPECT_EQ(chosen(EncoderPage::kQuality), "High (256\u00A0kbit/s)");
        choose(EncoderPage::kKind, u"OGG");
        keepPages("en");
    };
    const auto stored = [&] {
        std::vector<LONG> values;
        for (const auto* item :
             {u"WarnAudioCDClosed", u"NormalizeTracks", u"NormalizeLevel", u"HideFileLength",
              u"EncoderType", u"EncoderQuality", u"EncoderQualityRate"}) {
            // -1 stands for a setting that was never stored.
            values.push_back(storedNumber(item).value_or(-1));
        }
        return values;
    };
    editOptions(change, IDCANCEL);
    EXPECT_THAT(stored(), testing::Each(-1));
    editOptions(change, IDOK);
    // In the order of the names above: the warning is off, normalizing is on at 89, the length is
    // held at 180, and OGG is kind 7 with quality 2 at a rate of 192.
    EXPECT_THAT(stored(), ElementsAre(0, 1, 89, 180, 7, 2, 192));

    editOptions(
        [&] {
            EXPECT_EQ(chosen(EncoderPage::kKind), "OGG");
            // Restoring changes only the controls; the OK that follows stores the defaults, so
            // kind 3 and rate 256 replace 7 and 192.
            press(kRestore);
        },
        IDOK);
    EXPECT_THAT(std::vector(stored()), testing::IsSupersetOf({3, 1, 256}));
}

TEST_F(AudioPlugin, LeavesThePlaceToScanAloneWhileTheMediaLibraryDecides) {
    // Stored before the dialog opens, because the page reads it once, in InitPage().
    store(u"UseMediaManager", 1);
    editOptions([&] { EXPECT_FALSE(IsWindowVisible(open(QuickFindPage::kScanDrives))); }, IDOK);
    // Shows that save() did run, so the missing value below comes from its early return.
    EXPECT_EQ(storedNumber(u"EnableHideFiles"), 1);
    EXPECT_EQ(storedNumber(u"ScanLocalDrives"), std::nullopt);
}

TEST_F(AudioPlugin, TakesTheNearestEncoderForWhatCannotBeHad) {
    struct Case {
        LONG kind, quality;
        std::string shown;
    };
    // Kind 99 is unknown and gives the default, kind 5 turns into MP3 while quality 4 still gives
    // the smallest files, and WAV has a single quality, so the stored 3 ends at "Lossless".
    for (const auto& [kind, quality, expected] : {Case{99, 0, "MP3 High (256\u00A0kbit/s)"},
                                                  {3, 7, "MP3 High (192\u00A0kbit/s)"},
                                                  {5, 4, "MP3 Smallest files (96\u00A0kbit/s)"},
                                                  {1, 1, "AAC High (96\u00A0kbit/s)"},
                                                  {8, 3, "WAV Lossless"}}) {
        store(u"EncoderType", kind);
        store(u"EncoderQuality", quality);
        std::string found;
        editOptions(
            [&] { found = chosen(EncoderPage::kKind) + " " + chosen(EncoderPage::kQuality); },
            IDCANCEL);
        EXPECT_EQ(found, expected);
    }
}

struct AudioPluginInGerman : AudioPlugin {
    // With no items configured neither page is withdrawn, so all four should be there.
    AudioPluginInGerman() : AudioPlugin("", u"DEU") {}
};

TEST_F(AudioPluginInGerman, HasAllItsPages) {
    // The check lies in open(), which throws if a page is missing.
    editOptions([&] { keepPages("de"); }, IDCANCEL);
}

}  // namespace
}  // namespace tovan::brantor
