/*
 * Tests the formula engine from outside, through CalcInterface, and the CFormulaBook that keeps
 * the formulas. Bars go in by InputData or come from a registered callback, a formula is computed
 * on them, and its lines are compared with values reckoned here. The book's tests write to a
 * temporary folder and load it again, since formulas, their numbers and the user's parameters have
 * to survive restarts, full disks, damaged files and a second program. The last tests carry
 * formulas between machines as text files.
 */
#include "tests/modules/formulacalc/Engine.h"

#include "modules/formulacalc/FormulaBook.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "tests/FullDisk.h"

namespace
{

// Everything that the program looks up by name or number is there, works, and can be adjusted.
TEST(CalcInterface, ShippedFormulasAreWhole)
{
    Engine engine;
    ASSERT_TRUE(engine.isReady);
    struct Case
    {
        int kind;
        std::vector<const char*> codes;
    };
    // The position in each list is the number expected of that formula.
    const Case cases[] = {
        { IndicatorFormula, { "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV", "VOL-QZV", "RSI", "WR", "SAR", "KDJ", "CCI", "ROC", "MTM",
                                "BOLL", "PSY", "MA", "MCST", "MA2", "VOL", "ZXNH", "PUCU" } }, // in the order of their numbers
        { ConditionFormula, { "MACD买入", "KDJ买入", "RSI买入", "BIAS买入", "SAR买入", "MTM买入" } },
        { SystemFormula, { "MA交易" } },
        { ColorBarFormula, { "多空趋势" } },
    };
    engine.Give(MakeBars(300));
    for (const Case& one : cases) {
        for (size_t i = 0; i < one.codes.size(); ++i)
            EXPECT_EQ(engine.calc.GetIndexNo(one.kind, one.codes[i]), static_cast<int>(i)) << text::ToUtf8(one.codes[i]);
        for (int number = 0; number < engine.calc.GetIndexNum(one.kind); ++number) {
            const tag_INDEXINFO* info = engine.calc.GetIndexInfo(one.kind, number);
            ASSERT_TRUE(info) << one.kind << " " << number;
            const std::string code = text::ToUtf8(info->code);
            // Of the three bits only that for shipped formulas may be set: none is faulty or
            // deleted.
            EXPECT_EQ(info->status & (ShippedFormula | FaultyFormula | DeletedFormula), ShippedFormula) << code;
            EXPECT_FALSE(info->usageNote.empty() || info->name.empty()) << code;
            // The search goes on behind the last find, so the form must name the parameters in
            // rising order.
            size_t at = 0;
            for (int i = 1; i <= info->parameterCount; ++i, ++at) {
                at = text::Find(info->formText, "Param#" + std::to_string(i), at);
                ASSERT_NE(at, std::string::npos) << code << ": the form lacks parameter " << i;
            }
            // Indicators may have any value; the other kinds answer yes or no, so only 1, 0 or no
            // value will do.
            for (const auto& line : engine.Compute(one.kind, info->code))
                EXPECT_TRUE(one.kind == IndicatorFormula || std::ranges::all_of(line, [](float v) {
                    return v == 0 || v == 1 || IsNoValue(v);
                })) << code;
        }
    }
    EXPECT_EQ(engine.calc.GetIndexInfo(0, "SAR")->flags, static_cast<std::uint32_t>(WithBars | DrawnAsSar));
    EXPECT_EQ(engine.calc.GetIndexInfo(0, "MA")->flags, static_cast<std::uint32_t>(OverPriceBars));
    EXPECT_EQ(engine.calc.GetIndexInfo(0, "VOL")->lines[0].style, 1);
    EXPECT_EQ(engine.calc.GetIndexInfo(ColorBarFormula, 0)->lines[0].style, 12); // of the palette
    EXPECT_TRUE(engine.calc.GetIndexInfo(0, "ZXNH")->status & UsesFutureData);
    EXPECT_FALSE(engine.calc.GetIndexInfo(0, "XYZ"));
    EXPECT_EQ(engine.calc.GetIndexNo(0, "XYZ"), -1);

    FormulaTreeRecord tree[20];
    // Without a buffer only the number of groups comes back. It is checked before the second call
    // fills the 20 places.
    const int groups = engine.calc.GetTreeInfo(nullptr, ConditionFormula);
    ASSERT_EQ(groups, 3);
    engine.calc.GetTreeInfo(tree, ConditionFormula);
    EXPECT_EQ(tree[1].id, 1);
    EXPECT_EQ(tree[1].parent, 1);
    EXPECT_EQ(text::Field(tree[1].name), "形态条件");
    EXPECT_STREQ(engine.calc.GetTypeName(engine.calc.GetIndexInfo(0, "KDJ")->group), "超买超卖指标");
}

TEST(CalcInterface, ValuesWrittenIntoASlotCountForItsPeriod)
{
    Engine engine;
    const auto bars = MakeBars(100);
    tag_INDEXINFO* ma = engine.calc.GetIndexInfo(IndicatorFormula, "MA");
    // Each parameter has one value per period slot. Give without a period computes with slot 5, so
    // these two values count there and nowhere else.
    ma->parameters[0].values[5] = 2;
    ma->parameters[1].values[5] = 0;
    // A line's name carries the value of its parameter, with decimals only where there are some.
    EXPECT_EQ(ma->lines[0].GetName(std::array { 2.0f }), "MA2");
    EXPECT_EQ(ma->lines[0].GetName(std::array { 2.5f }), "MA2.5");

    const int serial = engine.calc.GetInputSerial();
    EXPECT_EQ(engine.Give(bars), 100);
    // The serial tells users of the engine that their results belong to older bars.
    EXPECT_NE(engine.calc.GetInputSerial(), serial);
    auto lines = engine.Compute(IndicatorFormula, "MA");
    // An average of 2 has no value at bar 0 and its first one at bar 1.
    EXPECT_TRUE(IsNoValue(lines[0][0]));
    EXPECT_NEAR(lines[0][1], (bars[0].close + bars[1].close) / 2, 1e-5);
    EXPECT_TRUE(IsNoValue(lines[1][99])); // a length of 0 hides the line

    EXPECT_EQ(engine.Give(bars, 7), 100);
    lines = engine.Compute(IndicatorFormula, "MA");
    // Another period still has the standard length of 5, whose first value is at bar 4.
    EXPECT_TRUE(IsNoValue(lines[0][3]));
    EXPECT_FALSE(IsNoValue(lines[0][4]));

    // The next start finds those again that were kept.
    engine.calc.KeepParameters(IndicatorFormula, ma->number);
    // Changed after keeping, so the 3 must be gone at the next start and the kept 2 be back.
    ma->parameters[0].values[5] = 3;
    // The engine holds this object as a member, so it is destroyed and built anew in place.
    // Nothing may use it between the two lines, and pointers such as ma are dead from here on.
    engine.calc.~CalcInterface();
    new (&engine.calc) CalcInterface;
    ASSERT_TRUE(engine.calc.Init("install\\", engine.folder.Path(), ""));
    EXPECT_EQ(engine.calc.GetIndexInfo(IndicatorFormula, "MA")->parameters[0].values[5], 2);
    EXPECT_EQ(engine.calc.GetIndexInfo(IndicatorFormula, "MA")->parameters[0].values[0], 5);
}

// Where indexes have their issues and their amount, futures have the settlement price and the open interest.
TEST(CalcInterface, FuturesHaveNeitherIssuesNorAmounts)
{
    Engine engine;
    const std::string file = engine.folder / "new.txt";
    ASSERT_TRUE(files::Replace(file, "[MY1]\nformula=\n    X:ADVANCE;\n    Y:DECLINE;\n    Z:AMOUNT;\n"));
    ASSERT_EQ(engine.calc.ImportFormulas(file, {}).added, 1);
    std::vector<CalcBarRecord> index = MakeBars(1), futures = index;
    index[0].amount = 5000, index[0].advancing = 1478, index[0].declining = 69;
    // Futures use the same bytes otherwise: the settlement price is a float cut into two halves of
    // 16 bits, the open interest an integer in the place of the amount. Taken for issues, 4595.4
    // would read as 39731 advancing and 17807 declining.
    const auto settlement = std::bit_cast<std::uint32_t>(4595.4f);
    futures[0].amount = std::bit_cast<float>(54536);
    futures[0].advancing = settlement & 0xFFFF, futures[0].declining = settlement >> 16;

    const std::vector<std::vector<float>> whole { { 1478 }, { 69 }, { 5000 } }, none { { 0 }, { 0 }, { 0 } };
    // The second round goes back from futures to the index, so nothing of the one input may linger
    // in the other.
    for (int round = 0; round < 2; ++round) {
        engine.calc.InputData("999999", 1, 4, index.data(), 1, 0);
        EXPECT_EQ(engine.Compute(IndicatorFormula, "MY1"), whole);
        engine.calc.InputData("IF2701", 47, 4, futures.data(), 1, 0);
        EXPECT_EQ(engine.Compute(IndicatorFormula, "MY1"), none);
    }
}

// One call of Supply with what it was asked, for the test to look at afterwards.
struct Asked
{
    std::string code;
    short market, type, count;
    tag_NTime from;
    unsigned char flag;
    unsigned long parameter;
};
std::vector<Asked> g_asked;

// Plays the program that owns the data and notes each request. Type 103 gets pairs of floats, all
// others get bars.
long Supply(
    char* code, short market, short type, void* buffer, short count, tag_NTime from, tag_NTime, unsigned char flag, unsigned long parameter)
{
    g_asked.push_back({ code, market, type, count, from, flag, parameter });
    if (type == 103) { // half of all shares change hands each day
        for (int i = 0; i < count; ++i) {
            static_cast<float*>(buffer)[2 * i] = 4000;
            static_cast<float*>(buffer)[2 * i + 1] = 2000;
        }
        return 1;
    }
    const auto bars = MakeBars(50);
    // Deliberately more than the 50 bars there are: the engine has to go by the count that the
    // real delivery returns.
    if (count < 0 || !buffer)
        return 60; // an estimate
    // Of fewer bars than there are, the latest are given.
    const int given = std::min<int>(count, 50);
    std::copy(bars.end() - given, bars.end(), static_cast<CalcBarRecord*>(buffer));
    return given;
}

TEST(CalcInterface, AsksTheProgramForBarsAndShares)
{
    // The list is global and may still hold the calls of another test.
    g_asked.clear();
    Engine engine;
    EXPECT_EQ(engine.calc.InputDataInfo("600000", 1, 4, -1, 1, 0), 0); // nobody to ask
    engine.calc.RegisterCallBackFunc(Supply, nullptr, nullptr);
    EXPECT_EQ(engine.calc.InputDataInfo("600000", 1, 5, -1, 1, 100), 50);
    // A count of -1 makes two calls: one for the estimate, then one for as many bars as it named.
    ASSERT_EQ(g_asked.size(), 2u);
    EXPECT_EQ(g_asked[1].code, "600000");
    EXPECT_EQ(g_asked[1].type, 5);
    EXPECT_EQ(g_asked[1].count, 60);
    EXPECT_EQ(g_asked[1].flag, 1);
    EXPECT_EQ(g_asked[1].parameter, 100u);
    EXPECT_EQ(engine.calc.InputDataInfo("600000", 1, 4, tag_NTime { 2026, 3, 1 }, tag_NTime {}, 0, 0), 50);
    EXPECT_EQ(g_asked.back().from.Date(), 20260301);
    EXPECT_EQ(engine.calc.InputDataInfo("600000", 1, 4, 20, 0, 0), 20);

    const auto line = engine.Compute(IndicatorFormula, "MCST")[0];
    // Shares are asked for only when a formula needs them, hence after the bars.
    EXPECT_EQ(g_asked.back().type, 103);
    // The same cost reckoned by hand: each day the part that changed hands moves it towards the
    // day's mean price. Until the parts add up to 1 the engine has to give no value.
    double cost = 0, turned = 0;
    const auto bars = engine.calc.GetBars();
    for (size_t i = 0; i < bars.size(); ++i) {
        const double price = (double(bars[i].high) + bars[i].low + bars[i].close) / 3;
        const double share = bars[i].volume / 2000.0;
        cost = i == 0 ? price : share * price + (1 - share) * cost;
        turned += share;
        if (turned < 1) // most of the cost is still the first price
            ASSERT_TRUE(IsNoValue(line[i])) << i;
        else
            ASSERT_NEAR(line[i], cost, 1e-4) << i;
    }
}

// Leaves number and kind at their defaults, so the book picks a number and the formula is an
// indicator. The parameter N is there whether the text uses it or not.
FormulaText MakeFormula(const char* code, const char* text)
{
    FormulaText formula;
    formula.info.code = code;
    formula.info.name = "我的公式";
    formula.info.parameterCount = 1;
    formula.info.parameters[0] = { "N", 1, 100, 1, 5, {} };
    formula.text = text;
    return formula;
}

TEST(FormulaBook, OwnFormulasKeepTheirNumbers)
{
    const CTemporaryFolder folder;
    int first = 0, second = 0;
    {
        CFormulaBook book;
        ASSERT_TRUE(book.Load("install\\", folder.Path()));
        const int shipped = book.GetCount(IndicatorFormula);
        const tag_INDEXINFO* ma = book.Get(IndicatorFormula, 21);
        // The text holds lines that look like a section of the file. The formula is faulty but has
        // to be stored, and mustn't break up the file when it is read again.
        first = book.Put(MakeFormula("MY1", "X:MA(C,N);\n\n[Y]\nnumber=3"));
        second = book.Put(MakeFormula("开盘", "{ 運東開 }\r\nX:MA(O,N);DRAWTEXT(C>O,L,'阳|线');"));
        EXPECT_GE(first, shipped + 100); // room for formulas still to be shipped
        EXPECT_EQ(second, first + 1);
        EXPECT_EQ(book.Put(MakeFormula("MA", "X:C;")), -1) << "the name is taken";
        EXPECT_EQ(book.Put(MakeFormula("A]B", "X:C;")), -1);
        // Others hold pointers to these records, so adding formulas mustn't move them.
        EXPECT_EQ(book.Get(IndicatorFormula, 21), ma) << "records never move";
        EXPECT_FALSE(book.Get(IndicatorFormula, shipped)) << "a free number";
        EXPECT_TRUE(book.Get(IndicatorFormula, first)->status & FaultyFormula);
        EXPECT_EQ(book.Get(IndicatorFormula, second)->formText, "N：Param#1");
        EXPECT_FALSE(book.Delete(IndicatorFormula, 21));
        EXPECT_TRUE(book.Delete(IndicatorFormula, first));
    }
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    EXPECT_FALSE(book.Get(IndicatorFormula, first));
    EXPECT_EQ(book.Find(IndicatorFormula, "开盘"), second);
    // Line ends come back as plain \n; signs outside simplified Chinese and the bar in the text
    // are unharmed.
    EXPECT_EQ(book.GetText(IndicatorFormula, second).text, "{ 運東開 }\nX:MA(O,N);DRAWTEXT(C>O,L,'阳|线');");
    EXPECT_EQ(book.Put(MakeFormula("MY1", "X:C;")), second + 1) << "the deleted one's number stays taken";

    // Texts lie where the charts look for them.
    const std::string texts = files::Read(folder / "PriText.dat").value_or("");
    // The file is a row of records of 251 bytes each, with no rest.
    ASSERT_EQ(texts.size() % 251, 0u);
    EXPECT_NE(texts.find("阳|线"), std::string::npos);
}

TEST(FormulaBook, AFormulaThatTheDiskDoesNotLetGoStays)
{
    const CTemporaryFolder folder;
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    const int number = book.Put(MakeFormula("MY1", "X:C;"));
    {
        // Writing fails as long as this object lives; the block sets its end.
        const CFullDisk full;
        EXPECT_FALSE(book.Delete(IndicatorFormula, number));
    }
    // The refused deletion is undone in memory too, so book and file agree.
    EXPECT_EQ(book.Find(IndicatorFormula, "MY1"), number);
    EXPECT_TRUE(userfiles::WriteOwed());
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    EXPECT_EQ(book.Find(IndicatorFormula, "MY1"), number);
    EXPECT_TRUE(book.Delete(IndicatorFormula, number));
}

// Else a formula that the user has given up would come with the next one.
TEST(FormulaBook, WhatTheDiskRefusesLeavesNoTrace)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "formula.txt";
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    FormulaText mine = MakeFormula("MY1", "X:C;");
    {
        const CFullDisk full;
        EXPECT_EQ(book.Put(mine), CFormulaBook::NotWritten);
        EXPECT_EQ(files::LastErrorText(), "文件过大") << "the user is told why";
    }
    // Were the refused formula still in the book, its name would be taken now.
    const int number = book.Put(mine);
    // With its number set, the formula is changed in place instead of added.
    mine.info.number = static_cast<std::int16_t>(number);
    mine.text = "X:O;";
    // Set but not kept, to show that a refused change also leaves the user's values alone.
    book.Get(IndicatorFormula, number)->parameters[0].values[DaySlot] = 8;
    const std::string before = files::Read(file).value_or("");
    {
        const CFullDisk full;
        EXPECT_EQ(book.Put(mine), CFormulaBook::NotWritten);
        EXPECT_EQ(book.Put(MakeFormula("MY2", "X:H;")), CFormulaBook::NotWritten);
        const FormulaImport import =
            book.Import({ mine, MakeFormula("MY3", "X:L;") }, [](const std::string&) { return FormulaDouble::Replace; });
        EXPECT_FALSE(import.isWritten || import.HasChanged());
    }
    EXPECT_EQ(book.GetText(IndicatorFormula, number).text, "X:C;");
    EXPECT_EQ(book.Get(IndicatorFormula, number)->parameters[0].values[DaySlot], 8);
    EXPECT_TRUE(userfiles::WriteOwed());
    EXPECT_EQ(files::Read(file), before);
    ASSERT_GE(book.Put(MakeFormula("MY4", "X:V;")), 0);
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    // MY1 and MY4. A third would mean that a refused formula had been written along with the next
    // one.
    EXPECT_EQ(book.GetOwn().size(), 2u);
}

TEST(FormulaBook, WhatASecondProgramHasWrittenStays)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "formula.txt";
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    const int first = book.Put(MakeFormula("MY1", "X:C;"));
    book.Get(IndicatorFormula, first)->parameters[0].values[DaySlot] = 8;
    book.KeepParameters(IndicatorFormula, first);

    // The second program is played by adding a formula to the file behind the book's back, with
    // the number that the book would give next.
    FormulaText other = MakeFormula("MY2", "X:O;");
    other.info.number = static_cast<std::int16_t>(first + 1);
    ASSERT_TRUE(files::Replace(file, files::Read(file).value_or("") + WriteFormulas({ other })));
    // The book must look at the file before it writes: it passes over the foreign number, and the
    // foreign formula is still there after loading.
    EXPECT_EQ(book.Put(MakeFormula("MY3", "X:H;")), first + 2);
    EXPECT_EQ(book.Get(IndicatorFormula, first)->parameters[0].values[DaySlot], 8);

    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    EXPECT_EQ(book.Find(IndicatorFormula, "MY2"), first + 1);
    EXPECT_EQ(book.Find(IndicatorFormula, "MY3"), first + 2);
}

// Each stands under another fault that a file can have: written by hand, put together of two, or older than a shipped formula.
TEST(FormulaBook, NoFormulaOfTheUsersFileIsLost)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "formula.txt", formula = "kind=indicator\r\nformula=\r\n    X:C;\r\n";
    // The codes expected after loading. KDJ is a shipped name and TWICE occurs twice, so the later
    // ones get a suffix.
    const std::vector<std::string> codes { "FIRST", "NUMBERLESS", "SAMENUMBER", "TOOHIGH", "KDJ-2", "TWICE", "TWICE-2", "LAST" };
    ASSERT_TRUE(files::Replace(file,
        "[FIRST]\r\nnumber=500\r\n" + formula + "[NUMBERLESS]\r\n" + formula + "[SAMENUMBER]\r\nnumber=500\r\n" + formula
            + "[TOOHIGH]\r\nnumber=1000\r\n" + formula + "[KDJ]\r\nnumber=502\r\n" + formula + "[TWICE]\r\nnumber=503\r\n" + formula
            + "[TWICE]\r\nnumber=504\r\n" + formula + "[LAST]\r\nnumber=505\r\n" + formula + "[NO NAME]\r\n" + formula));
    std::vector<int> numbers[2];
    // The file is loaded twice with a Put in between, so the numbers given to repair it must also
    // be those found the second time.
    for (std::vector<int>& found : numbers) {
        CFormulaBook book;
        ASSERT_TRUE(book.Load("install\\", folder.Path()));
        for (const std::string& code : codes)
            found.push_back(book.Find(IndicatorFormula, code));
        book.Put(MakeFormula("ANOTHER", "X:C;"));
    }
    // No two share a number, and the next line makes sure that none is missing.
    EXPECT_EQ(std::set(numbers[0].begin(), numbers[0].end()).size(), codes.size());
    EXPECT_EQ(std::ranges::count(numbers[0], -1), 0);
    EXPECT_EQ(numbers[0], numbers[1]) << "schemes keep numbers";
    // Only the name clashed, so the number of the file stays.
    EXPECT_EQ(numbers[0][4], 502);
    // A section whose name can't be a code isn't loaded, but its text survives in the copy.
    EXPECT_NE(files::Read(file + ".bad").value_or("").find("[NO NAME]"), std::string::npos);
}

TEST(FormulaBook, AFileThatAnEditorHasChangedIsReadAsFarAsItGoesAndKeptInACopy)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "formula.txt", copy = file + ".bad";
    ASSERT_TRUE(files::Replace(file, "[TABS]\nformula=\n\tX:C;\n\tY:O;\n[ONELINE]\nformula=X:C;\n[BLANKLESS]\nformula=\nX:H;\n"));
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    EXPECT_EQ(book.GetText(IndicatorFormula, book.Find(IndicatorFormula, "TABS")).text, "X:C;\nY:O;");
    EXPECT_EQ(book.GetText(IndicatorFormula, book.Find(IndicatorFormula, "ONELINE")).text, "X:C;");
    // Formula lines need a blank or tab in front. The line without one isn't taken, and the copy
    // is the place where the user finds it.
    EXPECT_NE(files::Read(copy).value_or("").find("X:H;"), std::string::npos);

    ASSERT_GE(book.Put(MakeFormula("WHOLE", "X:MA(C,N);")), 0);
    // Put has written the file anew and well-formed, so loading it must not make another copy.
    ASSERT_TRUE(files::Delete(copy));
    ASSERT_TRUE(book.Load("install\\", folder.Path()));
    EXPECT_FALSE(files::Exists(copy));
}

TEST(FormulaBook, NumbersOfDeletedFormulasServeAgainUnlessASchemeNamesThem)
{
    const CTemporaryFolder folder;
    CFormulaBook book;
    ASSERT_TRUE(book.Load("install\\", ""));
    // Stands for the schemes that name formulas by number: 500 and 502 are to be left free.
    book.getNamedNumbers = [](int kind) { return kind == IndicatorFormula ? std::set { 500, 502 } : std::set<int>(); };
    const int first = book.Put(MakeFormula("MY", "X:C;"));
    EXPECT_EQ(first, 501) << "that of 500 is in a newer file";
    ASSERT_TRUE(book.Delete(IndicatorFormula, first));
    // More rounds than there are numbers left below 1000, so without serving again they would run
    // out.
    for (int i = 0; i < 500; ++i)
        ASSERT_TRUE(book.Delete(IndicatorFormula, book.Put(MakeFormula("MY", "X:C;")))) << i;
    EXPECT_EQ(book.Put(MakeFormula("MY1", "X:C;")), 501);
    // 502 is passed over, as a scheme names it.
    EXPECT_EQ(book.Put(MakeFormula("MY2", "X:C;")), 503);

    ASSERT_TRUE(book.Delete(IndicatorFormula, 503));
    EXPECT_EQ(book.Import({ MakeFormula("MY2", "X:C;") }).number, 503) << "it comes back";
}

TEST(CalcInterface, AUsersFormulasMoveToAnotherMachine)
{
    Engine old;
    // Builds a file with one condition and imports it, replacing one of the same code. The limit
    // of N is a parameter so that formulas can differ in that alone.
    const auto write = [](Engine& engine, int minimum, const char* text, const char* code) {
        const std::string path = engine.folder / "one.txt", parameter = "parameter=N,5," + std::to_string(minimum) + ",100,1\r\n";
        files::Replace(path, "[" + std::string(code) + "]\r\nkind=condition\r\n" + parameter + "formula=\r\n    " + text + "\r\n");
        return engine.calc.ImportFormulas(path, [](const std::string&) { return FormulaDouble::Replace; });
    };
    for (int i = 0; i < 40; ++i)
        ASSERT_EQ(write(old, 1, "X:C>REF(C,N);", ("MY" + std::to_string(i)).c_str()).added, 1);

    Engine now;
    write(now, 2, "X:C>REF(C,N);", "MY3"); // the same text with another limit
    write(now, 1, "X:C<REF(C,N);", "MY4");
    write(now, 1, "X:C<REF(C,N);", "MY5");
    now.calc.GetIndexInfo(ConditionFormula, "MY3")->parameters[0].values[DaySlot] = 33;
    std::vector<std::string> asked;
    // Is asked only about formulas that differ from those here, and notes the codes to prove it.
    const FormulaDoubleRule rule = [&](const std::string& code) {
        asked.push_back(code);
        return code == "MY3" ? FormulaDouble::Replace : code == "MY4" ? FormulaDouble::KeepBoth : FormulaDouble::LeaveOut;
    };
    const FormulaImport result = now.calc.ImportFormulas(old.folder / "formula.txt", rule);
    EXPECT_EQ(asked, (std::vector<std::string> { "MY3", "MY4", "MY5" }));
    // Of 40 formulas 37 are new and MY4 comes in as MY4-2, which makes 38 added; MY3 is replaced
    // and MY5 left out.
    EXPECT_EQ(
        (std::array { result.added, result.renamed, result.replaced, result.leftOut, result.known }), (std::array { 38, 1, 1, 1, 0 }));
    const FormulaParameter& replaced = now.calc.GetIndexInfo(ConditionFormula, "MY3")->parameters[0];
    EXPECT_EQ(replaced.minimum, 1);
    EXPECT_EQ(replaced.values[DaySlot], 33) << "the user's own value";
    EXPECT_TRUE(now.calc.GetIndexInfo(ConditionFormula, "MY4-2"));
    EXPECT_EQ(now.calc.GetIndexNo(ConditionFormula, "MY39"), old.calc.GetIndexNo(ConditionFormula, "MY39")) << "schemes keep numbers";
    // At the second import all but MY5 are found to be the same as those here, MY4 under its new
    // name.
    EXPECT_EQ(now.calc.ImportFormulas(old.folder / "formula.txt", rule).known, 39);
    // The 40 codes and MY4-2.
    EXPECT_EQ(now.calc.ExportOwnFormulas(now.folder / "all.txt"), 41);
}

// What the engine gives for the places where everybody looks for signals.
TEST(CalcInterface, SignalsAreThoseThatTheWriterMeant)
{
    // Each case lists, as plain expressions, what the first lines of the result must be. For
    // systems the first is the entry into a long position, the second its exit and the fourth the
    // exit from a short one, in whatever order the text has them; 0 stands for a signal that the
    // text lacks.
    const struct
    {
        FormulaKind kind;
        const char* text;
        std::vector<const char*> meant;
    } cases[] = {
        { SystemFormula, "EXITLONG:C<O; ENTERLONG:C>O;", { "C>O", "C<O" } },
        { SystemFormula, "B:C>O; S:C<O;", { "C>O", "C<O" } },
        { SystemFormula, "MAV:MA(C,5); EXITSHORT:C<O; ENTERLONG:C>MAV;", { "C>MA(C,5)", "0", "0", "C<O" } },
        { SystemFormula, "ENTERLONG:C>O; SELL:C<O; DRAWTEXT(C>O,L,'x');", { "C>O", "C<O", "0", "0" } },
        { SystemFormula, "STRONG:C>MA(C,5); ENTERLONG:C>O; EXITLONG:C<O;", { "C>O", "C<O", "0", "0" } },
        { SystemFormula, "ENTERLONG:C>O; EXITLONG:C<O; S:C<MA(C,5); B:C>MA(C,5);", { "C>O", "C<O", "C<MA(C,5)", "C>MA(C,5)" } },
        { ConditionFormula, "XG:COUNT(C>O,5); QS:MA(C,5)>MA(C,10);", { "COUNT(C>O,5)" } },
        { ConditionFormula, "DRAWTEXT(C>O,L,'x'); XX:C>O; YY:XX*(V>REF(V,1));", { "C>O" } },
        { ConditionFormula, "ZERO:0; STRONG:C>MA(C,5); BUY:C>O;", { "C>O" } },
    };
    Engine engine;
    engine.Give(MakeBars(60));
    const std::string path = engine.folder / "one.txt";
    for (const auto& one : cases) {
        // The expected expressions become an indicator of their own, computed on the same bars, so
        // no values need to be written down here.
        std::string reference = "[PLAIN]\r\nkind=indicator\r\nformula=\r\n";
        for (size_t i = 0; i < one.meant.size(); ++i)
            reference += text::Format("    A%zu:%s;\r\n", i, one.meant[i]);
        files::Replace(path,
            std::string("[OWN]\r\nkind=") + (one.kind == SystemFormula ? "system" : "condition") + "\r\nformula=\r\n    " + one.text
                + "\r\n" + reference);
        engine.calc.ImportFormulas(path, [](const std::string&) { return FormulaDouble::Replace; });
        const auto own = engine.Compute(one.kind, "OWN"), plain = engine.Compute(IndicatorFormula, "PLAIN");
        // There may be more lines than those meant; only the meant ones are compared.
        ASSERT_GE(own.size(), plain.size()) << one.text;
        for (size_t line = 0; line < plain.size(); ++line) {
            // Starts at bar 10, where the longest average used here, that of 10 bars, has its
            // values. Only signal or none is compared, and no value counts as none.
            for (size_t bar = 10; bar < 60; ++bar)
                ASSERT_EQ(!IsNoValue(own[line][bar]) && own[line][bar] != 0, plain[line][bar] != 0)
                    << one.text << " " << line << " " << bar;
        }
    }
}

TEST(CalcInterface, ShippedConditionsAndSystemsNameTheirSignals)
{
    Engine engine;
    for (const auto& [kind, name] : { std::pair(ConditionFormula, "BUY"), { SystemFormula, "ENTERLONG" } }) {
        for (const int number : engine.calc.GetIndexNumbers(kind)) {
            const tag_INDEXINFO* info = engine.calc.GetIndexInfo(kind, number);
            EXPECT_EQ(info->lines[0].name, name) << info->code;
        }
    }
}

TEST(CalcInterface, FormulasTravelAsFiles)
{
    Engine sender;
    const std::string path = sender.folder / "KDJ.tni";
    int kind = IndicatorFormula;
    int number = sender.calc.GetIndexNo(kind, "KDJ");
    // A first argument of 1 writes a file, 0 reads one.
    ASSERT_EQ(sender.calc.AutoImportExport(1, path, kind, number), 1);
    // No formula has this number, so nothing is exported.
    int missing = 400;
    EXPECT_EQ(sender.calc.AutoImportExport(1, path + "x", kind, missing), 0);

    // Import sets both; -1 makes sure that what is found afterwards comes from the call.
    kind = number = -1;
    EXPECT_EQ(sender.calc.AutoImportExport(0, path, kind, number), 1);
    EXPECT_EQ(number, sender.calc.GetIndexNo(0, "KDJ")) << "known already";

    // Another one of the same name takes a name of its own and replaces nothing.
    ASSERT_TRUE(files::Replace(path, "[KDJ]\r\nnumber=15\r\nkind=indicator\r\nformula=\r\n    K:CLOSE;\r\n"));
    // The number 15 in the file is that of the shipped formula, so it can't be kept either.
    EXPECT_EQ(sender.calc.AutoImportExport(0, path, kind, number), 1);
    EXPECT_EQ(sender.calc.GetIndexInfo(kind, number)->code, "KDJ-2");
    EXPECT_EQ(sender.calc.GetIndexInfo(0, "KDJ")->lineCount, 3);

    // Most editors write UTF-8, without a mark.
    ASSERT_TRUE(files::Replace(path, text::ToUtf8("[我的均线]\nname=短期\nformula=\n    X:C;\n")));
    EXPECT_EQ(sender.calc.AutoImportExport(0, path, kind, number), 1);
    EXPECT_EQ(sender.calc.GetIndexInfo(kind, number)->code, "我的均线");
    EXPECT_EQ(sender.calc.GetIndexInfo(kind, number)->name, "短期");

    ASSERT_TRUE(files::Replace(path, "[CUT]\nformula=\n    X:MA(C,\n[WHOLE]\nformula=\n    X:C;\n"));
    const FormulaImport damaged = sender.calc.ImportFormulas(path, {});
    // The cut formula is added as well and counted as faulty, so the user can mend it.
    EXPECT_EQ((std::array { damaged.added, damaged.faulty }), (std::array { 2, 1 }));

    const std::string formula = "\nformula=\n    X:C;\n";
    ASSERT_TRUE(
        files::Replace(path, "[GOODONE]" + formula + "[LONGNAMELONGNAME]" + formula + "[MY.COND]" + formula + "[Main Window]\nLeft=1\n"));
    // One code is too long and one has a dot; both are counted, so the user can be told of them. A
    // section without a formula isn't counted at all.
    const FormulaImport named = sender.calc.ImportFormulas(path, {});
    EXPECT_EQ((std::array { named.added, named.misnamed }), (std::array { 1, 2 })) << "the last section has no formula";

    // No file, however damaged, may count as an import if there is no usable formula in it.
    for (const char* bad : { "", "[", "formula=", "\xEF\xBB\xBF[\xFF]", "[A/B]\r\nformula=\r\n    X:C;" }) {
        files::Replace(path, bad);
        EXPECT_EQ(sender.calc.AutoImportExport(0, path, kind, number), 0) << bad;
    }
}

} // namespace

TEST(CalcInterface, OwnFormulasAreListedWithoutGapsAndMayAskForStatistics)
{
    const CTemporaryFolder folder;
    {
        CFormulaBook book;
        ASSERT_TRUE(book.Load("install\\", folder.Path()));
        ASSERT_GE(book.Import(ReadFormulas("[FLOW]\nstatistics=1\nformula=\n    A:CLOSE;\n")).number, 0);
    }
    CalcInterface calc;
    ASSERT_TRUE(calc.Init("install\\", folder.Path(), ""));
    // Own numbers begin well above the shipped ones. Callers that counted up from 0 would meet
    // free numbers, so this list names just those that exist, with the user's own last.
    const std::vector<int> numbers = calc.GetIndexNumbers(IndicatorFormula);
    EXPECT_TRUE(std::ranges::all_of(numbers, [&](int number) { return calc.GetIndexInfo(IndicatorFormula, number); }));
    const tag_INDEXINFO& own = *calc.GetIndexInfo(IndicatorFormula, numbers.back());
    EXPECT_EQ(own.code, "FLOW");
    // The line statistics=1 of the file has come through writing and loading as a bit of the
    // status.
    EXPECT_TRUE(own.status & NeedsStatistics);
}
