/*
 * Checks addresses and turns calls into requests for the transport. postForm lets only https
 * through; getUrl also takes file addresses, which packagedFile answers from the asset folder.
 * Failures found here become replies with an error text, so callers handle them like any other
 * failed reply. getPicture builds on getUrl and leaves the decoding to a worker.
 */
#include "engine/web.h"

#include "engine/background.h"
#include "engine/errors.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

WebRequest answered(WebReply reply) {
    const WebRequest request;
    deliver([request, reply = std::move(reply)] { request.finish(reply); });
    return request;
}

WebRequest refused(const std::string& url, const char* reason) {
    log(LogLevel::warning, addressForLog(url) + " failed: " + reason);
    return answered({.error = reason});
}

// Only what is shipped with the game.
WebRequest packagedFile(const std::string& url) {
    const std::string path = url.substr(std::string_view("file://").size());
    if (!path.starts_with(assetFolder())) return refused(url, "the file is not one of the game's own");
    WebReply reply;
    reply.ok = guarded("packaged file", [&] {
        reply.body = readFile(joinBelow(assetFolder(), path.substr(assetFolder().size())));
    });
    if (!reply.ok) reply.error = "the file cannot be read";
    return answered(std::move(reply));
}

}  // namespace

std::string urlEscape(std::string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const char letter : text) {
        // char may be signed, and a byte from 0x80 up would then give a negative index into
        // digits. The byte 0xC3 becomes "%C3": 0xC3 >> 4 is 12, digit C, and 0xC3 & 15 is 3.
        const auto code = static_cast<unsigned char>(letter);
        const bool plain = (code >= '0' && code <= '9') || (code >= 'A' && code <= 'Z') ||
                           (code >= 'a' && code <= 'z') || letter == '-' || letter == '.' || letter == '_' ||
                           letter == '~';
        if (plain) {
            escaped += letter;
        } else {
            escaped += {'%', digits[code >> 4], digits[code & 15]};
        }
    }
    return escaped;
}

WebRequest postForm(const std::string& url, FormFields fields, WebHeaders headers, Leaves leaves) {
    if (!url.starts_with("https://")) return refused(url, "only https is allowed");
    WebCall call{.url = url, .isPost = true, .fields = std::move(fields), .headers = std::move(headers)};
    // Only handed over here, not run: the transport calls it before it sends anything, so this
    // call doesn't wait for the disk.
    if (leaves == Leaves::onceOnDisk) call.before = Storage::current().force;
    return webTransport().send(std::move(call));
}

WebRequest getUrl(const std::string& url, WebHeaders headers) {
    if (url.starts_with("file://")) return packagedFile(url);
    if (!url.starts_with("https://")) return refused(url, "only https is allowed");
    return webTransport().send({.url = url, .headers = std::move(headers)});
}

Pending<Sprite> getPicture(const std::string& url) {
    const Pending<Sprite> picture;
    const std::string address = addressForLog(url);
    // The name is what follows the last slash. Without a slash rfind gives npos, and npos + 1
    // wraps to 0, so the whole address is the name.
    getUrl(url).then([picture, name = address.substr(address.rfind('/') + 1)](const WebReply& reply) {
        if (!reply.ok) return picture.finish({});
        // The capture decodes the sprite while the job runs; the function it returns only hands
        // over the result.
        workers().run([picture, name, body = reply.body] {
            return [picture, sprite = Sprite::decode(body, {.name = name})] { picture.finish(sprite); };
        });
    });
    return picture;
}

}  // namespace engine
