#include "sheet_source.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <sstream>

#include "art/files.h"
#include "base/random.h"
#include "machines/spin/classic.h"
#include "machines/spin/family.h"

namespace {

using Strip = std::vector<std::string>;

// The same on every machine that builds.
std::uint64_t seedOf(const std::string& text) {
    std::uint64_t seed = 14695981039346656037u;
    for (const unsigned char sign : text) seed = (seed ^ sign) * 1099511628211u;
    return seed;
}

// "3 3 2 1 1", or one number for all reels.
std::vector<int> numbers(const Json& text, std::size_t count) {
    std::istringstream words(text.get<std::string>());
    std::vector<int> values;
    for (int value; words >> value;) values.push_back(value);
    if (values.size() == 1) values.resize(count, values[0]);
    if (values.size() != count || !words.eof())
        throw DocumentError(
            fmt::format("\"{}\" is no number for each of {} reels", text.get<std::string>(), count));
    return values;
}

bool isClose(const std::vector<Strip>& blocks, std::size_t at, std::size_t distance) {
    const std::size_t count = blocks.size();
    for (std::size_t step = 1; step <= distance && step < count; ++step)
        if (blocks[(at + step) % count][0] == blocks[at][0] ||
            blocks[(at + count - step) % count][0] == blocks[at][0])
            return true;
    return false;
}

// Equal symbols stand apart, the rarest furthest: two scatters do not share a window. "stacks" say which
// symbols stand in rows of their own.
Strip arrange(const std::vector<std::pair<std::string, int>>& counts, const Json& stacks, int rows,
              std::uint64_t seed) {
    std::vector<Strip> blocks;
    for (const auto& [symbol, count] : counts) {
        const int height = readInt(stacks, symbol, 1);
        for (int left = count; left > 0; left -= height) blocks.emplace_back(std::min(left, height), symbol);
    }
    auto distance = [&](const Strip& block) -> std::size_t {
        const auto equal =
            std::count_if(blocks.begin(), blocks.end(), [&](auto& one) { return one[0] == block[0]; });
        return blocks.size() / equal > 8 ? rows : 1;
    };
    Random random(seed);
    for (std::size_t i = blocks.size(); i > 1; --i)
        std::swap(blocks[i - 1], blocks[random.randomInt(0, static_cast<int>(i))]);
    for (int round = 0; round < 200; ++round) {
        bool isGood = true;
        for (std::size_t i = 0; i < blocks.size(); ++i) {
            if (!isClose(blocks, i, distance(blocks[i]))) continue;
            isGood = false;
            std::swap(blocks[i], blocks[random.randomInt(0, static_cast<int>(blocks.size()))]);
        }
        if (isGood) break;
    }
    Strip strip;
    for (const Strip& block : blocks) strip.insert(strip.end(), block.begin(), block.end());
    return strip;
}

Json strips(const SheetSource& source, const std::string& key, WindowSize window) {
    const Json& counts = source.document.at(key);
    const Json stacks = readObject(source.document, "stacks", Json::object());
    Json strips = Json::array();
    for (int reel = 0; reel < window.reels; ++reel) {
        std::vector<std::pair<std::string, int>> own;
        for (const auto& [symbol, text] : counts.items())
            own.emplace_back(symbol, numbers(text, window.reels)[reel]);
        strips.push_back(
            arrange(own, stacks, window.rows, seedOf(fmt::format("{} {} {}", source.name, key, reel))));
    }
    return strips;
}

// Numbers that people like to read: 12 and 25, but neither 26 nor 17.
int niceNumber(double value) {
    if (value < 10) return std::max(1, static_cast<int>(std::lround(value)));
    constexpr double nice[] = {10, 12, 15, 18, 20, 25, 30, 35, 40, 45, 50, 60, 70, 80, 90, 100};
    const double scale = std::pow(10, std::floor(std::log10(value)) - 1);
    const double* best =
        std::ranges::min_element(nice, {}, [&](double one) { return std::abs(one * scale - value); });
    return static_cast<int>(std::lround(*best * scale));
}

// "20 60 200" for three, four and five; "2: 5 20 60 200" begins with two.
Json pays(const std::string& text, double unit) {
    std::istringstream words(text);
    int count = 3;
    if (const std::size_t colon = text.find(':'); colon != std::string::npos) {
        count = std::stoi(text);
        words.ignore(static_cast<std::streamsize>(colon) + 1);
    }
    Json row = Json::object();
    for (double pay; words >> pay; ++count) row[std::to_string(count)] = niceNumber(pay * unit);
    return row;
}

// The first symbols get a little more and the last a little less: equal pays would all change to the next
// pleasant number at once, and no unit would bring the return near what it should be.
Json payTable(const SheetSource& source, const std::string& prefix) {
    const Json& written = source.document.at("paytable");
    const double step = .1 / std::max<double>(1, written.size());
    double more = 1.05;
    Json table = Json::object();
    for (const auto& [symbol, text] : written.items()) {
        table[prefix + symbol] = pays(text.get<std::string>(), source.unit * more);
        more -= step;
    }
    return table;
}

Json classicPars(const SheetSource& source, const std::string& key) {
    Json reels = Json::object();
    for (const auto& [symbol, text] : source.document.at(key).items()) {
        const std::vector<int> counts = numbers(text, classicReels);
        for (int reel = 0; symbol == "Bonus" && reel < classicReels; ++reel) {
            std::vector<int> own(classicReels);
            own[reel] = counts[reel];
            reels[classicSymbolName(PClassic_SymbolIDs_New::BONUS, reel)] = own;
        }
        if (symbol != "Bonus") reels["Symbol." + symbol] = counts;
    }
    return {{"xpm", 1}, {"payTable", payTable(source, "Symbol.")}, {"reels", reels}};
}

// What a live event may name: the same machine, whose treasure lands twice as often.
Json withTwiceTheTreasure(Json pars) {
    for (Json& weight : pars["reels"]["Symbol.Treasure0"]) weight = 2 * weight.get<int>();
    return pars;
}

bool isOfSource(const std::string& key) {
    return key == "family" || key == "unit" || key == "return" || key == "stacks" || key == "lines" ||
           key == "paytable" || key == "weights";
}

// Wheel: a position is drawn as often as the weight of its symbol says.
Json weightedReels(const SheetSource& source, const Json& strips) {
    const Json& bySymbol = source.document.at("weights");
    Json weights = Json::array();
    for (std::size_t reel = 0; reel < strips.size(); ++reel) {
        Json& own = weights.emplace_back(Json::array());
        for (const Json& symbol : strips[reel])
            own.push_back(numbers(bySymbol.at(symbol.get<std::string>()), strips.size())[reel]);
    }
    return {{"symbols", strips}, {"weights", weights}};
}

// ThirdParty: all but the strips stands under "pars", and the lines in both places.
Json withPars(const Json& sheet) {
    Json whole{{"lines", sheet.at("lines")}, {"pars", Json::object()}};
    for (const auto& [key, value] : sheet.items())
        (key.starts_with("reels") ? whole : whole["pars"])[key] = value;
    return whole;
}

}  // namespace

Json readCommented(const std::string& path) try {
    return Json::parse(readFile(path), nullptr, true, true);
} catch (const Json::exception& error) {
    throw DocumentError(path + ": " + error.what());
}

SheetSource readSheetSource(const std::string& path) {
    Json document = readCommented(path);
    return {std::filesystem::path(path).stem().string(), readText(document, "family"), document,
            readDouble(document, "unit", 1)};
}

Json classicPayLines(const Json& lines) {
    constexpr int count = 20;
    return Json(lines.at("5x3").begin(), lines.at("5x3").begin() + count);
}

Json classicChoices(const SheetSource& source) {
    Json choices{{"normal", classicPars(source, "reels")}};
    if (source.family == "tumble") choices["normal_tumble"] = classicPars(source, "reels_tumble");
    if (source.family == "classic" && source.document.at("reels").contains("Treasure0"))
        choices["treasure"] = withTwiceTheTreasure(choices["normal"]);
    return choices;
}

Json makeSheet(const SheetSource& source, const Json& lines) {
    const auto family = familyFromName(source.family);
    if (!family) throw DocumentError("unknown family " + source.family);
    const WindowSize window = windowSize(*family);
    Json sheet = Json::object();
    for (const auto& [key, value] : source.document.items())
        if (!isOfSource(key)) sheet[key] = key.starts_with("reels") ? strips(source, key, window) : value;
    if (const int count = readInt(source.document, "lines", 0); count > 0) {
        const Json& all = lines.at(fmt::format("{}x{}", window.reels, window.rows));
        sheet["lines"] = Json(all.begin(), all.begin() + std::min<std::ptrdiff_t>(count, all.size()));
    }
    sheet["paytable"] = payTable(source, "");
    if (family == SlotFamily::Wheel) sheet["reels"] = weightedReels(source, sheet["reels"]);
    return family == SlotFamily::ThirdParty ? withPars(sheet) : sheet;
}
