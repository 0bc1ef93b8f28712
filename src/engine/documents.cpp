#include "engine/documents.h"

#include "engine/background.h"
#include "engine/errors.h"

namespace engine {

Pending<std::shared_ptr<Json>> readListAside(std::string document, std::string key) {
    const Pending<std::shared_ptr<Json>> list;
    workers().run([list, document = std::move(document), key = std::move(key)]() -> Workers::Result {
        try {
            auto read = std::make_shared<Json>(readList(parseObject(document), key, Json::array()));
            return [list, read] { list.finish(read); };
        } catch (const DocumentError& error) {
            return [list, reason = std::string(error.what())] {
                log(LogLevel::warning, reason);
                list.finish(nullptr);
            };
        }
    });
    return list;
}

}  // namespace engine
