// Round trips through a session, with its trace, against the same bytes by bare Asio.

#include "bench/Compare.h"
#include "cwdatalink/Network.h"
#include "modules/api/CwDataLink.h"
#include "platform/base/Text.h"
#include "services/finance/FinanceHost.h"

#include <fcntl.h>

#include <semaphore>

namespace
{

constexpr int Trips = 200, BodyLength = 200;

// Sends the next request as soon as one is answered.
struct CCaller : ICwSessionSink
{
    void OnRecord(IReply*) override {}
    void OnStatus(int code) override
    {
        if (code == CwAnswered && --left > 0)
            session->SendRequest(this, request);
        else if (code != CwConnecting)
            isDone.release();
    }
    ICwRequestSession* session = nullptr;
    IRequest* request = nullptr;
    int left = 0;
    std::counting_semaphore<> isDone { 0 };
};

struct CBareCaller
{
    void Trip(int left)
    {
        asio::async_write(socket, request, [this, left](const ErrorCode&, size_t) {
            asio::async_read(socket, asio::buffer(answer), [this, left](const ErrorCode&, size_t) {
                if (left > 1)
                    Trip(left - 1);
            });
        });
    }
    EventLoop loop;
    Socket socket { loop };
    asio::const_buffer request;
    char answer[sizeof(CwReplyHead) + BodyLength - sizeof(CFinanceHost::Function)];
};

} // namespace

int main()
{
    CFinanceHost host;
    host.Start();
    const int screen = dup(STDOUT_FILENO), nowhere = open("/dev/null", O_WRONLY);
    const auto quietly = [&](const auto& work) {
        dup2(nowhere, STDOUT_FILENO);
        work();
        dup2(screen, STDOUT_FILENO);
    };

    ICwDataEngin* engine = GetCwDataEnginInstance();
    CCaller caller;
    caller.request = engine->CreateRequest();
    caller.request->GetBody()[0] = CFinanceHost::Echo;
    caller.request->GetHead()->totalLength = sizeof(CwRequestHead) + BodyLength;
    CwHostRecord record { .host = "127.0.0.1" };
    text::SetField(record.port, std::to_string(host.GetPort()));
    quietly([&] {
        caller.session = engine->CreateRequestSessionTo(&record, &caller);
        engine->Start(1);
        caller.isDone.acquire();
    });

    CBareCaller bare;
    bare.request = asio::buffer(caller.request->GetHead(), sizeof(CwRequestHead) + BodyLength);
    bare.socket.connect({ asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(host.GetPort()) });
    const auto bySession = [&] {
        quietly([&] {
            caller.left = Trips;
            caller.session->SendRequest(&caller, caller.request);
            caller.isDone.acquire();
        });
    };
    const auto byAsio = [&] {
        bare.loop.restart();
        bare.Trip(Trips);
        bare.loop.run();
    };
    const int result = bench::CReport().Compare("200 round trips through a session", 2, bySession, byAsio).Result();
    std::fflush(stdout);
    engine->DeleteRequest(caller.request);
    quietly(DelCwDataEnginInstance);
    return result;
}
