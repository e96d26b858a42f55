/*
 * Lets the user choose an encoder and one of its qualities, with a separate quality remembered for
 * each kind visited while the page is open. Both InitPage() and RestoreDefaults() go through
 * show(), which selects the kind and has showQualities() rebuild the second list. A change of kind
 * files the old quality in qualities_, and save() hands the remembered qualities and the current
 * choice to the host.
 */
#include "plugins/audio/options/encoder_page.h"

#include "platform/controls/combo_box.h"
#include "platform/dialogs/message_box.h"
#include "platform/shell/execute.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {
namespace {

constexpr std::pair<EncoderKind, std::u16string_view> kOffered[] = {
    {EncoderKind::ac3, u"AC3"}, {EncoderKind::aac, u"AAC"},        {EncoderKind::flac, u"FLAC"},
    {EncoderKind::mp3, u"MP3"}, {EncoderKind::mp3Vbr, u"MP3 VBR"}, {EncoderKind::ogg, u"OGG"},
    {EncoderKind::wma, u"WMA"}, {EncoderKind::wav, u"WAV"},
};

void add(const ComboBox& box, std::u16string_view text, LPARAM value) {
    box.setItemData(box.addString(text), value);
}

/// The first item where none has that value.
void selectValue(const ComboBox& box, LPARAM value) {
    // Searches from the end and stops at row 0 without comparing it, which makes the first item
    // the fallback. An empty box gives -1 and skips the loop.
    int row = box.count() - 1;
    while (row > 0 && box.itemData(row) != value) --row;
    box.select(row);
}

// Gives 0 where nothing is selected.
LONG selectedValue(const ComboBox& box) {
    return static_cast<LONG>(box.itemData(box.selected()).value_or(0));
}

}  // namespace

const MessageMap& EncoderPage::messages() const {
    static const MessageMap map{
        onCommand(kKind, CBN_SELCHANGE, &EncoderPage::OnKindChange),
        onCommand(kLink, &EncoderPage::OnLink),
    };
    return map;
}

void EncoderPage::InitPage() {
    // Without an address the placeholder stays and no link is created.
    if (!address().empty()) link_.replace(item(kLink), host().ownText(text::kEncoderLink));
    for (const auto& [kind, name] : kOffered) {
        if (isAvailable(kind)) add(ComboBox(item(kKind)), name, static_cast<LPARAM>(kind));
    }
    show(EncoderSettings::Load(host()), host().get(setting::kArtistAlbum) != 0);
}

void EncoderPage::RestoreDefaults() {
    show({}, setting::kArtistAlbum.fallback != 0);
}

void EncoderPage::save() {
    host().set(setting::kArtistAlbum, IsDlgButtonChecked(hwnd(), kArtistAlbum) ? 1 : 0);
    for (const auto& [kind, quality] : qualities_)
        EncoderSettings{kind, quality}.keepQuality(host());
    // Comes after the loop because qualities_ may still hold an older quality for the kind now
    // shown.
    chosen().save(host());
}

void EncoderPage::OnKindChange() {
    // The kind box has already changed but the quality box still lists the steps of the old kind.
    // On going from AC3 to FLAC, kind is FLAC while qualityBefore belongs to AC3, which shown_
    // still names.
    const auto [kind, qualityBefore] = chosen();
    qualities_[shown_] = qualityBefore;
    const auto known = qualities_.find(kind);
    showQualities(known == qualities_.end() ? EncoderSettings::lastOf(host(), kind)
                                            : EncoderSettings{kind, known->second});
}

void EncoderPage::OnLink() {
    if (address().empty()) return;
    openOrTell(hwnd(), u"open", address(), {}, [this] {
        MessageBox(GetTopLevelWindow(hwnd()), host().hubText(hub_text::kNoProgramForFile),
                   host().appName(), MB_OK | MB_ICONERROR);
    });
}

void EncoderPage::show(const EncoderSettings& encoder, bool artistAlbum) {
    CheckDlgButton(hwnd(), kArtistAlbum, artistAlbum);
    selectValue(ComboBox(item(kKind)), static_cast<LPARAM>(encoder.kind));
    // Reads the kind back from the box, since selectValue() may have fallen back to the first
    // item.
    showQualities({chosen().kind, encoder.quality});
}

void EncoderPage::showQualities(const EncoderSettings& encoder) {
    shown_ = encoder.kind;
    const ComboBox box(item(kQuality));
    box.resetContent();
    for (int quality = 0; quality < std::ssize(EncoderSettings::Ladder()); ++quality) {
        const EncoderSettings step{encoder.kind, quality};
        // A kind without a bitrate ladder gets one item, for quality 0. On a ladder, steps whose
        // rate is 0 are left out, so the item data carries the quality and the row number must not
        // be used for it.
        const bool exists = step.GetBitrateLadder() ? step.rate() != 0 : quality == 0;
        if (exists) add(box, step.qualityText(host()), quality);
    }
    selectValue(box, encoder.quality);
}

EncoderSettings EncoderPage::chosen() const {
    return {EncoderKind{selectedValue(ComboBox(item(kKind)))},
            selectedValue(ComboBox(item(kQuality)))};
}

std::u16string EncoderPage::address() const {
    return host().product(u"LAMEEncoderURL");
}

}  // namespace tovan::brantor
