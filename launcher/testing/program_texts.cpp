/*
 * Gathers the texts that a program folder can show in one language and finds the words by which
 * some of them can be recognised. The constructor of ProgramTexts walks the folder and hands
 * libraries to addLibrary and skins to addSkin, which both sort a text by whether it has a
 * counterpart for images. TellingWords then keeps the phrases that the other texts lack, and
 * findIn looks for them in what a window shows.
 */
#include "launcher/testing/program_texts.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "launcher/foundation/places.h"
#include "launcher/hubapi/interfaces/disc_form.h"
#include "platform/base/text.h"
#include "platform/formats/xml_document.h"
#include "platform/formats/zip_archive.h"
#include "platform/resources/resource_text.h"
#include "platform/system/module_data.h"
#include "platform/system/paths.h"

namespace tovan::launcher {
namespace {

namespace fs = std::filesystem;

void addMenu(const MenuTemplate& menu, Texts& texts) {
    for (const MenuItemTemplate& item : menu) {
        texts.push_back(item.text);
        addMenu(item.items, texts);
    }
}

void addLibrary(const fs::path& library, ProgramTexts& texts) {
    const auto resources = readResourceTexts(library);
    if (!resources) return;
    for (const auto& [id, text] : resources->strings) {
        const bool isOfDiscs = resources->strings.contains(id + kTextOfImage);
        (isOfDiscs ? texts.ofRealDiscs : texts.others).push_back(text);
    }
    for (const auto& [id, menu] : resources->menus) addMenu(menu, texts.others);
    for (const auto& [id, dialog] : resources->dialogs) {
        texts.others.push_back(dialog.title);
        for (const ControlTemplate& control : dialog.controls) texts.others.push_back(control.text);
    }
}

void addSkin(const fs::path& skin, std::u16string_view file, ProgramTexts& texts) {
    XMLDocument document;
    const auto bytes = ZipArchive(fromHostPath(skin.native())).read(file);
    if (!bytes || !document.load(*bytes)) return;
    // All names are collected before the sorting, because a text and its counterpart can stand in
    // either order. A name that occurs twice keeps its last text.
    std::map<std::u16string, std::u16string> byName;
    for (const XMLNode& text : document.documentElement().selectNodes(u"*"))
        byName[text.name()] = text.attribute(u"string").value_or(u"");
    for (const auto& [name, text] : byName) {
        // Without a dot rfind gives npos, which min turns into the length: the name a looks for
        // a.image, while a.b looks for a.image.b.
        const auto ending = std::min(name.rfind(u'.'), name.size());
        const bool isOfDiscs =
            byName.contains(name.substr(0, ending) + u".image" + name.substr(ending));
        (isOfDiscs ? texts.ofRealDiscs : texts.others).push_back(text);
    }
}

/// What stands between inserts, line ends and the ends of sentences.
Texts phrasesOf(std::u16string_view text) {
    Texts phrases;
    // "Disc %1 now" falls into "Disc " and "1 now". The second loses its digit, and as the
    // stripping stops at the space, the n of "now" stays.
    for (std::u16string_view piece : split(text, u"%\n\r.:")) {
        // The number of an insert, or the letter of a line end.
        piece.remove_prefix(std::min(piece.find_first_not_of(u"0123456789n"), piece.size()));
        phrases.emplace_back(trim(piece));
    }
    return phrases;
}

bool isLetter(char16_t c) {
    return toLower({&c, 1}) != toUpper({&c, 1});
}

// A hit inside a longer word doesn't count, so "a disc" isn't found in "a discus"; the search then
// goes on one character later.
bool holdsWords(std::u16string_view text, std::u16string_view words) {
    for (auto at = text.find(words); at != text.npos; at = text.find(words, at + 1)) {
        const auto end = at + words.size();
        if ((at == 0 || !isLetter(text[at - 1])) && (end == text.size() || !isLetter(text[end])))
            return true;
    }
    return false;
}

}  // namespace

ProgramTexts::ProgramTexts(std::u16string_view language) {
    const std::u16string library = u"Mainr" + std::u16string(language) + u".dll";
    const std::u16string_view skinTexts = language == u"DEU" ? u"text_ge.xml" : u"text.xml";
    const fs::path program = toHostPath(GetProgramFolder());
    for (const auto& file : fs::recursive_directory_iterator(program)) {
        if (file.path().filename().u16string() == library) addLibrary(file, *this);
        if (file.path().extension() == ".skn") addSkin(file, skinTexts, *this);
    }
}

Texts ProgramTexts::all() const {
    Texts all = others;
    all.insert(all.end(), ofRealDiscs.begin(), ofRealDiscs.end());
    return all;
}

TellingWords::TellingWords(const Texts& texts, const Texts& others) {
    // The line ends keep a phrase from matching across two neighbouring texts, since phrasesOf
    // leaves none inside a phrase.
    const std::u16string known = joined(others, u"\n");
    for (const std::u16string& text : texts) {
        for (const std::u16string& phrase : phrasesOf(text)) {
            // A single word can be anybody's.
            if (phrase.find(u' ') != phrase.npos && !holdsWords(known, phrase))
                words_.push_back(phrase);
        }
    }
}

std::u16string TellingWords::findIn(std::u16string_view shown) const {
    // Goes by the order of the texts given to the constructor, not by the place in the window.
    const auto found =
        std::ranges::find_if(words_, [&](const auto& words) { return holdsWords(shown, words); });
    return found == words_.end() ? u"" : *found;
}

}  // namespace tovan::launcher
