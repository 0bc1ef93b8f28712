#pragma once
// Documents: one ordered JSON value for everything, and the readers that all server and content data goes
// through. Scalars may arrive as numbers or as text; what is absent gives the stated default, what is present
// and wrong is an error that names the key.
#include <nlohmann/json.hpp>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

// The library's own ordered map copies all members whenever it grows, because their keys are constant. Here
// they move to the larger room.
template <class Key, class Value, class Less, class Allocator>
struct MemberMap : nlohmann::ordered_map<Key, Value, Less, Allocator> {
    using Base = nlohmann::ordered_map<Key, Value, Less, Allocator>;
    using Base::Base;

    template <class Name>
    auto emplace(Name&& name, Value&& value) {
        if (const auto there = this->find(name); there != this->end()) return std::pair(there, false);
        if (this->size() == this->capacity()) grow();
        this->emplace_back(std::forward<Name>(name), std::move(value));
        return std::pair(std::prev(this->end()), true);
    }
    template <class Name>
    Value& operator[](Name&& name) {
        return emplace(std::forward<Name>(name), Value{}).first->second;
    }

private:
    void grow() {
        Base larger;
        larger.reserve(std::max<std::size_t>(2 * this->size(), 4));
        for (auto& [name, value] : *this) larger.emplace_back(name, std::move(value));
        this->swap(larger);
    }
};
using Json = nlohmann::basic_json<MemberMap>;

// A document, a key or a number that cannot be read; the text names the thing and the reason.
struct DocumentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Comments are skipped, a repeated key keeps its later value. Error on malformed text.
Json parseJson(std::string_view text);
Json parseObject(std::string_view text);
Json parseList(std::string_view text);
// Of a file that we wrote: half a letter in it is damage, and an error like any other.
Json parseOwnObject(std::string_view text);

// Numbers exact, broken UTF-8 replaced. Not-a-number and infinity are an error, so that a bad sum never
// replaces a good file. Indented: two blanks a level, one key a line.
std::string compactJson(const Json& value);
std::string indentedJson(const Json& value);

// Whole values as whole numbers: 80, not 80.0.
Json jsonNumber(double value);

// A number in shortest plain decimals, "True" or "False", text as it is, compact JSON for the rest; null:
// none.
std::optional<std::string> textForm(const Json& value);

// 5, 5.0 and "5" are one int; outer blanks and a sign are allowed. An object or a list may come as its JSON
// text. Without a fallback an absent or null value is an error.
int readInt(const Json& document, std::string_view key);
int readInt(const Json& document, std::string_view key, int fallback);
std::int64_t readInt64(const Json& document, std::string_view key);
std::int64_t readInt64(const Json& document, std::string_view key, std::int64_t fallback);
float readFloat(const Json& document, std::string_view key);
float readFloat(const Json& document, std::string_view key, float fallback);
double readDouble(const Json& document, std::string_view key);
double readDouble(const Json& document, std::string_view key, double fallback);
bool readBool(const Json& document, std::string_view key);
bool readBool(const Json& document, std::string_view key, bool fallback);
std::string readText(const Json& document, std::string_view key);
std::string readText(const Json& document, std::string_view key, std::string_view fallback);
Json readObject(const Json& document, std::string_view key);
Json readObject(const Json& document, std::string_view key, const Json& fallback);
Json readList(const Json& document, std::string_view key);
Json readList(const Json& document, std::string_view key, const Json& fallback);

// The member in place, without a copy; none when absent or null. Does not look into JSON text.
const Json* findMember(const Json& document, std::string_view key);

// The same readings for one value that stands alone; `name` is for the error text.
int toInt(const Json& value, std::string_view name);
std::int64_t toInt64(const Json& value, std::string_view name);
double toDouble(const Json& value, std::string_view name);
bool toBool(const Json& value, std::string_view name);
std::string toText(const Json& value, std::string_view name);

// One element where a list is expected counts as a list of one; null is an empty list.
Json asList(const Json& value);
