#include "base/cipher.h"
#include "core/game_controller.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "net/url_request.h"

namespace {

using JsonCallback = std::function<void(const std::string&)>;

std::string lastPart(const std::string& url) {
    const std::string path = url.substr(0, url.find_first_of("?#"));
    return path.substr(path.rfind('/') + 1);
}

// A file that cannot be written is a failed download: whoever asked would look for it in vain.
Json resultOf(const WebReply& reply, const URLRequest::Download& download, const Json& callerInfo) {
    const Json failed = {{"status", URLRequest::FAILED_MSG}};
    if (!reply.ok) return failed;
    if (download.targetFilePath.empty())
        return {{"data", encodeBase64(reply.body)}, {"callerInfo", callerInfo}};
    log(LogLevel::information, "Target Path " + download.targetFilePath);
    const bool isWritten = guarded("download", [&] {
        makeFolder(download.targetFilePath.substr(0, download.targetFilePath.rfind('/') + 1));
        writeFile(download.targetFilePath, reply.body);
    });
    return isWritten ? Json{{"callerInfo", callerInfo}} : failed;
}

Json callerRecord(const URLRequest::Download& download) {
    Json record = {{"assetFileName", lastPart(download.URL)}};
    if (!download.targetFilePath.empty()) record["targetFilePath"] = download.targetFilePath;
    if (!download.callerData.is_null()) record["callerData"] = download.callerData;
    return record;
}

Routine downloadAsset(URLRequest::Download download, JsonCallback callback, JsonCallback callbackProgress) {
    Json callerInfo = callerRecord(download);
    const WebRequest request = getUrl(download.URL);
    while (callbackProgress && !request.isDone()) {
        callbackProgress(compactJson(callerInfo));
        callerInfo["downloadProgress"] = static_cast<float>(request.progress().fraction);
        co_await nextFrame();
    }
    if (!request.isDone()) co_await request;
    if (callback) callback(compactJson(resultOf(request.result(), download, callerInfo)));
}

}  // namespace

void URLRequest::downloadAssetFromURL(Download download, JsonCallback callback,
                                      JsonCallback callbackProgress) {
    GameController::startOtherCoroutines(
        downloadAsset(std::move(download), std::move(callback), std::move(callbackProgress)));
}

// The image owns the wait, so it lives whenever the picture arrives.
void URLRequest::getImage(const std::string& url, Image& image,
                          std::function<void(Image&, const Sprite&)> callback) {
    getPicture(url).then(
        image, [&image, callback = std::move(callback)](const Sprite& picture) { callback(image, picture); });
}
