#include "base/cipher.h"

#include <gtest/gtest.h>

namespace {
const Encryption cipher("0123456789abcdefghijklmnopqrstuv");
}

TEST(Cipher, RequestsLoseBlanksAndForeignLetters) {
    EXPECT_EQ(cipher.encryptAndBase64EncodeString(R"({"a":"b c"})"), "YxUtVEcLXV0X6Q==");
    EXPECT_EQ(cipher.encryptAndBase64EncodeString("{\"a\":\r\n\"bc\"}"), "YxUtVEcLXV0X6Q==");
    EXPECT_EQ(cipher.encryptAndBase64EncodeString(""), "");
    EXPECT_EQ(cipher.decipherRequest(cipher.encryptAndBase64EncodeString("a\tü€ z")), "a\t??z");
}

TEST(Cipher, GameDataComesBackFromItsPackedForm) {
    EXPECT_EQ(cipher.decryptAndBase64DecodeString("B7xEdn0pPz43l25kKQdy8W2e2hlaYiq3MFlwGa3AK-KYJ43rjwh-t94="),
              R"({"gameDataVersion":1})");
    std::string large;
    for (int i = 0; i < 100000; ++i) large += std::to_string(i * 7919 % 1000003) + " ";
    const std::string packed = cipher.packDocument(large);
    EXPECT_EQ(packed.find_first_of("+/\n"), std::string::npos);
    EXPECT_EQ(cipher.decryptAndBase64DecodeString(packed), large);
    EXPECT_EQ(cipher.decryptAndBase64DecodeString(cipher.packDocument("na\xc3\xafve")), "na??ve");
}

TEST(Cipher, RefusesWhatIsNotGameData) {
    const std::string packed = cipher.packDocument("{\"gameDataVersion\":1}");
    const std::string request = cipher.encryptAndBase64EncodeString("{}");
    for (const std::string& text : {std::string("<html>"), packed.substr(0, 24), request, std::string()}) {
        EXPECT_THROW(cipher.decryptAndBase64DecodeString(text), CipherError) << text;
    }
    EXPECT_THROW(gunzipText(gzipText(std::string(1 << 20, 'a')), 1 << 16), CipherError);
}

TEST(Cipher, Hashes) {
    EXPECT_EQ(sha256Hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}
