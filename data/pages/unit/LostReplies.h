#pragma once

// A busy host may leave a request out. The unit that waits for the reply then has to ask again.

#include "data/quote/QuoteConnection.h"
#include "data/store/LinkState.h"

class CLostReplies
{
public:
    void Heard() { m_rounds = 0; }
    void Asked(bool isSent) { m_rounds = isSent ? 0 : PatientRounds; } // a busy link refuses requests: the next timer asks again

    // To be asked with each 5-second timer. What still waits in the link's queue is not lost. While a link is down, units keep what they
    // show; once it is back, pages load anew.
    bool IsLost(bool isWaiting, int channel)
    {
        const bool isUp = (channel == 0 ? g_bHqConnected : g_bDsConnected) != 0;
        m_rounds = isWaiting && isUp ? m_rounds + 1 : 0;
        CQuoteConnection* link = g_quoteConnections[channel];
        if (m_rounds <= PatientRounds || !link || link->GetQueueLength() > 0)
            return false;
        m_rounds = 0;
        return true;
    }

private:
    static constexpr int PatientRounds = 4; // the link, too, gives a reply up after 20 seconds
    int m_rounds = 0;
};
