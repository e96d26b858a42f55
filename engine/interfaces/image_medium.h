#pragma once

#include "engine/interfaces/ostrel_lib.h"

namespace tovan {

/// The newest version of the task that records an image.
template <class Base>
struct ImageMedium : Base {
    using Older = Base;
    /// Whether any disc with enough room will do for the image.
    virtual HRESULT get_FitsAnyMedium(VARIANT_BOOL* fits) = 0;
    /// The title of its disc.
    virtual HRESULT get_ImageTitle(BSTR* title) = 0;
    virtual HRESULT get_ImageTrackCount(LONG* count) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&ImageMedium::get_FitsAnyMedium>(31, u"FitsAnyMedium"),
                       property<&ImageMedium::get_ImageTitle>(32, u"ImageTitle"),
                       property<&ImageMedium::get_ImageTrackCount>(33, u"ImageTrackCount"));
    }
};

using IImageMediumQv = ImageMedium<Ostrel::RecordImageTaskQv>;
template <>
inline constexpr GUID idOf<IImageMediumQv> = "{6A3E51D8-94C7-4B0E-A2F1-0D85B7C3E946}"_guid;

}  // namespace tovan
