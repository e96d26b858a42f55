#include "launcher/controls/lists/recent_combo_box.h"

#include <algorithm>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/format.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/control_styles.h"

namespace tovan::launcher {
namespace {

std::u16string valueName(std::size_t index) {
    return format(u"%d", static_cast<int>(index + 1));
}

}  // namespace

WNDCLASSEX& CComboBoxMRU::windowClass() const {
    static WNDCLASSEX kind = superclass(u"ComboBoxMRU", u"COMBOBOX");
    return kind;
}

DWORD CComboBoxMRU::defaultStyle() const {
    return XMLControl::defaultStyle() | CBS_DROPDOWNLIST;
}

const MessageMap& CComboBoxMRU::messages() const {
    static const MessageMap map({onReflected<WM_COMMAND>(&CComboBoxMRU::OnSelChange)},
                                XMLControl::messages());
    return map;
}

void CComboBoxMRU::ReadAttributes(const XMLAttributeParser& attributes) {
    constexpr int kUsualSize = 5;
    XMLControl::ReadAttributes(attributes);
    mruSize_ = static_cast<std::size_t>(std::max(0, attributes.GetInt(u"mruSize", kUsualSize)));
}

void CComboBoxMRU::setFixedEntries(std::vector<std::u16string> entries) {
    fixed_ = std::move(entries);
    Refill();
}

void CComboBoxMRU::keepIn(Hive root, std::u16string key) {
    root_ = root;
    key_ = std::move(key);
    recent_.clear();
    const RegistryKey stored = RegistryKey::open(root_, key_);
    for (std::size_t index = 0; stored && recent_.size() < mruSize_; ++index) {
        const auto text = stored.text(valueName(index));
        if (!text) break;
        // Those of a longer list may stand behind the latest ones.
        if (std::ranges::find(recent_, *text) == recent_.end()) recent_.push_back(*text);
    }
    Refill();
}

int CComboBoxMRU::AddEntry(std::u16string text) {
    std::erase(recent_, text);
    recent_.insert(recent_.begin(), text);
    recent_.resize(std::min(recent_.size(), mruSize_));
    Save();
    Refill();
    return placeOf(text);
}

void CComboBoxMRU::Save() const {
    const RegistryKey stored = key_.empty() ? RegistryKey() : RegistryKey::create(root_, key_);
    if (!stored) return;
    for (std::size_t index = 0; index < recent_.size(); ++index) {
        if (!stored.set(valueName(index), recent_[index])) return;
    }
}

int CComboBoxMRU::placeOf(const std::u16string& text) const {
    if (const auto found = std::ranges::find(recent_, text); found != recent_.end()) {
        return static_cast<int>(std::ssize(fixed_) + (found - recent_.begin()));
    }
    const auto found = std::ranges::find(fixed_, text);
    return found == fixed_.end() ? -1 : static_cast<int>(found - fixed_.begin());
}

void CComboBoxMRU::Refill() {
    const ComboBox box(hwnd());
    const auto chosen = box.text(box.selected());
    box.resetContent();
    for (const auto* entries : {&fixed_, &recent_}) {
        for (const std::u16string& entry : *entries) box.insertString(-1, entry);
    }
    if (chosen) box.select(placeOf(*chosen));
}

Answer CComboBoxMRU::OnSelChange(int, int code) {
    if (code != CBN_SELCHANGE) return passOn();
    const ComboBox box(hwnd());
    if (box.selected() >= std::ssize(fixed_)) AddEntry(box.text(box.selected()).value());
    return 0;
}

}  // namespace tovan::launcher
