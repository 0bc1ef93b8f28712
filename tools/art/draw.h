#pragma once
// SVG text to picture files.
#include <string>
#include <vector>

// Drawn alone and laid over what is there. The converter needs memory and time for the whole picture at each
// shadow or glow, so large pictures are made of small ones.
struct Island {
    std::string svg;
    double x = 0, y = 0, width = 0, height = 0;
};

struct Drawing {
    std::string svg;               // a whole document
    double width = 0, height = 0;  // in the units of the screen
    double scale = 2;              // pixels for each unit
    int smooth = 1;  // drawn so many times larger and scaled down, where clip paths show their steps
    std::vector<Island> islands = {};
    int quality = 85;       // of a JPEG or WebP
    bool isGround = false;  // nothing may shine through: an error otherwise
};

// Tells the text shaper where our display fonts are. Before the first drawing, once.
void useFonts(const std::string& packagesFolder, const std::string& workFolder);

// By the name's end ".png", ".jpg" or ".webp". Safe to call from many threads.
void drawToFile(const Drawing& drawing, const std::string& path);

// Finished WebP pictures side by side on a dark ground, each as large as its room allows; an empty path
// leaves a gap.
struct PlacedPicture {
    std::string path;
    double x, y, width, height;
};
void placePictures(const std::vector<PlacedPicture>& pictures, double width, double height,
                   const std::string& path);

// Of a text one unit high: its ink. `middle` is how far its middle lies above the line it stands on, `aside`
// how far right of the middle of the room that the letters take: a long tail reaches out of it.
struct TextSize {
    double width = 0, height = 0, middle = 0, aside = 0;
};
TextSize measureText(const std::string& text, const std::string& family, bool bold);
