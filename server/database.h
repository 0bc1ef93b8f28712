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

    // Throws std::runtime_error when the file cannot be opened or is none of ours.
    explicit Database(const std::filesystem::path& file);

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
    std::unique_ptr<sqlite3, Closer> connection_;
};
