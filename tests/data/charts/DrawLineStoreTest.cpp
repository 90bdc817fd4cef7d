/*
 * Tests the file of drawn lines, from reading a damaged one to saving on a full disk, and the two
 * dialogs that edit lines. The fixture points g_strUserPath at a temporary folder, where tests
 * write raw records to line.dat for g_drawLines to load. The store works in memory: added or
 * marked lines reach the file with SaveChanges or SaveOrWarn. Messages are collected in told and
 * questions answered with yes, while dialogs run modally with their steps queued beforehand.
 */
#include "data/charts/lines/DrawLineStore.h"

#include "data/charts/lines/DrawLineBrowseDlg.h"
#include "data/charts/lines/DrawTool.h"
#include "data/charts/lines/DrawToolDlg.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Robot.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <cstring>
#include <utility>

namespace
{

// The value serves as the line's name here, since Values reads it back from the first anchor. A
// caller that needs a second anchor sets it itself.
DrawLineRecord Line(float value, int tool = DrawToolSegment, int period = 4)
{
    DrawLineRecord line {};
    text::SetField(line.code, "000001");
    text::SetField(line.indicator, KlinePaneName);
    line.decimals = 2;
    line.period = static_cast<std::int16_t>(period);
    line.tool = tool;
    line.SetAnchor(0, { 20120104, value });
    return line;
}

std::string Bytes(const DrawLineRecord& line) { return { reinterpret_cast<const char*>(&line), sizeof line }; }

class DrawLineStore : public testing::Test
{
protected:
    // The members are initialized before this body, so g_strUserPath already points into the
    // temporary folder when Load runs.
    DrawLineStore()
    {
        g_settings = {};
        g_drawLines.Load();
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            told.emplace_back(text);
            return IDYES;
        };
    }
    // Runs before the members go, so the path is put back while the folder still exists, and the
    // hook is gone before told, which it fills.
    ~DrawLineStore() override
    {
        g_shell.messageBox = {};
        g_drawLines = {};
        g_strUserPath = m_userBefore;
    }

    void Load(std::string_view bytes)
    {
        files::Replace(path, bytes);
        g_drawLines.Load();
    }
    static std::vector<float> Values()
    {
        std::vector<float> values;
        for (const DrawLineRecord& line : g_drawLines.GetRecords())
            values.push_back(line.GetAnchor(0).value);
        return values;
    }
    // The work has to end the dialog itself, or DoModal wouldn't return.
    static int Run(CDialog& dialog, std::function<void()> work)
    {
        CRobot().Later(std::move(work));
        return dialog.DoModal();
    }
    static void Press(CDialog& dialog, int button) { dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(button), 0); }

    CTemporaryFolder folder;
    // Has to stand after folder, whose path it uses, and before anything that loads or saves:
    // members are initialized in the order of their declaration.
    const std::string m_userBefore = std::exchange(g_strUserPath, folder.Path());
    const std::string path = folder / "line.dat";
    std::vector<std::string> told;
};

} // namespace

TEST_F(DrawLineStore, LoadsWhatIsAliveAndEndsItsTexts)
{
    DrawLineRecord flagged = Line(2), unnumbered = Line(3), note = Line(6, DrawToolText);
    flagged.isDeleted = 1;
    unnumbered.index = -1;
    // Filled to the last byte without an end mark, so reading one as text would run on into the
    // next field unless loading ends it.
    std::memset(note.code, '7', sizeof note.code);
    std::memset(note.indicator, 'I', sizeof note.indicator);
    std::memset(note.text, 'x', sizeof note.text);
    Load(Bytes(Line(1)) + Bytes(flagged) + Bytes(unnumbered) + Bytes(Line(4, DrawToolRay, IntradayLinePeriod))
        + Bytes(Line(5, DrawToolRay, -1)) + Bytes(note));

    // Left out are the line marked as deleted, the one with index -1, the one of an intraday chart
    // and the one with period -1.
    ASSERT_EQ(Values(), (std::vector<float> { 1, 6 }));
    const DrawLineRecord loaded = g_drawLines.GetRecords()[1];
    // The sixth record of the file is the second line in memory and is numbered by that place.
    EXPECT_EQ(int { loaded.index }, 1);
    EXPECT_EQ(GetLineCode(loaded), "777777");
    EXPECT_EQ(text::Field(loaded.indicator).size(), 9u);
    EXPECT_EQ(text::Field(loaded.text).size(), 200u);

    // With two lines, 2 is out of range and is passed over; 0 marks the first. Further down, -1
    // stands for all and leaves an empty file.
    g_drawLines.MarkDeleted(2);
    g_drawLines.MarkDeleted(0);
    ASSERT_TRUE(g_drawLines.SaveChanges());
    g_drawLines.Load();
    EXPECT_EQ(Values(), std::vector<float> { 6 });
    g_drawLines.MarkDeleted(-1);
    ASSERT_TRUE(g_drawLines.SaveChanges());
    EXPECT_EQ(files::Read(path), "");
    EXPECT_FALSE(files::Exists(path + ".bad"));
}

TEST_F(DrawLineStore, KeepsADamagedFileAside)
{
    // A stray byte at the end costs no line and a record with an unknown tool is kept, but a file
    // shifted by a byte or filled with one value yields none. In each case the original bytes go
    // to a copy.
    const struct
    {
        std::string bytes;
        int lines;
    } cases[] = {
        { Bytes(Line(1)) + "x", 1 },
        { Bytes(Line(1)).substr(1), 0 },
        { std::string(2 * sizeof(DrawLineRecord), '\x04'), 0 },
        { Bytes(Line(1)) + Bytes(Line(2, 9999)), 2 },
    };
    for (const auto& [bytes, lines] : cases) {
        Load(bytes);
        EXPECT_EQ(g_drawLines.GetCount(), lines);
        g_drawLines.Add(Line(7));
        EXPECT_TRUE(g_drawLines.SaveChanges());
        EXPECT_EQ(files::Read(path + ".bad"), bytes);
        EXPECT_EQ(files::GetSize(path), static_cast<size_t>(lines + 1) * sizeof(DrawLineRecord));
        files::Delete(path + ".bad");
    }
    EXPECT_EQ(userfiles::TakeDamaged().size(), 1u); // the user hears of the one that holds no line at all
}

TEST_F(DrawLineStore, TellsOfAFileThatCantBeRead)
{
    Load("x");
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].starts_with("画线文件不能读取!"));
}

TEST_F(DrawLineStore, TellsWhyTheFirstLineIsNotSaved)
{
    Load(Bytes(Line(1)));
    // Two things are wrong at once: there is no file to replace and no room for a new one. The
    // message must name the second.
    files::Delete(path);
    g_drawLines.Add(Line(2));
    const CFullDisk full;
    g_drawLines.SaveOrWarn(0);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].find("不存在"), std::string::npos) << "there is no file yet, but that is not the reason";
}

TEST_F(DrawLineStore, TriesAgainAfterAFullDisk)
{
    Load(Bytes(Line(1)));
    g_drawLines.Add(Line(2));
    {
        // The disk is full just inside these braces. The failed save leaves the old file whole and
        // the new line unsaved, so the later SaveChanges writes both.
        const CFullDisk full;
        g_drawLines.SaveOrWarn(0);
    }
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].starts_with("画线不能存盘!"));
    EXPECT_EQ(files::Read(path), Bytes(Line(1)));
    EXPECT_TRUE(g_drawLines.SaveChanges());
    EXPECT_EQ(files::GetSize(path), 2 * sizeof(DrawLineRecord));
}

TEST_F(DrawLineStore, KeepsTheLinesOfIntradayChartsWhenAnotherTerminalHasDrawn)
{
    Load(Bytes(Line(1)));
    g_drawLines.Add(Line(2, DrawToolRay, IntradayLinePeriod));
    ASSERT_TRUE(g_drawLines.SaveChanges());
    // The other terminal's file lacks the intraday line. Reading anew takes the lines from the
    // file and appends the intraday one from memory.
    files::Replace(path, Bytes(Line(1)) + Bytes(Line(3)) + Bytes(Line(4)));
    ASSERT_TRUE(g_drawLines.ReadAnew());
    EXPECT_EQ(Values(), (std::vector<float> { 1, 3, 4, 2 }));
}

TEST_F(DrawLineStore, HoldsSixHundredThousandLines)
{
    g_drawLines.ReplaceAll(std::vector(MostDrawnLines - 1, Line(1)));
    EXPECT_TRUE(g_drawLines.Add(Line(2)));
    EXPECT_FALSE(g_drawLines.Add(Line(3)));
    EXPECT_EQ(told, std::vector<std::string> { "不能再画新的线了,已经有60万根线了,清理一下!" });
}

TEST_F(DrawLineStore, PropertiesChangeTheLineAndThePenOfNewOnes)
{
    // An intraday time packs the minute of the day into the upper 16 bits, 9 * 60 + 35 = 575, and
    // month and day into the lowest 11, as 302.
    constexpr int march2At0935 = (9 * 60 + 35) << 16 | 8 << 11 | 302;
    DrawLineRecord line = Line(10, DrawToolSegment, 0);
    line.SetAnchor(1, { march2At0935, 11 });
    CDrawToolDlg dialog;
    dialog.SetRecord(line);
    Run(dialog, [&] {
        EXPECT_EQ(dialog.GetDlgItemText(CDrawToolDlg::CodeText), "SZ000001");
        EXPECT_EQ(dialog.GetDlgItemText(CDrawToolDlg::FirstTimeText + 1), "0302/09:35");
        EXPECT_EQ(dialog.GetDlgItemText(CDrawToolDlg::FirstValueEdit + 2), "--.---");
        auto& width = dynamic_cast<CComboBox&>(*dialog.GetDlgItem(CDrawToolDlg::WidthBox));
        // The pen's fields open up with the check box. The width chosen then goes into the line
        // and into the settings for new ones.
        EXPECT_FALSE(width.IsWindowEnabled());
        CRobot().Click(*dialog.GetDlgItem(CDrawToolDlg::DefaultCheck), { 6, 8 });
        EXPECT_TRUE(width.IsWindowEnabled());
        width.SetCurSel(3);
        dialog.SetDlgItemText(CDrawToolDlg::FirstValueEdit, "12.5");
        dialog.SetDlgItemText(CDrawToolDlg::FirstValueEdit + 1, "none");
        Press(dialog, IDOK);
    });
    line = dialog.GetRecord();
    EXPECT_EQ(line.GetAnchor(0).value, 12.5f);
    EXPECT_EQ(line.GetAnchor(1), (LineAnchor { march2At0935, 0 }));
    EXPECT_TRUE(line.line.hasOwnStyle == 1 && line.line.width == 3);
    EXPECT_EQ(g_settings.lineWidth, 3);
}

TEST_F(DrawLineStore, AnotherPenMovesNoLine)
{
    DrawLineRecord line = Line(10, DrawToolSegment, 0);
    // 0.0023 is shown as 0.00. Were that text read back on OK, the value would become 0, so an
    // untouched field has to leave it alone.
    line.SetAnchor(0, { 20260302, 0.0023f }); // of an indicator; the dialog shows two decimals
    CDrawToolDlg dialog;
    dialog.SetRecord(line);
    Run(dialog, [&] { Press(dialog, IDOK); });
    EXPECT_EQ(dialog.GetRecord().GetAnchor(0), line.GetAnchor(0));
}

TEST_F(DrawLineStore, ANoteKeepsSomeText)
{
    const std::string longest(LongestNote, 'x');
    CDrawToolDlg dialog;
    dialog.SetRecord(Line(10, DrawToolText));
    Run(dialog, [&] {
        // Spaces alone are refused with a message and the dialog stays open, which lets the second
        // try follow in the same run.
        dialog.SetDlgItemText(CDrawToolDlg::TextEdit, "  ");
        Press(dialog, IDOK);
        dialog.SetDlgItemText(CDrawToolDlg::TextEdit, longest);
        dialog.SetDlgItemText(1848, "51");
        Press(dialog, IDOK);
    });
    EXPECT_EQ(told, std::vector<std::string> { "不想显示文本就直接删掉吧..." });
    EXPECT_EQ(text::Field(dialog.GetRecord().text), longest);
    EXPECT_EQ(int { dialog.GetRecord().fontSize }, 50);
}

TEST_F(DrawLineStore, TheBrowserChangesTheStoreOnlyWithOk)
{
    Load(Bytes(Line(1, DrawToolUpMark)) + Bytes(Line(2)) + Bytes(Line(3)));
    CDrawLineBrowseDlg cancelled;
    // Nothing is chosen yet, so the first button only brings a message; the second asks and gets a
    // yes. That empties the dialog's list, but Cancel leaves the store's three lines.
    Run(cancelled, [&] {
        Press(cancelled, CDrawLineBrowseDlg::DeleteButton);
        Press(cancelled, CDrawLineBrowseDlg::DeleteAllButton);
        EXPECT_EQ(cancelled.GetWindowText(), "画线浏览(共0个)");
        Press(cancelled, IDCANCEL);
    });
    EXPECT_EQ(told, (std::vector<std::string> { "请在列表中进行选择!", "确认要删除所有画线吗?" }));
    EXPECT_EQ(g_drawLines.GetCount(), 3);

    CDrawLineBrowseDlg confirmed;
    Run(confirmed, [&] {
        auto& list = dynamic_cast<CListCtrl&>(*confirmed.GetDlgItem(CDrawLineBrowseDlg::LineList));
        EXPECT_EQ(list.GetItemText(0, 4), "定位1:值:1.00/时:20120104;");
        // The rows hold 1, 2 and 3. Deleting the last selects the one above, so the second press
        // takes 2. Loading afterwards shows that OK also saved.
        list.SetItemState(2, LVIS_SELECTED, LVIS_SELECTED);
        Press(confirmed, CDrawLineBrowseDlg::DeleteButton);
        Press(confirmed, CDrawLineBrowseDlg::DeleteButton); // the new last row
        Press(confirmed, IDOK);
    });
    g_drawLines.Load();
    EXPECT_EQ(Values(), std::vector<float> { 1 });
}
