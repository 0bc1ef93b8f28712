#pragma once
// The packaged pictures and fonts, which every screen around the machines is made of.
#include "build.h"
#include "studio.h"

// Adds the pictures of content/art/kit.json and writes packaged/pictures.json.
void addKit(Studio& studio, const BuildFolders& folders, const Json& kit);

// Copies the typefaces and writes one description for each style of content/art/fonts.json.
void packFonts(const BuildFolders& folders);

// Copies content/packaged and makes the enciphered game data.
void packTexts(const BuildFolders& folders);

Values textValues(const Json& document);  // every scalar member as text
