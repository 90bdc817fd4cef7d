/*
 * Puts an intraday chart on a test page and feeds it from a quote host with a fixed made-up
 * market, so that tests can load the chart and read its pixels back. One host serves all the tests
 * of a run, while the session, the formulas, the page and the global settings are made anew for
 * each test. What the host sends comes over the session's links to a window that counts the
 * message and hands it to the page. Show gives the chart an instrument and a day, lets it load,
 * waits in Settle until no more replies come, and paints.
 */
#pragma once

// An intraday chart on a page of its own, with a quote host that trades a made-up afternoon.

#include "data/controls/GdiKit.h"
#include "data/pages/ChartStates.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Robot.h"
#include "tests/data/quote/Session.h"
#include "tests/data/UnitPage.h"

class CChartPage : public CUnitPage
{
public:
    using CUnitPage::CUnitPage;

    CZstUnit& AddChart(int style = ZST_BIG, const CRect& place = {}, int hostOption = 0)
    {
        return Add<CZstUnit>(ZST_UNIT, place, style, hostOption);
    }

    // Whether the text stands somewhere in the strip.
    bool Shows(std::string_view text, const CRect& strip, int font, COLORREF color, COLORREF ground = g_scheme[SchemeBackground])
    {
        CBitmap picture, wanted;
        CRobot().TakePicture(*this, &picture);
        CDC shown, dc;
        shown.CreateCompatibleDC(nullptr);
        shown.SelectObject(&picture);
        dc.CreateCompatibleDC(nullptr);
        const CFont* before = g_GdiKit.SelectFont(&dc, font);
        // Spaces at the ends are cut off, since they would only widen the picture that has to
        // match.
        const std::string_view letters = text::Trim(text, " ");
        const CSize size = dc.GetTextExtent(letters);
        wanted.CreateCompatibleBitmap(&shown, size.cx, size.cy);
        dc.SelectObject(&wanted);
        dc.FillSolidRect({ 0, 0, size.cx, size.cy }, ground);
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(color);
        dc.TextOut(0, 0, letters);
        g_GdiKit.RestoreFont(&dc, before);
        const auto isAt = [&](int left, int top) {
            for (int y = 0; y < size.cy; ++y) {
                for (int x = 0; x < size.cx; ++x) {
                    if (shown.GetPixel(left + x, top + y) != dc.GetPixel(x, y))
                        return false;
                }
            }
            return true;
        };
        // The picture of the text slides over the strip pixel by pixel. A text larger than the
        // strip leaves these loops without a step, and the answer is false.
        for (int top = strip.top; top + size.cy <= strip.bottom; ++top) {
            for (int left = strip.left; left + size.cx <= strip.right; ++left) {
                if (isAt(left, top))
                    return true;
            }
        }
        return false;
    }

    // The height at which each text of a strip stands.
    std::vector<int> MiddlesOfTexts(const CRect& strip)
    {
        CBitmap picture;
        CRobot().TakePicture(*this, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        std::vector<int> middles;
        int first = -1;
        // The loop runs one row past the strip and reads no pixels there, so that row counts as
        // empty and closes a text that touches the lower edge.
        for (int y = strip.top; y <= strip.bottom; ++y) {
            bool isWritten = false;
            for (int x = strip.left; y < strip.bottom && x < strip.right; ++x)
                isWritten |= dc.GetPixel(x, y) != g_scheme[SchemeBackground];
            // A text ends at the first empty row below it: rows 10 to 19 written and row 20 empty
            // give (10 + 20) / 2 = 15.
            if (!isWritten && first >= 0)
                middles.push_back((std::exchange(first, -1) + y) / 2);
            else if (isWritten && first < 0)
                first = y;
        }
        return middles;
    }
};

class IntradayChart : public testing::Test
{
protected:
    // 14:20 in seconds since midnight, 51600.
    static constexpr int Now = 14 * 3600 + 20 * 60;

    // The host starts on first use and outlives the single test, so a test that moves its clock
    // changes it for those that follow.
    static CQuoteHost& Host()
    {
        static const auto host = [] {
            HostSettings settings;
            settings.seed = 3;
            settings.isSmall = true;
            settings.date = MadeMarketDate;
            settings.second = Now;
            settings.speed = 0;
            auto made = std::make_unique<CQuoteHost>(settings);
            if (!made->Start())
                std::abort();
            return made;
        }();
        return *host;
    }

    IntradayChart()
    {
        g_settings = {};
        g_charts = {};
        g_zstOptions = {};
        g_formulas = std::make_unique<CalcInterface>();
        g_formulas->Init("install\\", "", "");
        session = std::make_unique<CTestSession>(Host().MainPort(), Host().SecondPort());
        session->supervisor.SetReceiver(KindComView, session->windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
            ++replies;
            return page.SendMessage(message, wParam, lParam);
        }));
        isConnected = session->Connect(0) && session->Connect(1);
        g_state.tradingDate = MadeMarketDate;
    }
    ~IntradayChart() override
    {
        // The session goes while the page and the reply count still exist, because its window
        // calls into both. Left to the order of the members, the page would be destroyed first.
        session.reset();
        g_formulas.reset();
    }

    // The chart with all that it asks for.
    void Show(CZstUnit& chart, int index, int past = 0)
    {
        // A past of 0 stands for the present day, otherwise it is a date such as 20261008.
        chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
        chart.ProcessMsg(WM_UNIT_SETVALUE, static_cast<WPARAM>(past), 0);
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        Settle(chart);
        chart.ProcessMsg(WM_PAINT, 0, 0);
    }

    // Until nothing more is to come: a link answers in the order in which it was asked.
    void Settle(const CZstUnit& chart)
    {
        session->RunUntil([&] { return chart.m_minutes.m_dataReady; }, 20000);
        // The count never equals -1, so at least one round runs. A reply may make the chart ask
        // for more, therefore the rounds go on until one leaves the count as it was.
        for (int before = -1; before != replies;) {
            before = replies;
            session->Ask([] { return g_quoteProtocol->RequestServerInfo(); }, [] {});
            session->Ask([] { return g_quoteProtocol->RequestExt9200(); }, [] {});
        }
    }

    static int IndexOf(std::string_view code, int market) { return g_stockTable->GetCodeIndex(code, market); }

    CTestMarket market;
    std::unique_ptr<CTestSession> session;
    CChartPage page;
    int replies = 0;
    bool isConnected = false;
};
