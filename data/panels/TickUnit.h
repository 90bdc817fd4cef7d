#pragma once

// The trades of the day, newest below: one column beside the charts, or a whole page of columns. It grows with every quote,
// fetches older trades when the user pages up, and follows the replay and the cursor of the intraday chart.

#include "data/panels/FlowHeader.h"
#include "data/panels/ListUnit.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/ReplyRecords.h"
#include "data/records/ExtendedMarkets.h"

#include <array>
#include <vector>

// "多开" and the like: whether a trade of futures opened or closed positions. Counted doubly where the market does so.
const char* GetTradeNatureText(bool isDoubled, const TickRecord& tick);

class CTickUnit : public CListUnit
{
public:
    // Whose trades: global indexes change with a new login.
    struct Subject
    {
        int market = -1;
        std::string code;
        int date = 0;
        bool operator==(const Subject&) const = default;
    };

    explicit CTickUnit(const UnitCreateBlock* block);
    ~CTickUnit() override;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    // Fetches all trades of the day, then writes them. False when the file can't be written.
    bool StartTextExport(std::string_view path) override;
    bool IsLoading() const override { return m_isPending && IsHqConnected(); }

    std::span<const TickRecord> GetTicks() const { return m_ticks; }

private:
    static constexpr int pageTicks = 180; // a host's answer holds no more

    // Loading
    void Forget() override;
    void Load(bool mayRequest) override;
    void KeepList();
    int GetShownDate() const;
    void LoadTicks(bool isReply, bool mayRequest);
    void RequestQuote();
    void TakeQuote();
    int DecodeTicks(std::span<TickRecord> ticks, bool isPast);
    bool RequestOlder() override;
    void OnReply(int sub) override;
    void AddOlder(bool isPast);
    void FillPage();
    void OnPush() override;
    void ContinueExport();
    void WriteExport();
    void GiveUpExport();

    // What is shown
    int RowCount() const override { return m_visible; }
    void ShowAll();
    void ShowMinute(int minute);
    void ReplayTo(int minute);

    // Painting
    bool IsSmall() const override;
    bool ShadesOldRows() const override { return !IsPastDay(); }
    bool IsFutures() const { return IsExtended && Code->kind == FuturesClass && !(Market >= 23 && Market <= 26); }
    struct Columns
    {
        int price, volume, side, trades;
    }; // where each ends
    Columns GetColumns(int width) const;
    bool HasTradeCounts() const;
    void PaintSheet(CTextSheet& sheet) override;
    Blocks PaintSmallHead(CTextSheet& sheet);
    Blocks PaintPageHead(CTextSheet& sheet) const;
    void PaintHeadings(CTextSheet& sheet, int x, int y, int width) const;
    void PaintTick(CTextSheet& sheet, int x, int y, int width, const TickRecord& tick) const;
    int PaintPrice(CTextSheet& sheet, int left, int right, int y, int font, const TickRecord& tick) const;
    int SideOf(const TickRecord& tick) const; // 0 bought, 1 sold
    bool HasSides() const;                    // that are told as B and S

    Subject m_subject;
    std::vector<TickRecord> m_ticks; // the oldest first
    int m_visible = 0;               // fewer than there are during a replay
    int m_dropped = 0;               // the host counts them, but they are invalid or held as part of a pushed one
    int m_replayMinute = -1;
    int m_syncMinute = -1; // older trades are under way for it

    bool m_isReplay = false;
    bool m_isExhausted = false; // the host has no older ones

    QuoteRecord m_quote {}; // as of the newest trade
    CQuotePause m_pause;

    std::string m_exportPath;
    CFlowHeader m_flow;
};
