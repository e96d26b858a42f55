#include "plugins/archive/options/backup_option_page.h"

#include <array>

#include "engine/interfaces/engine_values.h"
#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_selection.h"
#include "platform/dialogs/message_box.h"
#include "platform/shell/file_info.h"
#include "platform/system/folders.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "plugins/archive/categories.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/engine_facts.h"

namespace tovan::ferrow {
namespace {

using Page = BackupOptionPage;

constexpr std::pair<int, ScanFlagType> kLayouts[] = {
    {Page::kByCategory, SFT_FoldersByCategory},
    {Page::kWholePath, SFT_KeepPathStructure},
    {Page::kAsInSource, SFT_CopyStructureFromSource},
};

std::array<std::pair<int, plugin::PluginSetting<bool>>, 3> switches(
    const plugin::PluginHost& host) {
    return {{{Page::kRemember, setting::kRememberSelections},
             {Page::kAutorun, setting::kProfileMedia},
             {Page::kVerify, setting::dataVerify(host)}}};
}

constexpr std::u16string_view kBeforeExtension = u" *";

/// ".doc" for "doc", ".doc" and "*.doc"; empty for what no name could end with.
std::u16string extensionOf(std::u16string_view typed) {
    if (typed.starts_with(u'*')) typed.remove_prefix(1);
    if (typed.starts_with(u'.')) typed.remove_prefix(1);
    return typed.empty() || typed.find_first_of(u"*/") != typed.npos ? u""
                                                                     : u'.' + std::u16string(typed);
}

bool HasBDRecorder() {
    return plugin::hasBluRayRecorder<Quillet>(thePlugin().GetEngine());
}

}  // namespace

const MessageMap& BackupOptionPage::messages() const {
    static const MessageMap map{
        onCommand(kAdd, &Page::AddExtension),
        onCommand(kDelete, &Page::DeleteSelectedExtensions),
        onCommand(kVerify, &Page::OnVerifyClicked),
        onCommand(kNewExtension, EN_CHANGE, &Page::enableButtons),
        onNotify(kExtensions, LVN_ITEMCHANGED, &Page::enableButtons),
        onNotify(kExtensions, LVN_KEYDOWN, &Page::OnListKeyDown),
    };
    return map;
}

void BackupOptionPage::InitPage() {
    const ListView list(item(kExtensions));
    list.setImageList(ImageList::system());
    list.insertColumn(0, {.width = GetClientRect(list).width() * 9 / 10});

    showLayout(host().get(setting::kArchiveFileOption));
    for (const auto& [id, setting] : switches(host()))
        CheckDlgButton(hwnd(), id, host().get(setting));
    AddCategoryExtensions(host(), categoryOf(kCustom), extensions_);
    showExtensions();
}

void BackupOptionPage::RestoreDefaults() {
    // The user's own kinds of files are no option, and in the layout lie the backups that exist.
    for (const auto& [id, setting] : switches(host())) CheckDlgButton(hwnd(), id, setting.fallback);
}

void BackupOptionPage::save() {
    for (const auto& [id, layout] : kLayouts) {
        if (IsDlgButtonChecked(hwnd(), id))
            host().set(setting::kArchiveFileOption, static_cast<LONG>(layout));
    }
    for (const auto& [id, setting] : switches(host()))
        host().set(setting, IsDlgButtonChecked(hwnd(), id));
    // Enter in the field presses OK, which must not drop what has just been typed.
    takeTypedExtensions();
    std::u16string list;
    for (const std::u16string& extension : extensions_) list += extension + u',';
    host().set(setting::kCustomExtensions, list);
}

void BackupOptionPage::showLayout(LONG layout) const {
    for (const auto& [id, value] : kLayouts)
        CheckDlgButton(hwnd(), id, static_cast<LONG>(value) == layout);
}

void BackupOptionPage::showExtensions() const {
    std::vector<std::u16string> sorted = extensions_;
    std::ranges::sort(sorted, [](const auto& a, const auto& b) { return lstrcmpi(a, b) < 0; });
    const ListView list(item(kExtensions));
    list.deleteAllItems();
    for (const std::u16string& extension : sorted) {
        list.insertItem({.text = std::u16string(kBeforeExtension) + extension,
                         .image = SHGetFileInfo(extension, FILE_ATTRIBUTE_NORMAL).iconIndex});
    }
    list.setItemState(0, LVIS_FOCUSED, LVIS_FOCUSED);
    enableButtons();
}

void BackupOptionPage::enableButtons() const {
    enable({kAdd}, !trim(GetDlgItemText(hwnd(), kNewExtension)).empty());
    enable({kDelete}, !selectedItems(ListView(item(kExtensions))).empty());
}

void BackupOptionPage::AddExtension() {
    SetFocus(item(kNewExtension));
    takeTypedExtensions();
}

void BackupOptionPage::takeTypedExtensions() {
    bool isAnyUsable = false;
    const std::u16string typed = GetDlgItemText(hwnd(), kNewExtension);
    for (const std::u16string_view piece : split(typed, u" ,;")) {
        const std::u16string extension = extensionOf(piece);
        isAnyUsable |= !extension.empty();
        const auto isSame = [&](const auto& known) { return equalIgnoringCase(known, extension); };
        if (!extension.empty() && std::ranges::none_of(extensions_, isSame))
            extensions_.push_back(extension);
    }
    if (!isAnyUsable) return Edit(item(kNewExtension)).selectAll();
    showExtensions();
    SetDlgItemText(hwnd(), kNewExtension, {});
}

void BackupOptionPage::DeleteSelectedExtensions() {
    const ListView list(item(kExtensions));
    SetFocus(list);
    for (const int row : selectedItems(list)) {
        std::erase(extensions_, list.itemText(row).substr(kBeforeExtension.size()));
    }
    showExtensions();
}

void BackupOptionPage::OnListKeyDown(const NMLVKEYDOWN& key) {
    if (key.key == VK_DELETE) DeleteSelectedExtensions();
}

void BackupOptionPage::OnVerifyClicked() {
    if (HasBDRecorder()) confirmSkippingVerify(kVerify, host().ownText(text::kAskSkipVerify));
}

}  // namespace tovan::ferrow
