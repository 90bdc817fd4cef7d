/*
 * Declares a common list page and its two variants, one for instruments and one for formulas. The
 * base owns the list control and turns user actions into calls of Add, Edit and Remove, which the
 * variants carry out on g_alarms. On opening, Prepare runs once before the first Fill, and Fill in
 * turn calls AddRows.
 */
#pragma once
// The lists of the instruments and of the formulas that the alarms watch. They change the alarms in place.

#include "data/formula/alarms/AlarmSettings.h"
#include "platform/ui/PropertySheet.h"
#include "platform/ui/Ui.h"

class CAbsWarnPage : public CPropertyPage
{
public:
    static constexpr int IDD = 354;
    enum Control { HintLabel = 1114, AlarmList = 1271, AddButton = 1597, EditButton = 1614, RemoveButton = 1621, ClearButton = 1626 };

    explicit CAbsWarnPage(std::string_view title) : CPropertyPage(IDD, title) {}

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    enum Image { InstrumentImage, FormulaImage, OrderImage };

    // A row's data is its place among the alarms.
    virtual void Prepare() = 0;
    // Called with an emptied list. Rows must come in rising order of place, because OnRemove
    // relies on it.
    virtual void AddRows() = 0;
    virtual void Add() = 0;
    virtual void Edit(int place) = 0;
    // Changes the alarms but leaves the row standing; OnRemove fills the list after the last call.
    virtual void Remove(int place) = 0;
    virtual const char* GetClearQuestion() const = 0;

    void Fill(int chosenPlace = -1);
    int AddRow(Image image, int place, const std::vector<std::string>& cells);

    CListCtrl m_list;

private:
    int PlaceOf(int row) const { return static_cast<int>(m_list.GetItemData(row)); }
    void OnAdd() { Add(); }
    void OnEdit();
    void OnDoubleClick(NMHDR*, LRESULT*) { OnEdit(); }
    void OnRemove();
    void OnClear();

    // A member, since the list control draws from it long after OnInitDialog.
    CImageList m_images;
};

class CPriceWarnPage : public CAbsWarnPage
{
public:
    CPriceWarnPage() : CAbsWarnPage("预警品种") {}

private:
    void Prepare() override;
    void AddRows() override;
    void Add() override;
    void Edit(int place) override;
    void Remove(int place) override { g_alarms.prices.erase(g_alarms.prices.begin() + place); }
    const char* GetClearQuestion() const override { return "您确定清除所有预警品种吗？"; }
};

class CFormulaWarnPage : public CAbsWarnPage
{
public:
    CFormulaWarnPage() : CAbsWarnPage("公式设置") {}

    // Ticks changed since the last edit are still in the list control alone.
    void OnOK() override { TakeChecks(); }

private:
    void Prepare() override;
    void AddRows() override;
    void Add() override;
    void Edit(int place) override;
    void Remove(int place) override;
    const char* GetClearQuestion() const override { return "您确定清除所有预警公式条件吗？"; }
    void TakeChecks();
};
