#include "server/form.h"

#include <charconv>
#include <stdexcept>

namespace {

char escapedByte(std::string_view digits) {
    unsigned char byte = 0;
    const char* end = digits.data() + digits.size();
    if (digits.size() != 2 || std::from_chars(digits.data(), end, byte, 16).ptr != end) {
        throw std::invalid_argument("a form with a broken escape");
    }
    return static_cast<char>(byte);
}

std::string unescaped(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%') {
            plain += escapedByte(text.substr(i + 1, 2));
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

}  // namespace

Form Form::parse(std::string_view body) {
    Form form;
    while (!body.empty()) {
        const std::string_view field = body.substr(0, body.find('&'));
        body.remove_prefix(std::min(body.size(), field.size() + 1));
        if (field.empty()) continue;
        const std::size_t middle = std::min(field.find('='), field.size());
        const std::string_view value = field.substr(std::min(middle + 1, field.size()));
        form.fields_.emplace_back(unescaped(field.substr(0, middle)), unescaped(value));
    }
    return form;
}

const std::string* Form::find(std::string_view name) const {
    for (const auto& [key, value] : fields_) {
        if (key == name) return &value;
    }
    return nullptr;
}

std::string Form::text(std::string_view name) const {
    const std::string* value = find(name);
    return value ? *value : std::string();
}
