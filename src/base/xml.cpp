#include "base/xml.h"

#include <fmt/format.h>

#include "base/number_text.h"

namespace {

std::string withoutAt(const char* text) { return replacedAll(text, "@", ""); }

void addMember(Json& object, const std::string& name, Json value) {
    if (!object.contains(name)) {
        object[name] = std::move(value);
        return;
    }
    Json& present = object[name];
    if (!present.is_array()) present = Json::array({present});
    present.push_back(std::move(value));
}

Json elementToJson(const pugi::xml_node& element) {
    Json object = Json::object();
    for (const auto& attribute : element.attributes()) {
        addMember(object, withoutAt(attribute.name()), withoutAt(attribute.value()));
    }
    for (const auto& child : element.children()) {
        if (child.type() == pugi::node_element)
            addMember(object, withoutAt(child.name()), elementToJson(child));
    }
    const std::string text = withoutAt(element.text().get());
    if (object.empty()) return text.empty() ? Json(nullptr) : Json(text);
    if (!trimmed(text).empty()) object["#text"] = text;
    return object;
}

// Turning it into a document follows the nesting by recursion.
struct DepthGuard : pugi::xml_tree_walker {
    bool for_each(pugi::xml_node&) override { return depth() < 200; }
};

}  // namespace

pugi::xml_document parseXml(std::string_view text) {
    pugi::xml_document document;
    const auto result =
        document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_doctype);
    if (!result)
        throw DocumentError(fmt::format("malformed XML at byte {}: {}", result.offset, result.description()));
    DepthGuard guard;
    if (!document.traverse(guard)) throw DocumentError("XML that is nested too deep");
    return document;
}

Json xmlToJson(std::string_view text) {
    const pugi::xml_document document = parseXml(text);
    const pugi::xml_node root = document.document_element();
    Json object = Json::object();
    object[withoutAt(root.name())] = elementToJson(root);
    return object;
}
