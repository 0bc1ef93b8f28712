#pragma once
// The content host: files of one folder by GET, whole or in ranges, so that a broken download can go on.
#include <httplib.h>

#include <filesystem>

class ContentHost {
public:
    // `address` is "https://" and the host; clients are told to find the catalogue there.
    ContentHost(std::filesystem::path folder, std::string address);

    void answer(const httplib::Request& request, httplib::Response& response) const;

private:
    void answerRemoteConfig(const std::filesystem::path& file, httplib::Response& response) const;

    std::filesystem::path folder_;
    std::string address_;
};

// The file that an address names below a folder. Empty for any name that could lead elsewhere: "..", hidden
// files, backslashes, control characters.
std::filesystem::path fileBelow(const std::filesystem::path& folder, std::string_view urlPath);
