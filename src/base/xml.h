#pragma once
// XML as the content brings it. A document type is accepted, nothing is fetched or expanded for it.
#include <pugixml.hpp>
#include <string_view>

#include "base/json.h"

// Error (DocumentError) on malformed text.
pugi::xml_document parseXml(std::string_view text);

// Attributes and text-only children both become `name: text`; one child is a value, repeated ones a list in
// file order; member order is kept, every "@" removed, in values too; all scalars are text.
Json xmlToJson(std::string_view text);
