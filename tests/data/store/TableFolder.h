#pragma once

// Install and user folder of one test, with writers for the files that the store reads. What the store shows the user is
// kept; what a test changed of the program's state is undone at the end.

#include "data/records/Records.h"
#include "data/store/table/StockTable.h"
#include "tests/TemporaryFolder.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

class CTableFolder
{
public:
    static constexpr int Today = 20120613; // a Wednesday

    CTableFolder();
    ~CTableFolder();

    struct Code
    {
        int market;
        const char* code;
        const char* name = "";
        float prevClose = 10;
    };
    void WriteCodes(std::initializer_list<Code> codes, int date = Today); // of Shenzhen and Shanghai, without finance data

    struct Market
    {
        int number;
        const char* name;
        const char* shortCode = "";
    };
    struct DsCode
    {
        int market;
        const char* code;
        const char* name = "";
        int kind = 0;
        int timeRecord = 0;
    };
    void WriteExtended(std::initializer_list<Market> markets, std::initializer_list<DsCode> codes);

    struct Block
    {
        const char* name;
        std::vector<const char*> codes;
    };
    void WriteSystemBlocks(const char* file, std::initializer_list<Block> blocks);

    struct Related
    {
        int market;
        std::string code;
    };
    static std::string MakeRelations(const std::vector<std::vector<Related>>& groups); // relation.dat

    void Write(std::string_view name, std::string_view bytes); // within the user folder
    void WriteInstalled(std::string_view name, std::string_view bytes);
    std::string Read(std::string_view name) const; // within the user folder; empty when it is missing

    bool Load(bool withExtended = false);

    std::vector<std::string> messages; // that were shown
    int answer = 0;                    // to questions; 0: what each offers first

private:
    CTemporaryFolder m_folder;
};

std::string CodesOf(const IndexList& indexes); // "600000 000001"
CodeRecord* Find(std::string_view key);
int IndexOf(std::string_view key);

template <typename Record>
std::string BytesOf(const Record& record)
{
    return { reinterpret_cast<const char*>(&record), sizeof record };
}
