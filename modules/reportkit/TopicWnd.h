#pragma once

// A topic: a title and tables, one at a time, out of a definition like this.
//
//     <topic title="{名称} 深度资料">
//       <grid title="行情"><figure name="现价"/></grid>
//       <grid title="利润" query="select T002,T008 from 310101000 where T001='{证券}' order by T002 desc" chart="T008">
//         <column title="报告期" field="T002" kind="date"/>
//         <column title="净利润(万元)" field="T008"/>
//       </grid>
//     </topic>
//
// A column's kind is "date", "text", or "code" and "name" of a security id; without one it holds figures, which unit="10000"
// divides. A grid with latest="T002" keeps the rows of the newest value of that field. One with a chart shows that field of its
// first rows as bars.

#include "modules/api/MarketReader.h"
#include "modules/common/Markup.h"
#include "platform/ui/Lists.h"

class CPageValues;

class CTopicWnd : public CWnd
{
public:
    CTopicWnd(const CMarketReader& market, ModuleCommandCallback command) : m_market(market), m_command(command) {}
    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    bool Load(const std::string& definition); // false, and a notice in the window, where the file is no topic
    void SetSubject(const std::string& code) { m_code = code; }
    void ShowGrid(int number); // from 1; the first for one that there isn't
    bool HasContent() const { return !m_rows.empty() || m_awaitsTables; }
    void Refill();
    void RefreshFigures(); // only what follows the quotes

    bool hasTabs = true;
    DECLARE_MESSAGE_MAP()

private:
    struct Column
    {
        std::string title;
        bool isFigure;
        double unit = 0;  // 0: its figures show as they came
        int decimals = 0; // with a unit: as many as tell its smallest figures apart
    };
    struct Row
    {
        std::vector<std::string> cells; // figures as they came
        std::string opens;              // the key of the instrument, where the row is about one
    };
    struct Bar
    {
        std::string label, text;
        double value;
    };

    const XmlElement* CurrentGrid() const;
    static std::vector<Row> ListFigures(const XmlElement& grid, const CPageValues& values);
    void FollowQuotes();
    void AskForQuote(const CPageValues& values) const;
    void ReadQuery(const XmlElement& grid, const CPageValues& values);
    int DecimalsOf(size_t column) const;
    std::string ShownText(const Row& row, size_t column) const;
    void ShowRows();
    void SortBy(int sorted); // a column, or -1 for the rows as they came
    void Arrange();
    int GetTitleTop() const; // below the tabs
    CRect GetChartRect() const;
    void DrawChart(CDC& dc) const;

    void OnSize(unsigned, int, int) { Arrange(); }
    void OnPaint();
    void OnTimer(std::uintptr_t timer);
    void OnTab(NMHDR*, LRESULT*) { ShowGrid(m_tabs.GetCurSel() + 1); }
    void OnColumn(NMHDR* notice, LRESULT*);
    void OnRowOpened(NMHDR* notice, LRESULT*);

    const CMarketReader& m_market;
    const ModuleCommandCallback m_command;
    XmlElement m_topic;
    std::string m_code;
    size_t m_grid = 0;

    std::string m_title, m_notice, m_chartTitle;
    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
    std::vector<Bar> m_bars;
    int m_sortColumn = -1;
    bool m_isRising = false;
    int m_tables = 0; // the edition that it was filled from
    bool m_awaitsTables = false;

    CFont m_titleFont, m_tabFont, m_font;
    CTabCtrl m_tabs;
    CListCtrl m_list;
};
