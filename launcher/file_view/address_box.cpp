/*
 * A combo box that holds the disc as item 0 and below it one item for each folder of the shown
 * path. With item 0 alone the field can be edited and holds the volume label; otherwise it is
 * read-only. Typed text reaches label_ through takeTypedLabel(), which must run before the items
 * or the field's text are replaced, while GetVolumeLabel() reads it without storing it.
 */
#include "launcher/file_view/address_box.h"

#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"

namespace tovan::launcher::file_view {
namespace {

/// What ISO 9660 has room for.
constexpr int kLongestLabel = 32;
// The height given to a combo box includes its dropped list.
constexpr int kDroppedHeight = 240;

}  // namespace

AddressBox::AddressBox(HWND parent, int id, EntryIcons& icons)
    : ComboBoxEx(
          CreateWindowEx({.className = u"ComboBoxEx32",
                          .style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN |
                                   WS_TABSTOP | CBS_AUTOHSCROLL | CBS_DROPDOWN,
                          .cy = kDroppedHeight,
                          .parent = parent,
                          .id = id})),
      icons_(icons),
      defaultLabel_(LoadResString(hub_text::kDefaultVolumeLabel)),
      label_(defaultLabel_) {
    setImageList(icons.images());
    edit().limit(kLongestLabel);
    insertItem({.text = label_, .image = icons.root(), .selectedImage = icons.root()});
    select(0);
}

void AddressBox::FillAddressPath(std::u16string_view folder) {
    // isAtRoot() goes by the number of items, so once folders are added the typed label would no
    // longer be recognised.
    takeTypedLabel();
    while (count() > 1) deleteString(1);
    const int image = icons_.openFolder();
    for (const std::u16string_view name : split(folder, kRoot)) {
        // count() is read before the insertion: for "\a\b\" the item a is indented by 1 and b by
        // 2.
        insertItem({.text = name, .image = image, .selectedImage = image, .indent = count()});
    }
    select(count() - 1);
    edit().setReadOnly(!isAtRoot());
}

std::u16string AddressBox::chosenFolder() const {
    std::u16string folder(kRoot);
    for (int item = 1; item <= selected(); ++item) folder += text(item).value_or(u"") + u'\\';
    return folder;
}

// The volume label

void AddressBox::SetVolumeLabel(std::u16string_view label) {
    label_ = label;
    setItem({.item = 0, .text = label_});
    showLabel();
}

void AddressBox::showLabel() const {
    if (!isAtRoot()) return;
    select(0);
    SetWindowText(*this, label_);
}

std::optional<std::u16string> AddressBox::typedLabel() const {
    const std::u16string typed = GetWindowText(*this);
    if (!isAtRoot() || typed == label_) return std::nullopt;
    return trimmedName(typed);
}

void AddressBox::takeTypedLabel() {
    if (const auto typed = typedLabel()) SetVolumeLabel(*typed);
}

std::u16string AddressBox::GetVolumeLabel() const {
    const std::u16string label = typedLabel().value_or(label_);
    if (!equalIgnoringCase(label, defaultLabel_)) return label;
    // Date and time replace the default label. Padding to two digits keeps the length at 11, so
    // month 3 becomes 03.
    const SYSTEMTIME now = GetLocalTime();
    return format(u"%.2i%.2i%.2i_%.2i%.2i", now.year % 100, now.month, now.day, now.hour,
                  now.minute);
}

bool AddressBox::OnEndEdit(const NMCBEENDEDIT& edit) {
    if (!isAtRoot()) return false;
    if (edit.why == EditEnd::escape) {
        // Escape drops the typed text, and an empty stored label gives way to the default. The
        // copy keeps SetVolumeLabel() from assigning label_ from a view of itself.
        SetVolumeLabel(std::u16string(label_.empty() ? defaultLabel_ : label_));
        return true;
    }
    if (edit.why == EditEnd::dropDown || !edit.changed) return false;
    takeTypedLabel();
    return true;
}

void AddressBox::OnDropDown() {
    constexpr int kRoomForImage = 25;
    takeTypedLabel();
    setDroppedWidth(MeasureTextWidth(*this, GetWindowText(*this)) + kRoomForImage);
}

}  // namespace tovan::launcher::file_view
