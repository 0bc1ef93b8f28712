#pragma once
// The cipher of the texts between client and game server. Requests travel enciphered, the game data travels
// packed and enciphered; both share one key, which the build sets.
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

// Text that is no Base64, or whose content is no packed document; it never quotes the text.
struct CipherError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Encryption {
public:
    Encryption();  // with the key of this build
    explicit Encryption(std::string key) : key_(std::move(key)) {}

    // A request's body as the client sends it. Blanks and line ends disappear, also inside values, and each
    // character outside ASCII becomes "?": the server expects it so.
    std::string encryptAndBase64EncodeString(std::string_view text) const;
    // Game data as the client reads it. Throws CipherError.
    std::string decryptAndBase64DecodeString(std::string_view text) const;

    // The server's half: a received request body, and game data to be sent or shipped.
    std::string decipherRequest(std::string_view text) const;
    std::string packDocument(std::string_view text) const;

private:
    std::string applyKeystream(std::string bytes) const;

    std::string key_;
};

// Standard Base64 with padding and without line breaks; the URL-safe form writes "-" and "_".
std::string encodeBase64(std::string_view bytes);
std::string encodeUrlBase64(std::string_view bytes);
std::string decodeBase64(std::string_view text);  // reads both forms; throws CipherError

std::string gzipText(std::string_view text);
// A packed text that would grow beyond the limit is refused, so that a few bytes cannot fill the memory.
std::string gunzipText(std::string_view packed, std::size_t sizeLimit = 256u << 20);

std::string sha256Hex(std::string_view bytes);
std::string hexText(std::span<const std::uint8_t> bytes);  // two small digits a byte
