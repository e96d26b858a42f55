/*
 * Keeps numbered pictures in counted data that copies of a list share, so what is added through
 * one copy shows in the others. Strips are cut into new bitmaps, while icons put in hand over
 * their own picture. A list without data has size and count 0, and the checks rest on that.
 */
#include "platform/drawing/image_list.h"

#include <vector>

namespace tovan {

class ImageListData : public Numbered<ImageListData> {
  public:
    explicit ImageListData(SIZE size) : imageSize(size) {}

    const SIZE imageSize;
    std::vector<Bitmap> images;
};

template class Counted<ImageListData>;

ImageList::ImageList(SIZE imageSize) : Counted(std::make_shared<ImageListData>(imageSize)) {}

const ImageList& ImageList::system() {
    static const ImageList icons = [] {
        ImageList list(SIZE{16, 16});
        // This blank picture takes number 0, so that the first real icon gets 1.
        list.Add(Bitmap::create({16, 16}));
        return list;
    }();
    return icons;
}

SIZE ImageList::imageSize() const {
    return data_ ? data_->imageSize : SIZE();
}

int ImageList::count() const {
    return data_ ? static_cast<int>(data_->images.size()) : 0;
}

int ImageList::Add(const Bitmap& strip) {
    const SIZE size = imageSize();
    // A list without data has width 0 and ends here as well, before its data is touched or the
    // loop stands still.
    if (size.cx <= 0 || strip.size().cx < size.cx) return -1;
    const int first = count();
    // Only whole images are cut: a strip 5 wide gives two of width 2, at 0 and 2, and its last
    // column is left out.
    for (LONG left = 0; left + size.cx <= strip.size().cx; left += size.cx) {
        // The list keeps what the strip shows now, whatever is painted there later.
        MemoryDC image(Bitmap::create(size, strip.scale()));
        image.BitBlt(RECT::at({}, size), MemoryDC(strip), {left, 0});
        data_->images.push_back(image.bitmap());
    }
    return first;
}

int ImageList::ReplaceIcon(int index, const Icon& icon) {
    if (!data_ || !icon || index < -1 || index >= count()) return -1;
    if (index == -1) {
        data_->images.push_back(icon.picture());
        return count() - 1;
    }
    data_->images[static_cast<std::size_t>(index)] = icon.picture();
    return index;
}

Bitmap ImageList::picture(int index) const {
    if (index < 0 || index >= count()) return {};
    return data_->images[static_cast<std::size_t>(index)];
}

void ImageList::Draw(DC& dc, int index, POINT at, BYTE alpha) const {
    dc.DrawBitmap(at, picture(index), alpha);
}

}  // namespace tovan
