// Downloaded sprite sheets: whatever the property list says, no frame reaches beyond the picture. Tables of
// cells as well: what is written reads back the same.
#include <cstdlib>

#include "core/sprite_frame_cache.h"
#include "engine/errors.h"
#include "reserve/serialization_utils.h"

namespace {

void readSheet(std::string_view text) {
    static const Sprite picture = Sprite::fromPixels(8, 8, std::vector<std::uint32_t>(64, 0xff0000ff), {});
    SpriteFrameCache cache;
    cache.addSpriteFramesWithFile(text, picture, "sheet");
    cache.removeSpriteFramesFromFile("sheet");
}

// A cell of quotes alone loses one of them, by the rules of this form.
bool isOnlyQuotes(const std::string& cell) {
    return !cell.empty() && cell.find_first_not_of('"') == std::string::npos;
}

void readTable(std::string_view text) {
    std::vector<CsvRow> rows = SerializationUtils::ParseCSV(text);
    for (CsvRow& row : rows) {
        row.emplace_back("end");  // an empty last cell at the end of the text can't be told from none
        for (std::string& cell : row) {
            if (isOnlyQuotes(cell)) cell.clear();
        }
    }
    if (SerializationUtils::ParseCSV(SerializationUtils::WriteCSV(rows)) != rows) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    setLogOn(false);
    if (size == 0) return 0;
    const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
    try {
        data[0] % 2 ? readSheet(text) : readTable(text);
    } catch (const DocumentError&) {
    } catch (const std::out_of_range&) {  // a frame that leaves the picture
    }
    return 0;
}
