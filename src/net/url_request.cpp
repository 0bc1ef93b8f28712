#include "net/url_request.h"

#include "base/cipher.h"
#include "core/common.h"
#include "core/game_controller.h"
#include "engine/storage.h"

namespace {

struct ServerKey {
    std::string address, key;
};
ServerKey& serverKey() {
    static ServerKey it;
    return it;
}

// The server knows one kind of device, whatever this one is.
void addDeviceKeys(Json& data) {
    data["deviceType"] = "iPhone";
    data["osType"] = "ios";
    data["clientVersion"] = appVersion();
    data["mobileID"] = deviceId();
}

void logFailure(const std::string& url, const std::string& error) {
    GameController::addErrorInfo("!!!Error while request :: " + url);
    if (!error.empty()) GameController::addErrorInfo("!!!Error while request :: " + error);
}

}  // namespace

std::string URLRequest::SERVER_URL() {
    return Common::getHostProtocol(HostRole::APIHostRole) + Common::getHostByRole(HostRole::APIHostRole);
}

void URLRequest::setServerKey(const std::string& host, std::string key) {
    serverKey() = {"https://" + host + "/", std::move(key)};
}

URLRequest::Answer URLRequest::requestWithURL(const std::string& url, FormFields urlParams,
                                              std::optional<Json> data, const std::string& number,
                                              Leaves leaves) {
    if (data) {
        addDeviceKeys(*data);
        urlParams.emplace_back("data", Encryption().encryptAndBase64EncodeString(compactJson(*data)));
    }
    WebHeaders headers = {{"content-type", "application/x-www-form-urlencoded"},
                          {"X-HTTP-Method-Override", "POST"}};
    if (const auto& [address, key] = serverKey(); !key.empty() && url.starts_with(address))
        headers.emplace_back("X-Server-Key", key);
    if (!number.empty()) headers.emplace_back("X-Request-Number", number);
    const Answer answer;
    postForm(url, std::move(urlParams), std::move(headers), number.empty() ? Leaves::atOnce : leaves)
        .then([url, answer](const WebReply& reply) {
            if (!reply.ok) logFailure(url, reply.error);
            answer.finish(reply.ok ? reply.body : std::string(FAILED_MSG));
        });
    return answer;
}
