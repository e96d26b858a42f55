/*
 * Moves the copy options between the host's settings and the controls of the dialog. InitPage
 * loads the stored values, RestoreDefaults puts the fallbacks into the controls alone, and save
 * writes the controls back. The rows of the language list match the indexes of kLanguages, so
 * rowOf turns a code into a row and save turns the row into a code again.
 */
#include "plugins/copy/options/copy_page.h"

#include <algorithm>

#include "engine/interfaces/engine_values.h"
#include "platform/controls/combo_box.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/message_box.h"
#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/engine_facts.h"

namespace tovan::caddeck {
namespace {

struct Language {
    std::u16string_view code;
    int name;
    /// The program's languages for which it is the default.
    std::array<std::u16string_view, 2> programs;
};

/// As the rows of the list.
constexpr Language kLanguages[] = {
    {u"", text::kDefaultLanguage, {}},  {u"en", text::kEnglish, {u"ENU"}},
    {u"fr", text::kFrench, {u"FRA"}},   {u"es", text::kSpanish, {u"ESN"}},
    {u"it", text::kItalian, {u"ITA"}},  {u"de", text::kGerman, {u"DEU"}},
    {u"jp", text::kJapanese, {u"JAP"}}, {u"cn", text::kChinese, {u"CHS", u"CHT"}},
};

// An empty code asks for the default of the program's language: ({}, u"CHT") gives 7, as the
// Chinese row names both CHS and CHT. A filled code ignores the program, so (u"fr", u"DEU") gives
// 2. Without a match the result is row 0.
int rowOf(std::u16string_view code, std::u16string_view program) {
    const auto found = std::ranges::find_if(kLanguages, [&](const Language& each) {
        return code.empty() ? std::ranges::count(each.programs, program) != 0 : each.code == code;
    });
    return found == std::end(kLanguages) ? 0 : static_cast<int>(found - kLanguages);
}

}  // namespace

const MessageMap& CopyOptionPage::messages() const {
    static const MessageMap map{
        onCommand(kVerify, &CopyOptionPage::OnVerify),
        onCommand(kOneLanguage, &CopyOptionPage::OnMainTitleChoice),
        onCommand(kSpanMainTitle, &CopyOptionPage::OnMainTitleChoice),
    };
    return map;
}

void CopyOptionPage::InitPage() {
    CheckDlgButton(hwnd(), kStaged, host().get(setting::kStagedCopy));
    CheckDlgButton(hwnd(), kVerify, host().get(setting::verifyData(host())));
    CheckDlgButton(hwnd(), kRaw, host().get(setting::kRawCopy));
    // The hidden box still holds the stored value, so save writes that value back.
    if (host().product(u"HideRawCopy") == u"1") hide({kRaw});
    if (!offersMainTitle()) {
        return hide({kMainTitleGroup, kOneLanguage, kSpanMainTitle, kLanguageLabel, kLanguage});
    }
    for (const Language& each : kLanguages) {
        ComboBox(item(kLanguage)).addString(host().ownText(each.name));
    }
    // Comes after the loop because a row can be selected only once it has been added.
    showMainTitle(host().get(setting::kSpanMainTitle), host().get(setting::kMainTitleLanguage));
}

// Nothing is stored here, so leaving the dialog with Cancel keeps the old settings. CheckDlgButton
// sends no click notification, so OnVerify does not ask its question.
void CopyOptionPage::RestoreDefaults() {
    CheckDlgButton(hwnd(), kStaged, setting::kStagedCopy.fallback);
    CheckDlgButton(hwnd(), kVerify, setting::verifyData(host()).fallback);
    CheckDlgButton(hwnd(), kRaw, setting::kRawCopy.fallback);
    if (offersMainTitle()) showMainTitle(setting::kSpanMainTitle.fallback, {});
}

void CopyOptionPage::save() {
    host().set(setting::kStagedCopy, IsDlgButtonChecked(hwnd(), kStaged));
    host().set(setting::verifyData(host()), IsDlgButtonChecked(hwnd(), kVerify));
    host().set(setting::kRawCopy, IsDlgButtonChecked(hwnd(), kRaw));
    const bool spans = IsDlgButtonChecked(hwnd(), kSpanMainTitle);
    host().set(setting::kSpanMainTitle, spans);
    const int row = ComboBox(item(kLanguage)).selected();
    // While the title spans, the language stored earlier is kept. The test for a negative row also
    // guards the index into kLanguages below.
    if (spans || row < 0) return;
    // The default follows the program's language.
    const bool isDefault = row == rowOf({}, host().language());
    // With the program in u"DEU", choosing German (row 5) stores u"", which would select English
    // if the program later ran in u"ENU". Choosing French (row 2) stores u"fr", which stays French
    // in both.
    host().set(setting::kMainTitleLanguage, isDefault ? u"" : kLanguages[row].code);
}

void CopyOptionPage::showMainTitle(bool spans, std::u16string_view languageCode) {
    CheckDlgButton(hwnd(), kSpanMainTitle, spans);
    CheckDlgButton(hwnd(), kOneLanguage, !spans);
    ComboBox(item(kLanguage)).select(rowOf(languageCode, host().language()));
    // Setting the buttons from code posts no command, so the handler is called directly to bring
    // the list's enabled state into line.
    OnMainTitleChoice();
}

void CopyOptionPage::OnMainTitleChoice() {
    enable({kLanguageLabel, kLanguage}, !IsDlgButtonChecked(hwnd(), kSpanMainTitle));
}

void CopyOptionPage::OnVerify() {
    // The question comes up only if the engine has a Blu-ray recorder. Answering No leaves the box
    // checked.
    if (plugin::hasBluRayRecorder<Ostrel>(Plugin::instance().GetEngine()))
        confirmSkippingVerify(kVerify, host().hubText(hub_text::kAskSkipBdVerify));
}

}  // namespace tovan::caddeck
