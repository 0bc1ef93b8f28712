#pragma once
// Draws the pictures that a build asks for, on all cores, and only those whose drawing changed. What was
// drawn before is remembered beside the pictures, and in a cache that several build folders may share.
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "base/json.h"
#include "draw.h"
#include "pieces.h"

// One piece on a picture; placed and scaled as a whole.
struct Layer {
    std::string piece;
    Values values;
    double x = 0, y = 0, scale = 1;
    double width = 0, height = 0;  // above 0: drawn alone, in a picture of this size around x,y
};

struct Picture {
    std::string file;  // below the output folder, ends in .png, .jpg or .webp
    std::vector<Layer> layers;
    Values values;  // for all layers and for the shared colours
    double width = 0, height = 0;
    double scale = 2;
    int smooth = 1;
    bool isGround = false;
};

class Studio {
public:
    Studio(const Pieces& pieces, std::string outputFolder, std::string cacheFolder);  // cache: may be empty

    void add(Picture picture) { pictures_.push_back(std::move(picture)); }

    // Draws what is new or changed, removes pictures that nobody asks for any more. Names all that cannot be
    // drawn in one error.
    void drawAll();
    std::size_t pictureCount() const { return pictures_.size(); }
    std::size_t renewedCount() const { return renewed_; }  // drawn, or taken from the cache

private:
    void draw(const Picture& picture);
    Drawing drawingOf(const Picture& picture) const;
    std::string document(const std::string& body, const Values& common, double width, double height) const;
    void removeLeftOvers();

    const Pieces& pieces_;
    std::string folder_, cache_;
    std::vector<Picture> pictures_;
    std::map<std::string, std::string> before_, now_;  // file: fingerprint of its drawing
    std::size_t renewed_ = 0;
    std::string faults_;
    std::mutex lock_;  // of now_, renewed_ and faults_
};

// Runs `job` for 0 to count - 1 on all cores; the first error is thrown again here.
void onAllCores(std::size_t count, const std::function<void(std::size_t)>& job);
