#pragma once

// Query texts, and the link through which a pane sends them.

#include "modules/api/ReportKit.h"

#include <initializer_list>

std::string JoinTexts(std::span<const std::string> texts, std::string_view separator);

// "select T001,T005 from 120108000 where T002='20111231' and T005>5". Empty conditions are left out.
std::string MakeQuery(std::initializer_list<std::string> fields, std::string_view table, std::vector<std::string> conditions = {});

// "This field is one of these keys". Without keys it matches nothing.
FilterPair MakeFilter(std::string_view field, std::span<const std::string> keys);

// A fetch handle for as long as its window lives.
class CReportLink
{
public:
    CReportLink() = default;
    ~CReportLink() { Close(); }
    CReportLink(const CReportLink&) = delete;
    CReportLink& operator=(const CReportLink&) = delete;

    void Open(HWND owner, unsigned answerMessage);
    void Close();

    // Drops the query that is out. False: there is nobody to ask, and no answer will come.
    bool Send(std::string_view query, std::span<const FilterPair> filters = {});

    explicit operator bool() const { return m_handle; }
    IFetchDataHandle* operator->() const { return m_handle; }
    IFetchDataHandle& operator*() const { return *m_handle; }

private:
    IFetchDataHandle* m_handle = nullptr;
};
