#pragma once

// What all panes of the analysis windows have in common: their font, their ground, their messages, the look of their grids.

#include "modules/qzvctrl/SwitchEx.h"

#include <initializer_list>

class CGridCtrl;

constexpr std::uint32_t PaneStyle = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
constexpr int TabBarHeight = 22;

const CFont& PaneFont();

inline constexpr char NoticeCaption[] = "提示";
void ShowNotice(CWnd* owner, std::string_view text);

struct TabLabel
{
    const char* text;
    int command; // sent to the owner
};
std::unique_ptr<CSwitchEx> CreateTabBar(CWnd* owner, int id, std::initializer_list<TabLabel> labels); // the first is current

// Empties a grid: one fixed row, one fixed column, whole rows are selected.
void ResetListGrid(CGridCtrl& grid, int columns);

class CQzvPane : public CWnd
{
public:
    bool Create(CWnd* parent, const CRect& rect = {}, std::uint32_t style = PaneStyle, int id = 0);
    virtual void TakeNewTables() {} // what it has read from the tables may be old

    DECLARE_MESSAGE_MAP()

protected:
    explicit CQzvPane(const char* className) : m_className(className) {}

private:
    void OnPaint();

    const char* m_className;
};
