#pragma once

// The requests of the member service: plain GETs with a short text for an answer.

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

constexpr char SuccessCode[] = "0";

class CHttpClient
{
public:
    // Waits, so it belongs on a worker. The answer on one line, trimmed; nothing unless it came whole, with status 200.
    static std::optional<std::string> Get(const std::string& url);
};

struct MemberRequest
{
    using Query = std::initializer_list<std::pair<std::string_view, std::string_view>>;

    // base + "/Member/" + name + "?key=value&…", with the GBK bytes of the values in percent codes.
    static std::string MakeUrl(std::string_view baseAddress, std::string_view name, Query query);
};

std::string RandomNumberText(double low, double high); // keeps caches on the way from answering
