// The catalogue of the content host. Whatever it says, no file name leaves the host's folder, and what an
// asset needs is found in the end.
#include <cstdlib>

#include "base/json.h"
#include "engine/content_catalogue.h"

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    try {
        const auto catalogue = engine::ContentCatalogue::parse(text, [](const std::string&) {});
        for (const std::string key : {"a", "b", "UI"}) {
            const engine::ContentEntry* entry = catalogue.find(key);
            if (entry && (entry->file.starts_with('/') || entry->file.find("../") == 0 || entry->size < 0))
                std::abort();
            catalogue.withNeeds({key, "a"});
        }
    } catch (const DocumentError&) {  // how it says no
    }
    return 0;
}
