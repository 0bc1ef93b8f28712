#include "kit.h"

#include <fmt/format.h>

#include "base/cipher.h"
#include "files.h"

namespace fs = std::filesystem;

namespace {

Picture kitPicture(const std::string& name, const Json& recipe, Values values) {
    Picture picture;
    picture.file = fmt::format("packaged/Sprites/{}.{}", name, readText(recipe, "format", "png"));
    picture.layers = {{readText(recipe, "piece"), {}}};
    picture.width = recipe["size"][0];
    picture.height = recipe["size"][1];
    picture.scale = readDouble(recipe, "scale", 2);
    picture.values = textValues(readObject(recipe, "values", Json::object()));
    picture.values.merge(values);
    return picture;
}

// The older names of a state are "touched", the newer "pressed"; both halves of the game ask for theirs.
void addWideButton(Json& recipes, const std::string& name, const Json& look, const Json& colours) {
    const bool older = name.find('-') != std::string::npos;
    for (const char* state : {"normal", older ? "touched" : "pressed", "disabled"}) {
        const bool normal = state == std::string_view("normal"),
                   greyed = state == std::string_view("disabled");
        const Json& colour = colours.at(greyed ? "grey" : look[0].get<std::string>());
        recipes[name + (older ? "-" : "_") + state] = {{"piece", "widebutton"},
                                                       {"size", {296, 100}},
                                                       {"values",
                                                        {{"fill", colour[0]},
                                                         {"lip", colour[1]},
                                                         {"label", look[1]},
                                                         {"below", look[2]},
                                                         {"hasbelow", look[2] == "" ? "0" : "1"},
                                                         {"greyed", greyed ? "1" : "0"},
                                                         {"pressed", normal || greyed ? "0" : "1"}}}};
    }
}

// A button of the code-built screens: colour, word and size; its states go by the older names.
void addFrameButton(Json& recipes, const std::string& name, const Json& look, const Json& colours) {
    for (const char* state : {"normal", "touched", "disabled"}) {
        const Json& colour =
            colours.at(state == std::string_view("disabled") ? "grey" : look[0].get<std::string>());
        recipes[name + "-" + state] = {{"piece", "wordbutton"},
                                       {"size", look[2]},
                                       {"values",
                                        {{"fill", colour[0]},
                                         {"lip", colour[1]},
                                         {"label", look[1]},
                                         {"pressed", state == std::string_view("touched") ? "1" : "0"}}}};
    }
}

// One picture for each entry of "each": its name ends in the entry's, and the entry's values are added.
void addSeries(Json& recipes, const std::string& name, const Json& series) {
    for (const auto& [ending, values] : series["each"].items()) {
        Json& recipe = recipes[name + ending] = series;
        recipe.erase("each");
        recipe["values"].update(values);
    }
}

// Buttons, round buttons and icons differ in a word or two: their recipes are made from one-line lists.
Json allRecipes(const Json& kit) {
    Json recipes = kit["pictures"];
    for (const auto& [name, look] : kit["buttons"].items())
        for (bool pressed : {false, true})
            recipes[fmt::format("button_{}{}", name, pressed ? "_pressed" : "")] = {
                {"piece", "button"},
                {"size", {100, 62}},
                {"border", {24, 27, 24, 27}},
                {"values", {{"fill", look[0]}, {"lip", look[1]}, {"pressed", pressed ? "1" : "0"}}}};
    for (const auto& [name, look] : kit["wide"].items()) addWideButton(recipes, name, look, kit["buttons"]);
    for (const auto& [name, look] : kit["frameButtons"].items())
        addFrameButton(recipes, name, look, kit["buttons"]);
    for (const auto& [name, series] : kit["series"].items()) addSeries(recipes, name, series);
    for (const auto& [name, look] : kit["signs"].items())
        for (bool pressed : {false, true}) {
            const Json& colour = kit["buttons"][look[0].get<std::string>()];
            recipes[name + (pressed ? "_pressed" : "")] = {{"piece", "round"},
                                                           {"size", {74, 74}},
                                                           {"values",
                                                            {{"fill", colour[0]},
                                                             {"lip", colour[1]},
                                                             {"sign", look[1]},
                                                             {"pressed", pressed ? "1" : "0"}}}};
        }
    for (const auto& [name, emblem] : kit["icons"].items())
        recipes[name] = {{"piece", "icon"}, {"size", {96, 96}}, {"values", {{"emblem", emblem}}}};
    return recipes;
}

}  // namespace

Values textValues(const Json& document) {
    Values values;
    for (const auto& [key, value] : document.items())
        if (!value.is_structured()) values[key] = textForm(value).value_or("");
    return values;
}

void addKit(Studio& studio, const BuildFolders& folders, const Json& kit) {
    Json list = Json::object();
    const Json recipes = allRecipes(kit);
    for (const auto& [name, recipe] : recipes.items()) {
        studio.add(kitPicture(name, recipe, textValues(kit["values"])));
        Json& entry = list["Sprites/" + name] = {{"density", readDouble(recipe, "scale", 2)}};
        if (recipe.contains("border")) entry["border"] = recipe["border"];
    }
    for (const auto& [name, picture] : kit["sameAs"].items())
        list["Sprites/" + name] = {{"sameAs", "Sprites/" + picture.get<std::string>()}};
    writeIfChanged(folders.output + "/packaged/pictures.json", indentedJson(list));
}

void packFonts(const BuildFolders& folders) {
    Json fonts = parseObject(readFile(folders.content + "/art/fonts.json"));
    std::string target = folders.output + "/packaged/Fonts/";
    for (const auto& [name, file] : fonts["files"].items())
        writeIfChanged(target + name,
                       readFile(folders.packages + "/@expo-google-fonts/" + file.get<std::string>()));
    for (const auto& [name, file] : fonts["licences"].items())  // they travel with the typefaces
        writeIfChanged(target + name,
                       readFile(folders.packages + "/@expo-google-fonts/" + file.get<std::string>()));
    const Json& styles = fonts["styles"];
    for (const auto& [name, style] : styles.items())  // a text: the same as that one
        writeIfChanged(target + name + ".json",
                       indentedJson(style.is_string() ? styles.at(style.get<std::string>()) : style));
}

void packTexts(const BuildFolders& folders) {
    fs::path source = folders.content + "/packaged";
    for (const auto& entry : fs::recursive_directory_iterator(source))
        if (entry.is_regular_file())
            writeIfChanged(folders.output + "/packaged/" + fs::relative(entry.path(), source).string(),
                           readFile(entry.path()));
    std::string data = compactJson(parseObject(readFile(folders.output + "/game_data.json")));
    writeIfChanged(folders.output + "/packaged/defaultGameData.txt", Encryption().packDocument(data));
}
