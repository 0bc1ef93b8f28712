#include "catalogue.h"

#include <mutex>

#include "base/cipher.h"
#include "files.h"
#include "studio.h"

namespace fs = std::filesystem;

void Catalogue::addSprite(const std::string& key, const std::string& file, const Json& more) {
    if (has(key)) return;
    Json& entry = assets_[key] = {{"kind", "sprite"}, {"file", file}};
    entry.update(more);
}

void Catalogue::addDocument(const std::string& key, const std::string& kind, const std::string& file,
                            const std::string& text, const std::vector<std::string>& needs) {
    writeIfChanged(folder_ + "/host/content/" + file, text);
    Json& entry = assets_[key] = {{"kind", kind}, {"file", file}};
    if (!needs.empty()) entry["needs"] = needs;
}

std::string Catalogue::pathOf(const std::string& key) const {
    return folder_ + "/host/content/" + readText(assets_.at(key), "file");
}

void Catalogue::addParts() {
    if (!fs::exists(folder_ + "/parts")) return;
    for (const auto& part : fs::directory_iterator(folder_ + "/parts"))
        if (part.path().extension() == ".json") assets_.update(parseObject(readFile(part.path())));
}

void Catalogue::write() {
    std::vector<Json*> entries;
    for (auto& [key, entry] : assets_.items()) entries.push_back(&entry);
    onAllCores(entries.size(), [&](std::size_t i) {
        const std::string bytes =
            readFile(folder_ + "/host/content/" + (*entries[i])["file"].get<std::string>());
        (*entries[i])["size"] = bytes.size();
        (*entries[i])["sha256"] = sha256Hex(bytes);
    });
    writeIfChanged(folder_ + "/host/content/catalog.json",
                   indentedJson({{"version", 1}, {"assets", assets_}}));
}
