#include "paged_lobby/animated_sprite.h"

#include <fmt/format.h>

#include "core/ui_utils.h"
#include "ui/placing.h"

Animation Animation::animationWithImageName(const std::string& imageName, int frameDigits, int frameCount,
                                            double frameDelay) {
    std::vector<std::string> names;
    for (int n = 1; n <= frameCount; ++n) names.push_back(fmt::format("{}{:0{}}", imageName, n, frameDigits));
    return initWithSpriteFrames(names, frameDelay);
}

Animation Animation::animationWithImageName(const std::string& imageName, int frameDigits,
                                            const std::vector<int>& frameNumbers, double frameDelay) {
    std::vector<std::string> names;
    for (const int n : frameNumbers) names.push_back(fmt::format("{}-{:0{}}", imageName, n, frameDigits));
    return initWithSpriteFrames(names, frameDelay);
}

Animation Animation::initWithSpriteFrames(const std::vector<std::string>& names, double delay) {
    Animation animation{.frameDelay = delay};
    for (const std::string& name : names) animation.frameNames.push_back(UIUtils::getKeySprite(name));
    return animation;
}

Image& AnimatedSprite::animatedSpriteWithFrameNames(Node& parent, std::vector<Sprite> frames,
                                                    double frameDelay) {
    Node& holder = cornerNode(&parent, "animatedSprite");
    Image& image = UIUtils::createImage(&holder, {});
    image.setSprite(frames.empty() ? Sprite() : frames.front());
    image.setNativeSize();
    image.node().setName("BG");
    image.maskable = true;
    holder.setSize(image.node().size());
    FrameCycle::on(image, std::move(frames), frameDelay);
    return image;
}
