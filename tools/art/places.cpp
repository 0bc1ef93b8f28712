#include "places.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "kit.h"

namespace {

bool holds(const Json& list, const Json& wanted) {
    return std::find(list.begin(), list.end(), wanted) != list.end();
}

// Machines that share a place take turns with its hours, and every second one has it as in a mirror. The
// first one's index lets places begin differently.
std::size_t turnAt(const std::string& place, int index, const Json& recipes) {
    const Json machines = readList(recipes.at("places"), place, Json::array());
    const auto found = std::find(machines.begin(), machines.end(), index);
    if (found == machines.end()) return static_cast<std::size_t>(index);
    return machines[0].get<std::size_t>() + static_cast<std::size_t>(found - machines.begin());
}

// The lobby's two rooms: the one in the order of unlocking, the other with the newest machine first.
std::array<std::vector<const Machine*>, 2> rooms(const std::vector<Machine>& machines) {
    std::array<std::vector<const Machine*>, 2> rooms;
    for (const Machine& machine : machines)
        if (machine.isOpen()) rooms[machine.isClassic].push_back(&machine);
    for (auto& room : rooms)
        std::ranges::sort(room, {}, [](const Machine* machine) {
            return machine->isClassic
                       ? std::pair(readInt(machine->row, "requiredPlayerLevel", 1), machine->index)
                       : std::pair(0, -machine->index);
        });
    return rooms;
}

}  // namespace

std::string placeOf(const Machine& machine, const Json& recipes) {
    for (const auto& [place, machines] : recipes.at("places").items())
        if (holds(machines, machine.index)) return place;
    return machine.values.at("scene");
}

Values valuesInPlace(const Machine& machine, const Json& recipes, bool later) {
    const std::string place = placeOf(machine, recipes);
    const std::size_t turn = turnAt(place, machine.index, recipes);
    const Json* own = findMember(recipes.at("hours"), place);
    const Json& hours = own ? *own : recipes["hours"].at("common");
    const Json& lights = recipes.at("lights");
    std::string hour = hours[turn % hours.size()];
    if (later) {
        const auto chosen = machine.values.find("hour");  // by a kind of free spins
        hour = chosen == machine.values.end() ? readText(lights.at(hour), "next") : chosen->second;
    }
    Values values = textValues(lights.at(hour));
    values["place"] = place;
    values["feast"] = readText(recipes.at("feasts"), place, "lamps");
    values["side"] = turn % 2 ? "1" : "-1";
    values["later"] = later ? "1" : "0";
    values.insert(machine.values.begin(), machine.values.end());
    return values;
}

namespace {

bool isPerson(const Json& figure) { return figure.is_string() && figure.get<std::string>().starts_with('@'); }

// A person, an animal or a thing; or three things on what carries them: ["crate", "pear", "lemon", "peach"].
Values valuesOf(const Json& figure, const Json& recipe) {
    if (figure.is_array())
        return {{"body", "stand"},
                {"stand", figure.at(0)},
                {"emblem", figure.at(1)},
                {"left", figure.at(2)},
                {"right", figure.at(3)}};
    const std::string name = figure;
    if (isPerson(figure))
        return {{"body", "person"}, {"who", name.substr(1)}, {"emblem", name}, {"shadow", ".2"}};
    Values values = textValues(readObject(recipe.at("bodies"), name, Json::object()));
    values.insert({"emblem", name});
    return values;
}

// Whatever stands there is compared, with people most of all: no parrot is as tall as its pirate.
double sizeOf(const Json& figure, const Json& other, const Json& recipe) {
    if (isPerson(figure)) return recipe.at("people");
    const double usual = recipe.at("size");
    if (figure.is_array()) return usual;
    const Json& sizes = recipe.at(isPerson(other) ? "besidePeople" : "besideOthers");
    return readDouble(sizes, figure.get<std::string>(), usual);
}

}  // namespace

// One on each side, turned to the edge of the screen. Whatever is long stands further inwards, so that the
// picture holds all of it.
std::vector<Layer> figuresOf(const Machine& machine, const Json& recipes) {
    const Json& recipe = recipes.at("figures");
    const Json* own = findMember(recipe.at("of"), std::to_string(machine.index));
    const Json& pair = own ? *own : machine.look.at("pictures");
    std::vector<Layer> figures;
    for (int i = 0; i < 2; ++i) {
        const double size = sizeOf(pair.at(i), pair.at(1 - i), recipe);
        Values values = valuesOf(pair.at(i), recipe);
        const bool isTurned = i && !holds(recipe.at("unturned"), pair.at(i));
        values.insert({{"size", fmt::format("{}", size)},
                       {"turned", isTurned ? "1" : "0"},
                       {"hover", holds(recipe.at("hovering"), pair.at(i)) ? "1" : "0"}});
        const double x = recipe.at("places")[i][0], ground = recipe.at("places")[i][1];
        const double inwards =
            isPerson(pair.at(i)) ? 0 : std::max(0.0, size - recipe.at("size").get<double>()) / 2;
        figures.push_back({"figure", std::move(values), i ? x - inwards : x + inwards, ground - size / 2, 1,
                           size * 1.5, size * 2});
    }
    return figures;
}

// Neighbours are up to three tiles apart: a row has three, and locked or favourite machines shift the others.
void checkNeighbours(const std::vector<Machine>& machines, const Json& recipes) {
    std::string faults;
    for (const std::vector<const Machine*>& room : rooms(machines))
        for (std::size_t i = 0; i < room.size(); ++i)
            for (std::size_t n = i + 1; n < std::min(i + 4, room.size()); ++n)
                if (placeOf(*room[i], recipes) == placeOf(*room[n], recipes))
                    faults += fmt::format("\n  machines {} and {}: {}", room[i]->index, room[n]->index,
                                          placeOf(*room[i], recipes));
    if (!faults.empty()) throw TemplateError("neighbours in the lobby have the same place:" + faults);
}
