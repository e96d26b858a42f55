/*
 * Completes a path while it is typed, by adding the missing part as selected text that the next
 * key replaces. textChanged lists the folder before the last slash, again only when that folder
 * changes, and propose adds what the wanted names there have in common. Both show and propose set
 * showing_ around SetWindowText, so that textChanged does not take their text for typing.
 */
#include "launcher/dialogs/open_save/path_completer.h"

#include <algorithm>

namespace tovan::launcher {

std::u16string completionOf(std::u16string_view beginning, const FolderListing& listing,
                            const std::function<bool(const FolderItem&)>& wanted) {
    if (beginning.empty()) return {};
    std::optional<std::u16string> common;
    for (const FolderItem& item : listing.items) {
        if (!item.shownName.starts_with(beginning) || !wanted(item)) continue;
        const std::u16string name = item.shownName + (item.isFolder() ? u"/" : u"");
        if (!common) common = name;
        // Shortens the result to the part shared so far: "take.mp3" and "tape.mp3" leave "ta".
        common->erase(std::ranges::mismatch(*common, name).in1, common->end());
    }
    if (!common) return {};
    constexpr char16_t kSurrogateMask = 0xFC00;
    constexpr char16_t kHighSurrogate = 0xD800;
    // Two names may differ in the second half of a surrogate pair; the first half alone would be
    // no character.
    if ((common->back() & kSurrogateMask) == kHighSurrogate) common->pop_back();
    return common->substr(std::min(beginning.size(), common->size()));
}

void PathCompleter::show(std::u16string_view text) {
    typed_ = text;
    typingOn_ = false;
    showing_ = true;
    SetWindowText(field_, text);
    showing_ = false;
}

bool PathCompleter::textChanged() {
    if (showing_) return false;
    const std::u16string text = GetWindowText(field_);
    // After a deletion the text is a beginning of the former one, and a proposal would put back
    // what was just removed.
    typingOn_ = !typed_.starts_with(text);
    typed_ = text;

    // A text without a slash lies in the chooser's own folder.
    const std::u16string folder = chooser_.resolve(typed_.substr(0, typed_.rfind(u'/') + 1));
    if (folder == listedFolder_) {
        propose();
        return true;
    }
    listedFolder_ = folder;
    listing_ = {};
    reader_.ask([folder] { return listFolder(folder); },
                [this](FolderListing listing) {
                    listing_ = std::move(listing);
                    propose();
                });
    return true;
}

void PathCompleter::propose() {
    const std::size_t slash = typed_.rfind(u'/');
    if (!typingOn_ || field_.selection().begin != typed_.size()) return;
    if (offer_ == Offer::foldersInPaths && slash == typed_.npos) return;
    // Without a slash, npos + 1 wraps to 0 and the whole text is the beginning of the name.
    const std::u16string rest =
        completionOf(typed_.substr(slash + 1), listing_, [this](const FolderItem& item) {
            return offer_ == Offer::whatSuits ? chooser_.suits(item) : item.isFolder();
        });
    if (rest.empty()) return;
    showing_ = true;
    SetWindowText(field_, typed_ + rest);
    showing_ = false;
    field_.select(static_cast<int>(typed_.size()), static_cast<int>(typed_.size() + rest.size()));
}

bool PathCompleter::acceptProposal() {
    const std::u16string text = GetWindowText(field_);
    if (text == typed_) return false;
    typed_ = text;
    field_.select(static_cast<int>(text.size()), static_cast<int>(text.size()));
    return true;
}

}  // namespace tovan::launcher
