#include "modules/common/Markup.h"
#include "qzvframe/common/BoardTemplates.h"
#include "qzvframe/common/ExcelExport.h"
#include "qzvframe/common/SysIndex.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using Texts = std::vector<std::string>;

TEST(SysIndex, ReadsGroupsAndIndicatorsByPosition)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "a.xml", R"(<?xml version="1.0" encoding="GB2312"?><r>
        <g n="盈利" open="1"><g n="空" open="x"/><i z="净利" y="净利润" x="210" w="T005" v="1"/><i/></g>
        <i a="净利"/></r>)");
    const SysIndex index = ReadSysIndex(folder / "a.xml", SysIndex::NestedGroups);
    ASSERT_EQ(index.nodes.size(), 4u);
    EXPECT_TRUE(index.nodes[0].isOpen);
    EXPECT_EQ(index.nodes[2].text, "净利润");
    EXPECT_EQ(index.nodes[2].parent, 0);
    EXPECT_EQ(index.nodes[3].parent, SysIndex::None);
    EXPECT_EQ(index.indicators[0].ValueField(), "T005");
    EXPECT_EQ(index.Find("净利"), &index.indicators[1]);

    files::Replace(folder / "cut.xml", R"(<r><g n="盈利" open="1"><i a="净)");
    for (const char* name : { "cut.xml", "missing.xml" })
        EXPECT_TRUE(ReadSysIndex(folder / name, SysIndex::NestedGroups).nodes.empty());
}

TEST(SysIndex, IndicatorsOfOneFolderPathShareItsFolders)
{
    const CTemporaryFolder folder;
    const std::string between = R"(c="" d="" e="" f="" g="" h="" i="" j="")";
    const auto indicator = [&](std::string key, std::string path) {
        return "<i a='" + key + "' b='" + key + "' " + between + " k='" + path + "'/>";
    };
    files::Replace(folder / "a.xml", "<r>" + indicator("A", "报表\\利润") + indicator("B", "") + indicator("C", "报表\\利润") + "</r>");
    const SysIndex index = ReadSysIndex(folder / "a.xml", SysIndex::FolderPaths);
    ASSERT_EQ(index.nodes.size(), 4u);
    EXPECT_TRUE(index.nodes[0].isOpen && !index.nodes[1].isOpen);
    EXPECT_EQ(index.nodes[3].text, "C");
    EXPECT_EQ(index.nodes[3].parent, 1);
}

TEST(BoardTemplates, EachKindIsWrittenInItsFormAndReadBack)
{
    const tagMyBoard board { .name = "甲&\"乙\"",
        .keys = { "B", "A" },
        .periods = { "20101231", "20110630" },
        .parameters = { { "A", "T002$20101231" }, { "B", "T003" } },
        .growth = { "1", "", "0" } };
    const std::pair<BoardKind, const char*> cases[] = {
        { BoardKind::Fund, R"(&quot;" indexStr="B$A" />)" },
        { BoardKind::SectorFinancial, R"(time="20101231,20110630" indexStr="B$A" />)" },
        { BoardKind::SectorComparison, R"(<Index indexStr="A" time="T002$20101231" />)" },
        { BoardKind::Stock, R"(indexStr="B$A" zbfxInfo="1,,0" />)" },
    };
    for (const auto& [kind, written] : cases) {
        const CTemporaryFolder folder;
        const CBoardTemplates file(folder / "new\\t.xml", kind);
        ASSERT_TRUE(file.Add(board));
        EXPECT_NE(files::Read(folder / "new\\t.xml")->find(written), std::string::npos) << written;

        const tagMyBoard read = file.Load().at(0);
        EXPECT_EQ(read.name, board.name);
        EXPECT_EQ(read.keys, board.keys);
        EXPECT_EQ(read.periods == board.periods, kind == BoardKind::SectorFinancial || kind == BoardKind::Stock);
        EXPECT_EQ(read.parameters == board.parameters, kind == BoardKind::SectorComparison);
        EXPECT_EQ(read.growth == board.growth, kind == BoardKind::Stock);
    }
}

TEST(BoardTemplates, AFileThatIsMissingCutOrEditedByHandLosesNothing)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "t.xml";
    const CBoardTemplates file(path, BoardKind::Stock);
    EXPECT_TRUE(file.Load().empty());
    EXPECT_EQ(files::Read(path),
        "<?xml version=\"1.0\" encoding=\"GB2312\" standalone=\"yes\" ?>\r\n<Boards version=\"1.00.0101\" count=\"1461\">\r\n</Boards>");

    files::Replace(path, R"(<Boards><board/><board n="短"/><board n="怪" t="20101231,2010 or 1,20100101"/><board n="短"/></Boards>)");
    ASSERT_TRUE(file.Remove("短"));
    const std::vector<tagMyBoard> boards = file.Load();
    ASSERT_EQ(boards.size(), 2u);
    EXPECT_EQ(boards[0].periods, Texts { "20101231" });
    {
        const CFullDisk full;
        EXPECT_FALSE(file.Add({ .name = "满" }));
    }
    EXPECT_EQ(file.Load().size(), 2u);

    const std::string cut = R"(<Boards><board name="旧" time="2010)";
    files::Replace(path, cut);
    EXPECT_TRUE(file.Add({ .name = "新" }));
    EXPECT_EQ(file.Load().size(), 1u);
    EXPECT_EQ(files::Read(path + ".bad"), cut);
}

TEST(ExcelExport, AValueThatReadsAsANumberIsOneInBothForms)
{
    const CTemporaryFolder folder;
    CExcelExport book("基金");
    int column = 0;
    for (const char* value : { "42.77", "-0.5", "+3", "--", "2011-03-31", "" })
        book.SetCellValue(1, ++column, value);
    book.SetCellText(1, ++column, "000001");
    std::string failure;
    ASSERT_TRUE(book.SaveAs(folder / "a.xls", failure) && book.SaveAs(folder / "a.xlsx", failure)) << failure;

    const XmlElement table = ReadXml(ReadMarkupFile(folder / "a.xls")).value().children.at(0).children.at(0);
    std::string types;
    for (const XmlElement& cell : table.children.at(0).children)
        types += cell.children.empty() ? "- " : *cell.children[0].Find("ss:Type") + " " + cell.children[0].text + " ";
    EXPECT_EQ(types, "Number 42.77 Number -0.5 Number 3 String -- String 2011-03-31 - String 000001 ");

    const std::string unpack = "python3 -m zipfile -e " + files::NativePath(folder / "a.xlsx").native() + " " + folder.Native().native();
    ASSERT_EQ(std::system(unpack.c_str()), 0);
    const std::string sheet = files::Read(folder / "xl\\worksheets\\sheet1.xml").value();
    EXPECT_NE(sheet.find(R"(<c r="A1"><v>42.77</v></c><c r="B1"><v>-0.5</v></c><c r="C1"><v>3</v></c><c r="D1" t="s">)"), std::string::npos)
        << sheet;
}

TEST(ExcelExport, TheExtensionChoosesTheFormAndAFailureKeepsTheOldFile)
{
    const CTemporaryFolder folder;
    CExcelExport book("基金");
    book.SetCellText(1, 1, "名称\r\n<&>");
    book.SetCellText(2, 2, "000001");

    std::string failure;
    ASSERT_TRUE(book.SaveAs(folder / "a.xls", failure));
    const XmlElement table = ReadXml(ReadMarkupFile(folder / "a.xls")).value().children.at(0).children.at(0);
    EXPECT_EQ(table.children.at(1).children.at(1).children.at(0).text, "000001");
    EXPECT_TRUE(table.children.at(0).children.at(0).children.at(0).text.ends_with("<&>"));
    ASSERT_TRUE(book.SaveAs(folder / "a.XLSX", failure));
    EXPECT_TRUE(files::Read(folder / "a.XLSX")->starts_with("PK"));

    for (const char* name : { "a.xls", "a.XLSX" }) {
        const auto before = files::Read(folder / name);
        {
            const CFullDisk full;
            book.SaveAs(folder / name, failure);
        }
        EXPECT_FALSE(failure.empty());
        EXPECT_EQ(files::Read(folder / name), before);
    }
    EXPECT_EQ(files::Find(folder / "*").size(), 2u);
}
