/*
 * Finds the command that opens a kind of file by reading the desktop's own configuration files.
 * The extension becomes a MIME type, the type a list of desktop entry names in order of
 * preference, and the first entry with a readable Exec line gives the command. The same small
 * reader of key=value lines under a [group] serves the application lists, the cache and the
 * entries.
 */
#include "platform/shell/default_program.h"

#include <QFile>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QStandardPaths>

namespace tovan {
namespace {

QString valueIn(const QString& path, const QString& group, const QString& key) {
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly)) return {};
    for (bool inGroup = false; !file.atEnd();) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith('['))
            inGroup = line == '[' + group + ']';
        else if (inGroup && line.section('=', 0, 0).trimmed() == key)
            return line.section('=', 1).trimmed();
    }
    return {};
}

/// The names of their desktop entries, the most wanted first.
QStringList applicationsFor(const QString& mimeType) {
    QStringList entries;
    const auto gather = [&](QStandardPaths::StandardLocation place, const QString& name,
                            const char* group) {
        for (const QString& list : QStandardPaths::locateAll(place, name))
            entries += valueIn(list, group, mimeType).split(';', Qt::SkipEmptyParts);
    };
    QStringList lists;
    // With "ubuntu:GNOME" the names are ubuntu-mimeapps.list, gnome-mimeapps.list and then
    // mimeapps.list, so a choice for one desktop comes before the general one.
    for (const QString& desktop :
         qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(':', Qt::SkipEmptyParts))
        lists += desktop.toLower() + "-mimeapps.list";
    lists += "mimeapps.list";
    for (const auto place :
         {QStandardPaths::GenericConfigLocation, QStandardPaths::ApplicationsLocation}) {
        for (const QString& list : lists) gather(place, list, "Default Applications");
    }
    gather(QStandardPaths::ApplicationsLocation, "mimeinfo.cache", "MIME Cache");
    return entries;
}

}  // namespace

std::u16string defaultProgramOf(std::u16string_view extension) {
    const QMimeType type = QMimeDatabase().mimeTypeForFile(
        "file" + QString::fromStdU16String(std::u16string(extension)),
        QMimeDatabase::MatchExtension);
    if (type.isDefault()) return {};
    for (const QString& entry : applicationsFor(type.name())) {
        QString command =
            valueIn(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, entry),
                    "Desktop Entry", "Exec");
        // "app --new %U" becomes "app --new": the blank before the code goes with it.
        const QRegularExpression fieldCodes(R"(\s+"?%[a-zA-Z]"?)");
        // An entry that is named but not installed has no path and so no command; the next one
        // gets its turn.
        if (!command.isEmpty()) return command.remove(fieldCodes).toStdU16String();
    }
    return {};
}

}  // namespace tovan
