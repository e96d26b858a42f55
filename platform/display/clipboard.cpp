/*
 * Passes on what the desktop's clipboard holds, as file paths or else as text. A change sets
 * news_, and read() fetches the content once one of the program's windows has the focus; until
 * then news_ stays set for the next change of focus.
 */
#include "platform/display/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QWindow>

#include "platform/system/paths.h"

namespace tovan::display {

std::vector<std::u16string> filesOf(const QMimeData& data) {
    constexpr QByteArrayView kScheme("file://");
    std::vector<std::u16string> files;
    // Names are bytes, which QUrl would take for text.
    for (QByteArray address : data.data("text/uri-list").split('\n')) {
        // Lines of such a list end in CR LF, and the split leaves the CR.
        address = address.trimmed();
        // The name of a machine may stand before the path.
        const qsizetype path = address.indexOf('/', kScheme.size());
        if (!address.startsWith(kScheme) || path < 0) continue;
        const QByteArray host = QByteArray::fromPercentEncoding(address.sliced(path));
        files.push_back(fromHostPath({host.data(), static_cast<std::size_t>(host.size())}));
    }
    return files;
}

Clipboard::Clipboard(DisplayState& state) : state_(state) {
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &listener_, [this] {
        news_ = true;
        read();
    });
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, &listener_, [this] { read(); });
}

void Clipboard::setText(const std::u16string& text) {
    QGuiApplication::clipboard()->setText(QString::fromStdU16String(text));
}

void Clipboard::read() {
    if (!news_ || !QGuiApplication::focusWindow()) return;
    news_ = false;
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (!data) return;
    auto files = filesOf(*data);
    // Files come first: programs that offer them often give their names as text as well.
    const QString text = files.empty() ? data->text() : QString();
    state_.set(&DisplayState::Values::clipboardFiles, std::move(files));
    state_.set(&DisplayState::Values::clipboardText, text.toStdU16String());
}

}  // namespace tovan::display
