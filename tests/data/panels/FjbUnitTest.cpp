/*
 * Checks the table of volumes at each price against the made market. The panels ask the host, the
 * session runs until rows have come, and the sum over the rows must be the day's volume, before
 * and after further trade. At the end the small table is laid out at several widths to see that
 * its texts stay readable.
 */
#include "data/panels/FjbUnit.h"
#include "tests/data/panels/LivePanels.h"

namespace
{

TEST_F(LivePanels, PricesComeWithTheirVolumesAndGrow)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(10, 0));
    CFjbUnit& table = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 200 }, FJB_SMALL);
    CFjbUnit& whole = page.Add<CFjbUnit>(FJB_UNIT, { 188, 0, 1000, 700 }, FJB_BIG);
    page.Show("000001", 0);
    // Rows come by a reply, so both panels need the loop to run before they can be read.
    ASSERT_TRUE(session.RunUntil([&] { return !table.GetRows().empty() && !whole.GetRows().empty(); }));
    const auto total = [&] {
        std::int64_t volume = 0;
        for (const PriceVolumeRow& row : table.GetRows())
            volume += row.volume;
        return volume;
    };
    const QuoteRecord quote = CPanelMarket::Day().QuoteAt(*CPanelMarket::Day().Find(0, "000001"), SecondOf(10, 0));
    EXPECT_EQ(total(), quote.volume);
    // The highest price stands first.
    EXPECT_TRUE(std::is_sorted(table.GetRows().begin(), table.GetRows().end(),
        [](const PriceVolumeRow& a, const PriceVolumeRow& b) { return a.price > b.price; }));

    // Twenty seconds of trade reach the table by the push and must be added to its rows, not
    // counted twice.
    CPanelMarket::Trade(SecondOf(10, 20));
    table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
    const QuoteRecord later = CPanelMarket::Day().QuoteAt(*CPanelMarket::Day().Find(0, "000001"), SecondOf(10, 20));
    EXPECT_EQ(total(), later.volume);

    CRobot robot;
    page.SendToUnits(WM_PAINT);
    robot.SavePicture(page, "build/prices.png"); // for the eye
    CClientDC dc(&page);
    for (const int width : { 178, 188, 216, 250, 320 }) {
        table.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, 500));
        CTextSheet sheet(&dc);
        table.FillSheet(sheet);
        ExpectReadable(sheet, width, std::to_string(width));
    }
}

} // namespace
