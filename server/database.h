#pragma once
// One SQLite file. Every value goes in as a parameter, never as part of a statement.
#include <filesystem>
#include <initializer_list>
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
    const std::filesystem::path& keptAside() const { return keptAside_; }  // empty: it was sound

    Rows run(const char* statement, std::initializer_list<Json> values = {});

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
    struct Closer {
        void operator()(sqlite3* connection) const;
    };
    void open(const std::filesystem::path& file);
    bool isDamaged();
    void keepAside(const std::filesystem::path& file);

    std::unique_ptr<sqlite3, Closer> connection_;
    std::filesystem::path keptAside_;
};
