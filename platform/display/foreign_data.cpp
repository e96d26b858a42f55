#include "platform/display/foreign_data.h"

#include <QMimeData>
#include <QUrl>

#include "platform/base/file_address.h"

namespace tovan::display {
namespace {

/// Empty for an address of another kind or machine. Names are bytes, which QUrl would take for
/// text.
QByteArray hostPathOf(const QByteArray& address) {
    constexpr QByteArrayView kScheme("file:");
    if (address.left(kScheme.size()).toLower() != kScheme) return {};
    const auto path = QByteArray::fromStdString(pathOfAddress(address.toStdString()).value_or(""));
    return path.startsWith('/') && !path.contains('\0') ? path : QByteArray();
}

/// Without a password.
std::u16string shown(const QByteArray& address) {
    const QUrl url = QUrl::fromEncoded(address);
    return (url.isValid() ? url.toDisplayString() : QString::fromUtf8(address)).toStdU16String();
}

}  // namespace

ForeignData ForeignData::read(const QMimeData& data) {
    ForeignData read;
    // Every question to a program that is stalled takes seconds.
    if (data.formats().isEmpty()) return read;
    for (const QByteArray& line : data.data("text/uri-list").split('\n')) {
        const QByteArray address = line.trimmed();
        if (address.isEmpty() || address.startsWith('#')) continue;
        const QByteArray path = hostPathOf(address);
        if (path.isEmpty()) {
            read.others.push_back(shown(address));
        } else {
            read.hostPaths.push_back(path.toStdString());
        }
    }
    if (read.hostPaths.empty()) read.text = data.text().toStdU16String();
    return read;
}

}  // namespace tovan::display
