#pragma once

// All formulas of the installation and of the user, compiled, with the records that the program works on.

#include "modules/formulacalc/Formula.h"
#include "modules/formulacalc/FormulaFile.h"
#include "modules/formulacalc/FormulaImport.h"

#include <array>
#include <functional>
#include <map>
#include <new>
#include <set>
#include <sys/mman.h>

// Room for every number, of which few are taken. The system fills it in small pages, and only where it is used; the heap's are large, so
// that a few records would cost megabytes.
template <typename T>
struct SparseRoom
{
    using value_type = T;
    T* allocate(size_t count)
    {
        void* room = mmap(nullptr, count * sizeof(T), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        return room == MAP_FAILED ? throw std::bad_alloc() : static_cast<T*>(room);
    }
    void deallocate(T* room, size_t count) { munmap(room, count * sizeof(T)); }
    bool operator==(const SparseRoom&) const = default;
};

class CFormulaBook
{
public:
    CFormulaBook();

    // The shipped formulas (install folder, formula\*.txt) and the user's own (user folder, formula.txt; without a user folder
    // nothing is read or kept). False without any.
    bool Load(std::string_view installFolder, std::string_view userFolder);

    int GetCount(int kind) const; // the highest number and one
    tag_INDEXINFO* GetFirst(int kind);
    tag_INDEXINFO* Get(int kind, int number); // null when the number is free or its formula deleted
    int Find(int kind, std::string_view code) const;
    const formula::CFormula* GetCompiled(int kind, int number) const; // null when it did not compile
    FormulaText GetText(int kind, int number) const;

    const std::vector<std::string>& GetGroups(int kind) const { return m_groups[kind]; }

    // The user's own formulas. Put adds one or replaces that of the same number, and writes the file; the answer is its
    // number, or -1 when there is no room left or the code belongs to another one. A formula that does not compile is kept all
    // the same, so that nobody loses what he wrote. Where the disk refuses the file, the book stays as it was.
    static constexpr int NotWritten = -2;
    int Put(FormulaText formula);
    bool Delete(int kind, int number);
    // Those of a file. Without a rule, and where a shipped formula has the name, the new one gets a name of its own.
    FormulaImport Import(std::vector<FormulaText> formulas, const FormulaDoubleRule& rule = {});
    std::vector<FormulaText> GetOwn(bool withDeleted = false) const;
    std::string FreeCode(int kind, std::string_view wanted) const; // "KDJ", or "KDJ-2" where there is one
    static std::unique_ptr<formula::CFormula> Check(const FormulaText& formula, formula::Error& error); // null when there is an error

    // Numbers that must not go to another formula though theirs was deleted.
    std::function<std::set<int>(int kind)> getNamedNumbers;
    std::function<void(const tag_INDEXINFO& before, const tag_INDEXINFO& after)> onChanged = [](auto&, auto&) {};

    // The values that the records hold are the user's own from now on.
    void KeepParameters(int kind, int number);
    // Those that differ from the standard ones, for the next start. Nothing is written where none has changed.
    bool SaveParameters() const;

private:
    static constexpr int FirstOwn = MaximumFormulas / 2; // shipped formulas are numbered below

    struct Entry
    {
        std::string text;
        std::string form; // as written; the record may have a made one
        std::string groupName;
        std::unique_ptr<formula::CFormula> compiled;
        std::vector<std::array<float, FormulaSlots>> kept = {}; // the user's own values, by parameter
    };

    bool IsKnown(int kind, int number) const;
    bool IsOwn(int kind, int number) const { return IsKnown(kind, number) && number >= FirstOwn; }
    bool IsUnused(int kind, int number) const;  // one for the user's own that no formula ever had
    int FreeNumber(int kind, int wanted) const; // -1: all are taken
    void SetFree(int kind, int number);
    void SetOwnFree();
    int Enter(FormulaText formula);
    int ImportOne(FormulaText formula, const FormulaDoubleRule& rule, FormulaImport& result);
    void Place(FormulaText formula, bool isShipped);
    bool HasFormOfAnother(int kind, const Entry& entry) const;
    void Compile(tag_INDEXINFO& info, Entry& entry);
    int GroupOf(int kind, const std::string& name);
    int KeepText(std::string_view text);
    bool WriteTexts() const;
    std::string OwnFile() const { return m_userFolder + "formula.txt"; }
    void LoadOwn();
    void TakeNewerOwn(); // those that another program in this folder has written meanwhile
    bool KeepOwn(std::vector<FormulaText> before);
    bool WriteOwn() const;
    void LoadParameters();

    // Never grow beyond what is reserved: others keep pointers.
    std::vector<tag_INDEXINFO, SparseRoom<tag_INDEXINFO>> m_records[FormulaKinds];
    std::vector<Entry> m_entries[FormulaKinds];
    std::vector<std::string> m_groups[FormulaKinds];
    std::map<std::string, int, std::less<>> m_numbers[FormulaKinds]; // by code
    std::vector<std::string> m_texts;                                // that formulas draw
    std::string m_userFolder;
};
