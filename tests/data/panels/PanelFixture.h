#pragma once

// The made-up market with its quotes at a second of the day, and a window for panels.

#include "data/controls/GdiKit.h"
#include "data/controls/TextSheet.h"
#include "data/panels/HqUnit.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "quotehost/TradingDay.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

class CPanelMarket
{
public:
    explicit CPanelMarket(int second = SecondOf(10, 30)) : files()
    {
        g_settings = {};
        g_state.hasExtendedMarkets = true;
        LoadDsTables();
        UseColorScheme(BuiltInSchemes[0]);
        g_bHqConnected = 1;
        g_HostOptions = {};
        g_UserRights = {};
        g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
        Trade(second);
    }
    ~CPanelMarket()
    {
        g_settings = {};
        g_bHqConnected = 0;
        clocks::SetForTest({});
    }

    static const CTradingDay& Day()
    {
        static const CMarket market({ .seed = 3, .isSmall = true, .date = MadeMarketDate });
        static const CTradingDay day(market, market.Calendar().DayOf(MadeMarketDate));
        return day;
    }

    // What the hosts would have sent by then
    static void Trade(int second)
    {
        std::tm parts { .tm_sec = second,
            .tm_mday = MadeMarketDate % 100,
            .tm_mon = MadeMarketDate / 100 % 100 - 1,
            .tm_year = MadeMarketDate / 10000 - 1900 };
        clocks::SetForTest(std::mktime(&parts) * 1000LL);
        for (const auto& day : Day().All()) {
            const Instrument& it = day->Of();
            const QuoteRecord quote = Day().QuoteAt(*day, second);
            const QuoteDepthRecord depth = Day().DepthAt(*day, second);
            if (it.market > Shanghai) {
                const DsQuoteExtraRecord extra = Day().ExtraAt(*day, second);
                if (const CodeRecord* code = g_stockTable->FindDsRecord(it.market, it.code))
                    g_stockTable->SetDsQuote(code, &quote, &depth, &extra);
            } else if (const CodeRecord* code = g_stockTable->FindCodeRecord(it.code, it.market)) {
                g_stockTable->SetQuote(it.market, code->index, &quote, &depth);
            }
        }
    }

    CMadeMarket files;
};

inline void UseLargestFonts()
{
    constexpr int largest = 18; // that the settings offer beside the grid
    for (FontSetting& font : g_settings.fonts)
        font.height = largest;
}

// Texts lie inside, are whole, and leave each other room.
inline void ExpectReadable(const CTextSheet& sheet, int width, const std::string& where)
{
    constexpr int touching = 4; // the blank pixels around letters
    const auto texts = sheet.Texts();
    for (size_t i = 0; i < texts.size(); ++i) {
        const CRect& rect = texts[i].rect;
        EXPECT_FALSE(texts[i].text.ends_with("..")) << where << ": " << texts[i].text;
        EXPECT_TRUE(rect.left >= 0 && rect.right <= width) << where << ": " << texts[i].text;
        for (size_t k = 0; k < i; ++k) {
            CRect common;
            const bool isCovered = common.IntersectRect(rect, texts[k].rect) && common.Height() > touching;
            EXPECT_FALSE(isCovered) << where << ": " << texts[i].text << " and " << texts[k].text;
        }
    }
}

// One panel that is laid out without a window.
class CPanel
{
public:
    CPanel(int market, std::string_view code, int width = 188, int variant = FullPanel, int height = 600) : unit(nullptr, variant)
    {
        m_dc.CreateCompatibleDC(nullptr);
        m_picture.CreateCompatibleBitmap(&m_dc, width, height);
        m_dc.SelectObject(&m_picture);
        unit.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, height));
        const CodeRecord* record =
            market > Shanghai ? g_stockTable->FindDsRecord(market, code) : g_stockTable->FindCodeRecord(code, market);
        unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetGlobalIndex(record)), 0);
        unit.ProcessMsg(WM_UNIT_RELOAD, 1, 0);
        Refresh();
    }
    void Resize(int width)
    {
        unit.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, unit.LocalRect.bottom));
        Refresh();
    }
    void Refresh()
    {
        m_sheet.emplace(&m_dc);
        unit.PaintInstrument(*m_sheet);
    }
    CBitmap& Draw()
    {
        m_dc.FillSolidRect(unit.LocalRect, g_scheme[SchemeBackground]);
        m_sheet->Draw();
        return m_picture;
    }

    const CTextSheet& Sheet() const { return *m_sheet; }
    std::span<const SheetText> Texts() const { return m_sheet->Texts(); }
    const SheetText* FindText(std::string_view text) const
    {
        for (const SheetText& each : Texts()) {
            if (each.text == text)
                return &each;
        }
        return nullptr;
    }
    // What stands behind a label, up to the next one.
    std::string ValueOf(std::string_view label) const
    {
        const SheetText* const found = FindText(label);
        const SheetText* nearest = nullptr;
        for (const SheetText& each : Texts()) {
            const bool isBehind = found && std::abs(each.rect.top - found->rect.top) < 8 && each.rect.left > found->rect.left;
            if (isBehind && (!nearest || each.rect.left < nearest->rect.left))
                nearest = &each;
        }
        return nearest ? nearest->text : "";
    }

    CHqUnit unit;

private:
    CDC m_dc;
    CBitmap m_picture;
    std::optional<CTextSheet> m_sheet;
};
