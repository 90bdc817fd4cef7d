// Every file of the store, damaged at random: loading and asking must neither read past an end nor hang, whatever comes.
// The seed is fixed; FUZZ_ROUNDS asks for a longer run.

#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/LocalStores.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace
{

// Lays out one sound sample of each file so that every loader gets past its first checks; damage
// to a file that was rejected anyway would test little. The codes refer to each other across
// files, so that a broken one also reaches the code that joins them.
void WriteFiles(CTableFolder& folder)
{
    folder.WriteCodes({ { 0, "000001" }, { 0, "031005" }, { 0, "399001" }, { 1, "600000" }, { 1, "880101" }, { 1, "999999" } });
    // The codes listed second belong to the markets listed first, matched by number: 47, 31, 32
    // and 33.
    folder.WriteExtended({ { 47, "股指期货" }, { 31, "香港主板" }, { 32, "香港权证" }, { 33, "基金" } },
        { { 47, "IF1206", "", 3 }, { 31, "00700", "", 2 }, { 32, "12345", "", 2 }, { 33, "110001", "", 8 } });
    for (const char* name : { "block_gn.dat", "block_fg.dat", "block_zs.dat" })
        folder.WriteSystemBlocks(name, { { "甲", { "600000", "000001" } }, { "沪深300", { "600000" } } });
    folder.Write("hq_cache\\relation.dat",
        CTableFolder::MakeRelations({ { { 0, "000001" }, { 0, "031005" } }, { { 1, "600000" }, { 31, "00700" } } }));
    folder.Write("hq_cache\\profile.dat", std::string(128, '1'));
    for (const char* name : { "fundinfo.dat", "funddiv.dat", "fundhold.dat", "jjhold.dat", "jjbase.dat" })
        folder.Write(std::string("hq_cache\\") + name, std::string(700, 'z'));
    folder.Write("hq_cache\\qsfund.txt", "A0001|1|2|名\r\n");
    folder.Write("hq_cache\\dzcode.ini", "1,IF1206,x,4\r\n");
    folder.Write("hq_cache\\code2gp.dat", "1|IF|1|600000\r\n");
    folder.Write("hq_cache\\linktable.txt", "700:12345\r\n");
    // The sample already holds a malformed code, 12?45, beside a good one.
    folder.Write("hq_cache\\hkblock.dat", "#蓝筹股\r\n00700,x\r\n12?45,x\r\n#恒指权证\r\n");
    folder.Write("hq_cache\\qzvhy.cfg", "1|600000|T1001|110101\r\n");
    folder.Write("hq_cache\\qzvzs.cfg", "煤炭|880101|2|0|1|T1001\r\n地区|880201|3|0|0|18\r\n");
    folder.Write("hq_cache\\qzvzsbase.cfg", "1|880101|500|400|1|2.5|3\r\n");
    folder.Write("hq_cache\\importzs.cfg", "000300|3|300|12.5|8.25|20.5|66.6|14.2\r\n");
    folder.Write("hq_cache\\hqrule.dat", "[RULE]\r\nCYBZDRatio=0.20\r\n");
    folder.Write("blocknew\\ZXG.blk", "1600000\r\n31#00700\r\n");
    // The block list and colours are set in memory and written by the program's own save
    // functions, so their format matches what the loaders expect.
    g_userBlocks = { { "一号", "YH", {} } };
    g_blockColors[0].name = "一号";
    SaveBlockConfig();
    SaveBlockColors();
    folder.Write("blocknew\\YH.blk", "0000001\r\n");
    folder.Write("mark.dat", "[MARK]\r\n01600000=7\r\n[TIP]\r\n01600000=x\r\n");
    folder.Write("signals\\extern_sys.txt", "1|600000|5|买入|1.5\r\n");
    folder.Write("signals\\signals_user_5\\1_600000.dat", std::string(16, '\1'));
    folder.WriteInstalled(
        "incon.dat", "#ZJHHY\r\nC27|医药\r\n#QZVNHY\r\nT1001|煤炭\r\n#SWHY\r\n110100|种植业\r\n#FUND_LB\r\n1|甲\r\n##\r\n");
    folder.WriteInstalled("dsmarket.dat", "[GUISet]\r\nGUIMarket01=期货\r\nGUIMarketSet01=30,47\r\nGUIMarketName01=沪,股指\r\n");

    CXbaseTable finance;
    // ZGB and DY stay unset in the only row, so blank numeric fields are loaded as well.
    finance.Create({ { "GPDM", 'C', 6, 0 }, { "SC", 'N', 1, 0 }, { "LTAG", 'N', 12, 2 }, { "ZGB", 'N', 12, 2 }, { "DY", 'N', 3, 0 } });
    const int row = finance.AppendRow();
    finance.SetText(row, 0, "600000");
    finance.SetText(row, 1, "1");
    finance.SetText(row, 2, "5000");
    folder.Write("hq_cache\\base.dbf", finance.Bytes());
}

// The sound content of one file, kept in memory so that each round can start from it again.
struct SavedFile
{
    std::filesystem::path path;
    std::string bytes;
};

std::vector<SavedFile> SaveAll()
{
    std::vector<SavedFile> saved;
    // Both roots are needed, since the samples are split between the user's files and the
    // installed ones.
    for (const std::string& root : { g_strUserPath, g_strHomePath }) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(files::NativePath(root))) {
            // A file that can't be read is kept as empty instead of ending the run.
            if (entry.is_regular_file())
                saved.push_back({ entry.path(), files::Read(files::FromNativePath(entry.path())).value_or(std::string()) });
        }
    }
    return saved;
}

// Takes the bytes by value, so the saved copy stays sound for the rounds to come. One to four
// changes are applied in turn, each to the result of the one before.
std::string Damage(std::string bytes, std::mt19937& random)
{
    // The remainder by zero is undefined, and an earlier cut may have left nothing; for an empty
    // file the position is therefore 0.
    const auto below = [&random](size_t limit) { return limit ? random() % limit : 0; };
    for (size_t count = 1 + below(4); count > 0; --count) {
        const size_t at = below(bytes.size());
        switch (below(6)) {
        // Cuts the file short anywhere, down to no bytes at all when the position is 0.
        case 0: bytes.resize(at); break;
        case 1: bytes.insert(at, below(300), static_cast<char>(random())); break;
        // Repeats a piece from elsewhere, such as part of a record. The piece is a copy, so
        // inserting into the same string can't disturb it.
        case 2: bytes.insert(at, bytes.substr(below(bytes.size()), below(200))); break;
        case 3: // a number at its limits
            // Read as a little-endian integer the bytes FF FF FF 7F are 2147483647, the value at
            // which adding or multiplying overflows. Near the end only the bytes that remain are
            // changed.
            for (size_t i = at; i < std::min(at + 4, bytes.size()); ++i)
                bytes[i] = static_cast<char>(i - at == 3 ? 0x7F : 0xFF);
            break;
        // Covers 4 and 5, so a single changed byte is twice as likely as each other kind of
        // damage.
        default:
            if (!bytes.empty())
                bytes[at] = static_cast<char>(random());
        }
    }
    return bytes;
}

// Loads all as the program does, and asks what windows ask.
void LoadAndAsk()
{
    g_dsOptions.hasFunds = g_dsOptions.hasBrokerFunds = g_state.hasRiskLevels = true;
    CreateLocalStores();
    const std::string folder = std::exchange(g_strUserPath, ""); // without it the old table saves nothing: that waits for the disk
    // The assignment builds the new table first and destroys the old one afterwards, so the path
    // has to be empty until this statement is done and set again before loading.
    g_stockTable = std::make_unique<CStockTable>();
    g_strUserPath = folder;
    if (!g_stockTable->LoadCodeTables(true))
        return;
    g_state.hasExtendedMarkets = true;
    LoadBlockConfig();
    LoadBlockColors();
    LoadConfigTablesAndDs();
    LoadUserBlocks();
    LoadFundHoldingFiles();

    // The range begins with -1 so that a category below the first is asked for as well.
    for (int category = -1; category < 60; ++category)
        GetCategoryCodes(-2, category);
    for (int block = 0; block < 3700; block += 50)
        GetCategoryCodes(block, CategoryBlocks);
    // Ordinary and extended instruments have separate index ranges, so each is walked from its own
    // start.
    for (int first : { 0, FirstExtendedIndex }) {
        for (int index = first; CodeRecord* record = g_stockTable->GetCodeRecord(index); ++index) {
            // Looks at no more than 21 records of each range, which keeps a round short even if
            // damage makes a table claim a great many.
            if (index > first + 20)
                break;
            float value = 0;
            std::string text;
            // Left without values on purpose or by chance, the outputs are filled by the calls
            // below; the quote then feeds the limit and warrant sums with whatever the damaged
            // files gave.
            QuoteRecord quote;
            QsFundRecord fund;
            CodeMapEntry entry;
            g_stockTable->GetQuote(record, &quote);
            g_stockTable->GetKindCaption(record);
            g_stockTable->GetProfileText(record);
            g_stockTable->GetCodeMapEntry(record, entry);
            g_stockTable->GetCode2GpIndexes(record->code);
            g_stockTable->GetReferenceData()->GetQsFundRecord(record, fund);
            CalcLimitPrice(record, quote.prevClose, true);
            CalcWarrantValues(record, &quote);
            GetLinkedCodes(index);
            GetCodeElapsedMinutes(record);
            GetIndustryText(record);
            GetCodeBlockColor(record, 0);
            g_configTables->GetExternSignal(record, true, 5, value, text);
            g_configTables->GetUserSignals(record, 5, 0, INT_MAX);
        }
    }
    // Comes last because it changes the favourites block instead of only asking; 600000 may no
    // longer be found by then.
    SwapCodesInBlock(FavoritesBlock, IndexOf("1600000"), 0);
}

} // namespace

TEST(LoadersFuzz, DamagedFilesHarmNothing)
{
    CTableFolder folder;
    WriteFiles(folder);
    LoadAndAsk();
    // Without this check the rounds could pass simply because nothing had been loaded. It also
    // shows both kinds of market, 600000 and 00700, arriving from one block file.
    ASSERT_EQ(CodesOf(GetBlockCodes(FavoritesBlock)), "600000 00700"); // the sound files do load

    // Taken after the first load, so files which that load itself wrote are damaged too.
    const std::vector<SavedFile> saved = SaveAll();
    const char* wanted = std::getenv("FUZZ_ROUNDS");
    // A text that isn't a number gives 0 from atoi, and then no round is run.
    const int rounds = wanted ? std::atoi(wanted) : 300;
    std::mt19937 random(20120613);
    for (int round = 0; round < rounds; ++round) {
        // Puts every file back, since the last round damaged one and loading may have written
        // others. This way each round has a single damaged file. Opening truncates, so a longer
        // leftover doesn't survive at the end.
        for (const SavedFile& file : saved)
            std::ofstream(file.path, std::ios::binary) << file.bytes;
        const SavedFile& victim = saved[random() % saved.size()];
        // Names the file and the round in a failure message.
        SCOPED_TRACE(victim.path.filename().string() + " " + std::to_string(round));
        // The temporary stream is closed at the end of the statement, so the bytes are written out
        // before the load reads them.
        std::ofstream(victim.path, std::ios::binary) << Damage(victim.bytes, random);
        LoadAndAsk();
    }
}
