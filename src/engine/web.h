#pragma once
// Requests. https only, also on redirects; "file://" only below the asset folder. Certificates are always
// checked; the setting "caFile" may name a further authority. A reply comes exactly once, on the main thread,
// never inside the call, unless its owner is gone. No limit on the whole transfer; it fails after 30 s
// without a connection or with less than 100 bytes a second, or sooner when its host was given up just
// before.
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/pending.h"
#include "engine/sprite.h"

namespace engine {

struct WebReply {
    bool ok = false;  // an empty body with ok is a good reply
    int status = 0;
    std::string body, error;
    bool isSilent = false;  // it failed because next to nothing came any more
};
struct WebProgress {
    bool done = false;
    double fraction = 0;
    std::int64_t bytes = 0;
};
using FormFields = std::vector<std::pair<std::string, std::string>>;  // url-encoded in this order
using WebHeaders = std::vector<std::pair<std::string, std::string>>;

class WebRequest : public Pending<WebReply> {
public:
    std::function<WebProgress()> progress = [] { return WebProgress{}; };
};

// Goes to the end once begun, also while the app quits (3 s at most). What is told of the player's files can
// wait until they outlast a power cut; no frame waits for that.
enum class Leaves { atOnce, onceOnDisk };
WebRequest postForm(const std::string& url, FormFields fields, WebHeaders headers = {},
                    Leaves leaves = Leaves::atOnce);
WebRequest getUrl(const std::string& url, WebHeaders headers = {});
Pending<Sprite> getPicture(const std::string& url);

std::string urlEscape(std::string_view text);

// What carries the requests. A test puts one of its own into Setup::web and answers as it likes.
struct WebCall {
    std::string url;
    bool isPost = false;
    FormFields fields;
    WebHeaders headers;
    std::int64_t resumeFrom = 0;   // bytes already there
    std::string toFile;            // the body goes there instead of into the reply
    double delaySeconds = 0;       // before it begins, as for a second attempt
    std::function<void()> before;  // what has to be done before anything leaves; on the transport's thread
    std::int64_t largestBody = 256 << 20;
    std::int64_t leavesFree = 0;  // so much of the disk is not for this file
};
class WebTransport {
public:
    virtual ~WebTransport() = default;
    virtual WebRequest send(WebCall call) = 0;
    virtual void finishPosts(double /*seconds*/) {}  // at exit
};
WebTransport& webTransport();

}  // namespace engine
