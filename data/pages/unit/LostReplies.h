#pragma once

// A busy host may leave a request out. The unit that waits for the reply then has to ask again.

#include "data/quote/QuoteConnection.h"

class CLostReplies
{
public:
    void Heard() { m_rounds = 0; }
    void Asked(bool isSent) { m_rounds = isSent ? 0 : PatientRounds; } // a busy link refuses requests: the next timer asks again

    // To be asked with each 5-second timer. What still waits in the link's queue is not lost.
    bool IsLost(bool isWaiting, int channel)
    {
        m_rounds = isWaiting ? m_rounds + 1 : 0;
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
