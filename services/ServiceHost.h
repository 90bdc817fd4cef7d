#pragma once

// A web server on the loopback address. Each service adds its paths to it; the faults that any service can have are its own.

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

struct ServiceRequest
{
    std::string path; // without percent codes, GBK
    std::map<std::string, std::string, std::less<>> query;

    std::string Get(std::string_view key) const; // empty when it is missing
};

struct ServiceReply
{
    enum Status { Ok = 200, NotFound = 404, Failed = 500 };

    std::string body;
    std::string type = "text/plain; charset=gbk";
    int status = Ok;
    std::string file; // a path: its content is the body
};

struct ServiceFaults
{
    int delayMilliseconds = 0;
    int errorStatus = 0;        // every answer is an error page with this status
    bool talksNonsense = false; // every answer is a strange page with status 200
    bool cutsFiles = false;     // the link breaks off in the middle of a file
};

class CServiceHost
{
public:
    using Handler = std::function<ServiceReply(const ServiceRequest& request)>; // called on many threads at once

    CServiceHost();
    ~CServiceHost();

    void Serve(std::string_view path, Handler handler);        // before the start
    void ServeBelow(std::string_view folder, Handler handler); // every path that begins so
    bool Start(int port = 0);                                  // 0: any free one
    void Stop();                                               // before the services go

    std::string GetAddress() const; // "http://127.0.0.1:port"
    void SetFaults(const ServiceFaults& faults);

private:
    struct Server;
    void ServePattern(const std::string& pattern, Handler handler);
    ServiceFaults GetFaults();

    std::unique_ptr<Server> m_server;
    int m_port = 0;
    std::mutex m_faultsGuard;
    ServiceFaults m_faults;
};
