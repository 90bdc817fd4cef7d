#include "data/controls/PriceText.h"
#include "data/controls/TextSheet.h"
#include "platform/ui/DC.h"

#include <gtest/gtest.h>

namespace
{

TEST(PriceText, RowsStayAboveTheBottomAndMissingValuesAreNotDrawn)
{
    CBitmap picture;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    picture.CreateCompatibleBitmap(&dc, 188, 200);
    dc.SelectObject(&picture);
    const auto ink = [&](const CRect& part) {
        int count = 0;
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x)
                count += dc.GetPixel(x, y) != RGB(0, 0, 0);
        return count;
    };
    dc.FillSolidRect(0, 0, 188, 200, RGB(0, 0, 0));
    const QuoteFieldRow rows[] = {
        { "现价", QuoteField::Price, false, 0, 10.5f }, { "今开", QuoteField::Price, true, NothingToDraw, 0 },
        { "涨跌", QuoteField::Change, false, 0, 0.5f }, { "最高", QuoteField::Price, true, 0, 10.6f },
    };
    CTextSheet sheet(&dc);
    EXPECT_EQ(DrawQuoteFieldRows(sheet, { .width = 188, .bottom = 60, .top = 31, .reference = 10 }, rows), 50);
    sheet.Draw();
    EXPECT_GT(ink({ 40, 31, 94, 50 }), 20);  // the price
    EXPECT_EQ(ink({ 130, 31, 188, 50 }), 0); // no open yet
    EXPECT_EQ(ink({ 0, 50, 188, 200 }), 0);  // the second row would pass the bottom
}

TEST(PriceText, AFigureBesideThePricesIsAsQuietAsItsLabel)
{
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CTextSheet sheet(&dc);
    const QuoteFieldRow rows[] = { { "市值", QuoteField::DimAmount, false, 0, 1e9f } };
    DrawQuoteFieldRows(sheet, { .width = 188, .bottom = 200 }, rows);
    ASSERT_EQ(sheet.Texts().size(), 2u);
    EXPECT_EQ(sheet.Texts()[1].color, sheet.Texts()[0].color);
}

} // namespace
