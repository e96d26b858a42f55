#include "launcher/foundation/kept_text.h"

#include <cstring>

#include "platform/system/files.h"

namespace tovan::launcher {

std::optional<std::u16string> readKeptText(std::u16string_view path) {
    const auto bytes = readFile(path);
    if (!bytes) return std::nullopt;
    std::u16string text(bytes->size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), bytes->data(), text.size() * sizeof(char16_t));
    return text;
}

bool keepText(std::u16string_view path, std::u16string_view text) {
    return replaceFile(path, std::as_bytes(std::span(text)));
}

TextKeeper::TextKeeper(std::u16string path)
    : path_(std::move(path)), before_(readKeptText(path_).value_or(u"")), newest_(before_) {}

void TextKeeper::keep(std::u16string text) {
    const std::scoped_lock lock(changing_);
    if (text == newest_ && (isKept_ || isWriting_)) return;
    newest_ = std::move(text);
    isKept_ = false;
    isWriting_ = true;
    changed_.notify_all();
    if (!thread_.joinable())
        thread_ = std::jthread([this](const std::stop_token& stop) { write(stop); });
}

void TextKeeper::finish() {
    std::unique_lock lock(changing_);
    changed_.wait(lock, [this] { return !isWriting_; });
}

/// Also what was left to do at the request to stop.
void TextKeeper::write(const std::stop_token& stop) {
    std::unique_lock lock(changing_);
    while (changed_.wait(lock, stop, [this] { return isWriting_; })) {
        const std::u16string text = newest_;
        lock.unlock();
        const bool isKept =
            text.empty() ? DeleteFile(path_) || !GetFileAttributes(path_) : keepText(path_, text);
        if (!isKept) LogMessage(u"This could not be kept: %s", text);
        lock.lock();
        if (text != newest_) continue;
        isKept_ = isKept;
        isWriting_ = false;
        changed_.notify_all();
    }
}

}  // namespace tovan::launcher
