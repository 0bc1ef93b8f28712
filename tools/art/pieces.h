#pragma once
// Our drawings are SVG with named pieces in it. A piece is an element of content/art/pieces/*.xml; its
// attributes are its parameters with their defaults, its children what it draws. "<k:box width='90'/>" inside
// a drawing puts the piece "box" there. Built in beside the pieces:
//   <k:emblem name x y size/>            an emblem of the open set or of emblems.xml, centred; "=7" is
//                                        the numeral, "@pirate" the bust of one of characters.xml
//   <k:repeat name="i" count="12">…      its children once for each i from 0
//   <k:if test="{level}">…               unless the test is 0 or empty
//   <k:fit text room tall size family weight>…  gives its children the largest {size} up to this one at which
//   the
//                                        text fits, and {middle}, how far its middle lies above its line
//   <k:ridge seed top height wave rough from to>…  gives its children {line}, the path of a skyline
//   <k:leaves seed x y wide high count size>…      draws its children for each {tone} from 0, dark, to 1,
//   <k:grass seed left right y count high thick>…  with the {line} of all strokes of that tone
//   <k:piece name="plate_{shape}" …/>    a piece whose name is only known here;
//                                        with "optional" there may be none
//   <k:children/>                        what stands inside the element that placed the piece
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/json.h"
#include "expression.h"

using Values = std::map<std::string, std::string, std::less<>>;

class Pieces {
public:
    // The folder of the piece files and the emblem package's icon file.
    Pieces(const std::string& folder, const std::string& emblemFile);

    bool has(std::string_view name) const { return pieces_.contains(std::string(name)); }
    bool hasEmblem(std::string_view name) const;  // or person, or numeral

    // The SVG text of one piece with these parameters. Safe to call from many threads.
    std::string draw(std::string_view piece, const Values& values) const;

private:
    struct Scope {
        const Values* values;
        const Scope* outer;              // where the placing element stands
        const pugi::xml_node* children;  // of the placing element
    };
    void piece(std::string& out, const pugi::xml_node& body, const Values& given, const Scope* outer,
               const pugi::xml_node* children) const;
    void nodes(std::string& out, const pugi::xml_node& parent, const Scope& scope) const;
    void node(std::string& out, const pugi::xml_node& node, const Scope& scope) const;
    void plain(std::string& out, const pugi::xml_node& node, const Scope& scope) const;
    void special(std::string& out, std::string_view name, const pugi::xml_node& node,
                 const Scope& scope) const;
    void figure(std::string& out, const pugi::xml_node& node, const Scope& scope) const;
    void children(std::string& out, const Scope& scope) const;
    void repeat(std::string& out, const pugi::xml_node& node, const Scope& scope) const;
    void fit(std::string& out, const pugi::xml_node& node, const Scope& scope) const;
    void nature(std::string& out, std::string_view kind, const pugi::xml_node& node,
                const Scope& scope) const;
    void emblem(std::string& out, const Values& values, const Scope& scope) const;
    Values attributes(const pugi::xml_node& node, const Scope& scope) const;
    std::string find(std::string_view name, const Scope& scope) const;

    std::vector<std::unique_ptr<pugi::xml_document>> documents_;
    std::unordered_map<std::string, pugi::xml_node> pieces_;
    std::unordered_map<std::string, std::string> emblems_;
};
