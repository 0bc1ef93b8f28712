#pragma once
// Moving effects, from the scores in content/art/effects.json to the files that the game plays: a composition
// with a key for each frame in which something changes, and the files of its particles. README.md there tells
// how a score is written.
#include "base/json.h"
#include "build.h"
#include "studio.h"

// The letters and words that the scores show, as recipes for the kit's pictures.
Json effectPictures(const Json& scores);
// The sheets of pictures that motion files move; those files lie in content/packaged/VFXAssets.
void addEffectSheets(Studio& studio, const BuildFolders& folders, const Json& scores, const Values& values);
// `pictures`: all recipes of the kit, which tell how large a picture is.
void writeEffects(const BuildFolders& folders, const Json& scores, const Json& pictures);
