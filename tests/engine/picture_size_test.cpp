#include "engine/picture_size.h"

#include "base/cipher.h"
#include "engine/sprite.h"
#include "outside_fixture.h"

using namespace engine;

TEST(PictureSize, IsReadFromTheHead) {
    for (const bool isJpeg : {false, true}) {
        const PictureSize size = claimedSize(pictureFile(300, 20, isJpeg));
        EXPECT_EQ(size.width, 300u) << isJpeg;
        EXPECT_EQ(size.height, 20u) << isJpeg;
    }
    for (const char* other :
         {"", "\x89PNG", "\xff\xd8", "\xff\xd8\xff", "\xff\xd8\xff\xe0\xff\xff", "GIF89a", "<svg/>"})
        EXPECT_EQ(claimedSize(other).width, 0u);
}

// It would take four gigabytes, and the process with it.
TEST(PictureSize, AFewBytesCannotClaimAllMemory) {
    std::string picture = pictureFile(4, 4);
    picture.replace(16, 8, std::string("\0\0\x7f\xff\0\0\x7f\xff", 8));
    EXPECT_FALSE(Sprite::decode(picture, {.name = "large"}));
    EXPECT_TRUE(Sprite::decode(pictureFile(4, 4), {.name = "small"}));
}

// The decoder never came back from this one.
TEST(PictureSize, AFileThatEndsEarlyIsRefused) {
    const std::string found = decodeBase64(
        "iVBORw0KGgoAAAANSUhEUgAAAAUAAAADBAMAAACpGNjLAAAAMFBMVEUAAQIDBAUGBwgJCgsMDQ4PEBESExQVFhcYGRobHB0eHy"
        "AhIiMkJSYnKCkqKywtLi+tl47vAABZAnRSTlMAgJsrThgAAAAOSURBVHicYxAyCWCAYgAJ3gHDFf4bCgAAAABJRU5ErkJggg==");
    EXPECT_FALSE(Sprite::decode(found, {.name = "found"}));
    const std::string whole = pictureFile(40, 20);
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(Sprite::decode(whole.substr(0, size), {.name = "cut"})) << size;
}

// 30 x 20, plain, without loss, and half transparent.
TEST(PictureSize, WebpIsReadInItsThreeForms) {
    for (const std::string text : {"UklGRkoAAABXRUJQVlA4ID4AAAAwAwCdASoeABQAPtFiqk+"
                                   "oJaOiKAgBABoJZQDJAoAAQFBQAP7rNv/isnxX7f/0JP/ibP+Js+Dm"
                                   "JvNnhAAAAA==",
                                   "UklGRhwAAABXRUJQVlA4TA8AAAAvHcAEAAcQ/Y/+ByKi/wEA",
                                   "UklGRm4AAABXRUJQVlA4WAoAAAAQAAAAHQAAEwAAQUxQSAoAAAABB1DAiAhERP8DVlA4ID4AA"
                                   "AAwAwCdASoeABQAPtFiqk+oJaOi"
                                   "KAgBABoJZQDJAoAAQFBQAP7rNv/isnxX7f/0JP/ibP+Js+DmJvNnhAAAAA=="}) {
        const std::string picture = decodeBase64(text);
        const PictureSize size = claimedSize(picture);
        EXPECT_EQ(size.width, 30u) << text;
        EXPECT_EQ(size.height, 20u) << text;
        EXPECT_TRUE(Sprite::decode(picture, {.name = "whole"})) << text;
        for (std::size_t length = 0; length < picture.size(); ++length)
            EXPECT_FALSE(Sprite::decode(picture.substr(0, length), {.name = "cut"})) << length;
    }
}
