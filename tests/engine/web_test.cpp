#include "engine/web.h"

#include <future>

#include "engine/curl_transport.h"
#include "engine/parts.h"
#include "outside_fixture.h"

using namespace engine;

namespace {

class WebTest : public OutsideTest {
protected:
    WebTest() : host(folder + "certificates") {
        start();
        settings().setText("caFile", host.caFile());
    }
    HttpsHost host;
};

void sendTo(const std::string& place, httplib::Response& response) {
    response.status = 302;
    response.set_header("Location", place);
}

}  // namespace

TEST_F(WebTest, AFormArrivesInTheGivenOrderWithItsHeaders) {
    host.on("/form", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content(request.get_header_value("X-Method") + "|" + request.body, "text/plain");
    });
    const WebReply reply =
        resultOf(postForm(host.address() + "/form", {{"token", "fb:a b"}, {"data", "x-_=&+ü"}, {"empty", ""}},
                          {{"X-Method", "POST"}, {"X-Bad", "1\r\nX-Method: stolen"}}));
    EXPECT_TRUE(reply.ok) << reply.error;
    EXPECT_EQ(reply.status, 200);
    EXPECT_EQ(reply.body, "POST|token=fb%3Aa%20b&data=x-_%3D%26%2B%C3%BC&empty=");
}

TEST_F(WebTest, AnEmptyBodyIsAGoodReply) {
    host.serve("/empty", "");
    const WebReply reply = resultOf(getUrl(host.address() + "/empty"));
    EXPECT_TRUE(reply.ok);
    EXPECT_EQ(reply.body, "");
}

// Whatever the other side does wrong, the reply is a failure with a reason and without a body.
TEST_F(WebTest, BadRepliesFail) {
    HttpsHost stranger(folder + "others");  // with an authority that nobody trusts
    stranger.serve("/page", "hello");
    host.serve("/page", "hello");
    host.on("/error", [](const auto&, auto& response) {
        response.status = 500;
        response.set_content("oops", "text/plain");
    });
    host.on("/to-http", [](const auto&, auto& response) { sendTo("http://127.0.0.1/page", response); });
    host.on("/to-file", [](const auto&, auto& response) { sendTo("file:///etc/passwd", response); });
    host.on("/to-itself", [](const auto&, auto& response) { sendTo("/to-itself", response); });
    host.on("/short", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content_provider(1000, "text/plain",
                                      [&request](std::size_t, std::size_t, httplib::DataSink& sink) {
                                          sink.write("only this", 9);
                                          HttpsListener::cut(request);
                                          return false;
                                      });
    });
    writeFile(folder + "outside.txt", "secret");
    const std::string own = host.address();
    const std::string port = own.substr(own.rfind(':'));
    for (const std::string& url :
         {own + "/none", own + "/error", own + "/to-http", own + "/to-file", own + "/to-itself",
          own + "/short", stranger.address() + "/page", "http://127.0.0.1" + port + "/page",
          std::string("https://127.0.0.1:1/"), std::string("ftp://127.0.0.1/"), std::string("nonsense"),
          "file://" + folder + "outside.txt", "file://" + folder + "packaged/../outside.txt"}) {
        const WebReply reply = resultOf(getUrl(url));
        EXPECT_FALSE(reply.ok) << url;
        EXPECT_NE(reply.error, "") << url;
        EXPECT_EQ(reply.body, "") << url;
    }
    EXPECT_TRUE(resultOf(getUrl(own + "/page")).ok) << "the connection is good after all these";
}

TEST_F(WebTest, NoLogLineTellsWhatWasSentOrCameBack) {
    host.on("/error", [](const auto&, auto& response) {
        response.status = 500;
        response.set_content("hush5", "text/plain");
    });
    keepLogLines(true);
    const std::string url = host.address() + "/error?token=hush1";
    EXPECT_FALSE(resultOf(postForm(url, {{"data", "hush2"}}, {{"X-Key", "hush3"}})).ok);
    EXPECT_FALSE(resultOf(getUrl("https://ann:hush4@127.0.0.1:1/a#hush1")).ok);
    EXPECT_FALSE(resultOf(getUrl("http://127.0.0.1/a?hush1")).ok);
    std::string log;
    for (const std::string& line : takeLogLines()) log += line + "\n";
    keepLogLines(false);
    EXPECT_NE(log.find("/error"), std::string::npos);
    EXPECT_EQ(log.find("hush"), std::string::npos) << log;
}

TEST_F(WebTest, APackagedFileCanBeAskedForLikeAPage) {
    writeFile(folder + "packaged/page.txt", "hello");
    EXPECT_EQ(resultOf(getUrl("file://" + folder + "packaged/page.txt")).body, "hello");
}

// Also when it is small on its way: documents come packed.
TEST_F(WebTest, AReplyThatIsTooLargeIsCutOff) {
    for (const char* type : {"image/png", "application/json"}) {
        host.on("/large", [type](const httplib::Request& request, httplib::Response& response) {
            EXPECT_EQ(request.get_header_value("Accept-Encoding"), "gzip");
            response.set_content(std::string(200000, 'x'), type);
        });
        const auto ask = [this](std::int64_t largest) {
            return resultOf(webTransport().send({.url = host.address() + "/large", .largestBody = largest}));
        };
        EXPECT_EQ(ask(100000).error, "the reply is too large") << type;
        EXPECT_EQ(ask(200000).body.size(), 200000u) << type;
    }
}

// The player's own files need it.
TEST_F(WebTest, ADownloadLeavesRoomOnTheDisk) {
    host.serve("/large", std::string(200000, 'x'));
    const auto download = [this](std::int64_t leavesFree) {
        return resultOf(webTransport().send(
            {.url = host.address() + "/large", .toFile = folder + "large", .leavesFree = leavesFree}));
    };
    EXPECT_TRUE(download(1).ok);
    EXPECT_EQ(readFile(folder + "large").size(), 200000u);
    EXPECT_EQ(download(std::int64_t{1} << 60).error, "the disk is full");
    EXPECT_EQ(readFile(folder + "large").size(), 0u);
}

TEST_F(WebTest, WhatIsPostedStillGoesOutWhenTheGameQuits) {
    std::atomic<int> arrived = 0;
    host.on("/sync", [&](const auto&, auto&) {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        ++arrived;
    });
    bool called = false;
    postForm(host.address() + "/sync", {{"chips", "5"}}).then([&](const WebReply&) { called = true; });
    engine.reset();
    EXPECT_EQ(arrived, 1);
    EXPECT_FALSE(called);
}

// The server may have booked what it received: sending it once more would count it twice.
TEST_F(WebTest, AFormIsNeverSentTwice) {
    host.serve("/first", "");
    EXPECT_TRUE(resultOf(postForm(host.address() + "/first", {})).ok);  // leaves a connection behind
    host.on("/lost", [](const httplib::Request& request, auto&) { HttpsListener::cut(request); });
    EXPECT_FALSE(resultOf(postForm(host.address() + "/lost", {{"delta", "5"}})).ok);
    EXPECT_EQ(host.requests("/lost"), 1);
}

// Hosts close connections that rest for a few seconds, all those of a burst at once.
TEST_F(WebTest, AskingAgainAfterAPauseWorks) {
    host.on("/picture",
            [](const auto&, auto&) { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
    const auto askForMany = [this] {
        std::vector<WebRequest> requests;
        for (int i = 0; i < 12; ++i) requests.push_back(getUrl(host.address() + "/picture"));
        for (const WebRequest& request : requests) {
            waitFor([&] { return request.isDone(); });
            EXPECT_TRUE(request.result().ok) << request.result().error;
        }
    };
    askForMany();
    std::this_thread::sleep_for(std::chrono::milliseconds(5300));
    askForMany();
}

// A start asks step by step: each of them would else wait the whole time for the same host, and for ever for
// one that sends a letter now and then.
TEST_F(WebTest, AHostThatSaysNextToNothingIsGivenUpAndNotWaitedForAsLongAgain) {
    std::promise<void> end;
    const std::shared_future<void> ended = end.get_future().share();
    host.on("/silent", [ended](const auto&, auto&) { ended.wait(); });
    host.on("/dripping", [ended](const auto&, auto& response) {
        response.set_content_provider(1000000, "text/plain", [ended](auto, auto, httplib::DataSink& sink) {
            return ended.wait_for(std::chrono::milliseconds(200)) == std::future_status::timeout &&
                   sink.write("x", 1);
        });
    });
    hasVirtualClock = false;
    for (const char* path : {"/silent", "/dripping"}) {
        Owed owed;
        start(std::make_unique<CurlTransport>(owed, 3));
        settings().setText("caFile", host.caFile());
        std::vector<double> waits;
        for (int i = 0; i < 2; ++i) {
            const auto begin = std::chrono::steady_clock::now();
            EXPECT_TRUE(resultOf(getUrl(host.address() + path), 600).isSilent) << path;
            waits.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        }
        EXPECT_GE(waits[0], 3) << path;
        EXPECT_LT(waits[1], waits[0]) << path;
        engine.reset();
    }
    end.set_value();
}

TEST_F(WebTest, ManyRequestsRunAtOnceAndEachIsAnsweredOnce) {
    host.on("/slow", [](const auto&, auto& response) {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        response.set_content("done", "text/plain");
    });
    int answers = 0;
    for (int i = 0; i < 60; ++i)
        getUrl(host.address() + "/slow").then([&](const WebReply& reply) { answers += reply.ok; });
    waitFor([&] { return answers == 60; }, 5);
    for (int i = 0; i < 10; ++i) frame();
    EXPECT_EQ(answers, 60);
}

TEST_F(WebTest, NothingIsCalledForAnOwnerThatIsGone) {
    host.serve("/page", "hello");
    int calls = 0;
    {
        Scope dialog;
        getUrl(host.address() + "/page").then(dialog, [&](const WebReply&) { ++calls; });
    }
    bool other = false;
    getUrl(host.address() + "/page").then([&](const WebReply&) { other = true; });
    waitFor([&] { return other && host.requests("/page") == 2; });
    for (int i = 0; i < 10; ++i) frame();
    EXPECT_EQ(calls, 0);
}
