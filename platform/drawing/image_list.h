#pragma once

#include "platform/drawing/dc.h"
#include "platform/drawing/icon.h"

namespace tovan {

class ImageListData;
using HIMAGELIST = Handle<ImageListData>;
extern template class Counted<ImageListData>;

/// Pictures of one size that controls draw by number. Copies of a list share their pictures.
class ImageList : public Counted<ImageListData> {
  public:
    using Counted::Counted;
    explicit ImageList(SIZE imageSize);
    /// The icons that the desktop shows for files and drives, in the size of a line of text. They
    /// are numbered from 1, because callers take 0 for "no icon".
    static const ImageList& system();

    SIZE imageSize() const;
    int count() const;

    /// Cuts a wide picture into images; returns the first one's number, or -1.
    int Add(const Bitmap& strip);
    /// Puts the icon in an image's place, or at the end for -1; returns its number, or -1.
    int ReplaceIcon(int index, const Icon& icon);

    /// Nothing for a number that names no image.
    Bitmap picture(int index) const;
    void Draw(DC& dc, int index, POINT at, BYTE alpha = 255) const;
};

}  // namespace tovan
