#pragma once

// Classification and index tables: the industries of incon.dat, the framework's own indexes, market rules, and the signals
// that outside modules and the user supply for codes.

#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"

#include <array>
#include <climits>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The lists of industries.
enum ClassList : int {
    ClassListZjhhy = 0, // by number
    ClassListQzvnhyLevel2 = 1,
    ClassListQzvnhy = 2,
    ClassListSwhyLevel2 = 3,
    ClassListSwhy = 4,
    ClassListCount = 5,
};

class CConfigTables
{
public:
    void LoadClassifications(); // incon.dat, the codes' industries, the index files
    void LoadFundClasses();
    void LoadRules();

    // Industries. A list or a position that doesn't exist gives nothing.
    int GetCount(int list) const;
    const ClassEntry* GetEntry(int list, int position) const;
    int GetEntryLevel(int list, int position) const;
    int GetEntryFlag(int list, int position) const;
    std::string GetName(int list, int position) const; // "空" when there is none
    std::string GetEntryCode(int list, int position) const;
    bool MatchEntryCode(int list, std::string_view code, int position) const;
    std::string GetQzvnhyName(std::string_view code) const;
    std::string GetSwhyName(std::string_view code) const;
    int FindQzvnhyIndex(std::string_view code) const;
    int FindSwhyIndex(std::string_view code) const;
    int CountSwhyLevel2(std::string_view prefix) const;
    int CountSwhyLevel3(std::string_view prefix) const;
    const ClassEntry* FindZjhhyEntry(float number) const;
    int FindZjhhyIndex(float number) const;
    bool IsZjhhyPrefix(float number, int position) const;
    bool GetFundClassText(std::string_view className, std::string_view code, std::string& name) const;

    // Indexes
    int GetIndexConfigCount() const { return static_cast<int>(m_indexes.size()); }
    const IndexConfigRecord* GetIndexConfig(int position) const;
    const IndexConfigRecord* FindIndexConfig(std::string_view code) const;
    bool IsCodeInIndexConfig(const CodeRecord* record, const IndexConfigRecord* index) const;
    const ImportedIndexEntry* FindImportedIndex(std::string_view code) const;

    // Rules of the market
    float GetGrowthBoardLimit() const { return m_growthBoardLimit; }
    bool HasThreeDecimalBonds() const { return m_threeDecimalBonds; }

    // Signals
    bool GetExternSignal(const CodeRecord* record, bool system, int number, float& value, std::string& text);
    std::vector<UserSignalRecord> GetUserSignals(const CodeRecord* record, int number, int firstDate, int lastDate, int maximum = INT_MAX);
    void FreeUserSignals(); // everything is read again on the next use

private:
    struct SignalSlot
    {
        int number = 0;
        int market = 0;
        std::string code;
        int lastUse = 0; // hhmmss
        std::vector<UserSignalRecord> records;
    };

    void AddClassLine(int section, std::string_view code, std::string_view name);
    void AddEntry(int list, ClassEntry entry);
    void LoadCodeIndustries();
    void LoadIndexFiles();
    void LoadExternSignals();
    SignalSlot& LoadUserSignals(int number, int market, std::string_view code);

    std::vector<ClassEntry> m_lists[ClassListCount];
    std::map<int, ClassEntry> m_byNumber;
    std::map<std::pair<int, std::string>, std::string> m_fundClasses;
    std::vector<IndexConfigRecord> m_indexes;
    std::vector<ImportedIndexEntry> m_importedIndexes;
    float m_growthBoardLimit = 0.1f;
    bool m_threeDecimalBonds = false;
    bool m_signalsLoaded = false;
    std::vector<ExternSignalRecord> m_systemSignals;
    std::vector<ExternSignalRecord> m_userSignals;
    std::array<SignalSlot, 100> m_signalSlots;
};

extern std::unique_ptr<CConfigTables> g_configTables;
