#pragma once
// What a popup is told when it opens: values and callbacks by name. A name is given once; a value is read as
// the kind that was put in, anything else is an error.
#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <string>

class ArgBundle {
public:
    using Listener = std::function<void(const ArgBundle*)>;

    void PutString(const std::string& key, std::string value) { put(key, std::move(value)); }
    void PutInt(const std::string& key, int value) { put(key, value); }
    void PutLong(const std::string& key, std::int64_t value) { put(key, value); }
    void PutBool(const std::string& key, bool value) { put(key, value); }
    void PutObject(const std::string& key, std::any value) { put(key, std::move(value)); }  // empty: absent
    void PutListner(const std::string& key, Listener callback);

    std::string GetString(const std::string& key, std::string fallback) const;
    int GetInt(const std::string& key, int fallback) const;
    std::int64_t GetLong(const std::string& key, std::int64_t fallback) const;
    bool GetBool(const std::string& key, bool fallback) const;
    const std::any* GetObject(const std::string& key) const;  // none when absent
    Listener GetListner(const std::string& key) const;        // empty when absent

private:
    void put(const std::string& key, std::any value);
    template <class T>
    T get(const std::string& key, T fallback) const;
    std::map<std::string, std::any> values_;
    std::map<std::string, Listener> listeners_;
};
