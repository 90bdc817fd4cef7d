/*
 * Builds the world that a store test runs in: empty global state, an install and a user folder,
 * and table files put together byte by byte from the store's own record types. The writers fill a
 * record, append its bytes to a string and put the whole in the user folder, mostly under
 * hq_cache; Load then has a new stock table read them. State is reset both before and after a
 * test, since the store keeps it in globals that the next test in the same process would inherit.
 * The free functions at the end turn keys and index lists into something a test can compare.
 */
#include "tests/data/store/TableFolder.h"

#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/Progress.h"
#include "data/store/blocks/RegTreeFile.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

// A global that a test can change needs a line here, or its value leaks into the next test. The
// stock table is replaced and not just dropped, because Find and IndexOf use it without a check.
static void ResetState()
{
    g_stockTable = std::make_unique<CStockTable>();
    g_configTables.reset();
    g_localCodes.reset();
    g_exdayStore.reset();
    g_openProgress = {};
    g_state = {};
    // Callbacks may hold references to the folder or to locals of a test, so they must not outlive
    // it.
    g_shell = {};
    g_HostOptions = {};
    g_UserRights = {};
    g_bHqConnected = g_bDsConnected = 0;
    g_localInstruments = {};
    g_dsOptions = {};
    g_dsState = {};
    g_dsMarkets.clear();
    g_dsGroups.clear();
    g_guiMarketSets.clear();
    g_funds = {};
    g_userBlocks.clear();
    for (BlockColorSlot& slot : g_blockColors)
        slot = {};
    clocks::SetForTest(std::nullopt);
}

CTableFolder::CTableFolder()
{
    // Has to come before the lines below, as it would wipe the message callback again.
    ResetState();
    SetFolders(m_folder / "install", m_folder / "user");
    g_nHostToday = Today;
    // The callback keeps a pointer to this object, which must therefore stay where it was built
    // until the destructor clears g_shell.
    g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t type, std::string_view) {
        messages.emplace_back(text);
        if (answer)
            return answer;
        // The low four bits of the type tell the buttons; the mask drops icon and other flags, so
        // a Yes/No question with an icon is still answered with Yes.
        return (type & 0xF) == MB_YESNO ? static_cast<int>(IDYES) : static_cast<int>(IDOK);
    };
}

// The body runs before m_folder is destroyed, so the store's objects are let go while their files
// still exist.
CTableFolder::~CTableFolder() { ResetState(); }

void CTableFolder::Write(std::string_view name, std::string_view bytes)
{
    const std::string path = g_strUserPath + std::string(name);
    // Makes the folders on the way, so a name such as a\deep\two.txt can be written at once.
    files::CreateFolder(path.substr(0, path.rfind('\\')));
    files::Replace(path, bytes);
}

void CTableFolder::WriteInstalled(std::string_view name, std::string_view bytes)
{
    // Makes the install folder alone; a name with a subfolder needs that folder to exist already.
    files::CreateFolder(g_strHomePath);
    files::Replace(g_strHomePath + std::string(name), bytes);
}

std::string CTableFolder::Read(std::string_view name) const
{
    // A missing file and an empty one look the same here; a test that must tell them apart asks
    // files::Exists.
    return files::Read(g_strUserPath + std::string(name)).value_or(std::string());
}

void CTableFolder::WriteCodes(std::initializer_list<Code> codes, int date)
{
    TnfHeader header {};
    header.tradingDate = date;
    // Index 0 becomes szex.tnf and 1 shex.tnf, so a code's market must be 0 or 1. Both files get a
    // header and are written even when no code belongs to them.
    std::string tables[2] = { BytesOf(header), BytesOf(header) };
    for (const Code& code : codes) {
        CodeRecord record {};
        text::SetField(record.code, code.code);
        // Without a name the code serves as the name.
        text::SetField(record.name, *code.name ? code.name : code.code);
        record.lotSize = 100;
        record.prevClose = code.prevClose;
        tables[code.market] += BytesOf(record);
    }
    Write("hq_cache\\szex.tnf", tables[0]);
    Write("hq_cache\\shex.tnf", tables[1]);

    CXbaseTable finance; // none would be told to the user
    finance.Create({ { "GPDM", 'C', 6, 0 } });
    Write("hq_cache\\base.dbf", finance.Bytes());
}

void CTableFolder::WriteExtended(std::initializer_list<Market> markets, std::initializer_list<DsCode> codes)
{
    std::string list, table, hours;
    for (const Market& market : markets) {
        DsMarketRecord record {};
        text::SetField(record.name, market.name);
        text::SetField(record.shortCode, market.shortCode);
        record.market = static_cast<std::uint8_t>(market.number);
        record.decimals = 2;
        list += BytesOf(record);
    }
    DsCodeHeader header {};
    header.codeCount = static_cast<std::int32_t>(codes.size());
    // Must match the number of records put into hours below.
    header.timeCount = 2;
    table = BytesOf(header);
    for (const DsCode& code : codes) {
        DsCodeRecord record {};
        record.kind = static_cast<std::uint8_t>(code.kind);
        record.market = static_cast<std::uint8_t>(code.market);
        text::SetField(record.code, code.code);
        text::SetField(record.name, code.name);
        record.lotSize = 100;
        record.timeRecord = static_cast<std::int16_t>(code.timeRecord);
        table += BytesOf(record);
    }
    // By day, and over midnight.
    hours = BytesOf(DsTimeRecord { 47, 1, 0, { 555, 780 }, { 690, 915 }, 555, 915 });
    // Times are minutes from midnight: 1080 is 18:00, and 1860 = 1440 + 420 is 7:00 of the next
    // day. Counting on past 1440 keeps the end greater than the start. The record before has two
    // sessions, 9:15 to 11:30 and 13:00 to 15:15.
    hours += BytesOf(DsTimeRecord { 16, 2, 0, { 1080 }, { 1860 }, 1080, 1860 });
    Write("hq_cache\\ds_mrk.dat", list);
    Write("hq_cache\\ds_code.dat", table);
    Write("hq_cache\\ds_time.dat", hours);
}

void CTableFolder::WriteSystemBlocks(const char* file, std::initializer_list<Block> blocks)
{
    const auto count = static_cast<std::int16_t>(blocks.size());
    // The value area starts with the number of blocks in two bytes, and the block records follow
    // from byte 2.
    std::string values = BytesOf(count);
    for (const Block& block : blocks) {
        SysBlockFileRecord record {};
        text::SetField(record.name, block.name);
        record.count = static_cast<std::int16_t>(block.codes.size());
        // Seven bytes are copied, six digits and the x, so no terminator follows a code and the
        // reader has to stop at six by itself.
        for (size_t i = 0; i < block.codes.size(); ++i)
            std::memcpy(record.codes[i], (std::string(block.codes[i]) + "x").c_str(), 7); // what follows the code is no zero
        values += BytesOf(record);
    }
    RegTreeHeader header {};
    text::SetField(header.version, SystemBlockFileVersion);
    header.nodeTable = sizeof header;
    // The 3 here, in the counts and in the array below must agree, or the values would be looked
    // for in the wrong place.
    header.valueArea = sizeof header + 3 * sizeof(RegTreeNode);
    header.nodeCount = header.liveCount = 3;
    const auto length = static_cast<std::int32_t>(values.size());
    // Root has Block as its child and Block has Val. Block's value is the two bytes of the count,
    // Val's the remaining length - 2 bytes. The tests that damage single nodes rely on this order.
    const RegTreeNode nodes[3] = { { "Root", 0, 0, 0, 0, -1, -1, -1, 1, 1 }, { "Block", 1, 0, 2, 0, -1, -1, 0, 2, 1 },
        { "Val", 65, 0, length - 2, 2, -1, -1, 1, -1, 1 } };
    Write(std::string("hq_cache\\") + file, BytesOf(header) + BytesOf(nodes) + values);
}

std::string CTableFolder::MakeRelations(const std::vector<std::vector<Related>>& groups)
{
    // The sizes of all groups come before the first record, hence two strings: groups of 2 and 1
    // give the numbers 2, 2, 1 and then three records.
    std::string sizes = BytesOf(static_cast<std::int16_t>(groups.size())), records;
    for (const auto& group : groups) {
        sizes += BytesOf(static_cast<std::int16_t>(group.size()));
        for (const Related& related : group) {
            RelationRecord record {};
            record.market = static_cast<std::int16_t>(related.market);
            text::SetField(record.code, related.code);
            records += BytesOf(record);
        }
    }
    return sizes + records;
}

bool CTableFolder::Load(bool withExtended)
{
    // A second Load starts from the files alone. Pointers that Find returned earlier belong to the
    // old table and must not be used afterwards.
    g_stockTable = std::make_unique<CStockTable>();
    if (!g_stockTable->LoadCodeTables(true))
        return false;
    // Set before the extended table is read, and also cleared when a later Load goes without it.
    g_state.hasExtendedMarkets = withExtended;
    return !withExtended || g_stockTable->LoadDsCodeTable();
}

std::string CodesOf(const IndexList& indexes)
{
    std::string codes;
    for (int index : indexes) {
        const CodeRecord* record = g_stockTable->GetCodeRecord(index);
        // An index without a record shows as ?, so a stray one fails the comparison visibly
        // instead of ending the test run.
        codes += (codes.empty() ? "" : " ") + (record ? std::string(text::Field(record->code)) : "?");
    }
    return codes;
}

// The key is the market digit and the code, as in 0300001, or for extended markets number, # and
// code, as in 47#IF1206.
CodeRecord* Find(std::string_view key) { return g_stockTable->FindCodeRecordByKey(key); }
int IndexOf(std::string_view key) { return g_stockTable->GetIndexByKey(key); }
