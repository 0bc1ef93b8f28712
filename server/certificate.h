#pragma once
// The certificate with which the server proves itself to clients on the same machine.
#include <filesystem>

struct CertificateFiles {
    std::filesystem::path authority;  // for clients: trust this
    std::filesystem::path server;     // certificate and private key in one file, readable by its owner only
};

// Takes up the files of the folder while they are good for another month, else makes new ones. The authority
// signs this one certificate and its key is forgotten at once, so trusting it trusts nothing else. Throws
// std::runtime_error when the folder cannot be written.
CertificateFiles certificateIn(const std::filesystem::path& folder);
