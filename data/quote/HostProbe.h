#pragma once

// Asks hosts how busy they are, and finds the one that serves this user best.

#include "data/quote/HostTable.h"
#include "data/quote/ReplyReader.h"
#include "modules/utilkit/Network.h"

#include <functional>
#include <string>

enum class HostProbe { MainHost, SecondHost, ExtendedHost };

struct HostProbeResult
{
    int load = -1; // negative: did not answer
    int capacity = 0;
    int milliseconds = 0; // from the connect to the reply
    std::string status;
};

// One probe over a connection of its own, as the communication settings say.
HostProbeResult ProbeHost(
    HostProbe probe, std::string_view address, int port, const ProxySettings& settings, const network::CStopSignal* stop = nullptr);

// One reply on a plain socket; every wait for more of it lasts at most so long.
bool ReceiveOneReply(
    int socket, ChannelReply& reply, int waitMilliseconds, int totalMilliseconds, const network::CStopSignal* stop = nullptr);

// The smaller the better; negative when a host can't be scored.
int ScoreHost(const HostProbeResult& result, int weight);

// Which hosts the user's network area may use; the custom-command list answers. Null: all.
inline std::function<bool(std::string_view areas)> g_isHostInArea;

// How long a search waits, in milliseconds. Tests on a busy machine are more patient.
struct HostPatience
{
    int reply = 5000;
    int wholeReply = 10000;
    int anyNews = 6000;
    int lastAnswers = 300; // once enough hosts have answered
};
inline HostPatience g_hostPatience;

// Probes all hosts at once; the index of the best that answered, -1 when none did. Ends early when several have answered;
// windows go on painting meanwhile.
int FindFastestHost(const HostTable& hosts, HostProbe probe);

// 0 main hosts, 1 advanced quotes, 2 extended markets, 3 and 4 VIP hosts, 5 extended markets of the advanced service.
int TestHostsInParallel(int kind);
