#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace tovan {

class DatabaseError : public std::runtime_error {
  public:
    DatabaseError(int code, const char* what) : std::runtime_error(what), code_(code) {}
    /// One of SQLite's primary result codes.
    int code() const { return code_; }

  private:
    int code_;
};

/// A statement that runs. As long as it lives it may hold a lock, so keep it short.
class Query {
  public:
    template <class... Values>
    explicit Query(sqlite3_stmt* statement, const Values&... values) : statement_(statement) {
        int place = 0;
        (bind(++place, values), ...);
    }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;
    ~Query();

    /// Goes to the next row; false after the last one.
    bool next();
    std::int64_t number(int column) const;
    std::u16string text(int column) const;
    std::vector<std::byte> bytes(int column) const;

  private:
    void bind(int place, std::int64_t value);
    void bind(int place, std::u16string_view value);
    void bind(int place, std::span<const std::byte> value);

    sqlite3_stmt* statement_;
};

/// A connection to an SQLite file, for one thread at a time. Failures are thrown.
class Database {
  public:
    /// Opens an existing file, for reading alone if the system allows no more.
    explicit Database(const std::filesystem::path& file);
    /// Makes the file, or a database without one for an empty path.
    static Database create(const std::filesystem::path& file);
    /// Opens a file that nobody changes, in a folder where no lock can be kept.
    static Database openUnchanging(const std::filesystem::path& file);

    /// Runs a statement that answers nothing, or several.
    void execute(const char* sql);
    /// A question to be read row by row. Statements are prepared once.
    template <class... Values>
    Query query(std::string_view sql, const Values&... values) {
        return Query(prepared(sql), values...);
    }
    /// Runs a statement and returns how many rows it changed.
    template <class... Values>
    int change(std::string_view sql, const Values&... values) {
        query(sql, values...).next();
        return changes();
    }
    std::int64_t lastInsertedId() const;

  private:
    Database(const char* name, int flags);
    sqlite3_stmt* prepared(std::string_view sql);
    int changes() const;

    struct Close {
        void operator()(sqlite3* connection) const;
        void operator()(sqlite3_stmt* statement) const;
    };
    std::unique_ptr<sqlite3, Close> connection_;
    std::map<std::string, std::unique_ptr<sqlite3_stmt, Close>, std::less<>> statements_;
};

/// Makes several statements one: they see the same state, take their locks only once, and what they
/// change counts together with commit() or not at all.
class Transaction {
  public:
    enum class For { reading, writing };
    Transaction(Database& database, For purpose) : database_(database) {
        database_.change(purpose == For::writing ? "BEGIN IMMEDIATE" : "BEGIN");
    }
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    ~Transaction();

    void commit();

  private:
    Database& database_;
    bool open_ = true;
};

}  // namespace tovan
