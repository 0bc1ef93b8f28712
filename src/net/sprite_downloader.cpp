#include "net/sprite_downloader.h"

#include "engine/errors.h"

void SpriteDownloader::created() {
    Single::created();
    if (isTheOne()) keepAcrossScenes(node());
}

Sprite SpriteDownloader::GetSprite(const std::string& spriteName) const {
    const auto found = sprites_.find(spriteName);
    return found == sprites_.end() ? Sprite() : found->second;
}

void SpriteDownloader::DownloadSprite(const std::string& url, const std::string& fileNameKey,
                                      Callback onSpriteDownloaded) {
    const auto [entry, isNew] = sprites_.try_emplace(fileNameKey);
    if (!isNew) {
        if (onSpriteDownloaded) onSpriteDownloaded({.mSprite = entry->second});
        return;
    }
    getUrl(url).then(*this, [=, this, done = std::move(onSpriteDownloaded)](const WebReply& reply) {
        const SpriteResultData result = receive(url, fileNameKey, reply);
        if (done) done(result);
    });
}

SpriteResultData SpriteDownloader::receive(const std::string& url, const std::string& key,
                                           const WebReply& reply) {
    const Sprite picture = reply.ok ? Sprite::decode(reply.body, {.name = key}) : Sprite();
    if (picture) return {.mSprite = sprites_[key] = picture};
    const std::string error = reply.ok ? "the file is no picture" : reply.error;
    log(LogLevel::error, "There was an error downloading file " + key + ":" + error);
    return {.mFileNameKey = key, .mURL = url, .mError = error};
}
