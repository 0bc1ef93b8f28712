#include "server/certificate.h"

#include <fcntl.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <cstdio>
#include <memory>
#include <stdexcept>

namespace {

template <auto release>
struct Releaser {
    template <typename T>
    void operator()(T* object) const {
        release(object);
    }
};
using Key = std::unique_ptr<EVP_PKEY, Releaser<EVP_PKEY_free>>;
using Certificate = std::unique_ptr<X509, Releaser<X509_free>>;
using File = std::unique_ptr<std::FILE, Releaser<std::fclose>>;

// It holds whatever the clock says: one that is set while the game runs would else end all requests.
constexpr const char *validFrom = "700101000000Z", *validUntil = "99991231235959Z";

[[noreturn]] void fail(const char* what) {
    throw std::runtime_error(std::string("server certificate: cannot ") + what);
}

void addExtension(X509* certificate, X509* issuer, int kind, const char* value) {
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    const std::unique_ptr<X509_EXTENSION, Releaser<X509_EXTENSION_free>> extension(
        X509V3_EXT_conf_nid(nullptr, &context, kind, value));
    if (!extension || !X509_add_ext(certificate, extension.get(), -1)) fail("add an extension");
}

void setSerialNumber(X509* certificate) {
    std::uint64_t serial = 0;
    if (RAND_bytes(reinterpret_cast<unsigned char*>(&serial), sizeof serial) != 1) fail("draw a number");
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate), serial >> 1);
}

// Without extensions and signature.
Certificate newCertificate(const char* name, EVP_PKEY* key) {
    Certificate certificate(X509_new());
    if (!certificate) fail("make it");
    X509_set_version(certificate.get(), X509_VERSION_3);
    setSerialNumber(certificate.get());
    ASN1_TIME_set_string(X509_getm_notBefore(certificate.get()), validFrom);
    ASN1_TIME_set_string(X509_getm_notAfter(certificate.get()), validUntil);
    X509_set_pubkey(certificate.get(), key);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    return certificate;
}

void sign(X509* certificate, X509* issuer, EVP_PKEY* issuerKey) {
    X509_set_issuer_name(certificate, X509_get_subject_name(issuer));
    if (!X509_sign(certificate, issuerKey, EVP_sha256())) fail("sign it");
}

Certificate newAuthority(EVP_PKEY* key) {
    Certificate authority = newCertificate("Local game server authority", key);
    addExtension(authority.get(), authority.get(), NID_basic_constraints, "critical,CA:TRUE,pathlen:0");
    addExtension(authority.get(), authority.get(), NID_key_usage, "critical,keyCertSign");
    addExtension(authority.get(), authority.get(), NID_subject_key_identifier, "hash");
    sign(authority.get(), authority.get(), key);
    return authority;
}

Certificate newServerCertificate(EVP_PKEY* key, X509* authority, EVP_PKEY* authorityKey) {
    Certificate server = newCertificate("localhost", key);
    addExtension(server.get(), authority, NID_basic_constraints, "critical,CA:FALSE");
    addExtension(server.get(), authority, NID_key_usage, "critical,digitalSignature");
    addExtension(server.get(), authority, NID_ext_key_usage, "serverAuth");
    addExtension(server.get(), authority, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1,IP:::1");
    addExtension(server.get(), authority, NID_authority_key_identifier, "keyid");
    sign(server.get(), authority, authorityKey);
    return server;
}

// Under a second name first: a server that starts at the same moment never reads half a file.
template <typename Write>
void replaceFile(const std::filesystem::path& path, mode_t mode, Write write) {
    const std::string unfinished = path.string() + "." + std::to_string(getpid());
    const int descriptor = open(unfinished.c_str(), O_CREAT | O_TRUNC | O_WRONLY, mode);
    File file(descriptor < 0 ? nullptr : fdopen(descriptor, "w"));
    if (!file || !write(file.get()) || std::fflush(file.get()) != 0) fail("write its file");
    std::filesystem::rename(unfinished, path);
}

void makeFiles(const CertificateFiles& files) {
    const Key authorityKey(EVP_EC_gen("P-256")), serverKey(EVP_EC_gen("P-256"));
    if (!authorityKey || !serverKey) fail("make its keys");
    const Certificate authority = newAuthority(authorityKey.get());
    const Certificate server = newServerCertificate(serverKey.get(), authority.get(), authorityKey.get());
    replaceFile(files.server, 0600, [&](std::FILE* file) {
        return PEM_write_X509(file, server.get()) &&
               PEM_write_PKCS8PrivateKey(file, serverKey.get(), nullptr, nullptr, 0, nullptr, nullptr);
    });
    replaceFile(files.authority, 0644,
                [&](std::FILE* file) { return PEM_write_X509(file, authority.get()); });
}

Certificate readCertificate(const std::filesystem::path& path) {
    const File file(std::fopen(path.c_str(), "r"));
    return Certificate(file ? PEM_read_X509(file.get(), nullptr, nullptr, nullptr) : nullptr);
}

Key readKey(const std::filesystem::path& path) {
    const File file(std::fopen(path.c_str(), "r"));
    return Key(file ? PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr) : nullptr);
}

bool areGood(const CertificateFiles& files) {
    const Certificate authority = readCertificate(files.authority), server = readCertificate(files.server);
    const Key key = readKey(files.server);
    if (!authority || !server || !key) return false;
    std::time_t early = 86'400, late = 200'000'000'000;  // those of earlier versions lasted some years
    return X509_cmp_time(X509_get0_notBefore(server.get()), &early) < 0 &&
           X509_cmp_time(X509_get0_notAfter(server.get()), &late) > 0 &&
           X509_check_private_key(server.get(), key.get()) == 1 &&
           X509_verify(server.get(), X509_get0_pubkey(authority.get())) == 1;
}

}  // namespace

CertificateFiles certificateIn(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    const CertificateFiles files{folder / "server-ca.pem", folder / "server.pem"};
    if (!areGood(files)) makeFiles(files);
    return files;
}
