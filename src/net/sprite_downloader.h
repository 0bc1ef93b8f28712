#pragma once
// Pictures by address, kept for the rest of the process under a file name. Each name is fetched once: whoever
// asks for it again is answered at once, with none while it is still on its way or when it could not be had.
#include <functional>
#include <map>
#include <string>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/sprite.h"
#include "engine/web.h"

struct SpriteResultData {
    Sprite mSprite;                          // none after a failure
    std::string mFileNameKey, mURL, mError;  // after a failure
};

class SpriteDownloader : public Single<SpriteDownloader> {
public:
    using Callback = std::function<void(const SpriteResultData&)>;
    Sprite GetSprite(const std::string& spriteName) const;
    void DownloadSprite(const std::string& url, const std::string& fileNameKey, Callback onSpriteDownloaded);

protected:
    void created() override;

private:
    SpriteResultData receive(const std::string& url, const std::string& key, const WebReply& reply);
    std::map<std::string, Sprite> sprites_;
};
