#include "tests/data/panels/PanelFixture.h"

#include <set>

namespace
{

struct Shown { int market; const char* code; };
constexpr Shown kinds[] = {
    { 1, "600000" }, { 0, "000001" }, { 0, "300001" }, { 1, "510050" }, { 0, "159901" }, { 0, "160105" }, { 0, "184688" }, { 1, "010107" },
    { 0, "101001" }, { 1, "580001" }, { 0, "030001" }, { 1, "999999" }, { 0, "399001" }, { 0, "399300" }, { 1, "900901" },
    { 47, "IFL0" }, { 30, "CUL0" }, { 31, "00700" }, { 27, "HSI" }, { 12, "A11" }, { 10, "EURUSD" }, { 33, "" }, { 34, "" }, { 38, "" }, { 32, "" },
};

std::vector<const CodeRecord*> OneOfEachKind()
{
    std::vector<const CodeRecord*> found;
    for (const Shown& kind : kinds) {
        const CodeRecord* code = kind.market > 1 ? g_stockTable->FindDsRecord(kind.market, kind.code) : g_stockTable->FindCodeRecord(kind.code, kind.market);
        if (code)
            found.push_back(code);
    }
    std::set<int> markets;
    for (int i = FirstExtendedIndex; const CodeRecord* code = g_stockTable->GetDsRecord(i); ++i) {
        if (markets.insert(code->market).second)
            found.push_back(code);
    }
    return found;
}

// PANEL_PICTURES=folder
TEST(HqUnit, Pictures)
{
    const char* folder = std::getenv("PANEL_PICTURES");
    if (!folder)
        GTEST_SKIP();
    CPanelMarket market;
    for (int scheme = 0; scheme < 2; ++scheme) {
        UseColorScheme(BuiltInSchemes[scheme]);
        for (int variant : { FullPanel, CompactPanel }) {
            for (int width : { 178, 250 }) {
                const auto codes = OneOfEachKind();
                constexpr size_t perPicture = 7;
                for (size_t first = 0; first < codes.size(); first += perPicture) {
                    CDC dc;
                    CBitmap all;
                    dc.CreateCompatibleDC(nullptr);
                    all.CreateCompatibleBitmap(&dc, (width + 4) * perPicture, 430);
                    dc.SelectObject(&all);
                    for (size_t i = first; i < std::min(first + perPicture, codes.size()); ++i) {
                        CPanel panel(codes[i]->market, text::Field(codes[i]->code), width, variant, 425);
                        CDC source;
                        source.CreateCompatibleDC(nullptr);
                        source.SelectObject(&panel.Draw());
                        dc.BitBlt(static_cast<int>(i - first) * (width + 4), 0, width, 425, &source, 0, 0, SRCCOPY);
                    }
                    all.SaveFile(std::string(folder) + text::Format("/%d-%d-%d-%d.png", scheme, variant, width, static_cast<int>(first / perPicture)));
                }
            }
        }
    }
}

std::string Price(double value, int decimals) { return text::Format("%.*f", decimals, value); }

TEST(HqUnit, ShowsTheFiguresOfTheMarket)
{
    CPanelMarket market;
    struct Case { int market; const char* code; int decimals; };
    for (const Case& one : { Case { 1, "600000", 2 }, { 0, "300001", 2 }, { 1, "510050", 3 } }) {
        const CInstrumentDay& day = *market.Day().Find(one.market, one.code);
        const QuoteRecord quote = market.Day().QuoteAt(day, SecondOf(10, 30));
        const CPanel panel(one.market, one.code);
        EXPECT_EQ(panel.ValueOf("现价"), Price(quote.last, one.decimals)) << one.code;
        EXPECT_EQ(panel.ValueOf("今开"), Price(quote.open, one.decimals)) << one.code;
        EXPECT_EQ(panel.ValueOf("涨跌"), Price(quote.last - quote.prevClose, one.decimals)) << one.code;
        EXPECT_EQ(panel.ValueOf("卖③"), Price(quote.ask[2], one.decimals)) << one.code;
        EXPECT_EQ(panel.ValueOf("买①"), Price(quote.bid[0], one.decimals)) << one.code;
        const StockFigures& figures = panel.unit.GetFigures();
        EXPECT_EQ(figures.innerVolume, static_cast<unsigned>(quote.volume - quote.outerVolume));
        // An hour has passed: as much as on other days would be near 1.
        EXPECT_GT(figures.volumeRatio, 0.05);
        EXPECT_LT(figures.volumeRatio, 20);
    }
}

TEST(HqUnit, NoTextIsCutOrCoversAnother)
{
    CPanelMarket market;
    const auto check = [](const CPanel& panel, const std::string& where) {
        const auto texts = panel.Texts();
        for (size_t i = 0; i < texts.size(); ++i) {
            const CRect& rect = texts[i].rect;
            EXPECT_FALSE(texts[i].text.ends_with("..")) << where << ": " << texts[i].text;
            EXPECT_TRUE(rect.left >= 0 && rect.right <= panel.unit.LocalRect.right) << where << ": " << texts[i].text;
            for (size_t k = 0; k < i; ++k) {
                CRect common;
                const bool isCovered = common.IntersectRect(rect, texts[k].rect) && common.Height() > 4; // rows may touch
                EXPECT_FALSE(isCovered) << where << ": " << texts[i].text << " and " << texts[k].text;
            }
        }
    };
    const struct { const char* name; void (*set)(); } looks[] = {
        { "plain", [] {} }, { "average", [] { g_settings.averageKind = 1; } }, { "amplitude", [] { g_settings.averageKind = 2; } },
        { "bars", [] { g_settings.pillarLevels = true; } }, { "big", [] { g_settings.bigPanel = true; } }, { "changes", [] { g_settings.levelChanges = true; } },
    };
    for (const CodeRecord* code : OneOfEachKind()) {
        for (int variant : { FullPanel, CompactPanel }) {
            CPanel panel(code->market, text::Field(code->code), 178, variant);
            for (const auto& look : looks) {
                g_settings = {};
                look.set();
                for (int width : { 178, 188, 215, 216, 250, 320 }) {
                    panel.Resize(width);
                    check(panel, text::Format("%s %s %d %d", code->code, look.name, variant, width));
                }
            }
        }
    }
}

} // namespace
