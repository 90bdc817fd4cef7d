#pragma once

// The figures that an indicator desk offers, and a grid that shows them for many instruments.

#include "modules/api/MarketReader.h"
#include "modules/api/OutsideWindows.h"
#include "modules/common/PriceLook.h"
#include "platform/ui/Lists.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class CScriptIndicators;

// Where a figure stands in the records that the terminal hands out, or who computes it.
struct DeskIndex
{
    enum Kind { Number, Price, Rise /* per cent against the previous close */, Whole, Short };
    static constexpr int QuoteRecord = ModuleQuote, FinanceRecord = ModuleFinance;

    std::string group;
    std::string name;
    int record = 0;
    int offset = 0;
    Kind kind = Number;
    double factor = 1;
    int decimals = 2;
    std::shared_ptr<CScriptIndicators> scripts;
};

struct FigureSource
{
    MarketQuote quote {};
    MarketFinance finance {};
    bool hasFinance = true; // an index or a bond has none, which is not the same as zero
};

struct ScriptValue
{
    std::optional<double> number;
    std::string text;
};

constexpr const char* UnknownFigure = "--";
std::optional<double> ValueOf(const DeskIndex& index, const FigureSource& source);
std::string TextOf(const DeskIndex& index, std::optional<double> value, const MarketInstrument& of);

class CDeskFigures : public IIndicatorDesk
{
public:
    // "现价=102,20,price" in sections, and <index group= name= record= offset= kind= factor= decimals=/>. False without any.
    bool Load(const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes);
    void Release() override { m_indexes.clear(); }

    const std::vector<DeskIndex>& Indexes() const { return m_indexes; }
    const DeskIndex* Find(std::string_view name) const;
    std::shared_ptr<CScriptIndicators> Scripts() const { return m_scripts; }
    void ListScripts(); // anew, after the user has written indicators: they are figures, too

private:
    void Add(DeskIndex index, std::string_view kind);
    void ReadLines(const std::string& text);
    void ReadDocument(const std::string& text);

    std::vector<DeskIndex> m_indexes;
    std::shared_ptr<CScriptIndicators> m_scripts;
};

class CValueGrid : public CListCtrl
{
public:
    DECLARE_MESSAGE_MAP()
    void SetLook(const PriceLook& look) { m_look = look; } // else the theme's
    void SetColumns(std::vector<DeskIndex> indexes);
    void SetInstruments(std::vector<MarketInstrument> instruments, const CMarketReader& market);
    void Refresh(const CMarketReader& market);        // the figures of the moment
    void RefreshVisible(const CMarketReader& market); // the same for the rows in sight
    const MarketInstrument* Current() const;
    const MarketInstrument* At(int row) const;
    bool FollowsQuotes(int column) const;
    void SortBy(int column);
    bool IsRanking() const { return FollowsQuotes(m_sortColumn); }
    void Sort(); // again, once figures have changed

private:
    struct Row
    {
        MarketInstrument instrument;
        std::vector<std::optional<double>> values;
        float previousClose = 0;
        bool isFed = true;
    };
    void OnSysColorChange();
    void RefreshRows(const CMarketReader& market, int first, int end);
    void Show(int item, const Row& row);
    void ShowColors(int item, const Row& row);
    void ShowScripts(int first, std::span<const FigureSource> sources);

    std::vector<DeskIndex> m_indexes;
    std::vector<Row> m_rows;
    std::optional<PriceLook> m_look;
    int m_sortColumn = -1;
    bool m_isRising = false;
};
