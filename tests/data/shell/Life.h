/*
 * A test fixture that runs the terminal against a CQuoteHost of its own. StartHost creates the
 * host and writes its ports into the ini file, so it has to come before Start; GoOnline does both
 * and waits for the link. IsFresh compares the terminal's table with the host's own board.
 */
#pragma once

#include "tests/data/shell/Terminal.h"

constexpr unsigned patience = 30000;

// A terminal with a host of its own, which may die and come back.
class Life : public Terminal
{
protected:
    void StartHost(int date = MadeMarketDate, int second = 10 * 3600)
    {
        // Read before reset() destroys the old host, so that a new one takes over the same ports
        // and a running terminal finds it again. With no host before, both are 0.
        const int ports[] = { host ? host->MainPort() : 0, host ? host->SecondPort() : 0 };
        host.reset();
        host = std::make_unique<CQuoteHost>(HostSettings { .seed = 3,
            .isSmall = true,
            .date = date,
            .second = second,
            .speed = 0,
            .mainPort = ports[0],
            .secondPort = ports[1],
            .folder = hostFiles });
        ASSERT_TRUE(host->Start());
        const std::string file = g_strHomePath + "Revazez.dll";
        for (const auto& [section, port] : { std::pair("HQHOST", host->MainPort()), std::pair("DSHOST", host->SecondPort()) }) {
            ini::SetInt(file, section, "HostNum", 1);
            ini::SetText(file, section, "IPAddress01", "127.0.0.1");
            ini::SetInt(file, section, "Port01", port);
        }
    }
    void GoOnline()
    {
        StartHost();
        Start({ "connect" });
        HearMessages();
        ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, patience));
    }
    static bool IsGone() { return g_bHqConnected == 0; }
    static bool IsBack() { return g_bHqConnected != 0; }

    // The terminal's quote is the host's.
    bool IsFresh(const char* code) const
    {
        // The code must be listed on the host's board, as the result of Find is dereferenced
        // unchecked.
        const auto board = host->Market().Board();
        const auto truth = board->QuoteOf(*board->Find(Shanghai, code));
        QuoteRecord quote {};
        return g_stockTable->GetQuote(g_stockTable->FindCodeRecord(code, Shanghai), &quote) && quote.volume == truth.volume
            && quote.last == truth.last;
    }

    std::string hostFiles; // a folder that the host hands out
    std::unique_ptr<CQuoteHost> host;
};
