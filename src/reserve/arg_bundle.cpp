#include "reserve/arg_bundle.h"

#include <stdexcept>

void ArgBundle::put(const std::string& key, std::any value) {
    if (!values_.emplace(key, std::move(value)).second)
        throw std::invalid_argument("\"" + key + "\" was given before");
}

void ArgBundle::PutListner(const std::string& key, Listener callback) {
    if (!listeners_.emplace(key, std::move(callback)).second)
        throw std::invalid_argument("\"" + key + "\" was given before");
}

const std::any* ArgBundle::GetObject(const std::string& key) const {
    const auto found = values_.find(key);
    return found == values_.end() || !found->second.has_value() ? nullptr : &found->second;
}

template <class T>
T ArgBundle::get(const std::string& key, T fallback) const {
    const std::any* value = GetObject(key);
    if (!value) return fallback;
    if (const T* typed = std::any_cast<T>(value)) return *typed;
    throw std::invalid_argument("\"" + key + "\" is of another kind");
}

std::string ArgBundle::GetString(const std::string& key, std::string fallback) const {
    return get(key, std::move(fallback));
}
int ArgBundle::GetInt(const std::string& key, int fallback) const { return get(key, fallback); }
std::int64_t ArgBundle::GetLong(const std::string& key, std::int64_t fallback) const {
    return get(key, fallback);
}
bool ArgBundle::GetBool(const std::string& key, bool fallback) const { return get(key, fallback); }

ArgBundle::Listener ArgBundle::GetListner(const std::string& key) const {
    const auto found = listeners_.find(key);
    return found == listeners_.end() ? Listener() : found->second;
}
