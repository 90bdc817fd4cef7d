#pragma once

// What is asked of the update service, and what it answers.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

constexpr char CheckPath[] = "/check.aspx";
constexpr char VersionParameter[] = "ver";
constexpr char DownloadPath[] = "/DownLoad/";
constexpr char SignatureEnding[] = ".sig";
constexpr char VersionListFile[] = ".version"; // lies with the files of the version, and is signed as they are

// "host", "host:8080" or "https://host/folder/" as the start of an address: with a scheme, without a slash at the end.
std::string GetServiceAddress(std::string_view server);
bool IsSecureService(std::string_view server);
std::string GetCheckRequest(std::string_view version);

constexpr char CurrentVersionReply[] = "0";
inline bool SaysCurrent(std::string_view reply) { return reply.starts_with(CurrentVersionReply); }

// "version|bytes|name*name"
struct UpdateReply
{
    std::string version;
    std::int64_t totalBytes = 0;
    std::vector<std::string> names;   // each once, with "/" behind their folders
    std::vector<std::string> digests; // of these files, in the same order; a version list alone has them
};

std::optional<UpdateReply> ParseUpdateReply(std::string_view reply); // nothing when it announces no update
std::string FormatUpdateReply(const UpdateReply& reply);

// "version|bytes|digest name*digest name": all that the maker of a version put into it.
std::optional<UpdateReply> ParseVersionList(std::string_view list);
std::string FormatVersionList(const UpdateReply& list);

bool IsNewerVersion(std::string_view offered, std::string_view installed); // by their numbers: 1.10 follows 1.9
