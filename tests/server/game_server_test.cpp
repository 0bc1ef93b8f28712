#include <arpa/inet.h>
#include <fmt/format.h>

#include <chrono>
#include <thread>

#include "server/server_fixture.h"

namespace {

using Reply = Misbehaviour::Reply;

// A connection that says nothing by itself.
class Socket {
public:
    explicit Socket(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        if (::connect(number_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
            throw std::runtime_error("the server takes no connection");
    }
    Socket(Socket&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    ~Socket() {
        if (number_ >= 0) ::close(number_);
    }
    int number() const { return number_; }

private:
    int number_ = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};

// All that comes back for a request until the server ends the connection. The form travels by itself, as that
// of a browser does: what came with the rest would be read at once.
std::string exchange(int port, const std::string& head, const std::string& form) {
    const Socket socket(port);
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_client_method()),
                                                                    SSL_CTX_free);
    const std::unique_ptr<SSL, decltype(&SSL_free)> connection(SSL_new(context.get()), SSL_free);
    SSL_set_fd(connection.get(), socket.number());
    SSL_connect(connection.get());
    for (const std::string* part : {&head, &form})
        SSL_write(connection.get(), part->data(), static_cast<int>(part->size()));
    std::string received;
    char bytes[4096];
    for (int count = 0; (count = SSL_read(connection.get(), bytes, sizeof bytes)) > 0;)
        received.append(bytes, static_cast<std::size_t>(count));
    return received;
}

}  // namespace

TEST_F(ServerTest, AGuestsStartIsAnsweredInWireOrder) {
    write("host/prod/content/RemoteConfig.json",
          R"({"machinesToLock":{},"assetCatalogInfo":[{"catalogVersion":3,"URLInfo_Prod":{"URL":"x"}}]})");
    start();
    const Json device = {
        {"deviceType", "iPhone"}, {"osType", "ios"}, {"clientVersion", "1.0"}, {"mobileID", "d"}};
    Json mobile = device;
    mobile["mobileData"] = {{"playerData", {{"level", 1}, {"chips", 100000}}}};

    EXPECT_EQ(reply("/ia/ios_update_mobile_data", {}, mobile), Json::object());
    const std::string packed = readText(reply("/ia/ios_versioned_content", {}, mobile), "game_data");
    EXPECT_EQ(parseObject(Encryption().decryptAndBase64DecodeString(packed)), parseObject(sampleGameData));
    EXPECT_EQ(reply("/ia/ios_live_ops_and_news_feed_data", {}, device).at("live_ops_events"), Json::array());
    EXPECT_EQ(reply("/ia/ios_gen2_slot_machines_data", {}, device).at("gen2_slot_machines"),
              parseObject(sampleGameData).at("gen2SlotMachines"));
    const Json jackpots = reply("/ia/ios_get_current_progressive_jackpot_data", {}, device).at("pj_data");
    EXPECT_EQ(jackpots.at("values").at("mega.silver"), 1000000);
    EXPECT_EQ(jackpots.at("values").at("ProgressiveJackpot.one"), 100000);

    const Json config = parseObject(get("/prod/content/RemoteConfig.json")->body);
    const Json& catalogue = config.at("assetCatalogInfo")[0];
    EXPECT_EQ(catalogue.at("URLInfo_Prod").at("URL"), "https://" + server->host() + "/content");
    EXPECT_EQ(catalogue.at("catalogVersion"), 3);
}

TEST_F(ServerTest, KeepsItsCertificate) {
    start();
    const auto readCertificate = [&] {
        std::ifstream file(server->caFile());
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string first = readCertificate();
    start();
    EXPECT_EQ(readCertificate(), first);
    EXPECT_TRUE(get("/nothing"));

    for (const char* file : {"data/server.pem", "data/players.sqlite", "data/players.sqlite-wal"}) {
        const auto mode = std::filesystem::status(folder / file).permissions();
        EXPECT_EQ(mode, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write) << file;
    }
}

TEST_F(ServerTest, OnlyItsOwnAuthorityIsTrustedAndADamagedCertificateIsReplaced) {
    start();
    httplib::SSLClient stranger("127.0.0.1", server->port());
    stranger.enable_server_certificate_verification(true);
    EXPECT_EQ(stranger.Get("/").error(), httplib::Error::SSLServerVerification);

    write("data/server.pem", "damaged");
    start();
    EXPECT_TRUE(get("/nothing"));
}

// Clients look at it anew with each request, and the clock may be set in between.
TEST_F(ServerTest, ItsCertificateHoldsWhateverTheClockSays) {
    start();
    for (const char* name : {"data/server.pem", "data/server-ca.pem"}) {
        std::FILE* file = std::fopen((folder / name).c_str(), "r");
        X509* certificate = PEM_read_X509(file, nullptr, nullptr, nullptr);
        std::fclose(file);
        for (std::time_t now : {315'532'800L, 16'725'225'600L}) {  // in 1980 and 2500
            EXPECT_LT(X509_cmp_time(X509_get0_notBefore(certificate), &now), 0);
            EXPECT_GT(X509_cmp_time(X509_get0_notAfter(certificate), &now), 0);
        }
        X509_free(certificate);
    }
}

// Made by an earlier version while the device's clock ran ahead.
TEST_F(ServerTest, ACertificateThatIsNotYetValidIsReplaced) {
    start();
    std::FILE* file = std::fopen((folder / "data/server.pem").c_str(), "r+");
    X509* certificate = PEM_read_X509(file, nullptr, nullptr, nullptr);
    EVP_PKEY* key = PEM_read_PrivateKey(file, nullptr, nullptr, nullptr);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 3600);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    X509_sign(certificate, key, EVP_sha256());
    std::rewind(file);
    PEM_write_X509(file, certificate);
    PEM_write_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr);
    std::fclose(file);
    std::filesystem::copy_file(folder / "data/server.pem", folder / "data/server-ca.pem",
                               std::filesystem::copy_options::overwrite_existing);
    X509_free(certificate);
    EVP_PKEY_free(key);

    start();
    EXPECT_TRUE(get("/nothing"));
}

TEST_F(ServerTest, APortServesOneServer) {
    start();
    GameServerOptions second = options;
    second.port = server->port();
    EXPECT_THROW(GameServer{second}, std::runtime_error);
}

TEST_F(ServerTest, FilesComeWholeAndInRanges) {
    std::string bytes;
    for (int i = 0; i < 300000; ++i) bytes += static_cast<char>(i * 31 >> 3);
    write("host/content/a b.bin", bytes);
    write("host/content/empty.json", "");
    start();
    const auto whole = get("/content/a%20b.bin");
    EXPECT_EQ(whole->status, 200);
    EXPECT_TRUE(whole->body == bytes);
    EXPECT_EQ(get("/content/empty.json")->status, 200);

    struct Case {
        const char* range;
        int status;
        std::size_t from, length;
    };
    for (const auto& [range, status, from, length] : {Case{"bytes=0-9", 206, 0, 10},
                                                      {"bytes=299000-", 206, 299000, 1000},
                                                      {"bytes=299990-400000", 206, 299990, 10},
                                                      {"bytes=-5", 206, 299995, 5},
                                                      {"bytes=-999999", 206, 0, 300000},
                                                      {"bytes=300000-", 416, 0, 0},
                                                      {"bytes=0-1,5-6", 416, 0, 0},
                                                      {"bytes=99999999999999999999-", 416, 0, 0}}) {
        const auto part = get("/content/a%20b.bin", {{"Range", range}});
        ASSERT_TRUE(part) << range;
        EXPECT_EQ(part->status, status) << range;
        if (status == 206) {
            EXPECT_TRUE(part->body == bytes.substr(from, length)) << range;
            const std::string last = std::to_string(from + length - 1);
            EXPECT_EQ(part->get_header_value("Content-Range"),
                      "bytes " + std::to_string(from) + "-" + last + "/300000");
        }
    }
}

TEST_F(ServerTest, NoPathLeadsOutOfTheContentFolder) {
    write("secret.txt", "secret");
    write("host/.hidden", "secret");
    write("host/ok.txt", "fine");
    start();
    EXPECT_EQ(get("/ok.txt")->body, "fine");
    for (const std::string& path :
         {std::string("/../secret.txt"), std::string("/%2e%2e/secret.txt"), std::string("/..%2fsecret.txt"),
          std::string("/a/../../secret.txt"), std::string("/..%5csecret.txt"), std::string("/.hidden"),
          std::string("//") + (folder / "secret.txt").string(), std::string("/ok.txt%00.png"),
          std::string("/"), std::string("/") + std::string(5000, 'a')}) {
        const auto result = get(path);
        ASSERT_TRUE(result) << path;
        EXPECT_GE(result->status, 400) << path;
        EXPECT_EQ(result->body.find("secret"), std::string::npos) << path;
    }
}

TEST_F(ServerTest, RefusesBadFormsAndServesOn) {
    start();
    const std::string form = "application/x-www-form-urlencoded";
    const std::string list = Encryption().encryptAndBase64EncodeString("[1]");
    const std::string deep = Encryption().encryptAndBase64EncodeString(std::string(100000, '['));
    struct Case {
        std::string path, body, type;
        int status;
    };
    for (const auto& [path, body, type, status] :
         {Case{"/corvel/ia/ios_versioned_content", "data=%zz", form, 400},
          {"/corvel/ia/ios_versioned_content", "data=%4", form, 400},
          {"/corvel/ia/ios_versioned_content", "data=***", form, 400},
          {"/corvel/ia/ios_versioned_content", "data=AAAA", form, 400},
          {"/corvel/ia/ios_versioned_content", "data=" + list, form, 400},
          {"/corvel/ia/ios_versioned_content", "data=" + deep, form, 400},
          {"/corvel/ia/ios_versioned_content", "{}", "application/json", 415},
          {"/corvel/ia/ios_versioned_content", "--x\r\n", "multipart/form-data; boundary=x", 415},
          {"/corvel/ia/ios_versioned_content", "data=" + std::string(2 << 20, 'a'), form, 413},
          {"/corvel/ia/ios_sync", "token=fb:1", form, 404},
          {"/corvel/rest/ios_versioned_content", "", form, 404},
          {"/corvel/rest/", "", form, 404},
          {"/" + std::string(3000, 'a'), "", form, 414}}) {
        const auto result = newClient()->Post(path, body, type);
        // A client that is still sending when the answer comes may see a broken connection instead.
        if (result || status != 413) {
            ASSERT_TRUE(result) << path << " " << status;
            EXPECT_EQ(result->status, status) << path << " " << body.substr(0, 40);
        }
    }
    EXPECT_EQ(reply("/ia/ios_update_mobile_data", {}, Json::object()), Json::object());
}

// It once counted as the next one.
TEST_F(ServerTest, WhatARefusedRequestLeavesUnreadIsNoRequest) {
    write("host/ok.txt", "fine");
    options.key = "right";
    start();
    const std::string hidden = "GET /ok.txt HTTP/1.1\r\n\r\n", form = "application/x-www-form-urlencoded";
    struct Case {
        std::string start, type;
        int status;
    };
    for (const auto& [start, type, status] : {Case{"POST /" + std::string(600, 'a'), form, 414},
                                              {"POST /" + std::string(9000, 'a'), form, 414},
                                              {"POST /corvel/ia/ios_sync", "text/plain", 403},
                                              {"PUT /ok.txt", form, 404},
                                              {"GET /ok.txt", form, 200}}) {
        const std::string answer =
            exchange(server->port(),
                     fmt::format("{} HTTP/1.1\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n", start, type,
                                 hidden.size()),
                     hidden);
        EXPECT_EQ(answer.substr(0, 12), "HTTP/1.1 " + std::to_string(status)) << start.substr(0, 40);
        EXPECT_EQ(answer.find("HTTP/1.1", 1), std::string::npos) << answer;
    }
}

// Any user of this device can connect, and any page in a browser can post.
TEST_F(ServerTest, TheGamesOwnServerAnswersNobodyWithoutItsKey) {
    options.key = "right";
    start();
    const httplib::Params form{{"token", "fb:ann"}};
    struct Case {
        httplib::Headers headers;
        int status;
    };
    for (const auto& [headers, status] : {Case{{}, 403},
                                          {{{"X-Server-Key", "wrong"}}, 403},
                                          {{{"Origin", "https://example.org"}}, 403},
                                          {{{"X-Server-Key", "right"}}, 200}}) {
        const auto result = newClient()->Post("/corvel/ia/ios_live_ops_and_news_feed_data", headers, form);
        ASSERT_TRUE(result);
        EXPECT_EQ(result->status, status);
    }
}

TEST_F(ServerTest, SilentConnectionsHoldUpNobody) {
    write("host/ok.txt", "fine");
    start();
    std::vector<Socket> silent;
    for (int i = 0; i < 100; ++i) silent.emplace_back(server->port());
    const auto before = std::chrono::steady_clock::now();
    EXPECT_EQ(get("/ok.txt")->body, "fine");
    // A fraction of a second on an idle machine. Each silent one holds its thread for five.
    EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(3));
}

TEST_F(ServerTest, MisbehavesOnPurpose) {
    write("host/file.bin", std::string(100000, 'x'));
    Misbehaviour plan;
    options.misbehaviour = [&](std::string_view) { return plan; };
    start();
    const std::string right = R"({"live_ops_events":[]})";
    struct Case {
        Reply reply;
        int status;
        std::string body;
    };
    for (const auto& [kind, status, body] : {Case{Reply::AsItShould, 200, right},
                                             {Reply::Empty, 200, ""},
                                             {Reply::Twice, 200, right + right},
                                             {Reply::Half, 200, right.substr(0, 11)},
                                             {Reply::FailedText, 200, "FAILED_MSG"},
                                             {Reply::Excuse, 200, R"({"error":"busy"})"},
                                             {Reply::Error, 500, ""}}) {
        plan.reply = kind;
        const auto result = post("/ia/ios_live_ops_and_news_feed_data", {});
        ASSERT_TRUE(result) << static_cast<int>(kind);
        EXPECT_EQ(result->status, status);
        EXPECT_EQ(result->body, body);
    }
    for (const Reply kind : {Reply::NoAnswer, Reply::Lost, Reply::Cut}) {
        plan = {kind, 0, 5};
        EXPECT_FALSE(post("/ia/ios_live_ops_and_news_feed_data", {})) << static_cast<int>(kind);
    }
    plan = {Reply::Cut, 0, 60000};
    std::size_t received = 0;
    const auto result = newClient()->Get("/file.bin", [&](const char*, std::size_t length) {
        received += length;
        return true;
    });
    EXPECT_FALSE(result);
    EXPECT_EQ(received, 60000u);
}

TEST_F(ServerTest, EndsWithoutWaitingForItsClients) {
    options.misbehaviour = [](std::string_view path) {
        return Misbehaviour{Reply::AsItShould, path == "/slow" ? 60. : 0.};
    };
    start();
    const auto idle = newClient();
    EXPECT_TRUE(idle->Get("/nothing"));
    std::thread waiting([client = newClient()] { client->Get("/slow"); });
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto before = std::chrono::steady_clock::now();
    server.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(4))
        << "an idle client stays for five";
    waiting.join();
}
