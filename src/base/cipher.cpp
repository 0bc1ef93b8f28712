#include "base/cipher.h"

#include <nettle/arcfour.h>
#include <nettle/base64.h>
#include <nettle/sha2.h>
#include <zlib.h>

#include <algorithm>

namespace {

const std::uint8_t* bytesOf(std::string_view text) {
    return reinterpret_cast<const std::uint8_t*>(text.data());
}

// One "?" for each character, not for each of its bytes.
std::string withoutBlanksAsAscii(std::string_view text) {
    std::string ascii;
    ascii.reserve(text.size());
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        const bool continuesCharacter = (byte & 0xC0) == 0x80;
        if (letter == '\r' || letter == '\n' || letter == ' ' || continuesCharacter) continue;
        ascii += byte < 0x80 ? letter : '?';
    }
    return ascii;
}

struct Inflater {
    z_stream stream{};
    explicit Inflater(std::string_view packed) {
        constexpr int gzipOnly = 16 + MAX_WBITS;
        if (inflateInit2(&stream, gzipOnly) != Z_OK) throw CipherError("cannot unpack: out of memory");
        stream.next_in = const_cast<Bytef*>(bytesOf(packed));
        stream.avail_in = static_cast<uInt>(packed.size());
    }
    ~Inflater() { inflateEnd(&stream); }
};

struct Deflater {
    z_stream stream{};
    explicit Deflater(std::string_view text) {
        constexpr int gzip = 16 + MAX_WBITS, memoryLevel = 8;
        if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzip, memoryLevel, Z_DEFAULT_STRATEGY) !=
            Z_OK) {
            throw CipherError("cannot pack: out of memory");
        }
        stream.next_in = const_cast<Bytef*>(bytesOf(text));
        stream.avail_in = static_cast<uInt>(text.size());
    }
    ~Deflater() { deflateEnd(&stream); }
};

}  // namespace

Encryption::Encryption() : Encryption(GAME_CIPHER_KEY) {}

std::string Encryption::encryptAndBase64EncodeString(std::string_view text) const {
    return encodeUrlBase64(applyKeystream(withoutBlanksAsAscii(text)));
}

std::string Encryption::decryptAndBase64DecodeString(std::string_view text) const {
    std::string plain = gunzipText(applyKeystream(decodeBase64(text)));
    std::replace_if(
        plain.begin(), plain.end(), [](char letter) { return static_cast<unsigned char>(letter) > 0x7F; },
        '?');
    return plain;
}

std::string Encryption::decipherRequest(std::string_view text) const {
    return applyKeystream(decodeBase64(text));
}

std::string Encryption::packDocument(std::string_view text) const {
    return encodeUrlBase64(applyKeystream(gzipText(text)));
}

// RC4 is what the server speaks; it hides nothing from anyone who has the game. TLS does the protecting.
std::string Encryption::applyKeystream(std::string bytes) const {
    arcfour_ctx state;
    arcfour_set_key(&state, key_.size(), bytesOf(key_));
    arcfour_crypt(&state, bytes.size(), reinterpret_cast<std::uint8_t*>(bytes.data()), bytesOf(bytes));
    return bytes;
}

std::string encodeBase64(std::string_view bytes) {
    std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), '\0');
    base64_encode_raw(text.data(), bytes.size(), bytesOf(bytes));
    return text;
}

std::string encodeUrlBase64(std::string_view bytes) {
    std::string text = encodeBase64(bytes);
    std::replace(text.begin(), text.end(), '/', '_');
    std::replace(text.begin(), text.end(), '+', '-');
    return text;
}

std::string decodeBase64(std::string_view text) {
    std::string standard(text);
    std::replace(standard.begin(), standard.end(), '_', '/');
    std::replace(standard.begin(), standard.end(), '-', '+');
    std::string bytes(BASE64_DECODE_LENGTH(standard.size()), '\0');
    std::size_t length = bytes.size();
    base64_decode_ctx state;
    base64_decode_init(&state);
    if (!base64_decode_update(&state, &length, reinterpret_cast<std::uint8_t*>(bytes.data()), standard.size(),
                              standard.data()) ||
        !base64_decode_final(&state)) {
        throw CipherError("the text is not Base64");
    }
    bytes.resize(length);
    return bytes;
}

std::string gzipText(std::string_view text) {
    Deflater deflater(text);
    std::string packed(deflateBound(&deflater.stream, text.size()), '\0');
    deflater.stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    deflater.stream.avail_out = static_cast<uInt>(packed.size());
    if (deflate(&deflater.stream, Z_FINISH) != Z_STREAM_END) throw CipherError("cannot pack the text");
    packed.resize(deflater.stream.total_out);
    return packed;
}

std::string gunzipText(std::string_view packed, std::size_t sizeLimit) {
    Inflater inflater(packed);
    std::string text;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        const std::size_t filled = text.size(), chunk = std::max<std::size_t>(4096, filled);
        if (filled > sizeLimit) throw CipherError("the packed text is too large");
        text.resize(filled + chunk);
        inflater.stream.next_out = reinterpret_cast<Bytef*>(text.data() + filled);
        inflater.stream.avail_out = static_cast<uInt>(chunk);
        result = inflate(&inflater.stream, Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END)
            throw CipherError("the text is not packed or cut short");
        text.resize(filled + chunk - inflater.stream.avail_out);
    }
    return text;
}

std::string sha256Hex(std::string_view bytes) {
    sha256_ctx state;
    sha256_init(&state);
    sha256_update(&state, bytes.size(), bytesOf(bytes));
    std::uint8_t digest[SHA256_DIGEST_SIZE];
    sha256_digest(&state, sizeof digest, digest);
    return hexText(digest);
}

std::string hexText(std::span<const std::uint8_t> bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (const std::uint8_t byte : bytes) text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}
