#pragma once

#include <string>

#include "platform/com/com_ptr.h"

namespace tovan {

/// What every task that records a disc knows of its CD-Text.
struct IChangedTextsQv : IUnknown {
    /// Of the texts that it cannot keep as they are, the first of each kind.
    struct Texts {
        /// Left out, or with a "?" in it.
        std::u16string unwritable;
        std::u16string shortened;
        /// Spelled with other letters, and how.
        std::u16string respelled;
        std::u16string spelling;
    };
    virtual HRESULT GetChangedTexts(Texts* changed) = 0;
};
template <>
inline constexpr GUID idOf<IChangedTextsQv> = "{C15E7D08-62AB-4F3D-9B70-8D42E6F1A935}"_guid;

}  // namespace tovan
