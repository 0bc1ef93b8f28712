#pragma once
// The catalogue of the content host: every content key with its file, size and hash.
#include <string>
#include <vector>

#include "base/json.h"

class Catalogue {
public:
    explicit Catalogue(std::string outputFolder) : folder_(std::move(outputFolder)) {}

    // Files are named below host/content. A key that is there already keeps its first entry.
    void addSprite(const std::string& key, const std::string& file, const Json& more = Json::object());
    // Writes the document beside the pictures and lists it.
    void addDocument(const std::string& key, const std::string& kind, const std::string& file,
                     const std::string& text, const std::vector<std::string>& needs = {});
    bool has(const std::string& key) const { return assets_.contains(key); }
    std::string pathOf(const std::string& key) const;

    // Other programs of the build list their files in `parts`/*.json, in the form of the catalogue's
    // "assets".
    void addParts();
    void write();
    std::size_t size() const { return assets_.size(); }

private:
    std::string folder_;
    Json assets_ = Json::object();
};
