#include "platform/system/registry_file.h"

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <iostream>
#include <map>

#include "platform/base/last_error.h"
#include "platform/system/byte_locks.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

// "folded" holds a name as it is looked for, without regard to case. Numbers of keys begin at the
// time when the file was made: a key that was opened in a file since replaced names none in the
// new one.
constexpr const char* kLayout = R"sql(
    PRAGMA encoding = 'UTF-16le';
    BEGIN;
    PRAGMA application_id = 0x52454731;
    CREATE TABLE key (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        parent INTEGER REFERENCES key ON DELETE CASCADE,
        name TEXT NOT NULL,
        folded TEXT NOT NULL,
        UNIQUE (parent, folded));
    CREATE TABLE value (
        id INTEGER PRIMARY KEY,
        key INTEGER NOT NULL REFERENCES key ON DELETE CASCADE,
        name TEXT NOT NULL,
        folded TEXT NOT NULL,
        type INTEGER NOT NULL,
        data BLOB NOT NULL,
        UNIQUE (key, folded));
    INSERT INTO key (id, name, folded) VALUES (1, '', '');
    UPDATE sqlite_sequence SET seq = unixepoch() * 1000000 WHERE name = 'key';
    COMMIT;
)sql";
constexpr std::int64_t kApplicationId = 0x52454731;

fs::path beside(const fs::path& file, const std::string& ending) {
    return file.native() + ending;
}

ino_t identityOf(const fs::path& file) {
    struct stat found;
    return stat(file.c_str(), &found) == 0 ? found.st_ino : 0;
}

/// As long as the result lives no other process puts a file into the place.
Descriptor lockPlace(const fs::path& file) {
    Descriptor lock(::open(beside(file, "-lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644));
    if (!lock || !setLock(lock, 0, ByteLock::exclusive)) {
        throw fs::filesystem_error("cannot lock", file,
                                   std::error_code(errno, std::generic_category()));
    }
    return lock;
}

bool isDamage(const DatabaseError& error) {
    return error.code() == SQLITE_CORRUPT || error.code() == SQLITE_NOTADB;
}

void prepare(Database& database) {
    database.execute(
        "PRAGMA foreign_keys = ON; PRAGMA synchronous = NORMAL; PRAGMA journal_size_limit = 0;");
    Query id = database.query("PRAGMA application_id");
    if (!id.next() || id.number(0) != kApplicationId) {
        throw DatabaseError(SQLITE_NOTADB, "it holds something else");
    }
}

Database openExisting(const fs::path& file) {
    try {
        Database database(file);
        prepare(database);
        return database;
    } catch (const DatabaseError& error) {
        const bool canLock = access(file.parent_path().c_str(), W_OK) == 0;
        if (canLock || isDamage(error)) throw;
    }
    Database database = Database::openUnchanging(file);
    prepare(database);
    return database;
}

/// Returns the new name of the damaged file.
fs::path setAside(const fs::path& file) {
    fs::path kept;
    for (int number = 1; kept.empty() || fs::exists(kept); ++number) {
        kept = beside(file, ".damaged-" + std::to_string(number));
    }
    fs::rename(file, kept);
    // What was written last may stand here.
    if (const auto recent = beside(file, "-wal"); fs::exists(recent)) {
        fs::rename(recent, beside(kept, "-wal"));
    }
    return kept;
}

void makeFresh(const fs::path& file) {
    // Files of a database that is gone must not be taken for those of the new one.
    for (const char* ending : {"-wal", "-shm", "-new", "-new-wal", "-new-shm", "-new-journal"}) {
        fs::remove(beside(file, ending));
    }
    const fs::path fresh = beside(file, "-new");
    {
        Database database = Database::create(fresh);
        database.execute(kLayout);
        database.execute("PRAGMA journal_mode = WAL");
    }
    fs::rename(fresh, file);
}

}  // namespace

void RegistryFile::open() {
    identity_ = identityOf(path_);
    if (identity_ == 0) begin();
    if (!database_) database_.emplace(openExisting(path_));
}

bool RegistryFile::isCurrent() const {
    return identityOf(path_) == identity_;
}

bool RegistryFile::recover(const DatabaseError& error) {
    if (!isDamage(error)) return false;
    std::cerr << "registry: " << path_ << " is damaged: " << error.what() << std::endl;
    database_.reset();
    begin();
    return true;
}

void RegistryFile::begin() {
    try {
        fs::create_directories(path_.parent_path());
        const Descriptor lock = lockPlace(path_);
        // Another process may have been here first.
        if (identityOf(path_) == identity_) {
            if (identity_ != 0) {
                std::cerr << "registry: it is kept as " << setAside(path_) << std::endl;
            }
            makeFresh(path_);
        }
        identity_ = identityOf(path_);
    } catch (const std::runtime_error& error) {
        std::cerr << "registry: " << path_ << " cannot be made: " << error.what() << std::endl;
        database_.emplace(Database::create({}));
        database_->execute(kLayout);
        database_->execute("PRAGMA query_only = ON");
    }
}

void RegistryFile::report(const DatabaseError& error) {
    static const std::map<int, DWORD> codes = {
        {SQLITE_FULL, ERROR_DISK_FULL},
        {SQLITE_NOMEM, ERROR_NOT_ENOUGH_MEMORY},
        {SQLITE_BUSY, ERROR_SHARING_VIOLATION},
        {SQLITE_READONLY, ERROR_ACCESS_DENIED},
        {SQLITE_CANTOPEN, ERROR_ACCESS_DENIED},
        // The key that was to hold the new entry is gone.
        {SQLITE_CONSTRAINT, ERROR_FILE_NOT_FOUND},
    };
    const auto known = codes.find(error.code());
    SetLastError(known == codes.end() ? ERROR_NOT_READY : known->second);
}

void RegistryFile::close() {
    std::scoped_lock lock(mutex_);
    database_.reset();
}

}  // namespace tovan
