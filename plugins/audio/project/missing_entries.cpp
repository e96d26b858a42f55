/*
 * Puts what a list could not show back among the entries that are written. The constructor marks
 * each entry of the whole project that the list lacks. putBackInto() walks the same order later,
 * moves its place on at each entry that is still there, and inserts the marked ones behind that.
 * Both recognise an entry by its key from keysOf(), not by its position, so the list may be
 * changed in between.
 */
#include "plugins/audio/project/missing_entries.h"

#include <algorithm>
#include <map>
#include <set>

namespace tovan::brantor {
namespace {

bool isJukebox(const AudioProjectFile& project) {
    return project.signature == AudioProjectFile::Signature::jukebox;
}

/// "\Live\" for all that is in that folder; empty for what is in none.
std::u16string topFolderOf(const std::u16string& place) {
    // Without a second backslash find() answers npos, and npos + 1 is 0, so "\song" gives an empty
    // text.
    return place.substr(0, place.find(u'\\', 1) + 1);
}

}  // namespace

MissingEntries::MissingEntries(const AudioProjectFile& whole, const AudioProjectFile& opened) {
    const std::vector<Key> listed = keysOf(opened);
    const std::set<Key> inList(listed.begin(), listed.end());
    const std::vector<Key> keys = keysOf(whole);
    for (std::size_t at = 0; at < keys.size(); ++at) {
        const AudioProjectFile::Entry& entry = whole.entries[at];
        // Jobs of older programs name a source for a folder inside another, and the list does not.
        const bool isFolder = isJukebox(whole) && inList.contains({entry.second, 0});
        whole_.push_back({entry, keys[at], !isFolder && !inList.contains(keys[at])});
    }
    // A single missing entry keeps all the others, too, as they tell where it belongs.
    if (std::ranges::none_of(whole_, &Known::isMissing)) whole_.clear();
}

std::vector<AudioProjectFile::Entry> MissingEntries::putBackInto(AudioProjectFile& project) const {
    if (whole_.empty()) return {};
    std::map<Key, std::size_t> ends;
    // The number is the slot behind the entry, 1 for the first one. Slot 0 is for what comes
    // before them all.
    for (std::size_t end = 0; const Key& key : keysOf(project)) ends.emplace(key, ++end);

    std::vector<AudioProjectFile::Entry> all;
    std::vector<std::vector<AudioProjectFile::Entry>> missing(project.entries.size() + 1);
    std::set<std::u16string> removed;
    std::size_t place = 0;
    for (const Known& each : whole_) {
        if (const auto known = ends.find(each.key); known != ends.end()) {
            place = known->second;
        } else if (!each.isMissing) {
            // This relies on a folder standing before its contents in the whole project: only then
            // is it known here when they are looked at.
            removed.insert(each.entry.second + u'\\');
        } else if (!removed.contains(topFolderOf(each.entry.second))) {
            missing[place].push_back(each.entry);
            all.push_back(each.entry);
        }
    }

    std::vector<AudioProjectFile::Entry> merged = std::move(missing.front());
    for (std::size_t at = 0; at < project.entries.size(); ++at) {
        merged.push_back(std::move(project.entries[at]));
        std::ranges::move(missing[at + 1], std::back_inserter(merged));
    }
    project.entries = std::move(merged);
    return all;
}

auto MissingEntries::keysOf(const AudioProjectFile& project) -> std::vector<Key> {
    // The views point into the project's own texts, so `name` below has to stay a reference. A
    // copy would be gone after its round.
    std::map<std::u16string_view, int> known;
    std::vector<Key> keys;
    for (const auto& [source, place] : project.entries) {
        // The album of an audio CD has neither source nor place.
        const std::u16string& name = source.empty() && isJukebox(project) ? place : source;
        keys.emplace_back(name, known[name]++);
    }
    return keys;
}

}  // namespace tovan::brantor
