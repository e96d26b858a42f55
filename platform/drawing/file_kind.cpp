/*
 * Turns a file name's extension, or the fixed type of folders, into a description and a list of
 * icon names by asking Qt's MIME database.
 */
#include "platform/drawing/file_kind.h"

#include <QMimeDatabase>

namespace tovan {
namespace {

FileKind kindOf(const QMimeType& type) {
    FileKind kind{.description = {}, .icons = {type.iconName().toStdString()}};
    // The default type says only that nothing is known, so its description stays empty.
    if (!type.isDefault()) {
        QString words = type.comment();
        if (!words.isEmpty()) words[0] = words[0].toUpper();
        kind.description = words.toStdU16String();
    }
    kind.icons.push_back(type.genericIconName().toStdString());
    const QMimeDatabase types;
    // Ancestors add their generic icons behind the type's own, as wider fallbacks.
    for (const QString& wider : type.allAncestors()) {
        kind.icons.push_back(types.mimeTypeForName(wider).genericIconName().toStdString());
    }
    return kind;
}

}  // namespace

FileKind FileKind::of(std::u16string_view fileName) {
    const QString name =
        QString::fromUtf16(fileName.data(), static_cast<qsizetype>(fileName.size()));
    return kindOf(QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension));
}

FileKind FileKind::ofFolders() {
    return kindOf(QMimeDatabase().mimeTypeForName("inode/directory"));
}

}  // namespace tovan
