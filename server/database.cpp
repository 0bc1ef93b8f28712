#include "server/database.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <set>
#include <stdexcept>

namespace {

struct Finalizer {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finalizer>;

[[noreturn]] void fail(sqlite3* connection) {
    throw std::runtime_error(fmt::format("player database: {}", sqlite3_errmsg(connection)));
}

int bind(sqlite3_stmt* statement, int position, const Json& value) {
    if (value.is_null()) return sqlite3_bind_null(statement, position);
    if (value.is_number_float()) return sqlite3_bind_double(statement, position, value.get<double>());
    if (value.is_number()) return sqlite3_bind_int64(statement, position, value.get<std::int64_t>());
    const auto& text = value.get_ref<const std::string&>();
    return sqlite3_bind_text(statement, position, text.data(), static_cast<int>(text.size()),
                             SQLITE_TRANSIENT);
}

Json column(sqlite3_stmt* statement, int index) {
    switch (sqlite3_column_type(statement, index)) {
        case SQLITE_INTEGER:
            return sqlite3_column_int64(statement, index);
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, index);
        case SQLITE_NULL:
            return nullptr;
        default: {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, index));
            return std::string(text, static_cast<std::size_t>(sqlite3_column_bytes(statement, index)));
        }
    }
}

std::filesystem::path damagedName(const std::filesystem::path& file, int number) {
    return fmt::format("{}.damaged{}", file.string(), number);
}

}  // namespace

void Database::Closer::operator()(sqlite3* connection) const { sqlite3_close(connection); }

Database::Database(const std::filesystem::path& file) {
    open(file);
    wasDamaged_ = isDamaged();
    if (wasDamaged_) {
        connection_.reset();
        keepAside(file);
        open(file);
    }
    run("PRAGMA journal_mode=WAL");
    for (int number = 1; std::filesystem::exists(damagedName(file, number)); ++number)
        keptAside_ = damagedName(file, number);
}

// Whoever may read it could also lock it, and nothing would be booked any more. Its other files take its
// mode.
void Database::open(const std::filesystem::path& file) {
    if (const int made = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600); made >= 0) {
        ::fchmod(made, 0600);
        ::close(made);
    }
    sqlite3* connection = nullptr;
    const int result = sqlite3_open(file.c_str(), &connection);
    connection_.reset(connection);
    if (result != SQLITE_OK) fail(connection);
    sqlite3_busy_timeout(connection, 5000);
    // Reading else needs another file beside it, for which a full disk has no room.
    run("PRAGMA locking_mode=EXCLUSIVE");
}

bool Database::isDamaged() {
    try {
        return run("PRAGMA quick_check(1)") != Rows{{"ok"}};
    } catch (const std::runtime_error&) {
        const int reason = sqlite3_errcode(connection_.get());
        if (reason != SQLITE_NOTADB && reason != SQLITE_CORRUPT) throw;  // such as a file in use
        return true;
    }
}

void Database::keepAside(const std::filesystem::path& file) {
    namespace fs = std::filesystem;
    int number = 1;
    while (fs::exists(damagedName(file, number))) ++number;
    for (const char* part : {"", "-wal", "-shm"}) {  // the new one would take up what these hold
        const fs::path from = file.string() + part;
        if (fs::exists(from)) fs::rename(from, damagedName(file, number).string() + part);
    }
}

void Database::makeTable(const std::string& name, const std::string& columns) {
    if (!run("SELECT 1 FROM sqlite_master WHERE name=?", {name}).empty()) return;
    Transaction transaction(*this);
    run(fmt::format("CREATE TABLE {}({})", name, columns));
    if (!keptAside_.empty()) carryOver(name);
    transaction.commit();
}

// Row by row. They are found from both ends of the table and by its index: damage to one of these hides none.
void Database::carryOver(const std::string& table) {
    Database damaged;
    damaged.open(keptAside_);
    const auto row =
        run("SELECT group_concat(name), group_concat('?') FROM pragma_table_info(?)", {table})[0];
    const std::string columns = row[0], values = row[1], first = columns.substr(0, columns.find(','));
    std::set<std::int64_t> ids;
    for (const std::string& way :
         {"ORDER BY " + first, std::string("NOT INDEXED"), std::string("NOT INDEXED ORDER BY rowid DESC")})
        for (const auto& found : damaged.readable(fmt::format("SELECT rowid FROM {} {}", table, way)))
            ids.insert(found[0].get<std::int64_t>());
    const std::string find = fmt::format("SELECT {} FROM {} WHERE rowid=?", columns, table);
    const std::string add = fmt::format("INSERT OR IGNORE INTO {}({}) VALUES({})", table, columns, values);
    for (const std::int64_t id : ids)
        for (const auto& found : damaged.readable(find, {id})) run(add, found);
}

Database::Rows Database::run(const std::string& text, const std::vector<Json>& values) {
    Rows rows;
    read(text, values, rows);
    return rows;
}

Database::Rows Database::readable(const std::string& text, const std::vector<Json>& values) {
    Rows rows;
    try {
        read(text, values, rows);
    } catch (const std::runtime_error&) {
        // What came before it is there.
    }
    return rows;
}

void Database::read(const std::string& text, const std::vector<Json>& values, Rows& rows) {
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(connection_.get(), text.c_str(), -1, &prepared, nullptr) != SQLITE_OK)
        fail(connection_.get());
    const Statement statement(prepared);
    int position = 0;
    for (const Json& value : values) {
        if (bind(prepared, ++position, value) != SQLITE_OK) fail(connection_.get());
    }
    int result = SQLITE_ROW;
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
        std::vector<Json>& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(prepared); ++i) row.push_back(column(prepared, i));
    }
    if (result != SQLITE_DONE) fail(connection_.get());
}

Database::Transaction::~Transaction() {
    if (!isOpen_) return;
    try {
        database_.run("ROLLBACK");
    } catch (const std::runtime_error&) {
        // SQLite has rolled back by itself, as after a full disk.
    }
}

void Database::Transaction::commit() {
    database_.run("COMMIT");
    isOpen_ = false;
}
