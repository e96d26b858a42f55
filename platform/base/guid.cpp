#include "platform/base/guid.h"

#include <random>

namespace tovan {

GUID CoCreateGuid() {
    // The device is the system's own generator, so no two processes draw the same numbers.
    std::random_device random;
    GUID guid{random(),
              static_cast<std::uint16_t>(random()),
              static_cast<std::uint16_t>((random() & 0x0FFF) | 0x4000),
              {}};
    for (std::uint8_t& byte : guid.data4) byte = static_cast<std::uint8_t>(random());
    guid.data4[0] = static_cast<std::uint8_t>((guid.data4[0] & 0x3F) | 0x80);
    return guid;
}

std::u16string StringFromGUID2(const GUID& guid) {
    std::u16string text = u"{";
    const auto append = [&](std::uint32_t value, int digits) {
        while (digits-- > 0) text += u"0123456789ABCDEF"[value >> (4 * digits) & 0xF];
    };
    append(guid.data1, 8);
    text += u'-';
    append(guid.data2, 4);
    text += u'-';
    append(guid.data3, 4);
    text += u'-';
    for (std::size_t i = 0; i < guid.data4.size(); ++i) {
        if (i == 2) text += u'-';
        append(guid.data4[i], 2);
    }
    return text + u'}';
}

}  // namespace tovan
