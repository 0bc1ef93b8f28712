#include <algorithm>

#include "base/random.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/pending.h"
#include "engine/stand_ins.h"
#include "engine/storage.h"

namespace engine {

namespace {

constexpr double tokenSeconds = 60 * 86400;

// The name becomes part of the player's ident towards the game server.
bool isGoodName(const std::string& name) {
    return !name.empty() && name.size() <= 60 && std::all_of(name.begin(), name.end(), [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
               (letter >= '0' && letter <= '9') || letter == '_' || letter == '-';
    });
}

class LocalSocialService : public SocialService {
public:
    void initialise(std::function<void()> done, std::function<void(bool)>) override {
        deliver([this, alive = Weak(alive_), done = std::move(done)] {
            if (!alive) return;
            initialised_ = true;
            if (done) done();
        });
    }
    bool isInitialised() const override { return initialised_; }
    bool isOffered() const override { return isGoodName(settings().getText("playerName")); }

    void logIn(std::vector<std::string>, std::function<void(bool, std::string)> done) override {
        const std::string name = settings().getText("playerName");
        const bool ok = isGoodName(name);
        if (ok) token_ = SocialToken{newGuid(), name, utcNow() + tokenSeconds};
        deliver([done = std::move(done), ok] { done(ok, ok ? "" : "cancelled"); });
    }
    bool isLoggedIn() const override { return token_.has_value(); }
    std::optional<SocialToken> token() const override { return token_; }
    void setToken(std::optional<SocialToken> token) override {
        if (token && isOffered() && token->userId != settings().getText("playerName")) token.reset();
        token_ = std::move(token);
    }

    void query(const std::string& path, std::function<void(const Json*)> done) override {
        std::optional<Json> answer;
        if (token_ && path.starts_with("me")) {
            const std::string& name = token_->userId;
            answer =
                Json{{"id", name}, {"name", name}, {"first_name", name}, {"last_name", ""}, {"email", ""}};
        }
        deliver([done = std::move(done), answer] { done(answer ? &*answer : nullptr); });
    }
    void logOut() override { token_.reset(); }

private:
    bool initialised_ = false;
    std::optional<SocialToken> token_;
    Scope alive_;
};

}  // namespace

std::unique_ptr<SocialService> makeLocalSocialService() { return std::make_unique<LocalSocialService>(); }

}  // namespace engine
