#pragma once
// One SQLite file. Every value goes in as a parameter, never as part of a statement.
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"

struct sqlite3;

class Database {
public:
    using Rows = std::vector<std::vector<Json>>;  // texts, numbers and null

    // A damaged file is kept under another name, and a new one takes its place. Throws std::runtime_error
    // when there can be none.
    explicit Database(const std::filesystem::path& file);
    bool wasDamaged() const { return wasDamaged_; }
    const std::filesystem::path& keptAside() const { return keptAside_; }  // the last one that was damaged

    // Unless it is there. What can still be read of it in a damaged file goes on, also when an earlier start
    // ended before.
    void makeTable(const std::string& name, const std::string& columns);

    Rows run(const std::string& statement, const std::vector<Json>& values = {});

    // Everything between construction and `commit` happens or nothing does.
    class Transaction {
    public:
        explicit Transaction(Database& database) : database_(database) { database.run("BEGIN IMMEDIATE"); }
        ~Transaction();
        void commit();

    private:
        Database& database_;
        bool isOpen_ = true;
    };

private:
    Database() = default;
    struct Closer {
        void operator()(sqlite3* connection) const;
    };
    void open(const std::filesystem::path& file);
    bool isDamaged();
    static void keepAside(const std::filesystem::path& file);
    void carryOver(const std::string& table);
    // The rows before the first one that is damaged.
    Rows readable(const std::string& statement, const std::vector<Json>& values = {});
    void read(const std::string& statement, const std::vector<Json>& values, Rows& rows);

    std::unique_ptr<sqlite3, Closer> connection_;
    std::filesystem::path keptAside_;
    bool wasDamaged_ = false;
};
