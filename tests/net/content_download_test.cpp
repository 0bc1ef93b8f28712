// The content system against a host that cuts, lies and comes back.
#include "engine/content.h"
#include "net/net_fixture.h"

namespace {

using Reply = Misbehaviour::Reply;

// Each line is its own offset times 7919, beginning 0, 15838, 63352, so a piece that is lost,
// repeated or misplaced changes the text and its hash.
std::string textOf(std::size_t size) {
    std::string text;
    while (text.size() < size) text += std::to_string(text.size() * 7919) + "\n";
    return text.substr(0, size);
}

}  // namespace

class ContentDownload : public NetTest {
protected:
    // One asset "big", whose file the host may misbehave with.
    void publish(const std::string& text, const std::string& hashedText) {
        // The size is that of `text` but the hash that of `hashedText`; if the two differ, the
        // host's file is whole and still fails its check.
        const Json asset = {{"kind", "text"},
                            {"file", "big.txt"},
                            {"size", text.size()},
                            {"sha256", sha256Hex(hashedText)},
                            {"labels", {"UI"}}};
        write("host/content/big.txt", text);
        write("host/content/catalog.json", compactJson({{"version", 1}, {"assets", {{"big", asset}}}}));
        options.misbehaviour = [this](std::string_view path) {
            if (path != "/content/big.txt") return Misbehaviour();
            ++requests;
            // The test may change the plans while the server runs, so both sides take the lock.
            // Plans are used up from the front, one for each request of the file; with none left
            // it is served as it should be.
            const std::lock_guard lock(planMutex);
            if (plans.empty()) return Misbehaviour();
            const Misbehaviour plan = plans.front();
            plans.erase(plans.begin());
            return plan;
        };
        begin();
        engine::content().setCatalogue("https://" + server->host() + "/content", "catalog.json");
        EXPECT_TRUE(resultOf(engine::content().initialise()));
    }

    // Waits for the end, not for success, so the callers look at `succeeded` themselves.
    engine::DownloadState downloadAll() {
        const engine::Download download = engine::content().download({"UI"});
        EXPECT_TRUE(runUntil([&] { return download.state().done; }));
        return download.state();
    }

    std::mutex planMutex;
    std::vector<Misbehaviour> plans;
    std::atomic<int> requests = 0;
};

TEST_F(ContentDownload, SurvivesThreeCutConnectionsWithoutStartingOver) {
    const std::string text = textOf(400000);
    for (int i = 0; i < 3; ++i) plans.push_back({Reply::Cut, 0, 100000});
    publish(text, text);
    EXPECT_EQ(resultOf(engine::content().missingBytes({"UI"})), 400000);
    while (!downloadAll().succeeded) ASSERT_LT(requests, 10);
    // Had any attempt begun anew, a fourth cut-free request could not have been the last.
    EXPECT_EQ(requests, 4);
    const engine::Asset asset = resultOf(engine::content().load("big", engine::AssetKind::text));
    ASSERT_TRUE(asset.text());
    // A plain comparison keeps a failure from printing 400000 characters twice.
    EXPECT_TRUE(*asset.text() == text);
    EXPECT_EQ(resultOf(engine::content().missingBytes({"UI"})), 0);
}

TEST_F(ContentDownload, AFileThatFailsItsHashIsNeverUsed) {
    publish(textOf(5000), textOf(5000) + "x");
    EXPECT_FALSE(downloadAll().succeeded);
    EXPECT_FALSE(resultOf(engine::content().load("big", engine::AssetKind::text)).ok);
    // All 5000 bytes are still owed, so what failed the check is not counted as present.
    EXPECT_EQ(resultOf(engine::content().missingBytes({"UI"})), 5000);
}

TEST_F(ContentDownload, APageInPlaceOfAFileIsRefusedAndTheNextTryWorks) {
    const std::string text = textOf(5000);
    // There must be more pages than the first download has tries. If they ran out within it, the
    // real file would come and the download could succeed.
    plans = std::vector<Misbehaviour>(20, {Reply::HtmlPage});
    publish(text, text);
    EXPECT_FALSE(downloadAll().succeeded);
    {
        // The server may be reading the plans at this moment.
        const std::lock_guard lock(planMutex);
        plans.clear();
    }
    EXPECT_TRUE(downloadAll().succeeded);
}
