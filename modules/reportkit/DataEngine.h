#pragma once

// Answers queries from the tables of one folder, and from newer ones in a second. Any thread may ask.

#include "modules/api/ReportKit.h"
#include "modules/reportkit/DataTable.h"
#include "platform/base/Files.h"

#include <array>
#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

struct QueryAnswer
{
    std::shared_ptr<const CDataTable> table;
    std::vector<size_t> rows; // of the table, in the order of the answer
    std::vector<int> columns;
    std::string failure;

    std::string_view Cell(size_t row, size_t column) const { return table->Cell(rows[row], columns[column]); }
};

class CDataEngine
{
public:
    using Progress = std::function<bool(int percent)>; // false: nobody waits for the answer any more

    explicit CDataEngine(std::string folder, std::string newFolder = {}) : m_folders { std::move(folder), std::move(newFolder) } {}

    QueryAnswer Ask(std::string_view query, std::span<const FilterPair> filters = {}, const Progress& progress = {});

    std::shared_ptr<const CDataTable> Open(int number); // read anew once its file has changed; null without one

    // New tables are coming in: queries with a progress wait for them, all together no longer than this.
    void WaitForNewTables(std::chrono::milliseconds patience) { m_patience = patience.count(); }
    std::string PathOf(int number) const; // of the newer file
    std::vector<int> Numbers() const;     // of the first folder's tables

private:
    struct KeptTable
    {
        std::string path;
        files::Entry file;
        std::shared_ptr<const CDataTable> table;
    };

    bool Wait(const Progress& progress); // false: nobody waits any more

    const std::array<std::string, 2> m_folders;
    std::atomic<std::int64_t> m_patience = 0; // milliseconds
    std::mutex m_lock;
    std::map<int, KeptTable> m_tables;
};
