/*
 * Wraps an SQLite connection so that failures become DatabaseError and handles free themselves.
 * Database keeps each prepared statement under its SQL text and lends it to a Query, which binds
 * the values, steps through the rows and resets the statement at its end. Two living queries must
 * therefore not share one SQL text on the same connection. Transaction runs its BEGIN, COMMIT and
 * ROLLBACK along the same path.
 */
#include "platform/system/database.h"

#include <sqlite3.h>

namespace tovan {
namespace {

/// Other processes hold the file for milliseconds only.
constexpr int kLongestWait = 10'000;

// The low byte of an extended code is the primary one: 517 (SQLITE_BUSY_SNAPSHOT) becomes 5
// (SQLITE_BUSY). The exception copies the message, which stays valid when the connection is closed
// during unwinding.
[[noreturn]] void fail(sqlite3* connection, int code) {
    throw DatabaseError(code & 0xFF,
                        connection ? sqlite3_errmsg(connection) : sqlite3_errstr(code));
}

// In a URI, ? and # would end the path and % would start an escape, so "a?b" becomes
// "file:a%3Fb?immutable=1". With immutable, SQLite neither locks the file nor looks for changes.
std::string unchangingName(const std::filesystem::path& file) {
    std::string name = "file:";
    for (const char c : file.native()) {
        if (c == '?' || c == '#' || c == '%') {
            name += '%';
            name += "0123456789ABCDEF"[c >> 4];
            name += "0123456789ABCDEF"[c & 0xF];
        } else {
            name += c;
        }
    }
    return name + "?immutable=1";
}

}  // namespace

// Resetting ends the locks but keeps the bound values, so the next query with this text has to
// bind all of them again.
Query::~Query() {
    // Its result has been reported by next() already.
    sqlite3_reset(statement_);
}

// Do not call it again after false: SQLite would start the statement over, and an INSERT would run
// twice.
bool Query::next() {
    switch (const int result = sqlite3_step(statement_)) {
        case SQLITE_ROW:
            return true;
        case SQLITE_DONE:
            return false;
        default:
            fail(sqlite3_db_handle(statement_), result);
    }
}

// Columns count from 0, while places for bind() count from 1. NULL reads as 0.
std::int64_t Query::number(int column) const {
    return sqlite3_column_int64(statement_, column);
}

std::u16string Query::text(int column) const {
    const auto* text = static_cast<const char16_t*>(sqlite3_column_text16(statement_, column));
    // Asked after the text, since fetching that may convert it to UTF-16 and change its size. "ab"
    // has 4 bytes, thus 2 units.
    const auto bytes = static_cast<std::size_t>(sqlite3_column_bytes16(statement_, column));
    return text ? std::u16string(text, bytes / sizeof(char16_t)) : std::u16string();
}

std::vector<std::byte> Query::bytes(int column) const {
    const auto* data = static_cast<const std::byte*>(sqlite3_column_blob(statement_, column));
    return {data, data + sqlite3_column_bytes(statement_, column)};
}

void Query::bind(int place, std::int64_t value) {
    sqlite3_bind_int64(statement_, place, value);
}

// SQLITE_TRANSIENT makes SQLite copy the value, so the caller's text may go before the first
// next().
void Query::bind(int place, std::u16string_view value) {
    // A null address would store "nothing" in place of an empty text; the same holds for bytes.
    sqlite3_bind_text64(statement_, place,
                        reinterpret_cast<const char*>(value.data() ? value.data() : u""),
                        value.size() * sizeof(char16_t), SQLITE_TRANSIENT, SQLITE_UTF16);
}

void Query::bind(int place, std::span<const std::byte> value) {
    sqlite3_bind_blob64(statement_, place,
                        value.data() ? value.data() : static_cast<const void*>(""), value.size(),
                        SQLITE_TRANSIENT);
}

Database::Database(const char* name, int flags) {
    sqlite3* connection = nullptr;
    const int result = sqlite3_open_v2(name, &connection, flags | SQLITE_OPEN_NOMUTEX, nullptr);
    // Taken over before the check, since SQLite usually hands out a connection even when opening
    // fails, and that has to be closed too.
    connection_.reset(connection);
    if (result != SQLITE_OK) fail(connection, result);
    sqlite3_busy_timeout(connection, kLongestWait);
}

Database::Database(const std::filesystem::path& file)
    : Database(file.c_str(), SQLITE_OPEN_READWRITE) {
    // Who may read the file but not write in its folder needs the files beside it to be there.
    int keep = 1;
    // Otherwise the last connection to close would delete the -wal and -shm files.
    sqlite3_file_control(connection_.get(), nullptr, SQLITE_FCNTL_PERSIST_WAL, &keep);
}

Database Database::create(const std::filesystem::path& file) {
    return {file.empty() ? ":memory:" : file.c_str(), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE};
}

Database Database::openUnchanging(const std::filesystem::path& file) {
    return {unchangingName(file).c_str(), SQLITE_OPEN_READONLY | SQLITE_OPEN_URI};
}

// Stops at the first statement that fails; without a transaction, those before it stay done.
void Database::execute(const char* sql) {
    const int result = sqlite3_exec(connection_.get(), sql, nullptr, nullptr, nullptr);
    if (result != SQLITE_OK) fail(connection_.get(), result);
}

// Pass values through bind() rather than within the text, or each value adds another statement
// that is kept as long as the connection.
sqlite3_stmt* Database::prepared(std::string_view sql) {
    const auto known = statements_.find(sql);
    if (known != statements_.end()) return known->second.get();
    sqlite3_stmt* statement = nullptr;
    const int result =
        sqlite3_prepare_v3(connection_.get(), sql.data(), static_cast<int>(sql.size()),
                           SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (result != SQLITE_OK) fail(connection_.get(), result);
    statements_.emplace(sql, statement);
    return statement;
}

// Counts for the latest INSERT, UPDATE or DELETE; a statement such as BEGIN leaves the earlier
// number standing.
int Database::changes() const {
    return sqlite3_changes(connection_.get());
}

std::int64_t Database::lastInsertedId() const {
    return sqlite3_last_insert_rowid(connection_.get());
}

void Database::Close::operator()(sqlite3* connection) const {
    sqlite3_close_v2(connection);
}

void Database::Close::operator()(sqlite3_stmt* statement) const {
    sqlite3_finalize(statement);
}

Transaction::~Transaction() {
    // An error may have ended it already.
    if (open_) try {
            // ROLLBACK fails when SQLite has already rolled back by itself, and an exception
            // leaving a destructor would end the program.
            database_.change("ROLLBACK");
        } catch (const DatabaseError&) {
        }
}

void Transaction::commit() {
    database_.change("COMMIT");
    // Reached only if COMMIT succeeded; after a failure the destructor still rolls back.
    open_ = false;
}

}  // namespace tovan
