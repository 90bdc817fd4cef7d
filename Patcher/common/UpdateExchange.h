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
    std::vector<std::string> names; // each once, with "/" behind their folders
};

std::optional<UpdateReply> ParseUpdateReply(std::string_view reply); // nothing when it announces no update
std::string FormatUpdateReply(const UpdateReply& reply);
