#include "plugins/framework/option_pages.h"

#include <algorithm>

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/message_box.h"
#include "platform/window/input.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kVerbTurnOff = 40046;
constexpr int kVerbKeepVerifying = 40047;

/// Made by the first entry, so it outlives them all.
std::vector<PluginOptDlgEntryBase*>& optionPages() {
    static std::vector<PluginOptDlgEntryBase*> entries;
    return entries;
}

}  // namespace

void PluginOptionPage::ClosePage(bool saved) {
    if (saved) save();
    unsubclass();
}

const MessageMap& PluginOptionPage::messages() const {
    static const MessageMap none(std::initializer_list<MessageMap::Entry>{});
    return none;
}

const PluginHost& PluginOptionPage::host() const {
    return thisPlugin().host();
}

void PluginOptionPage::enable(std::initializer_list<int> ids, bool enabled) const {
    for (const int id : ids) EnableWindow(item(id), enabled);
}

void PluginOptionPage::hide(std::initializer_list<int> ids) const {
    for (const int id : ids) offerControl(item(id), false);
}

void PluginOptionPage::confirmSkippingVerify(int box, std::u16string_view question) const {
    if (IsDlgButtonChecked(hwnd(), box) || host().product(u"ToggleFWWithVerify") != u"1") return;
    BSTR caption;
    host().functions().get_AppFullName(&caption);
    const int answer =
        MessageBox(hwnd(), question, caption, MB_YESNO | MB_ICONWARNING,
                   {host().hubText(kVerbTurnOff), host().hubText(kVerbKeepVerifying)});
    CheckDlgButton(hwnd(), box, answer != IDYES);
}

PluginOptDlgEntryBase::PluginOptDlgEntryBase(int dialogId, std::u16string_view category,
                                             LONG priority)
    : dialogId_(dialogId), category_(category), priority_(priority) {
    optionPages().push_back(this);
}

PluginOptDlgEntryBase::~PluginOptDlgEntryBase() {
    std::erase(optionPages(), this);
}

PluginOptDlgEntryBase* PluginOptDlgEntryBase::FindByDialogId(LONG id) {
    const auto found = std::ranges::find(optionPages(), id, &PluginOptDlgEntryBase::dialogId_);
    return found == optionPages().end() ? nullptr : *found;
}

void PluginOptDlgEntryBase::CreatePage(HWND dialog) {
    if (!thisPlugin().host().library()) return;
    page_ = makePage();
    page_->subclass(dialog);
    page_->InitPage();
}

HRESULT IPluginOptionsImpl::GetOptionsWindowCount(LONG* count) {
    *count = static_cast<LONG>(optionPages().size());
    return S_OK;
}

HRESULT IPluginOptionsImpl::GetOptionsWindow(LONG index, HMODULE* resources, LONG* dialogId,
                                             BSTR* category, LONG* priority) {
    if (index < 0 || index >= std::ssize(optionPages())) return E_FAIL;
    const PluginOptDlgEntryBase& entry = *optionPages()[static_cast<std::size_t>(index)];
    if (!entry.enabled_) return E_FAIL;
    return resultOf([&] {
        *resources = thisPlugin().host().library();
        *dialogId = entry.dialogId_;
        *category = entry.category_;
        *priority = entry.priority_;
    });
}

HRESULT IPluginOptionsImpl::InitOptionDlg(HWND dialog, LONG dialogId) {
    return resultOf([&] {
        if (auto* const entry = PluginOptDlgEntryBase::FindByDialogId(dialogId)) {
            entry->CreatePage(dialog);
        }
    });
}

HRESULT IPluginOptionsImpl::CloseOptionDlg(HWND, LONG dialogId, VARIANT_BOOL save) {
    return resultOf([&] {
        if (auto* const page = pageOf(dialogId)) page->ClosePage(save.raw() == VARIANT_TRUE.raw());
    });
}

HRESULT IPluginOptionsImpl::RestoreDefaultsOptionDlg(HWND, LONG dialogId) {
    return resultOf([&] {
        if (auto* const page = pageOf(dialogId)) page->RestoreDefaults();
    });
}

HRESULT IPluginOptionsImpl::DeleteOptionDlg(LONG dialogId) {
    if (auto* const entry = PluginOptDlgEntryBase::FindByDialogId(dialogId)) entry->page_.reset();
    return S_OK;
}

PluginOptionPage* IPluginOptionsImpl::pageOf(LONG dialogId) {
    const auto* const entry = PluginOptDlgEntryBase::FindByDialogId(dialogId);
    return entry ? entry->page_.get() : nullptr;
}

}  // namespace tovan::plugin
