// Machine manifests, pictures by address and downloads by label, from a host of their own.
#include "../engine/outside_fixture.h"
#include "base/cipher.h"
#include "base/json.h"
#include "core/sprite_frame_cache.h"
#include "engine/content.h"
#include "net/machine_manifest.h"
#include "net/remote_content_downloader.h"
#include "net/remote_content_loader.h"
#include "net/sprite_downloader.h"

namespace {

// Assets are gathered with offer() and made known by open(), so an asset must be offered before
// the catalogue goes out. Files outside the catalogue can be served later too.
class ContentRequests : public OutsideTest {
protected:
    void offer(const std::string& key, const std::string& body, const std::string& label = "UI") {
        // Size and hash are taken from the body itself, so what is offered passes the check on
        // arrival.
        catalogue["assets"][key] = {{"kind", "text"},
                                    {"file", key},
                                    {"size", body.size()},
                                    {"sha256", sha256Hex(body)},
                                    {"labels", {label}}};
        host.serve("/content/" + key, body);
    }
    void open() {
        host.serve("/content/catalog.json", compactJson(catalogue));
        start();
        settings().setText("caFile", host.caFile());
        content().setCatalogue(host.address() + "/content", "catalog.json");
        EXPECT_TRUE(resultOf(content().initialise()));
    }
    HttpsHost host{folder + "certificates"};
    Json catalogue = {{"version", 1}, {"assets", Json::object()}};
};

}  // namespace

TEST_F(ContentRequests, EachMachineGetsItsOwnManifest) {
    // A key carries the machine's number plus one: machine 30 finds 31_manifest, 149 finds
    // 150_asset-data, and 1 finds 2_manifest, which is empty. Machine 5 has no entry at all, and
    // must be answered like machine 1.
    offer("31_manifest", R"({"slotBgAsset":"thirty"})");
    offer("150_asset-data", R"({"slotBgAsset":"last"})");
    offer("2_manifest", "");
    open();
    // The slash and the extension are dropped from the name.
    EXPECT_EQ(manifestKey(30, "a/b.json"), "31_ab");
    std::map<int, std::vector<std::string>> told;
    for (const int machine : {30, 149, 1, 5}) {
        // The machine is captured by value, as the answers come after the loop has ended.
        loadMachineManifest(machine, [&told, machine](const Json* manifest) {
            told[machine].push_back(manifest ? readText(*manifest, "slotBgAsset") : "none");
        });
    }
    waitFor([&] { return told.size() == 4; });
    // A few more frames give a second answer the time to show up as a second entry in its list.
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(told, (std::map<int, std::vector<std::string>>{
                        {30, {"thirty"}}, {149, {"last"}}, {1, {"none"}}, {5, {"none"}}}));
}

TEST_F(ContentRequests, APictureIsFetchedOnce) {
    open();
    host.serve("/a.png", pictureFile(3, 2));
    host.serve("/page", "<html>");
    auto& downloader = add<SpriteDownloader>(Node::create("Downloader"));
    std::string told;
    const auto ask = [&](const std::string& path, const std::string& key) {
        downloader.DownloadSprite(host.address() + path, key, [&told](const SpriteResultData& result) {
            told += result.mSprite ? "picture " : result.mError.empty() ? "nothing " : "error ";
        });
    };
    ask("/a.png", "a");
    ask("/a.png", "a");
    // A key that is still under way gets an answer with neither picture nor error, while the first
    // request stays open.
    EXPECT_EQ(told, "nothing ") << "the second is answered at once";
    waitFor([&] { return told != "nothing "; });
    ask("/a.png", "a");
    // No frame runs after the third request, so its picture must be handed over within the call,
    // from what the first one brought.
    EXPECT_EQ(told, "nothing picture picture ");
    EXPECT_EQ(host.requests("/a.png"), 1);
    EXPECT_EQ(downloader.GetSprite("a").size(), Vec2(3, 2));

    told.clear();
    ask("/page", "page");
    waitFor([&] { return !told.empty(); });
    // After a failure the key is answered at once and without a second error, so "nothing" alone
    // does not mean that a picture is on its way.
    ask("/page", "page");
    EXPECT_EQ(told, "error nothing ") << "what is no picture is no success";

    writeFile(assetFolder() + "packed.png", pictureFile(5, 5));
    Image& image = add<Image>(Node::create("Image"));
    SpriteFrameCache::SetSpriteFromKey(image, "packed.png");
    // The sprite is set some frames after the call; until then the image is plain.
    waitFor([&] { return !image.isPlain(); });
    EXPECT_EQ(image.sprite().size(), Vec2(5, 5));
    // A key that climbs out of the folder by ".." throws instead of being looked up.
    EXPECT_ANY_THROW(SpriteFrameCache::SetSpriteFromKey(image, "../secret.png"));
}

TEST_F(ContentRequests, DownloadsBringAllThatWasAskedFor) {
    offer("one", "first", "A");
    offer("two", "second", "B");
    open();
    auto& downloader = add<RemoteContentDownloader>(Node::create("Downloader"));
    std::map<std::string, std::string> told;
    // The words are strung together for each id, so an event that comes twice or in the wrong
    // order spoils the text.
    downloader.OnDownloadStarted.subscribe(
        downloader, [&](const std::string& id, const auto&) { told[id] += "started "; });
    downloader.OnDownloadComplete.subscribe(
        downloader, [&](const std::string& id, bool went) { told[id] += went ? "done" : "failed"; });
    // Either ending stops the wait, so a failure shows in the comparison and not as a time-out.
    const auto ended = [&](const std::string& id) {
        waitFor([&] { return told[id].ends_with("done") || told[id].ends_with("failed"); });
        return told[id];
    };
    const std::string first = downloader.DownloadAssets({"A"}), both = downloader.DownloadAssets({"A", "B"});
    EXPECT_NE(first, both) << "the one under way brings only A";
    // B is part of what the second download brings, so its id is returned and no third one begins.
    EXPECT_EQ(downloader.DownloadAssets({"B"}), both);
    EXPECT_EQ(ended(first), "started done");
    EXPECT_EQ(ended(both), "started done");
    // An empty id says that nothing is left to fetch; the order of the labels makes no difference.
    EXPECT_EQ(downloader.DownloadAssets({"B", "A"}), "");
    // Two downloads wanted this file at the same time, and the host was asked for it once.
    EXPECT_EQ(host.requests("/content/one"), 1);

    // A size that can't be had is a failure, and is asked for again.
    const std::string unknown = downloader.DownloadAssets({"C"});
    // No "started" comes before it, as the failure lies in finding the size.
    EXPECT_EQ(ended(unknown), "failed");
    EXPECT_NE(downloader.DownloadAssets({"C"}), "");

    std::optional<bool> required;
    downloader.CheckDownloadRequired({"A"}, [&](bool is) { required = is; });
    // No frame runs in between, so the answer must come within the call; the optional tells "no"
    // from no answer.
    EXPECT_EQ(required, false);
}

TEST(RemoteContentLoader, Sizes) {
    // Units go by 1024: 1536 / 1024 is 1.5, and a whole number is shown without a decimal. TB is
    // the last unit, so 2^51 bytes give 2^51 / 2^40 = 2048 of them.
    EXPECT_EQ(RemoteContentLoader::GetReadableSize(1536), "1.5 KB");
    EXPECT_EQ(RemoteContentLoader::GetReadableSize(90 << 20), "90 MB");
    EXPECT_EQ(RemoteContentLoader::GetReadableSize(std::int64_t{1} << 51), "2048 TB");
}
