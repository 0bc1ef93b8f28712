#pragma once
// Brings the content that the lobby needs onto the device, in up to three attempts, and tells the loading
// bar.
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"

// What the loading bar shows: its fill, and the text beside it.
struct RemoteContentUpdateProgress {
    float Progress = 0;
    std::string Bytes;
};

class RemoteContentLoader : public Component {
public:
    // `onComplete` runs once, with the content present; `onFailed` after the third failed attempt.
    void Initalize(std::function<void()> onComplete, std::function<void()> onFailed);
    static std::string GetReadableSize(std::int64_t bytes);  // "1.5 KB"
    static const std::vector<std::string>& requiredLabels();

private:
    Routine StartDownloading();
    std::function<void()> completed_, failed_;
};
