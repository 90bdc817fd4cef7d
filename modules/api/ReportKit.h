#pragma once

// What the analysis windows take from ReportKit.dll: answers to queries, code lists, securities, and a runner of scripts.
// Everything is called on the window thread.

#include "modules/api/ModuleCallbacks.h"
#include "platform/base/Types.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// ---- Queries

// "Field N is in this comma list". The list "-1" matches nothing.
struct FilterPair
{
    int field = 0; // 1 for "T001"
    std::string values;
};

constexpr int PackedParamsSize = 8000;
constexpr int TextCellSize = 5118;

// Asks one query at a time and holds the last answer:
//
//     select [page 0 pageframe 10 ]T001,T005 from 120108000[ where T002='20111231' and T005>5][ order by T001 asc]
//
// A bare value is compared as a number, a quoted one as text; an empty cell meets no condition.
class IFetchDataHandle
{
public:
    virtual ~IFetchDataHandle() = default;

    virtual void RegisterProgress(HWND window, unsigned message) = 0; // wParam: per cent

    // The length of the block, which serves until this handle packs another. A list of any length fits.
    virtual int PackParams(std::span<const FilterPair> filters, char* buffer, int size) = 0;

    // The owner gets its message later, once, also when the query fails. A query that is still out is dropped: its
    // message never comes, nor does one after Cancel or after the handle has been deleted.
    virtual void Send(std::string_view query, const char* block, int length, int reserved) = 0;
    virtual bool SendWait(std::string_view query, const char* block, int length, int reserved) = 0; // no message; false: it failed
    virtual void Cancel() = 0;

    virtual const std::string& Failure() const = 0; // why the last answer has no rows, for the user; empty when all went well
    virtual int RowCount() const = 0;
    virtual bool ColumnByName(std::string_view field, int* column) const = 0;

    // False, and nothing is written, for a cell that is empty, outside the answer, or no number where one is wanted.
    virtual bool GetIntCell(int row, int column, int* value) const = 0;
    virtual bool GetDoubleCell(int row, int column, double* value) const = 0;
    virtual bool GetTextCell(int row, int column, char* buffer, int size) const = 0;

    // The same without buffers.
    void Send(std::string_view query, std::span<const FilterPair> filters = {})
    {
        char block[PackedParamsSize];
        Send(query, block, PackParams(filters, block, sizeof block), 0);
    }
    bool SendWait(std::string_view query, std::span<const FilterPair> filters = {})
    {
        char block[PackedParamsSize];
        return SendWait(query, block, PackParams(filters, block, sizeof block), 0);
    }
    std::string TextOf(int row, std::string_view field) const // empty where there is none
    {
        char cell[TextCellSize];
        int column = 0;
        return ColumnByName(field, &column) && GetTextCell(row, column, cell, sizeof cell) ? cell : "";
    }
};

IFetchDataHandle* CreateFetchDataHandle(HWND owner, unsigned message); // null on failure
void DeleteFetchDataHandle(IFetchDataHandle* handle);

class IReportRequests
{
public:
    virtual void DropRequests(HWND owner) = 0; // those of all its handles

protected:
    ~IReportRequests() = default;
};

// What the user reads in the place of figures while there are no tables: that they are coming, or what is missing and where it
// is set. Empty once they are there.
std::string TellWhyNoFigures();

// Another number with each set of newer tables: who shows some of them reads his anew.
int GetTableEdition();

// Whoever has a page in sight does it all the time; the host is asked once an hour.
void AskForNewerTables();

class T2EEClientSession;

// Both are null until the terminal has started the engine.
IReportRequests* GetGlobalMainCwRequestSession();
T2EEClientSession* GetGlobalMainT2EEClientSession();

ModuleQueryCallback GetCallbackFunc();       // the terminal's; null without one
void OpenInstrument(const std::string& key); // "33#000001", in the terminal

// ---- Code lists and securities

struct tagMemConstInfo
{
    char listCode[13];
    char itemCode[13];
    char itemName[61];
    char parentCode[26];
};
static_assert(sizeof(tagMemConstInfo) == 113);
constexpr int MostConstListEntries = 3000;

struct tagSECUMAIN
{
    char market[12];
    char securityId[12];
    char code[11];
    char abbreviation[67];
};
static_assert(sizeof(tagSECUMAIN) == 102);

namespace CwFileUtil
{

// The number of entries written.
int GetConstList(T2EEClientSession* session, std::string_view listCode, std::span<tagMemConstInfo> entries);

std::vector<std::string> SplitStr(std::string_view text, std::string_view separator); // without empty pieces

std::vector<tagSECUMAIN> GetAllSecuMain(T2EEClientSession* session);

// False, and an empty text, for one that is unknown.
bool GetSecuCode(T2EEClientSession* session, char* code, int size, const char* securityId);
bool GetSecuAbbrByCode(T2EEClientSession* session, char* abbreviation, int size, const char* code);

} // namespace CwFileUtil

// ---- Scripts

enum CalcType {
    CalcInteger = 0,
    CalcFloating = 1,
    CalcDate = 2, // a number like any other: yyyymmdd
    CalcText = 3,
    CalcNone = 4, // None to the script; as the type of a result: whatever it returns is accepted and dropped
};

struct CalcValue
{
    CalcType type = CalcNone;
    double number = 0;
    std::string text;
};

struct CalcOutcome
{
    CalcValue value;
    std::string error; // empty when the function returned a value of the wanted type
};

// Runs the one function of a Python file (GBK), in a process of its own. As a text, None and False are empty.
// A function that doesn't return within seconds is stopped; every run fails then, until a file is compiled anew.
class IIndexCalcParticle
{
public:
    virtual ~IIndexCalcParticle() = default;

    virtual bool Compile(std::string_view path, std::string& error) = 0;
    virtual void AfterRun() = 0; // what runs have left in the script's globals is forgotten
    virtual void Reset() = 0;    // the script is forgotten
    virtual bool Run(std::span<const CalcValue> parameters, CalcValue& result, std::string& error) = 0; // result.type: the wanted one

    // Many calls in one exchange, with an outcome for each. False, with the reason, when the script could not run to its end.
    virtual bool RunAll(
        std::span<const std::vector<CalcValue>> calls, CalcType wanted, std::vector<CalcOutcome>& outcomes, std::string& error) = 0;
};

IIndexCalcParticle* CreateIndexCalcParticle(); // Python starts with the first Compile, and lives as long as the object
void DeleteIndexCalcParticle(IIndexCalcParticle* calculator);
