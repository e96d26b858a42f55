/*
 * Keeps trees of keys and values in two SQLite files, one for the machine and one for the user. A
 * RegistryKey holds a hive and a row number; its methods hand their statements to
 * RegistryFile::use(), which opens the file on demand and may run them again when the file was
 * replaced, so they work out their answer afresh on each run. What is absent goes through
 * orAbsent(), while database errors are exceptions that use() turns into an empty answer; in both
 * cases GetLastError() tells the reason.
 */
#include "platform/system/registry.h"

#include <cstdlib>
#include <cstring>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/registry_file.h"

namespace tovan {
namespace {

// The number of the key that a fresh file holds from the start; it has no parent, and paths begin
// below it.
constexpr std::int64_t kTop = 1;
/// Where the classes stand in the machine's settings.
constexpr std::u16string_view kClasses = u"SOFTWARE\\Classes";

/// Never destroyed, since the last of all objects may still save its settings; the files are closed
/// at the end all the same.
struct Files {
    RegistryFile machine{machineFolder() / "registry.db"};
    RegistryFile user{userDataFolder() / "registry.db"};

    static std::filesystem::path machineFolder() {
        const char* folder = std::getenv("SUITE_MACHINE_FOLDER");
        return folder ? folder : programFolder();
    }

    static Files& all() {
        static auto* const files = new Files;
        static const struct AtExit {
            ~AtExit() { closeRegistryFiles(); }
        } atExit;
        return *files;
    }

    // The classes are kept in the machine's file too, which is why fullPath() puts a prefix before
    // their paths.
    static RegistryFile& of(Hive hive) {
        return hive == Hive::currentUser ? all().user : all().machine;
    }
};

/// Calls `step` for each name of a path until it answers 0; returns the last answer.
template <class Step>
std::int64_t walk(std::int64_t key, std::u16string_view path, Step step) {
    while (key != 0 && !path.empty()) {
        const auto end = path.find(u'\\');
        const auto name = path.substr(0, end);
        path.remove_prefix(end == path.npos ? path.size() : end + 1);
        if (!name.empty()) key = step(key, name);
    }
    return key;
}

std::int64_t findSubkey(Database& database, std::int64_t parent, std::u16string_view name) {
    Query found =
        database.query("SELECT id FROM key WHERE parent = ? AND folded = ?", parent, toLower(name));
    return found.next() ? found.number(0) : 0;
}

// One reading transaction spans the walk, so the names are looked up in one state of the file
// though other processes write.
std::int64_t findKey(Database& database, std::int64_t from, std::u16string_view path) {
    Transaction transaction(database, Transaction::For::reading);
    return walk(from, path, [&](std::int64_t parent, std::u16string_view name) {
        return findSubkey(database, parent, name);
    });
}

std::int64_t makeKey(Database& database, std::int64_t from, std::u16string_view path) {
    Transaction transaction(database, Transaction::For::writing);
    // Looks for each name again, since another process may have made it after create() looked. If
    // the parent is gone, the insert breaks the foreign key and the exception leaves before the
    // commit, so a path is never half made.
    const std::int64_t key = walk(from, path, [&](std::int64_t parent, std::u16string_view name) {
        if (const std::int64_t known = findSubkey(database, parent, name)) return known;
        database.change("INSERT INTO key (parent, name, folded) VALUES (?, ?, ?)", parent, name,
                        toLower(name));
        return database.lastInsertedId();
    });
    transaction.commit();
    return key;
}

std::vector<std::u16string> texts(Query found) {
    std::vector<std::u16string> all;
    while (found.next()) all.push_back(found.text(0));
    return all;
}

/// Passes on what was found, or says that it does not exist.
template <class Found>
Found orAbsent(Found found) {
    if (!found) SetLastError(ERROR_FILE_NOT_FOUND);
    return found;
}

std::optional<std::vector<std::byte>> dataOf(const RegistryKey& key, std::u16string_view name,
                                             ValueType type) {
    auto found = key.value(name);
    if (!found) return std::nullopt;
    // A wrong type has to set the error here, as value() succeeded and set none.
    if (found->type != type) return orAbsent(std::optional<std::vector<std::byte>>());
    return std::move(found->data);
}

std::u16string fullPath(Hive hive, std::u16string_view path) {
    std::u16string full;
    if (hive == Hive::classesRoot) full.append(kClasses).append(u"\\");
    return full.append(path);
}

}  // namespace

// The first call also creates the two objects but opens no database, since use() does that on
// demand. Keys outlast the closing, as they hold a number and not a connection.
void closeRegistryFiles() {
    Files::all().machine.close();
    Files::all().user.close();
}

RegistryKey RegistryKey::open(Hive hive, std::u16string_view path) {
    return RegistryKey(hive, kTop).open(fullPath(hive, path));
}

RegistryKey RegistryKey::create(Hive hive, std::u16string_view path) {
    return RegistryKey(hive, kTop).create(fullPath(hive, path));
}

RegistryKey RegistryKey::open(std::u16string_view subkey) const {
    return {hive_, Files::of(hive_).use([&](Database& database) {
                return orAbsent(findKey(database, id_, subkey));
            })};
}

RegistryKey RegistryKey::create(std::u16string_view subkey) const {
    return {hive_, Files::of(hive_).use([&](Database& database) {
                // Opening what exists needs no right to write.
                if (const std::int64_t known = findKey(database, id_, subkey)) return known;
                return orAbsent(makeKey(database, id_, subkey));
            })};
}

std::optional<RegistryValue> RegistryKey::value(std::u16string_view name) const {
    using Value = std::optional<RegistryValue>;
    return Files::of(hive_).use([&](Database& database) {
        Query found = database.query("SELECT type, data FROM value WHERE key = ? AND folded = ?",
                                     id_, toLower(name));
        return orAbsent(found.next()
                            ? Value({static_cast<ValueType>(found.number(0)), found.bytes(1)})
                            : Value());
    });
}

std::optional<std::u16string> RegistryKey::text(std::u16string_view name) const {
    const auto data = dataOf(*this, name, ValueType::text);
    if (!data) return std::nullopt;
    // A last odd byte is dropped: three bytes give one character.
    std::u16string text(data->size() / sizeof(char16_t), u'\0');
    // An empty vector may answer null for data(), which memcpy must not get even for zero bytes.
    if (!text.empty()) std::memcpy(text.data(), data->data(), text.size() * sizeof(char16_t));
    // Cuts at the first NUL; without one, find() answers npos and the whole text stays.
    return text.substr(0, text.find(u'\0'));
}

std::optional<DWORD> RegistryKey::number(std::u16string_view name) const {
    const auto data = dataOf(*this, name, ValueType::number);
    DWORD number = 0;
    if (!data || data->size() != sizeof number) return std::nullopt;
    std::memcpy(&number, data->data(), sizeof number);
    return number;
}

bool RegistryKey::set(std::u16string_view name, ValueType type,
                      std::span<const std::byte> data) const {
    // On a conflict the stored spelling of the name stays as well: after Über, setting ÜBER
    // changes type and data alone. A key that was deleted violates the foreign key, which report()
    // turns into ERROR_FILE_NOT_FOUND.
    return Files::of(hive_).use([&](Database& database) {
        // A value that exists keeps its place among the others.
        database.change(
            "INSERT INTO value (key, name, folded, type, data) VALUES (?, ?, ?, ?, ?)"
            " ON CONFLICT DO UPDATE SET type = excluded.type, data = excluded.data",
            id_, name, toLower(name), static_cast<DWORD>(type), data);
        return true;
    });
}

bool RegistryKey::set(std::u16string_view name, std::u16string_view text) const {
    // Stores the characters of the view without adding a NUL; text() copes with both forms.
    return set(name, ValueType::text, std::as_bytes(std::span(text)));
}

bool RegistryKey::set(std::u16string_view name, DWORD number) const {
    return set(name, ValueType::number, std::as_bytes(std::span(&number, 1)));
}

bool RegistryKey::deleteValue(std::u16string_view name) const {
    return Files::of(hive_).use([&](Database& database) {
        return orAbsent(database.change("DELETE FROM value WHERE key = ? AND folded = ?", id_,
                                        toLower(name)) > 0);
    });
}

std::vector<std::u16string> RegistryKey::valueNames() const {
    return Files::of(hive_).use([&](Database& database) {
        return texts(database.query("SELECT name FROM value WHERE key = ? ORDER BY id", id_));
    });
}

std::vector<std::u16string> RegistryKey::subkeys() const {
    return Files::of(hive_).use([&](Database& database) {
        return texts(database.query("SELECT name FROM key WHERE parent = ? ORDER BY id", id_));
    });
}

bool RegistryKey::deleteTree(std::u16string_view subkey) const {
    return Files::of(hive_).use([&](Database& database) {
        // An empty path, or one of backslashes alone, ends at this key itself.
        const std::int64_t key = findKey(database, id_, subkey);
        // A key does not delete itself.
        if (key == id_) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return false;
        }
        // A subkey that was not found is 0, which matches no row. Deleting the one row is enough
        // for what lies below, as the foreign keys cascade through subkeys and values.
        return orAbsent(database.change("DELETE FROM key WHERE id = ?", key) > 0);
    });
}

}  // namespace tovan
