/*
 * Checks the quote panel by the texts it lays out. A test puts a quote into g_stockTable, tells
 * the panel by a message, calls Refresh and looks up the value beside a label; CPanelMarket
 * supplies the market behind it. Later tests cover related instruments, the dialog that lists
 * them, replay, and clicks on prices. Settings, connection flags, trade abilities and services are
 * globals, so what a test sets there is seen by panels made after it until it is set back.
 */
#include "data/store/reference/ConfigTables.h"
#include "data/pages/PageServices.h"
#include "data/controls/PriceText.h"
#include "data/pages/TradeMenu.h"
#include "data/panels/RelatedCodeDlg.h"
#include "data/store/ShellServices.h"
#include "data/store/table/HostClock.h"
#include "platform/base/Files.h"
#include "platform/ui/Robot.h"
#include "tests/data/panels/PanelFixture.h"

#include <map>
#include <set>

namespace
{

struct Shown
{
    int market;
    const char* code;
};
constexpr Shown kinds[] = {
    { 1, "600000" }, { 0, "000001" }, { 0, "300001" }, { 1, "510050" }, { 0, "159901" }, { 0, "160105" }, { 0, "184688" }, { 1, "010107" },
    { 0, "101001" }, { 1, "580001" }, { 0, "030001" }, { 1, "999999" }, { 0, "399001" }, { 0, "399300" }, { 1, "900901" },
    { 47, "IFL0" }, { 30, "CUL0" }, { 31, "00700" }, { 27, "HSI" }, { 12, "A11" }, { 10, "EURUSD" }, { 33, "" }, { 34, "" }, { 38, "" }, { 32, "" },
};

// Collects the listed instruments that the tables know, then the first one of each extended
// market, so that a market missing from the list is covered too. Entries without a record are left
// out. An instrument may appear twice, which costs time but does no harm.
std::vector<const CodeRecord*> OneOfEachKind()
{
    std::vector<const CodeRecord*> found;
    for (const Shown& kind : kinds) {
        const CodeRecord* code =
            kind.market > 1 ? g_stockTable->FindDsRecord(kind.market, kind.code) : g_stockTable->FindCodeRecord(kind.code, kind.market);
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

// For the eye: build/panel-*.png
TEST(HqUnit, PicturesInBothSchemes)
{
    CPanelMarket market;
    struct Look
    {
        int market;
        const char* code;
        int width;
        int variant;
        void (*set)();
    };
    // Nine panels side by side take 1816 pixels and their gaps 36, together 1852 of the 1860 the
    // bitmap has. Another look needs a wider bitmap, or it is cut off in the picture.
    const Look looks[] = {
        { 1, "600000", 188, FullPanel, [] {} }, { 1, "600000", 250, FullPanel, [] { g_settings.levelChanges = true; } },
        { 1, "600000", 188, FullPanel, [] { g_settings.pillarLevels = true; } }, { 1, "600000", 188, FullPanel, [] { g_settings.bigPanel = true; } },
        { 1, "600000", 188, CompactPanel, [] {} }, { 1, "999999", 188, FullPanel, [] {} }, { 1, "999999", 250, FullPanel, [] { g_settings.bigPanel = true; } },
        { 47, "IFL0", 188, FullPanel, [] {} }, { 31, "00001", 188, FullPanel, [] {} },
    };
    constexpr int height = 399, gap = 4;
    for (const int scheme : { 1, 0 }) {
        UseColorScheme(BuiltInSchemes[scheme]);
        CDC dc;
        CBitmap all;
        dc.CreateCompatibleDC(nullptr);
        all.CreateCompatibleBitmap(&dc, 1860, height);
        dc.SelectObject(&all);
        int x = 0;
        for (const Look& look : looks) {
            // Reset before each look, as set() changes one or two settings and the rest would stay
            // from the look before.
            g_settings = {};
            look.set();
            CPanel panel(look.market, look.code, look.width, look.variant, height);
            // Keeps a panel that shows next to nothing from passing as a picture.
            EXPECT_GT(panel.Texts().size(), 20u) << look.code;
            CDC source;
            source.CreateCompatibleDC(nullptr);
            source.SelectObject(&panel.Draw());
            dc.BitBlt(x, 0, look.width, height, &source, 0, 0, SRCCOPY);
            x += look.width + gap;
        }
        EXPECT_TRUE(all.SaveFile(scheme ? "build/panel-light.png" : "build/panel-dark.png"));
    }
}

std::string Price(double value, int decimals) { return text::Format("%.*f", decimals, value); }

TEST(HqUnit, ShowsTheFiguresOfTheMarket)
{
    CPanelMarket market;
    struct Case
    {
        int market;
        const char* code;
        int decimals;
    };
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
        // The volume is split in two: what is not outer volume is inner volume.
        EXPECT_EQ(figures.innerVolume, static_cast<unsigned>(quote.volume - quote.outerVolume));
        // An hour has passed: as much as on other days would be near 1.
        EXPECT_GT(figures.volumeRatio, 0.05);
        EXPECT_LT(figures.volumeRatio, 20);
        const double ratio = figures.volumeRatio;
        // With the host gone the ratio must stay as it was, not sink as the clock goes on.
        NoteHostHeard(0);
        g_bHqConnected = 0;
        EXPECT_EQ(CPanel(one.market, one.code).unit.GetFigures().volumeRatio, ratio);
        // With another trading date the same quote counts as a whole day. At 10:30 60 of 240
        // minutes have passed, so measured against the full day the ratio falls to about a
        // quarter, which is below the third allowed here.
        const int today = std::exchange(g_state.tradingDate, PrevWorkdayDate(g_state.tradingDate));
        EXPECT_LT(CPanel(one.market, one.code).unit.GetFigures().volumeRatio, ratio / 3); // the quote of a whole day
        g_state.tradingDate = today;
        g_bHqConnected = 1;
    }
}

TEST(HqUnit, FuturesHaveTheirOwnDecimalsAndPositionsThatAddUp)
{
    CPanelMarket market;
    // The last number tells how often a contract counts in opened and closed positions. For IFL0
    // opened less closed is twice the change in positions, for CUL0 it is the change itself.
    for (const auto& [id, code, decimals, sides] : { std::tuple { 47, "IFL0", 1, 2 }, { 30, "CUL0", 0, 1 } }) {
        const QuoteRecord quote = market.Day().QuoteAt(*market.Day().Find(id, code), SecondOf(10, 30));
        const CPanel panel(id, code);
        const auto number = [&](const char* label) { return text::ToInt(panel.ValueOf(label)); };
        EXPECT_EQ(panel.ValueOf("最新"), Price(quote.last, decimals)) << code;
        EXPECT_EQ(number("开仓") - number("平仓"), number("仓差") * sides) << code;
    }
}

TEST(HqUnit, AnAverageOutsideTheDaysPricesIsNotShown)
{
    CPanelMarket market;
    const CodeRecord* code = g_stockTable->FindDsRecord(47, "IFL0");
    QuoteRecord quote;
    DsQuoteExtraRecord extra;
    g_stockTable->GetQuote(code, &quote, nullptr, &extra);
    // High and low are the same, so the day has a single price. An average a hair above it differs
    // by rounding and is shown; 3600 and 35 lie outside, and the previous close stands in their
    // place.
    quote.high = quote.low = quote.last = 3500.2f;
    quote.prevClose = 3400.4f;
    for (const auto& [average, shown] : { std::pair(3500.2002f, "3500.2"), { 3600.0f, "3400.4" }, { 35.0f, "3400.4" } }) {
        extra.averagePrice = average;
        g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
        EXPECT_EQ(CPanel(47, "IFL0").ValueOf("均价"), shown) << average;
    }
}

TEST(HqUnit, AFundHasItsValueAndTheLabelsOfItsRow)
{
    CPanelMarket market;
    g_dsOptions.hasFunds = true;
    // The tables must be there before LoadDsTables, and the market trades again afterwards so that
    // the newly loaded funds have quotes.
    g_configTables = std::make_unique<CConfigTables>();
    LoadDsTables(); // now with the files about funds
    g_dsOptions = {};
    market.Trade(SecondOf(10, 30));
    const CInstrumentDay& day = *market.Day().Find(33, "000001");
    const CPanel panel(33, "000001");
    EXPECT_EQ(panel.ValueOf("最新净值"), Price(market.Day().QuoteAt(day, SecondOf(10, 30)).last, 4));
    // The expected type comes from the name, which the made market gives the ending 混合 for a mixed
    // fund.
    EXPECT_EQ(panel.ValueOf("基金类型"), day.Of().name.ends_with("混合") ? "混合型" : "股票型");
    EXPECT_EQ(panel.ValueOf("产品类型"), "开放式");
    EXPECT_TRUE(panel.ValueOf("基金公司").ends_with("基金"));
    g_configTables.reset();
}

TEST(HqUnit, HongKongsTurnoverCountsSharesNotLots)
{
    CPanelMarket market;
    CodeRecord* code = g_stockTable->FindDsRecord(31, "00001");
    QuoteRecord quote;
    g_stockTable->GetQuote(code, &quote);
    // Amount by price gives the shares traded, here in units of 10,000. With ten times as many
    // shares in all, the turnover is 10%. A count in lots would be off by the size of a lot. The
    // tolerance is there because the day was not traded at the last price alone.
    const float tradedWan = quote.amount / quote.last / 10000;
    code->finance.hShares = tradedWan * 10;
    CPanel panel(31, "00001", 188, CompactPanel);
    panel.unit.LinkOnline = true;
    panel.Refresh();
    EXPECT_NEAR(text::ToDouble(panel.ValueOf("换手")), 10, 1);
}

TEST(HqUnit, AShanghaiFundIsHeldAgainstItsValueOfYesterday)
{
    CPanelMarket market;
    CPanel panel(1, "510050");
    panel.Refresh();
    QuoteRecord quote;
    g_stockTable->GetQuote(panel.unit.Code, &quote);
    // Compared as a number with a tolerance of a cent, as the label's value is a rounded text.
    EXPECT_NEAR(text::ToDouble(panel.ValueOf("昨PV")), float { quote.prevClose }, 0.01);
}

TEST(HqUnit, NoTextIsCutOrCoversAnother)
{
    CPanelMarket market;
    const struct { const char* name; void (*set)(); } looks[] = {
        { "plain", [] {} }, { "average", [] { g_settings.averageKind = 1; } }, { "amplitude", [] { g_settings.averageKind = 2; } },
        { "bars", [] { g_settings.pillarLevels = true; } }, { "big", [] { g_settings.bigPanel = true; } }, { "changes", [] { g_settings.levelChanges = true; } },
        { "large", UseLargestFonts }, { "large and big", [] { UseLargestFonts(); g_settings.bigPanel = true; } },
    };
    // One panel serves for all looks and widths of an instrument and variant. A layout that kept
    // something from the width or look before would therefore show up as well.
    for (const CodeRecord* code : OneOfEachKind()) {
        for (int variant : { FullPanel, CompactPanel }) {
            CPanel panel(code->market, text::Field(code->code), 178, variant);
            for (const auto& look : looks) {
                g_settings = {};
                look.set();
                // The fonts are taken from the settings at this point, so it comes after set() and
                // before Resize lays the texts out.
                g_GdiKit.Reload();
                for (int width : { 178, 188, 215, 216, 250, 320 }) {
                    panel.Resize(width);
                    ExpectReadable(panel.Sheet(), width, text::Format("%s %s %d %d", code->code, look.name, variant, width));
                }
            }
        }
    }
    g_settings = {};
    g_GdiKit.Reload();
}

TEST(HqUnit, ALowPanelShowsNoHalfLevels)
{
    // A text's rectangle may reach this far below the panel, because there is nothing to see in
    // its last rows. A level whose digits would be cut has to be left out altogether.
    constexpr int blank = 3; // below the digits
    CPanelMarket market;
    void (*const looks[])() = { [] {}, [] { g_settings.pillarLevels = true; }, [] { g_settings.bigPanel = true; } };
    for (const auto& look : looks) {
        look();
        for (int height = 100; height < 300; height += 25) {
            const CPanel panel(1, "600000", 188, FullPanel, height);
            for (const SheetText& text : panel.Texts())
                EXPECT_LE(text.rect.bottom, height + blank) << text.text;
        }
        g_settings = {};
    }
}

TEST(HqUnit, TheFontFollowsTheSettingAsFarAsThereIsRoom)
{
    CPanelMarket market;
    CPanel panel(1, "600000");
    // For each width, the height set and the height shown. At 188 pixels a font of 18 shrinks to
    // 16 and one of 16 to 14; at 230 just the 18 shrinks; at 320 both are shown as set.
    const std::pair<int, std::map<int, int>> heights[] = {
        { 188, { { 12, 12 }, { 16, 14 }, { 18, 16 } } },
        { 230, { { 12, 12 }, { 16, 16 }, { 18, 16 } } },
        { 320, { { 12, 12 }, { 16, 16 }, { 18, 18 } } },
    };
    for (const auto& [width, shown] : heights) {
        for (const auto& [set, height] : shown) {
            g_settings.fonts[3].height = set;
            g_GdiKit.Reload();
            panel.Resize(width);
            EXPECT_EQ(panel.FindText("现价")->rect.Height(), height) << width << " " << set;
        }
    }
    g_settings = {};
    g_GdiKit.Reload();
}

// Beside what the market does by itself

QuoteRecord GetStored(const CHqUnit& unit)
{
    // Starts at zero, so that a field GetQuote does not fill has a known value.
    QuoteRecord quote {};
    g_stockTable->GetQuote(unit.Code, &quote);
    return quote;
}

// Changes the table but does not tell the panel: a message has to follow before the panel takes
// notice.
void Store(const CHqUnit& unit, const QuoteRecord& quote) { g_stockTable->SetQuote(unit.Market, unit.Code->index, &quote); }

TEST(HqUnit, TheCallAuctionShowsWhatWouldBePaid)
{
    CPanelMarket market;
    CPanel panel(1, "600000");
    // There is no last price yet, just an equal bid and ask of 10. The panel takes that as the
    // price: 10 - 9.5 = 0.50, and 0.50 / 9.5 = 5.26%.
    QuoteRecord quote {};
    quote.prevClose = 9.5f;
    quote.bid[0] = quote.ask[0] = 10;
    quote.bidVolume[0] = quote.askVolume[0] = 300;
    Store(panel.unit, quote);
    panel.unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(panel.unit.StockIndex), 0);
    panel.Refresh();
    // A label without a value is followed by the next label, so reading 今开 here means that the
    // price is empty.
    EXPECT_EQ(panel.ValueOf("现价"), "今开"); // nothing stands between them
    EXPECT_EQ(panel.ValueOf("涨跌"), "0.50");
    EXPECT_EQ(panel.ValueOf("涨幅"), "5.26%");
    EXPECT_GT(panel.unit.GetFigures().volumeRatio, 0);
    g_settings.bigPanel = true;
    panel.Refresh();
    const auto texts = panel.Texts();
    const auto change = std::ranges::find(texts, "▲0.50", &SheetText::text);
    ASSERT_NE(change, texts.end());
    // In the big layout the price stands with its change. Another 10.00 is in the book, so the
    // text is looked for on the same line, within 8 pixels.
    EXPECT_TRUE(std::ranges::any_of(texts, [&](const SheetText& each) {
        return each.text == "10.00" && std::abs(each.rect.bottom - change->rect.bottom) < 8; // beside the change
    }));
    ASSERT_TRUE(panel.FindText("均价"));
    EXPECT_EQ(panel.ValueOf("均价"), "") << "nothing was traded";
}

TEST(HqUnit, NoOrdersAreNotABalanceOfZero)
{
    CPanelMarket market;
    for (const auto& [number, code] : { std::pair(31, "00001"), { 30, "CUL0" } }) {
        CPanel panel(number, code);
        // Shows first that there is a percentage while orders exist, so that its absence below
        // means something.
        EXPECT_TRUE(panel.ValueOf("委比").ends_with('%')) << code;
        QuoteRecord quote {};
        // A previous close but no orders. The balance is the difference of bids and asks by their
        // sum, here 0 / 0, so neither a ratio nor a difference may be shown.
        quote.prevClose = 10;
        g_stockTable->SetDsQuote(panel.unit.Code, &quote, nullptr, nullptr);
        panel.unit.ProcessMsg(WM_UNIT_RELOAD, 1, 0);
        panel.Refresh();
        EXPECT_EQ(panel.ValueOf("委比"), "委差") << code;
        EXPECT_EQ(panel.ValueOf("委差"), "") << code;
    }
}

TEST(HqUnit, FollowsOnlyPushesThatConcernIt)
{
    CPanelMarket market;
    struct Case
    {
        int market;
        const char* code;
        int pushedMarket;
        const char* pushed;
        bool isShown;
    };
    // The panel's own quote is changed in every case; what differs is the instrument the push
    // names. 580001 also follows 000001, and the index 999999 follows 999998 of its own market,
    // but not 399002 of the other. If nothing is to be shown, the old price must still stand.
    for (const Case& one : { Case { 1, "600000", 1, "600000", true }, { 1, "600000", 0, "000001", false },
             { 1, "580001", 0, "000001", true }, { 1, "999999", 1, "999998", true }, { 1, "999999", 0, "399002", false } }) {
        CPanel panel(one.market, one.code);
        const char* const label = panel.unit.IsIndex ? "最新指数" : "现价";
        const std::string before = panel.ValueOf(label);
        QuoteRecord quote = GetStored(panel.unit);
        // A whole unit more, so that the text surely differs after rounding to the decimals shown.
        quote.last += 1;
        Store(panel.unit, quote);
        panel.unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(g_stockTable->GetCodeIndex(one.pushed, one.pushedMarket)), 0);
        panel.Refresh();
        EXPECT_EQ(panel.ValueOf(label) != before, one.isShown) << one.code << " after " << one.pushed;
    }
}

TEST(HqUnit, MarksWhatHasChangedInTheBook)
{
    CPanelMarket market;
    g_settings.levelChanges = true;
    CPanel panel(1, "600000");
    // Gives the panel a book to compare with. The tick after the changes then finds the
    // differences: +30, +123456 and -20.
    panel.unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(panel.unit.StockIndex), 0);
    QuoteRecord quote = GetStored(panel.unit);
    quote.bidVolume[1] += 30;
    quote.bidVolume[2] += 123456;
    quote.askVolume[0] -= 20;
    Store(panel.unit, quote);
    panel.unit.ProcessMsg(WM_UNIT_TICK, 0, 0);
    panel.Refresh();
    EXPECT_TRUE(panel.FindText("+30"));
    EXPECT_TRUE(panel.FindText("+123456"));
    // The volume itself must still be there beside a change as long as this one.
    EXPECT_TRUE(panel.FindText(std::to_string(quote.bidVolume[2])));
    EXPECT_TRUE(panel.FindText("-20"));
    // The marks belong to the old instrument. Comparing its book with that of the new one would
    // give differences that mean nothing.
    panel.unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("000001", 0)), 0);
    panel.unit.ProcessMsg(WM_UNIT_RELOAD, 1, 0);
    panel.Refresh();
    EXPECT_FALSE(panel.FindText("+30"));
}

TEST(HqUnit, MissingFiguresOfTheCompanyAreNotDividedBy)
{
    CPanelMarket market;
    CPanel panel(1, "600000");
    CodeRecord* const code = panel.unit.Code;
    // Three figures that others are divided by. They are changed behind the panel's back, hence
    // the call of RecalcFigures.
    code->reportMonths = 0;
    code->finance.totalShares = 0;
    code->minuteVolume = 0;
    panel.unit.RecalcFigures();
    panel.Refresh();
    EXPECT_EQ(panel.ValueOf("PE(动)"), "--");
    EXPECT_TRUE(panel.FindText("收益"));
    // A result that is no number or infinite is printed as nan or inf, and both have an n in them.
    for (const SheetText& text : panel.Texts())
        EXPECT_EQ(text.text.find_first_of("nN"), std::string::npos) << text.text;
}

// A share with the other listing of its company, as relation.dat tells
void RelateShares(const CMadeMarket& made)
{
    // Two 16-bit numbers lead the file, the count of groups and the count of members, and the
    // records follow without a gap. The relations read before are then freed, so that the next
    // question goes to this file.
    const std::int16_t head[] = { 1, 2 }; // one group of two
    RelationRecord records[2] = { { .market = 1 }, { .market = 31 } };
    text::SetField(records[0].code, "600000");
    text::SetField(records[1].code, "00001");
    text::SetField(records[1].type, "H股");
    std::string bytes(reinterpret_cast<const char*>(head), sizeof head);
    bytes.append(reinterpret_cast<const char*>(records), sizeof records);
    ASSERT_TRUE(::files::Replace(made.UserFile("hq_cache\\relation.dat"), bytes));
    g_stockTable->GetReferenceData()->FreeRelations();
}

TEST(HqUnit, AReplayHasNoFigures)
{
    CPanelMarket market;
    RelateShares(market.files);
    for (const auto& [id, code, label] :
        { std::tuple { 1, "600000", "现价" }, { HongKongMainBoard, "00001", "现价" }, { IndexFuturesMarket, "IFL0", "最新" } }) {
        CPanel panel(id, code);
        // Kept to see that the icon comes back at the same place when the replay ends.
        const CRect icon = panel.unit.GetRegions().related;
        // The time is given in minutes since midnight: 10 * 60 + 5 = 605, which the title shows as
        // [10:05]. The quote of the day would tell what came later, so price, volume and the
        // related icon are gone until the message with 0 ends the replay.
        panel.unit.ProcessMsg(WM_UNIT_REPLAYMINUTE, 10 * 60 + 5, 0);
        panel.Refresh();
        EXPECT_EQ(panel.ValueOf(label), "今开") << code;
        EXPECT_EQ(panel.ValueOf("总量").find_first_of("0123456789"), std::string::npos) << code;
        EXPECT_TRUE(panel.Texts().front().text.ends_with("[10:05]")) << code;
        EXPECT_TRUE(panel.unit.GetRegions().related.IsRectEmpty()) << code;
        panel.unit.ProcessMsg(WM_ZST_REPLAY, 0, 0);
        panel.Refresh();
        EXPECT_NE(panel.ValueOf(label), "今开") << code;
        EXPECT_EQ(panel.unit.GetRegions().related, icon) << code;
    }
}

TEST(HqUnit, LeadsToTheNextRelatedInstrument)
{
    CPanelMarket market;
    const CodeRecord* opened = nullptr;
    // Notes the instrument instead of opening a page. It refers to a local variable, so
    // g_pageServices has to be cleared before the test returns.
    g_pageServices.openCodeInCurrentComView = [&](const CodeRecord* code) { opened = code; };
    RelateShares(market.files);
    CPanel panel(1, "600000");
    EXPECT_FALSE(panel.unit.GetRegions().related.IsRectEmpty());
    panel.unit.ProcessMsg(WM_UNIT_NEXTRELATED, 0, 0);
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->market, 31);

    opened = nullptr;
    std::string message;
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) { return message = text, int(IDOK); };
    // An index without a relation: a message is shown and nothing is opened.
    CPanel(1, "999999").unit.ProcessMsg(WM_UNIT_NEXTRELATED, 0, 0);
    EXPECT_FALSE(opened);
    EXPECT_EQ(message, "无关联品种或关联品种没有行情");
    g_shell = {};
    g_pageServices = {};
}

TEST(RelatedCodeDlg, OpensTheChosenInstrument)
{
    CPanelMarket market;
    const CodeRecord* opened = nullptr;
    g_pageServices.openCodeInCurrentComView = [&](const CodeRecord* code) { opened = code; };
    RelateShares(market.files);
    CRelatedCodeDlg dialog(g_stockTable->FindCodeRecord("600000", 1));
    CRobot robot;
    // Queued before DoModal, which does not return until the dialog is closed. The steps run
    // inside its message loop.
    robot.Later([&] {
        auto* list = dynamic_cast<CListCtrl*>(dialog.GetDlgItem(1398));
        ASSERT_TRUE(list);
        // Without a choice this opens nothing and leaves the dialog up, so the steps can go on.
        dialog.OnOK(); // nothing is chosen
        EXPECT_FALSE(opened);
        EXPECT_EQ(list->GetItemText(1, 2), "H股");
        list->SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
        dialog.OnOK();
        ASSERT_TRUE(opened);
        EXPECT_EQ(list->GetItemText(1, 1), text::Field(opened->name));
        // Ends the message loop, so that DoModal returns to the test.
        dialog.EndDialog(IDCANCEL);
    });
    dialog.DoModal();
    g_pageServices = {};
}

// A page that keeps the commands of the panel's menus
class CMenuPage : public CWnd
{
public:
    CMenuPage() { CreateEx(0, "View", "", WS_POPUP | WS_VISIBLE, { 0, 0, 300, 700 }, nullptr, 0); }
    int command = 0;

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // The command's number is in the low 16 bits; the high ones can hold a notification code.
        // The message is still passed on to the base class.
        if (message == WM_COMMAND)
            command = static_cast<int>(wParam & 0xFFFF);
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

TEST(HqUnit, PricesCanBeClickedToTradeAt)
{
    CPanelMarket market;
    CMenuPage page;
    const UnitCreateBlock block { .Host = &page };
    CHqUnit unit(&block, FullPanel);
    // The panel is placed away from 0, 0 on purpose, so that a mix-up of page and panel
    // coordinates shows. It then gets its instrument, loads and paints before its regions are
    // used.
    unit.ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(50, 10), MAKELPARAM(188, 420));
    unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", 1)), 0);
    unit.ProcessMsg(WM_UNIT_RELOAD, 1, 0);
    unit.ProcessMsg(WM_PAINT, 0, 0);

    CRobot robot;
    // Clicks the middle of a region and takes the first entry of the menu that opens. The keys are
    // queued before the click, as the menu runs its own loop until something is chosen. Returns
    // the command the page got, or 0 if none came.
    const auto choose = [&](const CRect& region, unsigned message) {
        page.command = 0;
        robot.Later([&] {
            robot.Key(VK_DOWN);
            robot.Key(VK_RETURN);
        });
        // Regions count from the panel's own corner and the mouse from the page's, hence the shift
        // by the panel's place.
        const CPoint at = region.CenterPoint() + CPoint(50, 10);
        unit.ProcessMsg(message, 0, MAKELPARAM(at.x, at.y));
        robot.Rest();
        return page.command;
    };
    const HqRegions& regions = unit.GetRegions();
    EXPECT_EQ(choose(regions.asks[2], WM_RBUTTONUP), 559); // without a trade client
    g_tradeAbilities.canTrade = true;
    // The third ask gives 5093, the fifth bid 5085, the first bid 5081 and the last price 5080:
    // the final digit is the level, or 0 for the last price.
    EXPECT_EQ(choose(regions.asks[2], WM_LBUTTONDOWN), 5093);
    EXPECT_EQ(choose(regions.bids[4], WM_LBUTTONDOWN), 5085);
    EXPECT_EQ(choose(regions.last, WM_LBUTTONDOWN), 5080);
    EXPECT_EQ(choose(regions.bids[0], WM_RBUTTONUP), 5081);
    g_tradeAbilities = {};
}

} // namespace
