#pragma once
// The fields of an url-encoded form, in the order in which they were sent.
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Form {
public:
    // Throws std::invalid_argument on a broken escape.
    static Form parse(std::string_view body);

    const std::string* find(std::string_view name) const;
    std::string text(std::string_view name) const;  // empty when absent
    const std::vector<std::pair<std::string, std::string>>& fields() const { return fields_; }

private:
    std::vector<std::pair<std::string, std::string>> fields_;
};
