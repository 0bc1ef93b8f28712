#include "pieces.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "draw.h"
#include "files.h"
#include "nature.h"

namespace {

std::string escaped(std::string_view text) {
    std::string result;
    for (char c : text) {
        if (c == '&')
            result += "&amp;";
        else if (c == '<')
            result += "&lt;";
        else if (c == '"')
            result += "&quot;";
        else
            result += c;
    }
    return result;
}

double numberOf(const Values& values, std::string_view name, double fallback) {
    auto found = values.find(name);
    return found == values.end() ? fallback
                                 : evaluate(found->second, [](std::string_view unknown) -> std::string {
                                       throw TemplateError(fmt::format("\"{}\" is no number", unknown));
                                   });
}

}  // namespace

Pieces::Pieces(const std::string& folder, const std::string& emblemFile) {
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".xml") continue;
        auto document = std::make_unique<pugi::xml_document>();
        auto result = document->load_file(entry.path().c_str());
        if (!result) throw TemplateError(fmt::format("{}: {}", entry.path().string(), result.description()));
        for (pugi::xml_node piece : document->document_element())
            if (piece.type() == pugi::node_element && !pieces_.emplace(piece.name(), piece).second)
                throw TemplateError(
                    fmt::format("{}: there is another \"{}\"", entry.path().string(), piece.name()));
        documents_.push_back(std::move(document));
    }
    const Json emblems = parseObject(readFile(emblemFile));
    for (const auto& [name, icon] : emblems["icons"].items())
        emblems_[name] = icon["body"].get<std::string>();
}

bool Pieces::hasEmblem(std::string_view name) const {
    if (name.starts_with('@')) return has(fmt::format("person_{}", name.substr(1)));
    return name.starts_with('=') || has(fmt::format("emblem_{}", name)) ||
           emblems_.contains(std::string(name));
}

std::string Pieces::draw(std::string_view name, const Values& values) const {
    auto found = pieces_.find(std::string(name));
    if (found == pieces_.end()) throw TemplateError(fmt::format("no piece \"{}\"", name));
    std::string out;
    piece(out, found->second, values, nullptr, nullptr);
    return out;
}

void Pieces::piece(std::string& out, const pugi::xml_node& body, const Values& given, const Scope* outer,
                   const pugi::xml_node* children) const {
    Values values = given;
    Scope scope{&values, outer, children};
    for (pugi::xml_attribute parameter : body.attributes())
        if (!values.contains(std::string_view(parameter.name())))
            values[parameter.name()] =
                fillIn(parameter.value(), [&](std::string_view name) { return find(name, scope); });
    nodes(out, body, scope);
}

std::string Pieces::find(std::string_view name, const Scope& scope) const {
    for (const Scope* at = &scope; at; at = at->outer)
        if (auto found = at->values->find(name); found != at->values->end()) return found->second;
    throw TemplateError(fmt::format("no value \"{}\"", name));
}

Values Pieces::attributes(const pugi::xml_node& node, const Scope& scope) const {
    Values values;
    for (pugi::xml_attribute attribute : node.attributes())
        values[attribute.name()] =
            fillIn(attribute.value(), [&](std::string_view name) { return find(name, scope); });
    return values;
}

void Pieces::nodes(std::string& out, const pugi::xml_node& parent, const Scope& scope) const {
    for (pugi::xml_node child : parent) node(out, child, scope);
}

void Pieces::node(std::string& out, const pugi::xml_node& node, const Scope& scope) const {
    std::string_view name = node.name();
    if (node.type() == pugi::node_pcdata)
        out += escaped(fillIn(node.value(), [&](std::string_view key) { return find(key, scope); }));
    else if (name.starts_with("k:"))
        special(out, name.substr(2), node, scope);
    else if (node.type() == pugi::node_element)
        plain(out, node, scope);
}

void Pieces::plain(std::string& out, const pugi::xml_node& node, const Scope& scope) const {
    out += fmt::format("<{}", node.name());
    for (const auto& [key, value] : attributes(node, scope))
        out += fmt::format(" {}=\"{}\"", key, escaped(value));
    out += '>';
    nodes(out, node, scope);
    out += fmt::format("</{}>", node.name());
}

void Pieces::special(std::string& out, std::string_view name, const pugi::xml_node& node,
                     const Scope& scope) const {
    if (name == "repeat") return repeat(out, node, scope);
    if (name == "fit") return fit(out, node, scope);
    if (name == "emblem") return figure(out, node, scope);
    if (name == "children") return children(out, scope);
    if (isNature(name)) return nature(out, name, node, scope);
    Values values = attributes(node, scope);
    if (name == "if") {
        const std::string& test = values["test"];
        if (!test.empty() && test != "0") nodes(out, node, scope);
        return;
    }
    const std::string wanted = name == "piece" ? values["name"] : std::string(name);
    const auto found = pieces_.find(wanted);
    if (found != pieces_.end()) return piece(out, found->second, values, &scope, &node);
    if (!values.contains("optional")) throw TemplateError(fmt::format("no piece \"{}\"", wanted));
}

// An emblem, a numeral, or a person.
void Pieces::figure(std::string& out, const pugi::xml_node& node, const Scope& scope) const {
    Values values = attributes(node, scope);
    const std::string& wanted = values["name"];
    const bool isPerson = wanted.starts_with("@");
    if (!isPerson && !wanted.starts_with("=")) return emblem(out, values, scope);
    values[isPerson ? "who" : "text"] = wanted.substr(1);
    piece(out, pieces_.at(isPerson ? "portrait" : "numeral"), values, &scope, &node);
}

// What stands inside the nearest element that placed a piece.
void Pieces::children(std::string& out, const Scope& scope) const {
    const Scope* at = &scope;
    while (at && !at->children) at = at->outer;
    if (at && at->outer) nodes(out, *at->children, *at->outer);
}

void Pieces::repeat(std::string& out, const pugi::xml_node& node, const Scope& scope) const {
    Values given = attributes(node, scope);
    int count = static_cast<int>(numberOf(given, "count", 0));
    for (int i = 0; i < count; ++i) {
        Values values{{given["name"], std::to_string(i)}};
        // The children of the piece around the loop stay reachable inside it.
        Scope inner{&values, &scope, nullptr};
        nodes(out, node, inner);
    }
}

void Pieces::fit(std::string& out, const pugi::xml_node& node, const Scope& scope) const {
    Values values = attributes(node, scope);
    double size = numberOf(values, "size", 30);
    const double room = numberOf(values, "room", 0), tall = numberOf(values, "tall", 0);
    const TextSize ink = measureText(values["text"], values["family"], numberOf(values, "weight", 400) > 500);
    if (room > 0 && ink.width * size > room) size = room / ink.width;
    if (tall > 0 && ink.height * size > tall) size = tall / ink.height;
    values["size"] = fmt::format("{:.2f}", size);
    values["middle"] = fmt::format("{:.2f}", ink.middle * size);
    values["aside"] = fmt::format("{:.2f}", ink.aside * size);
    Scope inner{&values, &scope, nullptr};
    nodes(out, node, inner);
}

void Pieces::nature(std::string& out, std::string_view kind, const pugi::xml_node& node,
                    const Scope& scope) const {
    const Values given = attributes(node, scope);
    const std::vector<std::string> lines = drawNature(
        kind, [&](std::string_view name, double fallback) { return numberOf(given, name, fallback); });
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const double tone = static_cast<double>(i) / std::max<double>(1, lines.size() - 1.0);
        Values values{{"line", lines[i]}, {"tone", fmt::format("{:.2f}", tone)}};
        Scope inner{&values, &scope, nullptr};
        nodes(out, node, inner);
    }
}

// Ours come before those of the set.
void Pieces::emblem(std::string& out, const Values& values, const Scope& scope) const {
    const std::string& name = values.at("name");
    const double size = numberOf(values, "size", 32), x = numberOf(values, "x", 0),
                 y = numberOf(values, "y", 0);
    out += fmt::format("<g transform=\"translate({:.2f},{:.2f}) scale({:.4f})\">", x - size / 2, y - size / 2,
                       size / 32);
    if (const auto own = pieces_.find("emblem_" + name); own != pieces_.end())
        piece(out, own->second, {}, &scope, nullptr);
    else if (const auto found = emblems_.find(name); found != emblems_.end())
        out += found->second;
    else
        throw TemplateError(fmt::format("no emblem \"{}\"", name));
    out += "</g>";
}
