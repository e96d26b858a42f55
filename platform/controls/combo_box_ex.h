#pragma once

#include "platform/controls/combo_box.h"
#include "platform/controls/combo_edit.h"
#include "platform/drawing/image_list.h"

/// The class "ComboBoxEx32": a combo box whose items have images and stand in steps. All that a
/// combo box can be asked for works here too.
namespace tovan {

/// What is left out stays as it is.
struct COMBOBOXEXITEM {
    /// -1 puts a new item at the end.
    int item = -1;
    std::optional<std::u16string_view> text;
    /// In the list, and in the field while the item is chosen.
    std::optional<int> image;
    std::optional<int> selectedImage;
    /// In steps of some units.
    std::optional<int> indent;
};

/// The user is done with writing in the field.
struct NMCBEENDEDIT : NMHDR {
    /// Something was written at all.
    bool changed = false;
    /// The item with that text, or -1.
    int newSelection = -1;
    std::u16string text;
    EditEnd why = EditEnd::killFocus;
};
inline constexpr NotifyCode<NMCBEENDEDIT> CBEN_ENDEDIT{-806};

inline constexpr Request<int(const COMBOBOXEXITEM&)> CBEM_INSERTITEM{WM_USER + 11};
inline constexpr Request<bool(const COMBOBOXEXITEM&)> CBEM_SETITEM{WM_USER + 12};
inline constexpr Request<void(const ImageList&)> CBEM_SETIMAGELIST{WM_USER + 2};
inline constexpr Request<HWND()> CBEM_GETEDITCONTROL{WM_USER + 7};

/// A window of the class, for its owner.
class ComboBoxEx : public ComboBox {
  public:
    using ComboBox::ComboBox;

    /// Returns the item's place.
    int insertItem(const COMBOBOXEXITEM& item) const { return ask(window_, CBEM_INSERTITEM, item); }
    bool setItem(const COMBOBOXEXITEM& item) const { return ask(window_, CBEM_SETITEM, item); }
    void setImageList(const ImageList& images) const { ask(window_, CBEM_SETIMAGELIST, images); }
    Edit edit() const { return Edit(ask(window_, CBEM_GETEDITCONTROL)); }
};

}  // namespace tovan
