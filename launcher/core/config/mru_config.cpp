/*
 * Keeps recently used files as numbered registry values and mixes them on request with those of a
 * media library. The object holds no entries: each change reads the list with newestFirst(),
 * alters that copy and writes it with store(). Library files appear in GetList() only after
 * OpenMediaLibrary() and a successful EnsureConnected(). Disconnect() gives up the library along
 * with an open query, so connecting again needs another OpenMediaLibrary().
 */
#include "launcher/core/config/mru_config.h"

#include <algorithm>
#include <utility>

#include "launcher/core/config/settings.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

using Paths = std::vector<std::u16string>;
using Files = std::vector<KnownFile>;

// The index counts from 0 and the names from 1: 0 gives "01" and 9 gives "10".
std::u16string valueName(std::size_t index) {
    return format(u"%02d", index + 1);
}

/// The list does without a library that fails.
template <class Work>
void tryLibrary(Work work) {
    try {
        work();
    } catch (...) {
        LogMessage(u"The media library failed: %s", errorText(std::current_exception()));
    }
}

// Strips the prefix, leaves out entries for which no file is found, and sorts the rest by their
// last write.
Paths existingNewestFirst(const Paths& entries) {
    std::vector<std::pair<FILETIME, std::u16string>> files;
    for (const std::u16string& entry : entries) {
        const std::u16string path = StripFilePrefix(entry);
        const auto found = FindFiles(path);
        if (!found.empty()) files.emplace_back(found.front().lastWrite, path);
    }
    // Files with equal times are ordered by path, descending, because the pairs compare their
    // second part then.
    std::ranges::sort(files, std::greater());
    Paths paths;
    for (auto& [time, path] : files) paths.push_back(std::move(path));
    return paths;
}

/// Each gets half of the places, and what the other does not need.
void shareCapacity(Paths& a, Paths& b, std::size_t capacity) {
    // Below the limit nothing is cut. Otherwise, with capacity 4, one entry in a and four in b,
    // half is 2; b may have 4 - 1 = 3 and a keeps its one. Both lists come newest first, so
    // shrinking them drops the oldest.
    if (a.size() + b.size() <= capacity) return;
    const std::size_t half = capacity / 2;
    const std::size_t placesOfA = 2 * half - std::min(b.size(), half);
    b.resize(std::min(b.size(), 2 * half - std::min(a.size(), half)));
    a.resize(std::min(a.size(), placesOfA));
}

}  // namespace

bool IsProjectCategoryName(std::u16string_view name) {
    return name.find(u"Project") != name.npos || name.find(u"Productions") != name.npos;
}

Files MRUConfig::newestFirst() const {
    const RegistryKey paths = RegistryKey::open(Hive::currentUser, key_);
    const RegistryKey known = RegistryKey::open(Hive::currentUser, keyOfKnown());
    Files files;
    // The number of files read so far is the index of the next value, so the first gap ends the
    // list.
    while (auto path = paths.text(valueName(files.size()))) {
        KnownFile file = KnownFile::fromText(known.text(valueName(files.size())).value_or(u""));
        // Earlier versions of the program write only the path.
        files.push_back(file.path == *path ? std::move(file) : KnownFile{.path = *path});
    }
    return files;
}

void MRUConfig::Add(std::u16string_view path) {
    const KnownFile file = knownFileAt(path);
    Files entries = newestFirst();
    // Removes every entry that has this path or is the same file under another one, so the new
    // entry replaces them all.
    std::erase_if(entries, [&](const KnownFile& entry) {
        return entry.path == file.path || entry.isSameAs(file);
    });
    entries.insert(entries.begin(), file);
    // Even a capacity of 0 or less keeps the entry just added.
    entries.resize(std::min<std::size_t>(entries.size(), std::max(capacity_, 1)));
    store(entries);
}

void MRUConfig::Remove(std::u16string_view path) {
    Files entries = newestFirst();
    // Compares with the stored path, not with the place where the disk is mounted now, and writes
    // only if something was removed.
    if (std::erase_if(entries, [&](const KnownFile& entry) { return entry.path == path; }))
        store(entries);
}

void MRUConfig::follow(const KnownFile& file) {
    Files entries = newestFirst();
    const auto known =
        std::ranges::find_if(entries, [&](const KnownFile& each) { return each.isSameAs(file); });
    // A found entry is replaced where it stands, so following a file does not make it the newest.
    if (known == entries.end() || *known == file) return;
    *known = file;
    store(entries);
}

void MRUConfig::store(const Files& newestFirst) const {
    const RegistryKey key = RegistryKey::create(Hive::currentUser, key_);
    // A file gets the same number under both keys, because newestFirst() pairs the two values by
    // number and drops the known text when its path differs.
    for (std::size_t i = 0; i < newestFirst.size(); ++i) {
        const std::u16string name = valueName(i);
        const TextSetting entry{Hive::currentUser, name};
        writeSetting(entry, newestFirst[i].path, key_);
        writeSetting(entry, newestFirst[i].text(), keyOfKnown());
    }
    // The first that is missing ends the list.
    key.deleteValue(valueName(newestFirst.size()));
}

Paths MRUConfig::GetList() const {
    Paths own;
    for (const KnownFile& file : newestFirst()) {
        const std::u16string path = file.onItsDisk();
        // A disk that is away may have left its place to another of the same name.
        if (!std::ranges::count(own, path)) own.push_back(path);
    }
    if (queryOpen_) {
        Paths known;
        // If the library throws, known stays empty and the list's own files are still returned.
        tryLibrary([&] { known = existingNewestFirst(library_->projectPaths()); });
        shareCapacity(own, known, std::max(capacity_, 0));
        // Both parts are newest first here, own before library. Own "a" and library "1", "2", "3"
        // come out reversed as "3", "2", "1", "a".
        own.insert(own.end(), known.begin(), known.end());
    }
    return {own.rbegin(), own.rend()};
}

KnownFile MRUConfig::known(std::u16string_view path) const {
    const Files entries = newestFirst();
    // Searches by the path on the present mount, since that is what GetList() hands out. An
    // unknown path gives a record with nothing but the path.
    const auto found = std::ranges::find(entries, path, &KnownFile::onItsDisk);
    return found == entries.end() ? KnownFile{.path = std::u16string(path)} : *found;
}

void MRUConfig::OpenMediaLibrary(std::unique_ptr<ProjectLibrary> library) {
    // An open query of the previous library has to be closed before that library is replaced.
    CloseMediaLibrary();
    library_ = std::move(library);
}

void MRUConfig::CloseMediaLibrary() {
    Disconnect();
    library_.reset();
}

void MRUConfig::EnsureConnected() {
    // If openQuery() throws or returns false, the flag stays false and the next call tries again.
    if (library_ && !queryOpen_) tryLibrary([this] { queryOpen_ = library_->openQuery(); });
}

void MRUConfig::Disconnect() {
    // The flag is cleared before the library is called, so a closeQuery() that throws cannot leave
    // the query marked as open. Without an open query the library is kept.
    if (!std::exchange(queryOpen_, false)) return;
    tryLibrary([this] { library_->closeQuery(); });
    library_.reset();
}

}  // namespace tovan::launcher
