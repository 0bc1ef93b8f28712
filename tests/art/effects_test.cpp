// Scores of effects become compositions: a key for each frame in which something changes, and none besides.
#include "art/effects.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "art/files.h"
#include "base/xml.h"

namespace {

const Json pictures = parseJson(R"({"dot": {"size": [40, 20]}})");

Json written(const std::string& layer) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "effects-test";
    writeEffects({.output = folder},
                 {{"particles", Json::object()},
                  {"effects", {{"jump", {{"seconds", .1}, {"layers", parseJson("[" + layer + "]")}}}}}},
                 pictures);
    const Json document = xmlToJson(readFile(folder / "packaged/Effects/jump.xml"));
    std::filesystem::remove_all(folder);
    return document.at("composition");
}

std::string keysOf(const Json& layer, const std::string& type) {
    std::string keys;
    for (const Json& property : asList(layer.at("group").at("property"))) {
        if (property.at("type") != type) continue;
        for (const Json& frame : asList(property.at("frame")))
            keys += readText(frame, "index") + ":" + readText(frame, "value") + " ";
    }
    return keys;
}

}  // namespace

TEST(Scores, HaveKeysOnlyWhereSomethingChanges) {
    const Json layer = written(R"({"picture": "dot", "at": [-683, 384], "turn": "i * 9 + 60 * t",
                    "scale": [[0, 1], [0.05, 1], [0.0667, [2, 0.5], "linear"]]})")
                           .at("layer");
    EXPECT_EQ(layer.at("source").at("width"), "80");
    EXPECT_EQ(keysOf(layer, "Position"), "0:0.0,0.0 ");
    EXPECT_EQ(keysOf(layer, "Rotation"), "0:0.00 1:1.00 2:2.00 3:3.00 4:4.00 5:5.00 ");
    EXPECT_EQ(keysOf(layer, "Scale"), "0:100.0,100.0 4:199.8,50.1 5:200.0,50.0 ");
}

TEST(Scores, HaveTheTopmostLayerLastAndTheirCopiesLater) {
    const Json layers =
        written(R"({"picture": "dot", "count": 2, "stagger": 0.05, "scale": [[0, 0], [0.01, 1]]},
                   {"throw": "sparks", "picture": "dot", "when": [0.05]})")
            .at("layer");
    ASSERT_EQ(layers.size(), 3);
    EXPECT_EQ(layers[0].at("name"), "PARTICLE_sparks_dot");
    EXPECT_EQ(keysOf(layers[0], "Opacity"), "0:0 3:100 4:0 ");
    EXPECT_EQ(keysOf(layers[1], "Scale"), "0:0.0,0.0 4:100.0,100.0 ");
    EXPECT_EQ(keysOf(layers[2], "Scale"), "0:0.0,0.0 1:100.0,100.0 ");
}

TEST(Scores, ShadeAndShakeTheScene) {
    const Json layers = written(R"({"shade": "#102030", "alpha": [[0, 0], [0.05, 0.5, "linear"]]},
                                   {"shake": [0, -12], "when": [0.05]})")
                            .at("layer");
    EXPECT_EQ(layers[0].at("shake"), "0,-24");
    EXPECT_EQ(keysOf(layers[0], "Opacity"), "0:0 3:100 4:0 ");
    EXPECT_EQ(layers[1].at("shade"), "#102030");
    EXPECT_EQ(keysOf(layers[1], "Alpha"), "0:0 1:17 2:33 3:50 ");
}

TEST(Scores, SayWhatTheyLack) {
    EXPECT_THROW(written(R"({"picture": "none"})"), std::exception);
    EXPECT_THROW(written(R"({"picture": "dot", "turn": "speed * t"})"), std::exception);
}
