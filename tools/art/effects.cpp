#include "effects.h"

#include <fmt/format.h>

#include <cmath>
#include <map>
#include <pugixml.hpp>
#include <sstream>

#include "draw.h"
#include "expression.h"
#include "files.h"
#include "fx/tweenfunc.h"
#include "kit.h"

namespace {

constexpr int framesPerSecond = 60;
constexpr double screenWidth = 1366, screenHeight = 768;
constexpr double toolPixels = 2;  // compositions are twice as large as the screen

const std::map<std::string, float (*)(float)> eases{
    {"linear", CC::tweenfunc::linear},    {"in", CC::tweenfunc::cubicEaseIn},
    {"out", CC::tweenfunc::cubicEaseOut}, {"inout", CC::tweenfunc::sineEaseInOut},
    {"back", CC::tweenfunc::backEaseOut}, {"bounce", CC::tweenfunc::bounceEaseOut}};

// One picture on its way through the effect.
struct Actor {
    std::string picture, name;
    double width = 0, height = 0;
    int number = 0;    // among its copies
    double delay = 0;  // seconds by which its times are later
    double left = 0;   // of a letter: how far from the middle of its word
};

class Score {
public:
    Score(const Json& scores, const Json& pictures) : scores_(scores), pictures_(pictures) {}

    std::string write(const std::string& name, const Json& effect) {
        seconds_ = readDouble(effect, "seconds");
        frames_ = int(std::lround(seconds_ * framesPerSecond));
        pugi::xml_document document;
        composition_ = document.append_child("composition");
        composition_.append_attribute("name") = name.c_str();
        composition_.append_attribute("width") = screenWidth * toolPixels;
        composition_.append_attribute("height") = screenHeight * toolPixels;
        composition_.append_attribute("duration") = seconds_;
        composition_.append_attribute("framerate") = framesPerSecond;
        for (const Json& layer : effect.at("layers")) addLayers(layer);
        std::ostringstream text;
        document.save(text, " ", pugi::format_indent | pugi::format_no_declaration);
        return text.str();
    }

private:
    // The files have the topmost layer first, the scores the lowest one.
    pugi::xml_node newLayer(const char* type, const std::string& name) {
        pugi::xml_node layer = composition_.prepend_child("layer");
        layer.append_attribute("type") = type;
        layer.append_attribute("index") = ++layers_;
        layer.append_attribute("name") = name.c_str();
        layer.append_attribute("enabled") = "true";
        return layer;
    }

    void addLayers(const Json& layer) {
        if (layer.contains("throw")) return addParticles(layer);
        if (layer.contains("shake")) return addShake(layer);
        if (layer.contains("shade")) return addShade(layer);
        if (layer.contains("word")) return addWord(layer);
        const std::string picture = readText(layer, "picture");
        const int copies = readInt(layer, "count", 1);
        for (int i = 0; i < copies; ++i)
            addPicture(layer, actor(picture, i, readDouble(layer, "stagger", 0) * i));
    }

    Actor actor(const std::string& picture, int number, double delay) const {
        if (!pictures_.contains(picture)) throw TemplateError("effects: no picture \"" + picture + "\"");
        const Json& size = pictures_.at(picture).at("size");
        return {picture, picture, size[0], size[1], number, delay, 0};
    }

    void addWord(const Json& layer) {
        const std::string word = readText(layer, "word"), style = readText(layer, "style");
        const Json& look = scores_.at("letters").at(style);
        const double size = readDouble(look, "size");
        const auto widthOf = [&](const std::string& text) {
            return measureText(text, readText(look, "font", "Lilita One"), false).width * size;
        };
        const double spacing = readDouble(look, "spacing", 0), last = double(word.size() - 1);
        int number = 0;
        for (std::size_t i = 0; i < word.size(); ++i) {
            if (word[i] == ' ') continue;
            Actor letter =
                actor(fmt::format("{}_{}", style, word[i]), number, readDouble(layer, "stagger", 0) * number);
            letter.left = widthOf(word.substr(0, i + 1)) - widthOf(word.substr(i, 1)) / 2 -
                          widthOf(word) / 2 + spacing * (double(i) - last / 2);
            addPicture(layer, letter);
            ++number;
        }
    }

    void addPicture(const Json& recipe, const Actor& actor) {
        pugi::xml_node layer = newLayer("Footage", actor.name);
        if (readBool(recipe, "matte", false)) layer.append_attribute("istrkmatte") = "true";
        pugi::xml_node source = layer.append_child("source");
        source.append_attribute("path") = (actor.picture + ".png").c_str();
        source.append_attribute("width") = actor.width * toolPixels;
        source.append_attribute("height") = actor.height * toolPixels;
        pugi::xml_node group = layer.append_child("group");
        group.append_attribute("name") = "Transform";
        if (recipe.contains("anchor")) {
            addTrack(group, "Anchor_Point", recipe.at("anchor"), actor, [&](double x, double y) {
                return fmt::format("{:.1f},{:.1f}", x * actor.width * toolPixels,
                                   (1 - y) * actor.height * toolPixels);
            });
        }
        const Json middle = {0, 0}, whole = 1, upright = 0;
        addTrack(group, "Position", recipe.contains("at") ? recipe.at("at") : middle, actor,
                 [&](double x, double y) {
                     return fmt::format("{:.1f},{:.1f}", (screenWidth / 2 + actor.left + x) * toolPixels,
                                        (screenHeight / 2 - y) * toolPixels);
                 });
        addTrack(group, "Scale", recipe.contains("scale") ? recipe.at("scale") : whole, actor,
                 [](double x, double y) { return fmt::format("{:.1f},{:.1f}", x * 100, y * 100); });
        addTrack(group, "Rotation", recipe.contains("turn") ? recipe.at("turn") : upright, actor,
                 [](double x, double) { return fmt::format("{:.2f}", x); });
        addAlpha(group, recipe, actor);
    }

    void addAlpha(pugi::xml_node group, const Json& recipe, const Actor& actor) {
        if (!recipe.contains("alpha")) return;
        addTrack(group, "Alpha", recipe.at("alpha"), actor,
                 [](double x, double) { return fmt::format("{:.0f}", x * 100); });
    }

    // A colour over the whole screen, whatever shape that has.
    void addShade(const Json& recipe) {
        pugi::xml_node layer = newLayer("Solid", "Shade");
        layer.append_attribute("shade") = readText(recipe, "shade").c_str();
        layer.append_attribute("width") = 2 * screenWidth * toolPixels;
        layer.append_attribute("height") = 2 * screenHeight * toolPixels;
        pugi::xml_node group = layer.append_child("group");
        group.append_attribute("name") = "Transform";
        addKey(newTrack(group, "Position"), 0,
               fmt::format("{},{}", screenWidth / 2 * toolPixels, screenHeight / 2 * toolPixels));
        addAlpha(group, recipe, {});
    }

    void addShake(const Json& recipe) {
        const Json& way = recipe.at("shake");
        pugi::xml_node layer = newLayer("Solid", "Shake");
        layer.append_attribute("shake") =
            fmt::format("{},{}", way[0].get<double>() * toolPixels, way[1].get<double>() * toolPixels)
                .c_str();
        for (const char* side : {"width", "height"}) layer.append_attribute(side) = 2;
        pugi::xml_node group = layer.append_child("group");
        group.append_attribute("name") = "Transform";
        addMoments(group, recipe.at("when"));
    }

    void addParticles(const Json& recipe) {
        pugi::xml_node layer = newLayer(
            "Solid", fmt::format("PARTICLE_{}_{}", readText(recipe, "throw"), readText(recipe, "picture")));
        for (const char* side : {"width", "height"}) layer.append_attribute(side) = 2;
        pugi::xml_node group = layer.append_child("group");
        group.append_attribute("name") = "Transform";
        addTrack(group, "Position", recipe.contains("at") ? recipe.at("at") : Json{0, 0}, {},
                 [](double x, double y) {
                     return fmt::format("{:.1f},{:.1f}", (screenWidth / 2 + x) * toolPixels,
                                        (screenHeight / 2 - y) * toolPixels);
                 });
        addMoments(group, recipe.at("when"));
    }

    // Seconds at which something happens.
    static void addMoments(pugi::xml_node group, const Json& when) {
        pugi::xml_node track = newTrack(group, "Opacity");
        addKey(track, 0, "0");
        for (const Json& time : when) {
            const int frame = int(std::lround(time.get<double>() * framesPerSecond));
            addKey(track, frame, "100");
            addKey(track, frame + 1, "0");
        }
    }

    static pugi::xml_node newTrack(pugi::xml_node group, const char* type) {
        pugi::xml_node track = group.append_child("property");
        track.append_attribute("type") = type;
        return track;
    }
    static void addKey(pugi::xml_node track, int frame, const std::string& value) {
        pugi::xml_node key = track.append_child("frame");
        key.append_attribute("index") = frame;
        key.append_attribute("value") = value.c_str();
    }

    template <class Write>
    void addTrack(pugi::xml_node group, const char* type, const Json& course, const Actor& actor,
                  Write write) {
        const pugi::xml_node track = newTrack(group, type);
        std::string last;
        for (int frame = 0; frame < frames_; ++frame) {
            const auto [x, y] = valueAt(course, double(frame) / framesPerSecond - actor.delay, actor);
            std::string value = write(x, y);
            if (value != last) addKey(track, frame, value);
            last = std::move(value);
        }
    }

    using Pair = std::pair<double, double>;

    // A number, a sum of t and i, two of them, or a list of moments: [second, value, ease of the way there].
    Pair valueAt(const Json& course, double time, const Actor& actor) const {
        if (!course.is_array()) {
            const double both = number(course, time, actor);
            return {both, both};
        }
        if (!course[0].is_array()) return {number(course[0], time, actor), number(course[1], time, actor)};
        std::size_t next = 0;
        while (next < course.size() && course[next][0].get<double>() <= time) ++next;
        if (next == 0) return valueAt(course[0][1], time, actor);
        const Pair from = valueAt(course[next - 1][1], time, actor);
        if (next == course.size()) return from;
        const Json& goal = course[next];
        const Pair to = valueAt(goal[1], time, actor);
        const double start = course[next - 1][0], end = goal[0];
        const std::string ease = goal.size() > 2 ? goal[2].get<std::string>() : "inout";
        const double part = eases.at(ease)(float((time - start) / (end - start)));
        return {std::lerp(from.first, to.first, part), std::lerp(from.second, to.second, part)};
    }

    static double number(const Json& value, double time, const Actor& actor) {
        if (value.is_number()) return value;
        return evaluate(value.get<std::string>(), [&](std::string_view name) {
            if (name == "t") return fmt::format("{}", std::max(0., time));
            if (name == "i") return std::to_string(actor.number);
            throw TemplateError(fmt::format("effects: \"{}\" is neither t nor i", name));
        });
    }

    const Json &scores_, &pictures_;
    double seconds_ = 0;
    int frames_ = 0, layers_ = 0;
    pugi::xml_node composition_;
};

std::string particleFile(const Json& values) {
    std::string text = "<plist version=\"1.0\"><dict>\n";
    for (const auto& [key, value] : values.items())
        text += fmt::format("<key>{}</key><real>{}</real>\n", key, value.get<double>());
    return text + "</dict></plist>\n";
}

Json letterPicture(const std::string& text, const Json& look) {
    const double size = readDouble(look, "size");
    const TextSize ink = measureText(text, readText(look, "font", "Lilita One"), false);
    const double width = ink.width * size + readDouble(look, "spacing", 0) * double(text.size() - 1);
    Json values = look;
    values["text"] = text;
    return {{"piece", "effectletter"},
            {"size", {std::ceil(width + size * .36), std::ceil(ink.height * size + size * .42)}},
            {"values", values}};
}

}  // namespace

Json effectPictures(const Json& scores) {
    Json recipes = Json::object();
    for (const auto& [name, effect] : scores.at("effects").items()) {
        for (const Json& layer : effect.at("layers")) {
            if (!layer.contains("word")) continue;
            const std::string style = readText(layer, "style");
            for (const char letter : readText(layer, "word")) {
                if (letter != ' ')
                    recipes[fmt::format("{}_{}", style, letter)] =
                        letterPicture(std::string(1, letter), scores.at("letters").at(style));
            }
        }
    }
    for (const auto& [name, word] : scores.at("words").items())
        recipes[name] =
            letterPicture(readText(word, "text"), scores.at("letters").at(readText(word, "style")));
    return recipes;
}

void addEffectSheets(Studio& studio, const BuildFolders& folders, const Json& scores, const Values& values) {
    for (const auto& [name, parts] : scores.at("sheets").items()) {
        const std::string file = "packaged/VFXAssets/" + name + "-SpriteSheet-hd";
        Picture sheet{file + ".png", {}, values, 0, 0, 1};
        std::string frames;
        for (const auto& [part, recipe] : parts.items()) {  // side by side
            const double width = recipe.at("size")[0], height = recipe.at("size")[1];
            Values own = textValues(readObject(recipe, "values", Json::object()));
            own["width"] = fmt::format("{}", width);
            own["height"] = fmt::format("{}", height);
            sheet.layers.push_back({readText(recipe, "piece"), own, sheet.width, 0});
            frames += fmt::format(
                "<key>{0}-{1}.png</key><dict><key>frame</key><string>{{{{{2},0}},{{{3},{4}}}}}</string>"
                "<key>offset</key><string>{{0,0}}</string><key>rotated</key><false/>"
                "<key>sourceSize</key><string>{{{3},{4}}}</string></dict>\n",
                name, part, sheet.width, width, height);
            sheet.width += width;
            sheet.height = std::max(sheet.height, height);
        }
        writeIfChanged(folders.output + "/" + file + ".plist",
                       "<plist version=\"1.0\"><dict><key>frames</key><dict>\n" + frames +
                           "</dict><key>metadata</key><dict><key>format</key><integer>2</integer></dict>"
                           "</dict></plist>\n");
        studio.add(std::move(sheet));
    }
}

void writeEffects(const BuildFolders& folders, const Json& scores, const Json& pictures) {
    const std::string target = folders.output + "/packaged/Effects/";
    for (const auto& [name, values] : scores.at("particles").items())
        writeIfChanged(target + name + ".plist", particleFile(values));
    for (const auto& [name, effect] : scores.at("effects").items())
        writeIfChanged(target + name + ".xml", Score(scores, pictures).write(name, effect));
}
