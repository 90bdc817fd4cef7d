// History comes from the host, is made into own instruments, and leaves as files.

#include "data/fxt/FxtUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/BatchOperateDlg.h"
#include "data/manage/BlockPage.h"
#include "data/manage/own/OwnInstrumentDlgs.h"
#include "data/manage/own/OwnInstrumentPages.h"
#include "data/manage/transfer/AdvExportDlg.h"
#include "data/manage/transfer/DownloadDlg.h"
#include "data/manage/transfer/ExportDlg.h"
#include "data/manage/transfer/UpdateDataDlg.h"
#include "data/pages/com/ComView.h"
#include "data/store/LifeStep.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/DataChecks.h"
#include "data/store/history/ExdayStore.h"
#include "data/panels/HqUnit.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Base.h"
#include "platform/base/CodePages.h"
#include "platform/base/Sheet.h"
#include "platform/ui/Desktop.h"
#include "quotehost/CompanyTexts.h"
#include "tests/FullDisk.h"
#include "tests/data/shell/Life.h"

namespace
{

// The day before the made-up market's own day, which is 25 December 2026. At ten in the morning it
// is the last day that counts as final, so most downloads that ask for days up to MadeMarketDate
// are expected to end here.
constexpr int Yesterday = 20261224;

// Adds to Life what the tests of downloads, own instruments and exports share. The tests start
// from complete day files, take something away, let the program fetch it and compare bytes.
// Dialogs are handled in a fixed order: InDialog or robot.Later takes the steps first, then the
// command opens the dialog. The command returns only once the dialog has closed, so steps given
// after it would come too late.
class Transfer : public Life
{
protected:
    // Looks in Shanghai only: "000001" gives the index of that market here, not the Shenzhen share
    // with the same code. Tests that want the share ask the table with Shenzhen.
    static int IndexOf(const char* code) { return g_stockTable->GetCodeIndex(code, Shanghai); }
    // A missing file and an empty one both give "", so a test can compare with "" to see that
    // nothing was stored.
    static std::string DayFile(const char* code) { return files::Read(GetDayFileName(Shanghai, code)).value_or(""); }
    // Cuts the last record off the file and returns what is left, so a test can use it as the
    // expected content after a download. It doesn't look at the record's date: the file must still
    // end with today's bar, or an older day is lost.
    static std::string ForgetToday(const char* code) // the made-up market has its bar already
    {
        const std::string past = DayFile(code).substr(0, DayFile(code).size() - sizeof(DayRecord));
        files::Replace(GetDayFileName(Shanghai, code), past);
        return past;
    }
    // Removes the day files of Shanghai and Shenzhen only. Minutes, texts and the days of other
    // markets stay, so a test that needs those gone deletes them itself.
    static void ForgetHistory()
    {
        for (const char* market : { "sh", "sz" })
            files::DeleteFolder(g_strHistoryPath + market + "\\lday");
    }
    // Builds the part of an order for one kind of data, with codes of Shanghai. isEverything is
    // left alone, so a test that means a download of the whole market sets it afterwards.
    static DownloadOrder::Item Days(std::initializer_list<const char*> codes, int from = 20260101, int to = Yesterday)
    {
        DownloadOrder::Item item { .from = from, .to = to };
        for (const char* code : codes)
            item.instruments.push_back(static_cast<std::int16_t>(IndexOf(code)));
        return item;
    }
    // Runs one download to its end and tells whether it was complete. A download that doesn't end
    // in time fails the test and also returns false, so a test that expects false still notices
    // one that hangs.
    bool Download(const DownloadOrder& order)
    {
        // Stays empty until onEnd is called, which keeps "not ended yet" apart from "ended
        // incomplete". It is declared before the download because the handler writes to it by
        // reference and it has to outlive that object.
        std::optional<bool> outcome;
        CHistoryDownload download;
        download.onProgress = [&](const CHistoryDownload::Progress& progress) { shown.push_back(progress.text); };
        download.onEnd = [&](bool isComplete) { outcome = isComplete; };
        download.Start(order);
        EXPECT_TRUE(robot.WaitUntil([&] { return outcome.has_value(); }, 4 * patience));
        EXPECT_FALSE(g_state.isDownloading);
        return outcome.value_or(false);
    }
    // Ticks the box for days and sets both dates, the way a user would before pressing OK. The
    // other boxes keep their state.
    static void SetDays(CDownloadDlg& dialog, int from, int to)
    {
        dialog.CheckDlgButton(CDownloadDlg::DayCheck, BST_CHECKED);
        dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(CDownloadDlg::FromPicker)).SetDate(from);
        dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(CDownloadDlg::ToPicker)).SetDate(to);
    }
    // Sends the command, lets the window settle and returns the unit in the main slot of the page
    // in front. The casts are to references, so a page or unit of another kind throws and ends the
    // test instead of giving a null pointer. The reference belongs to the page and is good only
    // while the page keeps that unit.
    template <typename Unit>
    Unit& Show(int command)
    {
        frame->SendMessage(WM_COMMAND, command);
        robot.Rest();
        return dynamic_cast<Unit&>(*dynamic_cast<CComView&>(*g_viewList.ActiveView()).GetUnit(MainSlot));
    }
    static std::string StatusOf(const CDownloadDlg& dialog) { return dialog.GetDlgItemText(CDownloadDlg::StatusLabel); }

    // Collects the texts of all downloads of a test, one after the other. It isn't emptied between
    // them, so a count over it includes earlier attempts.
    std::vector<std::string> shown; // while a download runs
};

TEST_F(Transfer, AnEmptyHistoryIsDownloadedMadeIntoAnIndexAndExported)
{
    GoOnline();
    // Kept from before the folder is deleted. The download below begins only in June, so the new
    // file has to equal the end of this text and not the whole of it.
    const std::string truth = ForgetToday("600000");
    ForgetHistory();
    g_settings.localBars = true;
    Find("600000");
    const CFxtUnit& chart = Show<CFxtUnit>(CommandShowKline);
    EXPECT_TRUE(robot.WaitUntil([&] { return chart.Bars().size() > 100; }, patience)) << "the host has them until then";
    InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
        // The range ends with today on purpose: the download has to stop one day earlier by
        // itself, which the check of GetLastLocalDayDate shows.
        SetDays(dialog, 20260601, MadeMarketDate);
        dialog.OnOK();
        dialog.OnCancel(); // refused
        // The dialog is still there only because the OnCancel before this did nothing while the
        // download ran. The same call closes it once the download is over.
        EXPECT_TRUE(robot.WaitUntil([] { return !g_state.isDownloading; }, 4 * patience));
        EXPECT_EQ(StatusOf(dialog), "下载完毕.");
        dialog.OnCancel();
    });
    frame->SendMessage(WM_COMMAND, CommandDownloadData);
    // The chart was open all the time with its day files gone, so these bars have to come from the
    // files just written.
    EXPECT_TRUE(robot.WaitUntil([&] { return chart.Bars().size() > 100; }, patience));
    g_settings.localBars = false;
    EXPECT_EQ(GetLastLocalDayDate(), Yesterday); // today's bar isn't final at ten
    // From 1 June to 24 December 2026 there are 149 weekdays, so 100 records leave room for
    // holidays and still show that the range was really fetched.
    ASSERT_GT(DayFile("600000").size(), 100 * sizeof(DayRecord));
    EXPECT_TRUE(truth.ends_with(DayFile("600000")));

    // The dialogs are nested: the sheet's steps first leave the steps for the index dialog, and
    // the Add button then opens that dialog and waits for it.
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        InDialog<CLocalIndexSetDlg>([&](CLocalIndexSetDlg& dialog) {
            // Only the last three digits are entered. The program puts 393 in front, which makes
            // 393001.
            dialog.SetDlgItemText(CLocalIndexSetDlg::DigitsEdit, "001");
            dialog.SetDlgItemText(CLocalIndexSetDlg::NameEdit, "我的指数");
            dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(CLocalIndexSetDlg::BaseDatePicker)).SetDate(20260701);
            dialog.AddMembers(GetCategoryCodes(-1, CategoryShAShares, 5));
            dialog.OnOK();
        });
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalIndexMngDlg::AddButton);
        // Adding an instrument can move the others in the table. The page has to stay with its
        // code and not with the index it had before.
        EXPECT_EQ(CodeInFront(), "600000"); // under another number
        sheet.GetActivePage()->SendMessage(WM_COMMAND, COwnInstrumentPage::ViewButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageComposites);
    EXPECT_EQ(CodeInFront(), "393001");
    EXPECT_EQ(Show<CZstUnit>(CommandShowIntraday).m_minutes.m_minuteCount, 0); // nobody has its minutes
    // The base date is 1 July, and the first bar is that of the next trading day.
    EXPECT_EQ(int { Show<CFxtUnit>(CommandShowKline).Bars().front().date }, 20260702);

    InDialog<CExportDlg>([&](CExportDlg& dialog) {
        InDialog<CAdvExportDlg>([&](CAdvExportDlg& advanced) {
            advanced.SetDlgItemText(CAdvExportDlg::FolderEdit, market.UserFile("out"));
            // The ViewButton has brought the new index to the front, so the active view stands for
            // 393001 here. The list thus has one own instrument and one share.
            advanced.AddCodes({ static_cast<std::int16_t>(GetActiveViewCodeIndex()), static_cast<std::int16_t>(IndexOf("600000")) });
            advanced.OnOK();
            EXPECT_EQ(messages.back(), "共导出成功2个文件.请检查");
            {
                // The disk is full only inside these braces. The export before has already written
                // both files, so the zero in the next message shows that failed writes aren't
                // counted as done.
                const CFullDisk full;
                advanced.OnOK();
            }
            EXPECT_EQ(messages.back(), "共导出成功0个文件.请检查");
            advanced.CheckRadioButton(CAdvExportDlg::DayRadio, CAdvExportDlg::MinuteRadio, CAdvExportDlg::MinuteRadio);
            advanced.OnOK();
            // Of the two instruments only 600000 has minutes. The file of 393001 from the first
            // export must not be replaced by an empty one, because it is read further down.
            EXPECT_EQ(messages.back(), "共导出成功1个文件.请检查") << "the index has no minutes, and keeps its days";
            advanced.SetDlgItemText(CAdvExportDlg::FolderEdit, "");
            advanced.OnCancel();
        });
        dialog.SendMessage(WM_COMMAND, CExportDlg::AdvancedButton);
    });
    frame->SendMessage(WM_COMMAND, CommandExport);
    // The file name is made of the market and the code. The own index counts as one of Shenzhen,
    // hence SZ.
    const std::string exported = files::Read(market.UserFile("out\\SZ393001.TXT")).value_or("");
    const auto lines = text::Split(exported, '\n');
    ASSERT_GT(lines.size(), 100u);
    // The text is split at '\n' only, so the '\r' stays at the end of each line and has to be in
    // the expected text.
    EXPECT_EQ(lines[0], "393001 我的指数 日线\r");
    EXPECT_TRUE(lines[2].starts_with("07/02/2026\t"));
    // The first bar follows two lines of heading, and column 4 is the close. An index starts at
    // about 1000 on its base date, and one day later it can't be far from that.
    EXPECT_NEAR(text::ToDouble(text::Split(lines[2], '\t')[4]), 1000, 100); // a day after its base
}

TEST_F(Transfer, ACompositeHasTheCloseOfItsMembersAlsoWhenTheLinkComesBackAfterIt)
{
    GoOnline();
    // With a single member the composite has to move exactly as that member does, which makes the
    // right value easy to know without repeating the program's formula.
    CompositeCodeRecord own { .weighting = ByPrice, .baseDate = 20260701, .baseValue = 1000 };
    text::SetField(own.code, "393001");
    CompositeMemberRecord member { .market = Shanghai };
    text::SetField(member.code, "600000");
    // The composite is stored first and then appended to the table, both inside this callback,
    // because the appended code can change the numbers under which other instruments are held.
    g_pageServices.renumberInstruments([&] {
        g_localCodes->AddComposite(own, { &member, 1 });
        g_stockTable->AppendLocalCodes(Shenzhen, true);
    });
    ForgetToday("600000");
    // Sends the timer message itself instead of waiting for the timer, then compares the change
    // since the previous close and not the price, since the two have different scales. If the
    // share goes from 4.00 to 4.04 and the composite from 1000 to 1010, both give 1.01. No quote
    // yet counts as not up to date.
    const auto isUpToDate = [this] {
        constexpr int membersTimer = 624;
        frame->SendMessage(WM_TIMER, membersTimer);
        const auto board = host->Market().Board();
        const auto truth = board->QuoteOf(*board->Find(Shanghai, "600000"));
        QuoteRecord quote {};
        return g_stockTable->GetQuote(g_stockTable->FindCodeRecord("393001", Shenzhen), &quote)
            && std::abs(quote.last / quote.prevClose - truth.last / truth.prevClose) < 0.0001;
    };
    ASSERT_TRUE(robot.WaitUntil(isUpToDate, patience)) << "nobody has to look at its days";
    host->Stop();
    // The program has to notice the loss before a new host starts, or the wait at the end could
    // pass on the old link.
    ASSERT_TRUE(robot.WaitUntil(IsGone, patience));
    // The new host stands at ten past three in the afternoon, 54600 seconds into the day, so its
    // prices differ from those the composite was made from.
    StartHost(MadeMarketDate, 15 * 3600 + 600);
    // Shows that the value is really old at this point. Without this check the last wait would
    // also pass if nothing had been refreshed.
    ASSERT_FALSE(isUpToDate());
    frame->PostMessage(WM_QUOTE_RECONNECT, 0, 0); // else it comes to that in its own time
    EXPECT_TRUE(robot.WaitUntil(isUpToDate, patience));
}

TEST_F(Transfer, AnOwnInstrumentShowsInThePageInFrontAlsoInAText)
{
    GoOnline();
    Find("600000");
    robot.Key(VK_F10);
    robot.Rest();
    // Kept to compare the address later: the ViewButton has to show the new index in this very
    // view and not open a chart in its place.
    const CView* text = g_viewList.ActiveView();
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        InDialog<CLocalIndexSetDlg>([&](CLocalIndexSetDlg& dialog) {
            dialog.SetDlgItemText(CLocalIndexSetDlg::DigitsEdit, "001");
            dialog.SetDlgItemText(CLocalIndexSetDlg::NameEdit, "我的指数");
            dialog.AddMembers(GetCategoryCodes(-1, CategoryShAShares, 5));
            dialog.OnOK();
        });
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalIndexMngDlg::AddButton);
        sheet.GetActivePage()->SendMessage(WM_COMMAND, COwnInstrumentPage::ViewButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageComposites);
    EXPECT_EQ(g_viewList.ActiveView(), text);
    EXPECT_EQ(CodeInFront(), "393001");
}

TEST_F(Transfer, AnOutsideSeriesIsImportedAndAFailedImportKeepsIt)
{
    GoOnline();
    const std::string path = market.UserFile("gold.txt");
    // The file begins with the UTF-8 mark, has a blank line in the middle and lists the newer day
    // first. The import has to cope with all three, and the bars are expected in order of date
    // afterwards.
    files::Replace(path,
        "\xEF\xBB\xBF"
        "01/06/2026\t2\t3\t1\t2.5\t10\t25\r\n\r\n01/05/2026\t1\t2\t1\t2\t10\t20\r\n");
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        InDialog<CLocalExternSetDlg>([&](CLocalExternSetDlg& dialog) {
            dialog.SetDlgItemText(CLocalExternSetDlg::DigitsEdit, "007");
            dialog.SetDlgItemText(CLocalExternSetDlg::NameEdit, "金价");
            dialog.SetDlgItemText(CLocalExternSetDlg::PathEdit, path);
            dialog.OnOK();
        });
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalExternMngDlg::AddButton);
        EXPECT_EQ(messages.back(), "导入成功!");
        // With the source gone the next import must fail, and the two bars that were imported
        // before have to survive it.
        files::Delete(path);
        sheet.GetActivePage()->SendMessage(WM_COMMAND, COwnInstrumentPage::AgainButton);
        EXPECT_TRUE(messages.back().starts_with("数据转换失败"));
        // The sheet is left by Cancel, yet the instrument and its bars are looked up afterwards
        // and must be there: the import took effect at once.
        sheet.PressButton(IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandManageExternals);
    const auto bars = g_stockTable->ReadDataFile(g_stockTable->FindCodeRecord("397007", Shenzhen), 10, PeriodDay);
    ASSERT_EQ(bars.size(), 2u);
    // The last bar is that of 6 January, although it came first in the file. Its close is the
    // fifth column, 2.5.
    EXPECT_EQ(float { bars.back().close }, 2.5f);

    // An open chart follows the next import.
    Find("397007");
    const CFxtUnit& chart = Show<CFxtUnit>(CommandShowKline);
    ASSERT_TRUE(robot.WaitUntil([&] { return chart.Bars().size() == 2; }, patience));
    // The same path now holds UTF-16 with its mark in front and a single later day. One bar is
    // expected afterwards and not three, since an import replaces the series and doesn't add to
    // it.
    files::Replace(path, "\xFF\xFE" + WideCharToMultiByte(CP_UTF16, u"01/07/2026\t3\t4\t2\t3.5\t10\t35\r\n"));
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        sheet.GetActivePage()->SendMessage(WM_COMMAND, COwnInstrumentPage::AgainButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageExternals);
    EXPECT_TRUE(robot.WaitUntil([&] { return chart.Bars().size() == 1 && chart.Bars().back().close == 3.5f; }, patience));

    // Another one under the same code doesn't begin with them.
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        // The old instrument goes first, because the new one takes the same three digits. It is
        // given no path, so any bar found under 397007 would be left over from the removed one.
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalExternMngDlg::RemoveButton);
        InDialog<CLocalExternSetDlg>([&](CLocalExternSetDlg& dialog) {
            dialog.SetDlgItemText(CLocalExternSetDlg::DigitsEdit, "007");
            dialog.SetDlgItemText(CLocalExternSetDlg::NameEdit, "银价");
            dialog.OnOK();
        });
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalExternMngDlg::AddButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageExternals);
    const CodeRecord* silver = g_stockTable->FindCodeRecord("397007", Shenzhen);
    // The new instrument must be in the table before its bars are read. An empty result then means
    // that it has no data and not that it wasn't found.
    ASSERT_TRUE(silver);
    EXPECT_TRUE(g_stockTable->ReadDataFile(silver, 10, PeriodDay).empty());
}

TEST_F(Transfer, ADelistedShareOfTheReferenceListShowsItsDaysUpToTheLast)
{
    GoOnline();
    g_settings.localBars = true;
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        InDialog<CLocalPtStkSetDlg>([&](CLocalPtStkSetDlg& dialog) {
            // A double click on the first row of the reference list fills in the share. The
            // expected last day below, 18 June 2021, belongs to that row.
            robot.DoubleClick(*dialog.GetDlgItem(CLocalPtStkSetDlg::ReferenceList), { 10, 8 });
            dialog.SetDlgItemText(CLocalPtStkSetDlg::DigitsEdit, "001");
            dialog.OnOK();
        });
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalPtStkMngDlg::AddButton);
        sheet.GetActivePage()->SendMessage(WM_COMMAND, COwnInstrumentPage::ViewButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageDelisted);
    const CFxtUnit& chart = Show<CFxtUnit>(CommandShowKline);
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart.Bars().empty(); }, patience));
    EXPECT_EQ(int { chart.Bars().back().date }, 20210618);

    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    CClientDC dc(&page);
    // The panel is painted onto a sheet that keeps its texts, so the test can look for a label
    // instead of pixels.
    CTextSheet panel(&dc);
    dynamic_cast<CHqUnit&>(*page.GetUnit(QuoteSlot)).PaintInstrument(panel);
    EXPECT_TRUE(std::ranges::count(panel.Texts(), "现价", &SheetText::text) == 1) << "the panel is that of an index";
}

TEST_F(Transfer, AChartIsExportedWithEveryLineUnderItsHead)
{
    GoOnline();
    Find("600000");
    const CFxtUnit& chart = Show<CFxtUnit>(CommandShowKline);
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart.Bars().empty(); }, patience));
    InDialog<CExportDlg>([&](CExportDlg& dialog) {
        dialog.SetDlgItemText(CExportDlg::PathEdit, market.UserFile("chart.TXT"));
        dialog.OnOK();
    });
    // Any question that comes up during the export is answered with Cancel. The file has to be
    // written all the same.
    answer = IDCANCEL;
    frame->SendMessage(WM_COMMAND, CommandExport);

    const std::string table = files::Read(market.UserFile("chart.TXT")).value_or("");
    const auto rows = text::Split(table, '\n');
    // Two lines stand above the row of headings, so the bars begin in row 3. With 200 bars the
    // last one is in row 202, which is headRow plus the number of bars.
    constexpr size_t headRow = 2, closeColumn = 4, averageColumn = 6, averagedDays = 5;
    ASSERT_GT(rows.size(), headRow + chart.Bars().size());
    // Uses at() for the column, so a row that is too short throws instead of reading past its end.
    const auto cell = [&](size_t row, size_t column) { return text::Trim(text::Split(rows[row], '\t').at(column)); };
    const size_t last = headRow + chart.Bars().size();
    // A line of bars with fewer or more cells than the headings would shift every value after the
    // gap under a wrong heading.
    EXPECT_EQ(text::Split(rows[last], '\t').size(), text::Split(rows[headRow], '\t').size());
    EXPECT_EQ(cell(last, 0), "2026/12/25");
    EXPECT_TRUE(cell(headRow, averageColumn).starts_with("MA.MA"));
    // The first bar has no five days to average. Its cell has to be empty but present, or the
    // columns behind it would move.
    EXPECT_EQ(cell(headRow + 1, averageColumn), "");
    // The average is worked out again from the closes in the same file: the last five rows, added
    // up and divided by five.
    double sum = 0;
    for (size_t back = 0; back < averagedDays; ++back)
        sum += text::ToDouble(cell(last - back, closeColumn));
    EXPECT_NEAR(text::ToDouble(cell(last, averageColumn)), sum / averagedDays, 0.001);
}

TEST_F(Transfer, OfManyChartsTheChosenOneIsWritten)
{
    GoOnline();
    Find("600000");
    Show<CFxtUnit>(CommandShowKline);
    const CFxtUnit& first = Show<CFxtUnit>(CommandMultiInstruments);
    robot.Key(VK_RIGHT);
    // The unit of the first chart keeps its own code while the choice moves on. If both were the
    // same here, the check of the file couldn't tell the two charts apart.
    ASSERT_NE(first.Code->code, CodeInFront());
    InDialog<CExportDlg>([&](CExportDlg& dialog) {
        dialog.SetDlgItemText(CExportDlg::PathEdit, market.UserFile("chosen.TXT"));
        dialog.OnOK();
    });
    answer = IDCANCEL;
    frame->SendMessage(WM_COMMAND, CommandExport);
    EXPECT_NE(files::Read(market.UserFile("chosen.TXT")).value_or("").find("(" + CodeInFront() + ")"), std::string::npos);
}

TEST_F(Transfer, ATextNamesHongKongSharesForABlock)
{
    GoOnline();
    // The instruments of Hong Kong and the futures come from the second host, so the test needs
    // that link, whether it is up already or has to be made now.
    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    const auto hongKong = static_cast<std::int16_t>(g_stockTable->GetIndexByKey("31#00001"));
    const auto bank = static_cast<std::int16_t>(IndexOf("600000"));
    // The future between the two shares is passed over, and the result keeps the order of the
    // text.
    EXPECT_EQ(FindInstrumentsInText("00001,IFL0,600000", true), (IndexList { hongKong, bank }));

    EXPECT_EQ(FindInstrumentsInText("IFL0\tIFL1\t600000", true), IndexList { bank });

    // Rows of a list that the program has written, with a volume that is the code of a share.
    const std::string index(text::Field(g_stockTable->FindCodeRecord("000001", Shanghai)->name));
    const std::string name(text::Field(g_stockTable->GetCodeRecord(bank)->name));
    // The code of the next instrument in the table plays the part of a traded volume. A search
    // that takes every six digits for a code would find that share too, and the checks below would
    // then have one entry too many.
    const std::string volume(text::Field(g_stockTable->GetCodeRecord(bank + 1)->code));
    // 000001 is the code of a Shanghai index and of a Shenzhen share. The name beside it is that
    // of the index, so the share must not be found.
    EXPECT_EQ(FindInstrumentsInText("000001\t" + index + "\t3350.41\t" + volume + "\r\n600000\t" + name + "\t3.94\t" + volume + "\r\n"),
        IndexList { bank });
    // Tables of others.
    const std::string other(text::Field(g_stockTable->GetCodeRecord(hongKong)->name));
    EXPECT_EQ(FindInstrumentsInText("20270105\t买入\t600000\t" + name + "\t" + volume + "\t已成"), IndexList { bank });
    EXPECT_EQ(FindInstrumentsInText("00001\t" + other + "\t600000\t" + name, true), (IndexList { hongKong, bank }));
    EXPECT_EQ(FindInstrumentsInText("600000.SH," + name + ",3.94," + volume), IndexList { bank });
    // This key leads to the share with the code 000001 and not to the Shanghai index, which the
    // tables below can mean as well.
    const IndexList both { bank, static_cast<std::int16_t>(g_stockTable->GetIndexByKey("0000001")) };
    // The same row in the layouts of other programs: quoted cells, semicolons with a decimal
    // comma, a column for the market, and a line of totals. Each is tried alone and again with a
    // bare 000001 below it, which has no name to contradict it and so means the share.
    for (const std::string& table : {
             "\"600000\",\"" + name + "\",\"" + volume + "\"",
             "600000;" + name + ";3,94;" + volume,
             "600000\tSH\t" + name + "\t3.94\t" + volume,
             "600000\t" + name + "\t3.94\r\n合计\t2\t" + volume,
         }) {
        EXPECT_EQ(FindInstrumentsInText(table), IndexList { bank }) << table;
        EXPECT_EQ(FindInstrumentsInText(table + "\r\n000001"), both) << table;
    }
    // The name has changed since and no longer equals the one in the table, but that alone must
    // not drop the share.
    const std::string renamed = "000001\tXD平安\t" + volume;
    EXPECT_EQ(FindInstrumentsInText("600000\t" + name + "\t3.94\r\n" + renamed), both) << "its name of another day";
    EXPECT_EQ(FindInstrumentsInText(renamed + "\r\n600000\t" + name + "\t000001\t" + index), (IndexList { both[1], both[0] }))
        << "in the table's order, an index beside them";

    const auto nameOf = [](int index) { return std::string(text::Field(g_stockTable->GetCodeRecord(index)->name)); };
    const std::string first = nameOf(both[1]);
    // In the first table the 1 in the code column stands for 000001, and the 1 and 2 in front only
    // number the rows. In the third table the codes are complete, so the numbers in front must not
    // be read as codes at all.
    for (const auto& [table, found] : std::vector<std::pair<std::string, IndexList>> {
             { "1\t600000\t" + name + "\t" + volume + "\r\n2\t1\t" + first + "\t" + volume, { bank, both[1] } },
             { "1.HK," + other + "," + volume, { hongKong } },
             { "1\t" + first + "\t000001\r\n2\t" + name + "\t600000", { both[1], bank } }, // numbered
         })
        EXPECT_EQ(FindInstrumentsInText(table, true), found) << "without the zeros that a spreadsheet drops: " << table;
    EXPECT_EQ(FindInstrumentsInText("000001\t" + nameOf(g_stockTable->GetIndexByKey("33#000001"))), IndexList {}) << "an open fund";

    const std::string sheet = market.UserFile("list.XLS");
    ASSERT_TRUE(WriteTable(sheet, "序号\t代码\t名称\t现价\t总量\r\n1\t600000\t" + name + "\t3.94\t" + volume + "\r\n"));
    // DoModal below blocks, so its steps are left here first. The read button in turn opens a file
    // dialog that blocks as well, which is why the typing of the path is planned before the button
    // is pressed.
    robot.Later([&] {
        constexpr int readButton = 288;
        robot.Later([&] { robot.Type(sheet + "\n"); });
        // Fetched before the file dialog opens, because afterwards another window is the active
        // one.
        CWnd* const dialog = CWnd::GetActiveWindow();
        dialog->SendMessage(WM_COMMAND, readButton);
        dialog->SendMessage(WM_COMMAND, IDOK);
    });
    CImportTextDlg text(frame);
    ASSERT_EQ(text.DoModal(), IDOK);
    EXPECT_EQ(FindInstrumentsInText(text.m_text), IndexList { bank });
}

TEST_F(Transfer, ACodeTypedBehindAWarningOfOldDaysIsForThePage)
{
    Start({ "offline" });
    files::Delete(GetDayFileName(Shanghai, "000001"));
    // The warning blocks, so the typing is planned ahead. The 6 opens the wizard, which blocks
    // too, and the other five digits therefore have to be waiting already. Together they make
    // 600000.
    robot.Later([&] {
        robot.Later([&] { robot.Type("00000\n"); });
        robot.Type("6"); // opens the wizard
    });
    CheckMin5DataComplete(LocalHistory::Days, WhenIncomplete::Tell);
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(Transfer, CopiedNamesAreOfferedWhereTheUserWantsThat)
{
    // Written before GoOnline, so the setting is there whenever the program reads it.
    ini::SetInt(market.UserFile("user.ini"), "Other", "ClipBatch", 1);
    GoOnline();
    std::string title;
    // No command opens this dialog: it comes by itself after the clipboard changes, so its steps
    // have to be ready before that.
    InDialog<CBatchOperateDlg>([&](CBatchOperateDlg& dialog) {
        title = dialog.GetWindowText();
        EXPECT_FALSE(dialog.GetDlgItem(CBatchOperateDlg::RemoveButton)->IsWindowVisible());
        EXPECT_TRUE(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CBatchOperateDlg::InstrumentList)).GetCheck(0));
        dialog.OnCancel();
    });
    // The name follows another word without a gap, so it has to be found inside the text and not
    // only as the whole of it.
    SetClipboardText(std::string("关注") + g_stockTable->GetNameByIndex(IndexOf("600000")));
    EXPECT_TRUE(robot.WaitUntil([&] { return !title.empty(); }, patience));
    EXPECT_EQ(title, "从剪贴板监控到1只品种信息");
    SetClipboardText("");
}

TEST_F(Transfer, TheQuestionAboutMissingDaysBelongsToTheDialogThatNeedsThem)
{
    GoOnline();
    // Shows a real box that belongs to the window active at that moment, so that keys and focus
    // behave as they do for a user.
    g_shell.messageBox = [](HWND, std::string_view text, std::uint32_t type, std::string_view caption) {
        return CWnd::GetActiveWindow()->MessageBox(text, caption, type);
    };
    InDialog<CLocalIndexSetDlg>([&](CLocalIndexSetDlg& dialog) {
        dialog.GetDlgItem(CLocalIndexSetDlg::NameEdit)->SetFocus();
        robot.Later([&] {
            robot.Type("n");
            robot.Key(VK_ESCAPE); // closes one that keeps letters for the window behind it
        });
        EXPECT_FALSE(g_shell.offerDayDownload("是否下载?"));
        robot.Rest();
        // The "n" was an answer to the question. It must not turn up in the name field, which had
        // the focus before the box opened.
        EXPECT_EQ(dialog.GetDlgItemText(CLocalIndexSetDlg::NameEdit), "");
        dialog.OnCancel();
    });
    CLocalIndexSetDlg(frame).DoModal();
}

TEST_F(Transfer, QuickKeysAnswerThatQuestionAndLeaveTheDownloadAlone)
{
    GoOnline();
    bool asksWhetherToStop = false;
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t type, std::string_view caption) {
        // The low four bits of the type say which buttons the box has. OK and Cancel belong to the
        // question whether to stop a download, while the question about missing days has other
        // buttons and goes on to a real box.
        asksWhetherToStop = (type & 0xF) == MB_OKCANCEL;
        return asksWhetherToStop ? IDCANCEL : CWnd::GetActiveWindow()->MessageBox(text, caption, type);
    };
    robot.Later([&] { robot.Type("n"); });
    EXPECT_FALSE(g_shell.offerDayDownload("是否下载?"));
    robot.Rest();
    EXPECT_EQ(CWnd::GetActiveWindow(), frame) << "the letter went on to the page";

    // The host takes the request but doesn't answer, so the download is certain to be still
    // running when the second Return comes.
    host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
    robot.Later([&] { robot.Key(VK_RETURN); });
    InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBarsDownload) > 0; }, patience));
        // In this dialog OK during a download means stopping it. A Return pressed once too often
        // must not get that far, which the flag shows at the end.
        robot.Key(VK_RETURN);
        // Ends the dialog directly, since OnCancel is refused while a download runs.
        dialog.EndDialog(IDCANCEL);
    });
    EXPECT_TRUE(g_shell.offerDayDownload("是否下载?"));
    EXPECT_FALSE(asksWhetherToStop);
}

TEST_F(Transfer, WhoSaysYesToThatQuestionWithoutTheHostStartsTheDownloadByReturnOnceItIsBack)
{
    GoOnline();
    host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
    // Loses the link while the question is open, so the download dialog appears without a host
    // although the user has said yes.
    g_shell.messageBox = [](HWND, std::string_view, std::uint32_t, std::string_view) {
        g_bHqConnected = false;
        return IDYES;
    };
    InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
        EXPECT_TRUE(robot.WaitUntil([&] { return StatusOf(dialog) == "请先连接行情主站!"; }, patience));
        g_bHqConnected = true;
        // Return has to work here as the OK button, because nothing has been started yet.
        robot.Key(VK_RETURN);
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBarsDownload) > 0; }, patience));
        dialog.EndDialog(IDCANCEL);
    });
    EXPECT_TRUE(g_shell.offerDayDownload("是否下载?"));
}

TEST_F(Transfer, TheDialogRefusesDatesThatMakeNoSenseAndCanBeCancelled)
{
    GoOnline();
    InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
        dialog.OnOK();
        EXPECT_EQ(StatusOf(dialog), "请选择下载项!");
        // Three ranges that can't be right: one begins before 1 December 1990, one ends after
        // today, 25 December, and one begins after its own end.
        for (const auto& [from, to, status] :
            { std::tuple { 19900101, Yesterday, "日期应在19901201和今天之间!" }, { Yesterday, 20261228, "日期应在19901201和今天之间!" },
                { Yesterday, 20260101, "日期选取不合理!必要时请确认您本机的时间是否正确!" } }) {
            SetDays(dialog, from, to);
            dialog.OnOK();
            EXPECT_EQ(StatusOf(dialog), status);
        }
        host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
        SetDays(dialog, 20260101, MadeMarketDate);
        dialog.OnOK();
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBarsDownload) > 0; }, patience));
        // The same button that started the download stops it while it runs.
        dialog.OnOK();
        EXPECT_EQ(StatusOf(dialog), "下载被取消.");

        // It was left open over night: the new day's bars still change.
        const int next = NextWorkdayDate(MadeMarketDate), today = std::exchange(g_nHostToday, next);
        SetDays(dialog, Yesterday, next);
        {
            const CMorningClock morning(next);
            dialog.OnOK();
        }
        g_nHostToday = today;
        // The order reaches to the new day, but the range in the status must end one working day
        // before it: 20261224-20261225.
        const std::string days = text::Format("%d-%d", Yesterday, MadeMarketDate);
        EXPECT_TRUE(robot.WaitUntil([&] { return text::Find(StatusOf(dialog), days) != std::string::npos; }, patience)) << StatusOf(dialog);
        dialog.OnOK();
        dialog.OnCancel();
    });
    frame->SendMessage(WM_COMMAND, CommandDownloadData);
    // The download was cancelled, so the program must neither think that it still runs nor take
    // the days for complete.
    EXPECT_FALSE(g_state.isDownloading || g_state.isDayDataComplete);
}

TEST_F(Transfer, ALostLinkClosesTheDownloadOnceTheUserHasReadWhy)
{
    GoOnline();
    bool staysOpen = false;
    // Two kinds of boxes arrive here. The question whether to stop, with OK and Cancel, has the
    // link dropped while it is open. The other is the notice of the failure, which has to stay
    // until somebody presses Return.
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t type, std::string_view) {
        messages.emplace_back(text);
        if ((type & 0xF) == MB_OKCANCEL)
            host->DropLinks();
        else
            robot.Later([&] {
                // Fetched inside the planned step and not before, because the notice is opened
                // only by the call at the end of this function.
                const CWnd* notice = CWnd::GetActiveWindow();
                // The condition can't come true, so this just lets messages run for 1.1 seconds.
                robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
                staysOpen = CWnd::GetActiveWindow() == notice;
                robot.Key(VK_RETURN);
            });
        return CWnd::GetActiveWindow()->MessageBox(text, {}, type);
    };
    for (const bool asksWhetherToCancel : { false, true }) {
        SCOPED_TRACE(asksWhetherToCancel);
        host->SetBehaviour({});
        // The round before has ended with a lost link, and a download needs it back.
        ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
        staysOpen = false;
        InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
            const int before = host->RequestCount(wire::TypeBarsDownload);
            host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
            SetDays(dialog, 20260101, MadeMarketDate);
            dialog.OnOK();
            EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBarsDownload) > before; }, patience));
            if (asksWhetherToCancel)
                dialog.OnOK();
            else
                host->DropLinks();
        });
        // Nothing in the steps closes the dialog. That this call returns shows that the dialog has
        // closed itself after the notice.
        frame->SendMessage(WM_COMMAND, CommandDownloadData);
        EXPECT_TRUE(staysOpen);
        EXPECT_EQ(messages.back(), "行情连接被断开,下载失败,请重新连接行情主站后进行下载!");
    }
}

TEST_F(Transfer, AfterAHolidayTheDaysOfOtherMarketsAreCompleteOnceThereIsNothingMoreToDownload)
{
    constexpr int afterHolidays = 20261230;
    GoOnline();
    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    g_shell.messageBox = [](HWND, std::string_view, std::uint32_t, std::string_view) { return IDCANCEL; };
    // The program is told that it is 30 December while the host still has its data up to the 25th.
    // The host can't deliver anything newer, and the check has to accept that after a download.
    const int today = std::exchange(g_nHostToday, afterHolidays);
    EXPECT_FALSE(CheckMin5DataComplete(LocalHistory::ExtendedDays));
    InDialog<CDownloadDlg>([&](CDownloadDlg& dialog) {
        dialog.CheckDlgButton(CDownloadDlg::ExtendedCheck, BST_CHECKED);
        dialog.OnOK();
        EXPECT_TRUE(robot.WaitUntil([&] { return StatusOf(dialog) == "下载完毕."; }, 4 * patience)) << StatusOf(dialog);
        dialog.OnCancel();
    });
    frame->SendMessage(WM_COMMAND, CommandDownloadData);
    EXPECT_TRUE(CheckMin5DataComplete(LocalHistory::ExtendedDays));
    // One working day later the same files are in doubt again, since a day may have been traded
    // since the last download.
    g_nHostToday = NextWorkdayDate(afterHolidays);
    EXPECT_FALSE(CheckMin5DataComplete(LocalHistory::ExtendedDays)) << "the day before may lack";
    g_nHostToday = today;
}

TEST_F(Transfer, ADownloadThatBreaksOffClaimsNothingAndTheNextOneGoesOn)
{
    GoOnline();
    const std::string truth = ForgetToday("600000");
    ForgetHistory();
    DownloadOrder order;
    // The range of more than ten years is fetched in three passes: 20160531-20200531,
    // 20200601-20240601 and 20240602 to the end. Each pass goes through both instruments.
    order.items[DayBars] = Days({ "000001", "600000" }, 20160531);
    order.items[DayBars].isEverything = true;
    {
        // The disk is full only for this attempt, and the download must report the failed write as
        // incomplete.
        const CFullDisk full;
        EXPECT_FALSE(Download(order));
    }
    host->SetBehaviour({ .cutType = wire::TypeBarsDownload });
    EXPECT_FALSE(Download(order));
    EXPECT_EQ(messages.back(), "行情连接被断开,下载失败,请重新连接行情主站后进行下载!");
    // The link broke at the first answer, so no file may have been begun, not even an empty one
    // that would look like history.
    EXPECT_EQ(DayFile("000001"), "");

    host->SetBehaviour({});
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    const int before = host->RequestCount(wire::TypeBarsDownload);
    EXPECT_TRUE(Download(order));
    // Three passes for two instruments make six requests. Fewer would mean that something was
    // skipped because of the broken attempts before.
    EXPECT_EQ(host->RequestCount(wire::TypeBarsDownload) - before, 2 * 3); // passes of four years
    // The count goes over all three attempts. The first two didn't get as far as the second pass,
    // so its text has to appear exactly once.
    EXPECT_EQ(std::ranges::count(shown, "正在下载深沪日线数据..[20200601-20240601] 1/2"), 1);
    EXPECT_TRUE(DayFile("600000").ends_with(truth));
    EXPECT_EQ(GetLastLocalDayDate(), Yesterday);
}

TEST_F(Transfer, DaysAreThereOnceEverythingHasBeenDownloadedWithoutAGap)
{
    constexpr int reach = 20261215;
    GoOnline();
    ForgetHistory();
    DownloadOrder order;
    // Each call sets a new range for the same two instruments and expects the download to succeed.
    // isEverything decides whether it may move the date up to which the whole market counts as
    // present.
    const auto download = [&](int from, int to, bool isEverything) {
        order.items[DayBars] = Days({ "600000", "000001" }, from, to);
        order.items[DayBars].isEverything = isEverything;
        EXPECT_TRUE(Download(order));
    };
    download(20261201, reach, false);
    EXPECT_EQ(GetLastLocalDayDate(), 20070701) << "chosen instruments in a new installation";
    download(20261201, reach, true);
    const std::string old = DayFile("000001");
    // A chart with another instrument laid over it loads the days of both, which lets the file of
    // 000001 grow past the common date. That date must not move, as the other files don't have
    // those days.
    OverlayMemory = { .codes = { { Shanghai, "000001" } } };
    Find("600000");
    Show<CFxtUnit>(CommandShowKline);
    EXPECT_TRUE(robot.WaitUntil([&] { return DayFile("000001").size() > old.size(); }, patience));
    EXPECT_EQ(GetLastLocalDayDate(), reach) << "laid over another chart";
    OverlayMemory = {};
    download(20261201, Yesterday, false);
    EXPECT_EQ(GetLastLocalDayDate(), reach) << "chosen instruments";
    // Keeps the records of 1, 2, 3, 4 and 7 December, so this file ends a week before the date
    // that holds for the market.
    files::Replace(GetDayFileName(Shanghai, "600000"), DayFile("600000").substr(0, 5 * sizeof(DayRecord))); // older than all others
    download(20261221, Yesterday, true);
    EXPECT_EQ(GetLastLocalDayDate(), Yesterday) << "with the days before it";
    // The weekdays from 1 to 24 December are 18. The order began only on the 21st, so the days
    // from the 8th on were fetched as well to close the gap.
    EXPECT_EQ(DayFile("600000").size(), 18 * sizeof(DayRecord)) << "that of a single file as well";

    // A longer history breaks off at its start, and so does a shorter one after it.
    order.items[DayBars] = Days({ "600000", "000001" }, 20220104, Yesterday);
    order.items[DayBars].isEverything = true;
    host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
    // Both downloads are dropped as soon as the first request is out. The first sets the date back
    // to 20220103, the day before its start. The second begins later, in 2025, and must not raise
    // the date again, since the earlier gap is still open.
    for (const int from : { 20220104, 20250106 }) {
        order.items[DayBars].from = from;
        const int before = host->RequestCount(wire::TypeBarsDownload);
        CHistoryDownload broken;
        broken.Start(order);
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBarsDownload) > before; }, patience));
    }
    EXPECT_EQ(GetLastLocalDayDate(), 20220103);
    host->SetBehaviour({});

    // The next one does in its second pass.
    order.items[DayBars].from = 20220104;
    {
        CHistoryDownload broken;
        broken.onProgress = [&](const CHistoryDownload::Progress& progress) {
            // With a start on 20220104 the first pass ends on 20260104 and the second begins on
            // 20260105. The host falls silent when the second is announced, so only the first is
            // finished, and the date must be exactly its end.
            if (text::Find(progress.text, "[20260105-") != std::string::npos)
                host->SetBehaviour({ .silentTypes = { wire::TypeBarsDownload } });
        };
        broken.Start(order);
        EXPECT_TRUE(robot.WaitUntil([&] { return GetLastLocalDayDate() == 20260104; }, patience));
    }
    EXPECT_FALSE(g_state.isDayDataComplete);
    host->SetBehaviour({});
    // Goes on with the first working day after the date that was reached, as the program itself
    // has to do after a break.
    download(NextWorkdayDate(GetLastLocalDayDate()), Yesterday, true);
    EXPECT_EQ(GetLastLocalDayDate(), Yesterday);
    const std::string whole = DayFile("600000");
    // A single file that got lost is fetched alone and must come out byte for byte as before.
    files::Delete(GetDayFileName(Shanghai, "600000"));
    download(20220104, Yesterday, false);
    EXPECT_EQ(DayFile("600000"), whole);

    // Today's day is over in this case, so an order for just that day has to be sent to the host
    // and not left out as unfinished.
    g_state.isTableStale = true; // the quotes are of the next day
    const int before = host->RequestCount(wire::TypeBarsDownload);
    download(MadeMarketDate, MadeMarketDate, true);
    EXPECT_GT(host->RequestCount(wire::TypeBarsDownload), before);
}

TEST_F(Transfer, EveryKindOfDataReachesItsFile)
{
    GoOnline();
    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    const int future = g_stockTable->GetIndexByKey("47#IFL0");
    const std::string paths[] = { GetMinuteFileName(Shanghai, "600000"), GetDayFileName(47, "IFL0"),
        g_strHistoryPath + "shf10\\600000.Txt" };
    std::ranges::for_each(paths, files::Delete);
    // The store is destroyed before its folder is deleted and made anew on the empty one, so it
    // holds nothing of the old files.
    g_exdayStore.reset();
    files::DeleteFolder(g_strHistoryPath + "sh\\eday");
    g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
    // An earlier download broke off between the bars, which reach further, and the statistics.
    const ExdayRecord old { .flow = { .date = 20261217 }, .code = 1 };
    for (const int market : { Shenzhen, Shanghai })
        g_exdayStore->MergeBatch(market, std::array { ExdayBatch { old.flow.date, { reinterpret_cast<const char*>(&old), sizeof old } } });

    DownloadOrder order { .wantsStatistics = true };
    // Every kind of data gets the same share first. The days of other markets need an instrument
    // of their own, which the next line puts in.
    order.items.fill(Days({ "600000" }, 20261223));
    order.items[ExtendedDayBars].instruments = { static_cast<std::int16_t>(future) };
    EXPECT_TRUE(Download(order));
    for (const std::string& path : paths)
        EXPECT_GT(files::GetSize(path), 0u) << path;
    // The order begins on 23 December, but the statistics have to go on from the 17th: the 18th,
    // 21st, 22nd, 23rd and 24th make five records.
    EXPECT_EQ(g_exdayStore->CountRecords(Shanghai, "600000"), 5);
}

TEST_F(Transfer, ADayThatBeganOnTheEveningBeforeIsFetchedAgainOnceItIsOver)
{
    GoOnline();
    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    const std::string path = GetDayFileName(47, "IFL0");
    DownloadOrder order;
    order.items[ExtendedDayBars] = {
        .instruments = { static_cast<std::int16_t>(g_stockTable->GetIndexByKey("47#IFL0")) }, .from = 20261201, .to = MadeMarketDate
    };
    ASSERT_TRUE(Download(order));
    const std::string whole = *files::Read(path);
    std::string asInTheMorning = whole;
    // Changes one bit in the record before the last and keeps the size and all dates, so nothing
    // but the content tells that the file differs.
    asInTheMorning.at(whole.size() - sizeof(DayRecord) - 8) ^= 1; // yesterday's volume
    files::Replace(path, asInTheMorning);
    // The order now begins after the changed record. The file can become whole again only if the
    // download goes back further than it was asked to.
    order.items[ExtendedDayBars].from = MadeMarketDate; // as far as the file of Hong Kong reaches
    ASSERT_TRUE(Download(order));
    EXPECT_EQ(files::Read(path), whole);
}

TEST_F(Transfer, ADayOfAnotherMarketIsStoredOnceItIsOver)
{
    GoOnline();
    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    const std::pair<int, const char*> instruments[] = { { 47, "IFL0" }, { 30, "CUL8" }, { 31, "00001" } };
    DownloadOrder order;
    // One order for three markets, used twice: first at ten and then after the close, with the
    // files of the first round still there.
    order.items[ExtendedDayBars] = { .from = 20261201, .to = MadeMarketDate };
    for (const auto& [market, code] : instruments) {
        files::Delete(GetDayFileName(market, code));
        order.items[ExtendedDayBars].instruments.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(code, market)));
    }
    for (const bool isEvening : { false, true }) {
        if (isEvening) {
            constexpr int hours = 7;
            // Sets the host to 17:00, which is 61200 seconds into the day. The program's offset to
            // that clock moves by the same seven hours, or the two would disagree about whether
            // the day is over.
            host->Clock().Set(MadeMarketDate, (10 + hours) * 3600, 0);
            g_hostClockOffset[1] += hours * 3600;
        }
        ASSERT_TRUE(Download(order));
        // The same order gives files that end with the day before at ten, and with the day itself
        // at 17:00.
        for (const auto& [market, code] : instruments)
            EXPECT_EQ(GetLastDayDateOf(GetDayFileName(market, code)), isEvening ? MadeMarketDate : Yesterday) << code;
    }
    g_hostClockOffset[1] = 0;
}

TEST_F(Transfer, BasicTextsComeInOneReplyWhereTheyFitAndOnlyIfTheyAreNewer)
{
    GoOnline();
    const std::string path = g_strHistoryPath + "szf10\\000001.Txt"; // Shanghai has an index of this code
    DownloadOrder order;
    // Asked with Shenzhen and not through IndexOf, which would give the Shanghai index and so
    // another file.
    order.items[BasicTexts].instruments = { static_cast<std::int16_t>(g_stockTable->GetCodeIndex("000001", Shenzhen)) };
    const auto board = host->Market().Board();
    for (const int source : { TradingSource, CompanySource }) {
        std::string texts;
        // Builds the expected file from the host's own sections, each followed by an empty line.
        for (const TextSection& section : CompanyTexts(board->Day(), *board->Find(Shenzhen, "000001"), source))
            texts += section.text + "\n\n";
        order.textSource = source;
        const int before = host->RequestCount(wire::TypeF10Text);
        EXPECT_TRUE(Download(order));
        EXPECT_EQ(files::Read(path), texts);
        // Single text requests are expected only for the first source. For the other one the count
        // has to stay the same, since its texts come without them.
        EXPECT_EQ(host->RequestCount(wire::TypeF10Text) > before, source == TradingSource);
    }

    const std::string kept(files::GetSize(path), 'x');
    for (const int days : { 2, -2 }) {
        files::Replace(path, kept);
        files::SetModified(path, DateToCTime(AddDays(MadeMarketDate, days)));
        EXPECT_TRUE(Download(order));
        EXPECT_EQ(files::Read(path) == kept, days > 0);
    }
}

TEST_F(Transfer, StatisticsThatNobodyReadsAreNotFetched)
{
    GoOnline();
    DownloadOrder order { .wantsStatistics = true };
    // The range ends at the start of 2025, long before the made-up market's day. The bars are
    // still fetched, but no request for statistics may go out.
    order.items[DayBars] = Days({ "600000" }, 20160101, 20250101);
    EXPECT_TRUE(Download(order));
    EXPECT_GT(host->RequestCount(wire::TypeBarsDownload), 0);
    EXPECT_EQ(host->RequestCount(wire::TypeDayStatistics), 0);
}

TEST_F(Transfer, TheMinutesOfARunningDayEndWithTheHostsClock)
{
    GoOnline();
    files::Delete(GetMinuteFileName(Shanghai, "600000"));
    DownloadOrder order;
    order.items[MinuteBars] = Days({ "600000" }, Yesterday, MadeMarketDate);
    EXPECT_TRUE(Download(order));
    const auto bars = ReadNewestRows(GetMinuteFileName(Shanghai, "600000"), INT_MAX);
    ASSERT_FALSE(bars.empty());
    EXPECT_EQ(MinuteDateToInt(bars.back().dateWord), MadeMarketDate);
    // Minutes count from midnight, so ten o'clock is 600. The last bar may be up to five minutes
    // away from it.
    EXPECT_NEAR(int { bars.back().minute }, 10 * 60, 5);
}

TEST_F(Transfer, AfterTheCloseTheUserLeavesWithTodaysBarMadeFromTheQuote)
{
    // The host stands at 16:00 from the start, so today's quotes are final. The usual start of the
    // other tests isn't used here, and messages have to be listened to explicitly.
    StartHost(MadeMarketDate, 16 * 3600);
    Start({ "connect" });
    HearMessages();
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    for (const char* code : { "000001", "600000", "000016" })
        ForgetToday(code);
    ASSERT_EQ(GetLastLocalDayDate(), Yesterday);
    const std::string older = DayFile("600040"), path = GetDayFileName(Shanghai, "600040");
    // This file loses today and four days more. A quote can fill in only the last day, so this one
    // has to be asked from the host.
    files::Replace(path, older.substr(0, older.size() - 5 * sizeof(DayRecord)));
    // Agrees to what the program asks when the user leaves.
    answer = IDYES;
    LifeStep::RunAll(LifeStep::UserLeaves);

    EXPECT_EQ(host->RequestCount(wire::TypeBarsDownload), 1) << "for the file that lacks days";
    // The file was read before anything was cut off and still had today's bar, so equality covers
    // the missing days and today.
    EXPECT_EQ(DayFile("600040"), older);
    EXPECT_EQ(GetLastLocalDayDate(), MadeMarketDate);
    const auto board = host->Market().Board();
    const float last = board->QuoteOf(*board->Find(Shanghai, "600000")).last;
    const float close = g_stockTable->ReadDataFile(g_stockTable->GetCodeRecord(IndexOf("600000")), 1, PeriodDay).at(0).close;
    EXPECT_NEAR(close, last, 0.001);
    EXPECT_EQ(GetDayFileDateRange(Shanghai, "600000"), MadeMarketDate);
    const auto index = g_stockTable->ReadDataFile(g_stockTable->GetCodeRecord(IndexOf("000016")), 1, PeriodDay).at(0);
    // For an index the first bid volume of the quote carries the number of advancing shares, and
    // the bar made from the quote has to take it over.
    EXPECT_EQ(int { index.tail.advancing }, board->QuoteOf(*board->Find(Shanghai, "000016")).bidVolume[0]);
    // Without this the comparison before it would also hold if both numbers were zero.
    EXPECT_GT(index.tail.advancing + index.tail.declining, 0);
}

TEST_F(Transfer, ASingleFileIsReplacedOnlyByAWholeOne)
{
    GoOnline();
    const PendingDownload file { PendingDownload::DataFile, "vipdoc/sh/lday/sh600000.day", GetDayFileName(Shanghai, "600000") };
    // One record is left, so the file is plainly out of date and still easy to recognise after a
    // failed transfer.
    const std::string old = DayFile("600000").substr(0, sizeof(DayRecord));
    files::Replace(file.localPath, old);
    host->SetBehaviour({ .cutFile = "*" });
    // Cleared so that the archive is tried at all. After the failure it has to be still false, or
    // the later call would do nothing.
    FundUpdateDone = false;
    EXPECT_FALSE(UpdateDataFile(file));
    UpdateFundArchiveOnce();
    EXPECT_EQ(DayFile("600000"), old);
    EXPECT_FALSE(FundUpdateDone);

    host->SetBehaviour({ .cutType = wire::TypeFileChunk });
    EXPECT_FALSE(UpdateDataFile(file)); // the link is back at once, the answer is not
    EXPECT_EQ(DayFile("600000"), old);
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));

    host->SetBehaviour({});
    EXPECT_TRUE(EnsureDayFileCurrent(Shanghai, "600000", MadeMarketDate));
    // The call asked for today, but at ten the host's file ends with the day before, and that
    // counts as current.
    EXPECT_EQ(GetLastDayDateOf(file.localPath), Yesterday);
    files::Delete(market.UserFile("hq_cache\\jjbase.dat"));
    // One empty entry stands for what was loaded from the old archive. More than one afterwards
    // shows that the holdings were read from the new file.
    g_funds.base.assign(1, {}); // of the old archive
    UpdateFundArchiveOnce();
    g_stockTable->LoadFundHoldings();
    EXPECT_GT(g_funds.base.size(), 1u);
    EXPECT_TRUE(FundUpdateDone && files::Exists(market.UserFile("hq_cache\\jjbase.dat")));
}

TEST_F(Transfer, APackIsUnpackedAndTheSecondHostHandsOutItsFiles)
{
    GoOnline();
    const std::string packed = market.UserFile("hq_cache\\pttab.dat");
    files::Delete(packed);
    const std::string names = market.UserFile("hq_cache\\profile.dat");
    // Leaves one record in the file. The profiles in memory are then freed, as otherwise the
    // longer list would still be there and the check after the pack would prove nothing.
    files::Replace(names, files::Read(names)->substr(0, sizeof(ProfileRecord)));
    g_stockTable->GetReferenceData()->FreeProfiles();
    ASSERT_EQ(g_stockTable->GetProfiles().size(), 1u);
    EXPECT_TRUE(UpdateDataFile({ PendingDownload::DataPack, "zhb.zip", market.UserFile("tmp\\pack.zip") }));
    EXPECT_GT(files::GetSize(packed), 0u);
    // The test doesn't free the profiles a second time: unpacking must make the program read the
    // new file by itself.
    EXPECT_GT(g_stockTable->GetProfiles().size(), 1u);

    ASSERT_TRUE(g_bDsConnected || g_shell.connectExtendedHost());
    files::Delete(GetDayFileName(47, "IFL0"));
    EXPECT_TRUE(UpdateDataFile({ PendingDownload::ExtendedDataFile, "data/day/47#IFL0.day", GetDayFileName(47, "IFL0") }));
    EXPECT_EQ(GetLastDayDateOf(GetDayFileName(47, "IFL0")), Yesterday);
}

TEST_F(Transfer, AGridExportsAllItsRowsUnderTheOfferedName)
{
    GoOnline();
    // The file exists already, so the export has to ask before it writes over it.
    files::Replace(market.UserFile("all.TXT"), "of yesterday");
    InDialog<CExportDlg>([&](CExportDlg& dialog) {
        robot.Click(*dialog.GetDlgItem(CExportDlg::AllRowsRadio), { 5, 5 });
        const std::string path = dialog.GetDlgItemText(CExportDlg::PathEdit);
        EXPECT_TRUE(path.starts_with('/') && path.ends_with("Ａ股.TXT") && text::Find(path, '\\') == path.npos) << path;
        dialog.SetDlgItemText(CExportDlg::PathEdit, text::Replace(market.UserFile("all.TXT"), "\\", "/"));
        answer = IDNO;
        dialog.OnOK();
        // After No the dialog must not have taken over the choices, or the export would go ahead
        // with them.
        EXPECT_FALSE(dialog.m_choice.allRows) << "the file was to stay as it is";
        answer = IDYES;
        dialog.OnOK();
        answer = IDCANCEL;
    });
    frame->SendMessage(WM_COMMAND, CommandExport);
    const std::string lines = files::Read(market.UserFile("all.TXT")).value_or("");
    // One line of headings and one for each share of the category, including those that the grid
    // has no room to show.
    EXPECT_EQ(std::ranges::count(lines, '\n'), 1 + std::ssize(GetCategoryCodes(-1, CategoryAShares)));
}

} // namespace
