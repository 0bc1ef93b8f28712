#include "core/plist.h"

#include "base/number_text.h"
#include "base/xml.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr int deepest = 50;  // levels; sheets have four

double number(const pugi::xml_node& element) {
    const auto value = parseNumber(element.text().get());
    if (!value)
        throw DocumentError("property list: \"" + std::string(element.text().get()) + "\" is no number");
    return *value;
}

Json valueOf(const pugi::xml_node& element, int level);

pugi::xml_node nextElement(pugi::xml_node node) {
    while (node && node.type() != pugi::node_element) node = node.next_sibling();
    return node;
}

Json dictionary(const pugi::xml_node& element, int level) {
    Json entries = Json::object();
    for (pugi::xml_node key = nextElement(element.first_child()); key;) {
        const pugi::xml_node value = nextElement(key.next_sibling());
        if (!value)
            throw DocumentError("property list: no value for \"" + std::string(key.text().get()) + "\"");
        entries[key.text().get()] = valueOf(value, level);
        key = nextElement(value.next_sibling());
    }
    return entries;
}

Json list(const pugi::xml_node& element, int level) {
    Json entries = Json::array();
    for (pugi::xml_node entry = nextElement(element.first_child()); entry;
         entry = nextElement(entry.next_sibling())) {
        entries.push_back(valueOf(entry, level));
    }
    return entries;
}

Json valueOf(const pugi::xml_node& element, int level) {
    const std::string_view kind = element.name();
    if (level > deepest) throw DocumentError("property list: too many levels");
    if (kind == "string") return element.text().get();
    if (kind == "integer") return toInt(element.text().get(), "integer");
    if (kind == "real") return number(element);
    if (kind == "true" || kind == "false") return kind == "true";
    if (kind == "dict") return dictionary(element, level + 1);
    if (kind == "array") return list(element, level + 1);
    throw DocumentError("property list: Unsupported: " + std::string(kind));
}

}  // namespace

Json PList::Load(const std::string& file) { return LoadText(readFile(file)); }

Json PList::LoadText(std::string_view text) {
    const pugi::xml_document document = parseXml(text);
    const pugi::xml_node root = document.child("plist").child("dict");
    if (!root) throw DocumentError("property list: no dictionary");
    return dictionary(root, 0);
}
