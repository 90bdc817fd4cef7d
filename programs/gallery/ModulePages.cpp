// Windows of the modules in the gallery, over a small market.

#include "modules/navribbon/NavRibbon.h"
#include "modules/newsclient/NewsWnd.h"
#include "modules/reportkit/DeskWnd.h"
#include "modules/reportkit/ReportWnd.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Gallery.h"

namespace
{

// Shows windows of several modules with made-up content: an indicator desk, a news list, two
// report pages and a calculator. The desk asks a market reader, which is set to a callback that
// answers from a small table of stocks and writes its replies into the caller's buffer at fixed
// byte offsets. News is passed in directly, while the report pages are read from two short-lived
// files. The calculator comes from a library loaded when its entry is opened.
struct Sample
{
    const char* code;
    const char* name;
    float before;
    float last;
    float shares;
};
// Six bytes of each code and eight of each name are copied without checking the length, so neither
// may be shorter.
constexpr Sample samples[] = {
    { "600036", "江湾银行", 38.12f, 38.77f, 2.5e10f }, { "600519", "赤水酒业", 1460, 1448.5f, 1.25e9f }, { "600900", "峡江电力", 27.9f, 27.9f, 2.4e10f },
    { "601318", "平远保险", 51.2f, 52.01f, 1.1e10f }, { "688981", "中浦芯片", 86.4f, 83.15f, 2e9f },
};

// Returns 1 when the buffer was filled, -1 for an unknown code and 0 for any other type. A query
// for categories with a count of -1 returns the number of bytes needed.
long Answer(char* code, short, short type, void* buffer, short count, tag_NTime, tag_NTime, unsigned char, unsigned long)
{
    // Byte offsets in the reply on categories. An item is 15 bytes: one byte set to 1, six of code
    // and eight of name. Five samples need 2201 + 75 = 2276 bytes.
    constexpr size_t counts = 2001, items = 2201, itemSize = 15;
    char* bytes = static_cast<char*>(buffer);
    const auto sample =
        std::find_if(std::begin(samples), std::end(samples), [code](const Sample& one) { return std::string_view(one.code) == code; });
    if (type == CMarketReader::Categories) {
        if (count == -1)
            return items + std::size(samples) * itemSize;
        bytes[0] = 1;
        text::SetField(bytes + 1, 20, "自选股");
        const std::int16_t members = std::size(samples);
        // The offset is odd, so the number is copied as bytes and not stored through a pointer to
        // a 16-bit value.
        std::memcpy(bytes + counts, &members, sizeof members);
        for (size_t i = 0; i < std::size(samples); ++i) {
            bytes[items + itemSize * i] = 1;
            std::memcpy(bytes + items + itemSize * i + 1, samples[i].code, 6);
            std::memcpy(bytes + items + itemSize * i + 7, samples[i].name, 8);
        }
        return 1;
    }
    // Checked only here, as the query for categories above does not depend on a known code.
    if (sample == std::end(samples))
        return -1;
    if (type == 102) {
        MarketQuote quote {};
        quote.previousClose = sample->before;
        quote.last = sample->last;
        // Opening 0.2% above the previous close stays between low and high, which reach 1% beyond
        // the lower and the higher of the two prices.
        quote.open = sample->before * 1.002f;
        quote.high = std::max(sample->last, sample->before) * 1.01f;
        quote.low = std::min(sample->last, sample->before) * 0.99f;
        quote.volume = static_cast<std::int32_t>(sample->shares / 50000);
        // Matches the volume if one unit of it is 100 shares: shares / 50000 * 100 is shares /
        // 500.
        quote.amount = sample->last * sample->shares / 500;
        std::memcpy(buffer, &quote, sizeof quote);
        return 1;
    }
    if (type == 105) {
        // Price divided by this value gives 18 for each stock: 38.77 becomes about 2.15.
        const float total = sample->shares, perShare = sample->last / 18;
        std::memcpy(bytes + 61, &total, sizeof total);
        std::memcpy(bytes + 49, &total, sizeof total);
        std::memcpy(bytes + 185, &perShare, sizeof perShare);
        return 1;
    }
    return 0;
}

const GalleryPage desk("模块", "指标分析", { 860, 360 }, [](GalleryPanel& panel) {
    // Static, so both outlive this callback while the window refers to them. It also lets the
    // local class below name them, which it could not do with ordinary locals.
    static CDeskFigures indicators;
    static CMarketReader market;
    market.Use(Answer);
    indicators.Load("install\\figs\\adv\\HQIndex.ini", "install\\figs\\adv\\SysIndex_0.xml", "");
    struct Desk : CDeskWnd
    {
        Desk() : CDeskWnd(indicators, market, nullptr) {}
    };
    auto& window = panel.Add<Desk>();
    window.Open(WS_CHILD | WS_VISIBLE, CRect(0, 0, 860, 360), &panel, 1);
    window.SetScheme("install\\figs\\adv\\SysScheme_0.ini", "");
});

const GalleryPage news("模块", "资讯", { 640, 360 }, [](GalleryPanel& panel) {
    auto& window = panel.Add<CNewsWnd>();
    window.Open(WS_CHILD | WS_VISIBLE, CRect(0, 0, 640, 360), &panel);
    // Dates and times are plain numbers, so a morning time has no leading zero: 93100 is 09:31:00.
    // The second item has no code, and the last two have no text.
    window.Show({ { 1, 20261225, 150000, "600036", "江湾银行:2026年第三季度报告",
                      "    报告期内公司实现营业收入 2,513 亿元，同比增长 3.2%。\n\n全文见 https://notices.test/600036\n" },
        { 2, 20261225, 93100, "", "两市小幅高开，银行板块领涨", "" },
        { 3, 20261224, 151500, "600519", "赤水酒业:关于召开股东大会的通知", "" } });
});

const GalleryPage report("模块", "资料页", { 640, 260 }, [](GalleryPanel& panel) {
    const std::string folder = files::UserDataFolder();
    files::Replace(folder + "gallery.htm",
        "<html><h1>公司概况</h1><p>江湾银行股份有限公司，主营<b>商业银行</b>业务。</p><p><a href='https://company.test/'>公司网站</a></p></html>");
    files::Replace(folder + "gallery.xml",
        "<s><i 日期='2026-09-30' 每股收益='2.15' 每股净资产='24.31' 净利润='1136.0亿'/><i 日期='2026-06-30' 每股收益='1.42' 每股净资产='23.66' 净利润='749.3亿'/></s>");
    int top = 0;
    for (const char* file : { "gallery.htm", "gallery.xml" }) {
        auto& window = panel.Add<CReportWnd>();
        // The windows are 128 high and 132 apart. The top also gives each its own child number, 1
        // and 133.
        window.Open(WS_CHILD | WS_VISIBLE, CRect(0, top, 640, top + 128), &panel, top + 1, nullptr);
        window.Load(folder + file, Origin::Own, "");
        // Deleted as soon as Load returns, so the window has to have read the file by then.
        files::Delete(folder + file);
        top += 132;
    }
});

const GalleryPage calculator = GalleryPage::Popup("模块", "金融计算器", { 480, 420 },
    [](CWnd& owner) { GetProcAddressAs<int (*)(HWND)>(LoadLibrary("CalcPad.dll"), "CALCTOOL_ShowFunc")(owner.m_hWnd); });

} // namespace
