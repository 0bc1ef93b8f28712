#pragma once
// What the content host keeps for one machine: pictures, documents and the template that starts it.
#include "catalogue.h"
#include "machines.h"
#include "moves.h"
#include "studio.h"

// The window of a machine's reels.
struct Cells {
    double width, height, gap;
    int reels, rows;
};
Cells cellsOf(const Machine& machine, const Json& recipes);

// Registry machines name frame and title in their art; a classic one finds the frame in its template, too.
std::string classicFrame(const Machine& machine);
std::string classicTitle(const Machine& machine);

class MachinePictures {
public:
    // Recipes: content/art/machine.json; rules: rules.json beside it.
    MachinePictures(Studio& studio, Catalogue& catalogue, const Json& recipes, const Json& rules,
                    const Moves& moves)
        : studio_(studio), catalogue_(catalogue), recipes_(recipes), rules_(rules), moves_(moves) {}

    void addShared(const Values& standard);  // what all machines use
    void add(const Machine& machine);

private:
    void addTile(const Machine& machine);
    void addSymbols(const Machine& machine);
    void addParts(const Machine& machine, const std::string& key, std::vector<Layer> parts,
                  const Cells& cell);
    void addArt(const Machine& machine, const ArtPiece& piece);
    void addDocuments(const Machine& machine);
    void addTemplate(const Machine& machine);
    void add(const Machine& machine, const std::string& key, const Json& recipe, std::vector<Layer> layers,
             double width, double height, Json more = Json::object());
    void addByRole(const Machine& machine, const std::string& key, const std::string& role,
                   Values values = {});

    Studio& studio_;
    Catalogue& catalogue_;
    const Json &recipes_, &rules_;
    const Moves& moves_;
    std::vector<std::string> needs_;                  // of the machine in hand
    std::map<std::string, std::string> symbolMoves_;  // of its pictures
};
