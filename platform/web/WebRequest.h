#pragma once

// A page or file of a web server, fetched while windows go on living. Addresses are http or https; a server may forward the
// request, but never from https to http.

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct WebAnswer
{
    int status = 0;   // 0: nothing came in time, or too much
    std::string type; // of the content, such as "text/html; charset=gbk"
    std::string body;
    std::string address;    // where it came from in the end
    bool hasLength = false; // its head told one; an answer that falls short of it doesn't count

    bool IsGood() const { return status >= 200 && status <= 299; }
};

struct WebLimits
{
    int milliseconds = 10000; // without a byte
    size_t mostBytes = 4 << 20;
};

// Gone before it is done, it asks nobody and tells nobody any more.
class CWebRequest
{
public:
    using Done = std::function<void(const WebAnswer& answer)>; // on the interface thread; may delete the request
    CWebRequest(std::string_view address, Done done, const WebLimits& limits = {});
    ~CWebRequest();
    CWebRequest(const CWebRequest&) = delete;
    CWebRequest& operator=(const CWebRequest&) = delete;

private:
    struct Reply;
    std::unique_ptr<Reply> m_reply;
};

constexpr int WebNeedsLogin = 401, ProxyNeedsLogin = 407;             // of WebAnswer::status
void SetProxyLogin(std::string_view user, std::string_view password); // for the proxy of this machine, until the program ends

// Comes back with the answer, or with an empty one once nobody wants it any more.
WebAnswer FetchFromWeb(std::string_view address, const std::function<bool()>& isWanted, const WebLimits& limits = {});

std::string UrlEncode(std::string_view text); // as UTF-8; letters, digits and "-._~" stay
