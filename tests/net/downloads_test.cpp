/*
 * Sends the game's own URL requests to a local HTTPS server and compares the JSON that the game is
 * handed. The server and the engine must be running before a request is made, and answers arrive
 * only while frames run, so a helper steps the engine until the callback has come and returns its
 * document. Pictures go another way: their callback is tied to an image, which may be destroyed
 * before the answer.
 */
#include "core/game_controller.h"
#include "engine/graphics.h"
#include "engine/node.h"
#include "net/net_fixture.h"
#include "net/url_request.h"

class Downloads : public NetTest {
protected:
    void beginWithController() {
        write("packaged/CommonURL_SwitchDC.json", "{}");
        begin();
        add<GameController>(Node::create("GameController"));
    }
    std::string address(const std::string& file) const { return "https://" + server->host() + "/" + file; }

    // The result's document; `progress` collects what was reported on the way.
    Json download(URLRequest::Download what, std::vector<Json>* progress = nullptr) {
        // Tells "no answer yet" from an answer that is an empty document.
        std::optional<Json> result;
        std::function<void(const std::string&)> report;
        if (progress) report = [=](const std::string& text) { progress->push_back(parseObject(text)); };
        URLRequest::downloadAssetFromURL(
            std::move(what), [&](const std::string& text) { result = parseObject(text); }, report);
        EXPECT_TRUE(runUntil([&] { return result.has_value(); }));
        return result.value_or(Json());
    }
};

TEST_F(Downloads, FilesComeAsBase64OrToTheirPath) {
    write("host/a/b.bin", std::string("\0\xff", 2));
    beginWithController();
    // An empty path asks for the data in memory: the bytes 00 FF become "AP8=". The query is no
    // part of the reported file name.
    const Json inMemory = download({address("a/b.bin?x=1"), "", 5});
    EXPECT_EQ(inMemory,
              Json({{"data", "AP8="}, {"callerInfo", {{"assetFileName", "b.bin"}, {"callerData", 5}}}}));

    // The folder "new" does not exist yet, so the download has to make it.
    const std::string path = (folder / "device/new/place.bin").string();
    std::vector<Json> progress;
    EXPECT_EQ(download({address("a/b.bin"), path}, &progress).at("callerInfo").at("targetFilePath"), path);
    EXPECT_EQ(readFile(path), std::string("\0\xff", 2));
    ASSERT_FALSE(progress.empty());
    EXPECT_FALSE(progress.front().contains("downloadProgress"));
}

TEST_F(Downloads, FailuresSaySoAndLeaveNoFile) {
    write("host/b.bin", "x");
    beginWithController();
    const Json failed = {{"status", "FAILED_MSG"}};
    const std::string path = (folder / "device/place.bin").string();
    EXPECT_EQ(download({address("missing.bin"), path}), failed);
    EXPECT_FALSE(fileExists(path));
    // The file is there, but plain http is refused.
    EXPECT_EQ(download({"http://" + server->host() + "/b.bin", ""}), failed);
    // A file stands where a folder would be needed, so the target can't be written although the
    // host has the data.
    write("device/file", "");
    EXPECT_EQ(download({address("b.bin"), (folder / "device/file/below.bin").string()}), failed);
}

TEST_F(Downloads, APictureComesToItsImageUnlessThatIsGone) {
    beginWithController();
    Image& image = add<Image>(Node::create("image"));
    int calls = 0;
    bool hasPicture = true;
    const auto take = [&](Image&, const Sprite& picture) {
        ++calls;
        hasPicture = static_cast<bool>(picture);
    };
    // A picture that can't be had is still answered, with an empty sprite.
    URLRequest::getImage(address("missing.png"), image, take);
    EXPECT_TRUE(runUntil([&] { return calls == 1; }));
    EXPECT_FALSE(hasPicture);

    URLRequest::getImage(address("missing.png"), image, take);
    destroy(image.node());
    bool isAnswered = false;
    // A second request for the same address measures the wait: once it is answered, the one for
    // the destroyed image has had its time too.
    getPicture(address("missing.png")).then([&](const Sprite&) { isAnswered = true; });
    EXPECT_TRUE(runUntil([&] { return isAnswered; }));
    EXPECT_EQ(calls, 1);
}
