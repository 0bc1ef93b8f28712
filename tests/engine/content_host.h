#pragma once
// A content host without a network: a catalogue of what it holds, and the files.
#include <fstream>
#include <map>
#include <string>

#include "base/cipher.h"
#include "base/json.h"
#include "engine/content.h"
#include "engine/stage.h"
#include "engine/web.h"

struct ContentHost {
    struct File {
        std::string body, kind = "text";
    };
    std::map<std::string, File> files;  // by content key

    // The engine's transport must ask `reply` by now.
    void open(engine::AutoPlayer& player) const {
        engine::content().setCatalogue("https://content.test/c", "catalog.json");
        const auto ready = engine::content().initialise();
        player.waitFor("the catalogue", [&] { return ready.isDone(); });
    }
    void reply(const engine::WebCall& call, const engine::WebRequest& request) const {
        const std::string name = call.url.substr(call.url.rfind('/') + 1);
        const auto found = files.find(name);
        std::string body = name == "catalog.json" ? catalogue()
                           : found == files.end() ? ""
                                                  : found->second.body;
        const bool ok = !body.empty();
        if (ok && !call.toFile.empty())
            std::ofstream(call.toFile, std::ios::binary) << std::exchange(body, "");
        engine::deliver([=] { request.finish({ok, ok ? 200 : 404, body, ok ? "" : "not found"}); });
    }

private:
    std::string catalogue() const {
        Json assets = Json::object();
        for (const auto& [key, file] : files)
            assets[key] = {{"kind", file.kind},
                           {"file", key},
                           {"size", file.body.size()},
                           {"sha256", sha256Hex(file.body)}};
        return compactJson({{"version", 1}, {"assets", assets}});
    }
};
