#pragma once
// An engine on a folder of its own that can be killed and started again, and a small HTTPS host that answers
// it as a test wants.
#include <SDL_image.h>
#include <gtest/gtest.h>
#include <httplib.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "server/certificate.h"
#include "server/https_listener.h"

class OutsideTest : public testing::Test {
protected:
    OutsideTest() {
        char name[] = "/tmp/engine-test-XXXXXX";
        folder = std::string(mkdtemp(name)) + "/";
        std::filesystem::create_directories(folder + "packaged");
    }
    ~OutsideTest() override {
        engine.reset();
        std::filesystem::remove_all(folder);
    }

    void start(std::unique_ptr<engine::WebTransport> web = nullptr) {
        engine.reset();
        engine::Setup setup;
        setup.dataFolder = folder + "data/";
        setup.assetFolder = folder + "packaged/";
        setup.headless = true;
        setup.virtualClock = hasVirtualClock;
        setup.web = std::move(web);
        engine = std::make_unique<engine::Engine>(std::move(setup));
    }
    void frame() {
        engine->step(1. / 60);
        if (!hasVirtualClock) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    template <class Condition>
    void waitFor(Condition condition, double seconds = 20) {
        for (int frames = static_cast<int>(seconds * 60); frames > 0 && !condition(); --frames) frame();
        ASSERT_TRUE(condition()) << "nothing came within " << seconds << " s";
    }
    template <class Result>
    Result resultOf(const engine::Pending<Result>& pending, double seconds = 20) {
        EXPECT_FALSE(pending.isDone()) << "answered inside the call";
        waitFor([&] { return pending.isDone(); }, seconds);
        return pending.isDone() ? pending.result() : Result{};
    }

    std::string folder;  // ends in "/"
    bool hasVirtualClock = true;
    std::unique_ptr<engine::Engine> engine;
};

// Listens from its construction on; handlers are set with `on`.
class HttpsHost {
public:
    using Handler = std::function<void(const httplib::Request&, httplib::Response&)>;

    explicit HttpsHost(const std::string& folder)
        : certificate_(certificateIn(folder)), listener_(certificate_.server.string()) {
        const auto answer = [this](const httplib::Request& request, httplib::Response& response) {
            Handler handler;
            {
                const std::lock_guard lock(mutex_);
                const auto found = handlers_.find(request.path);
                if (found != handlers_.end()) handler = found->second;
                ++requests_[request.path];
            }
            response.status = 404;
            if (!handler) return;
            response.status = 200;
            handler(request, response);
        };
        listener_.Get(".*", answer);
        listener_.Post(".*", answer);
        port_ = listener_.bind(0);
        thread_ = std::thread([this] { listener_.serve(); });
    }
    ~HttpsHost() {
        listener_.close();
        thread_.join();
    }

    void on(const std::string& path, Handler handler) {
        const std::lock_guard lock(mutex_);
        handlers_[path] = std::move(handler);
    }
    void serve(const std::string& path, const std::string& body) {
        on(path, [body](const auto&, auto& response) { response.set_content(body, "text/plain"); });
    }
    int requests(const std::string& path) {
        const std::lock_guard lock(mutex_);
        return requests_[path];
    }
    std::string address() const { return "https://127.0.0.1:" + std::to_string(port_); }
    std::string caFile() const { return certificate_.authority.string(); }

private:
    CertificateFiles certificate_;
    HttpsListener listener_;
    std::mutex mutex_;
    std::map<std::string, Handler> handlers_;
    std::map<std::string, int> requests_;
    int port_ = 0;
    std::thread thread_;
};

// A red picture.
inline std::string pictureFile(int width, int height, bool isJpeg = false) {
    std::string bytes(1 << 16, '\0');
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_FillRect(surface, nullptr, 0xffff0000);
    SDL_RWops* target = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
    isJpeg ? IMG_SaveJPG_RW(surface, target, 0, 90) : IMG_SavePNG_RW(surface, target, 0);
    bytes.resize(static_cast<std::size_t>(SDL_RWtell(target)));
    SDL_RWclose(target);
    SDL_FreeSurface(surface);
    return bytes;
}

// A quarter of a second of silence for each `quarters`, as a WAV file.
inline std::string wavFile(int quarters = 1) {
    const auto number = [](std::uint32_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * i));
        return text;
    };
    const auto size = static_cast<std::uint32_t>(2000 * quarters);  // 8000 bytes a second
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
           number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" + number(size, 4) +
           std::string(size, '\x80');
}
