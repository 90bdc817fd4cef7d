#pragma once

// The strip above the titles of lists that have choices of their own: which block indexes, which flows, which signals.

#include "platform/ui/DC.h"

#include <string>
#include <vector>

class CWnd;

class CGridStrip
{
public:
    void Build(int category, bool isNarrow);
    int GetHeight() const { return m_height; } // 0: the list has no choices
    void Draw(CDC* dc, int width, int signalDate);
    bool Click(CPoint at, CWnd* owner, int& signalDate); // true: other rows are chosen now

private:
    struct Tab
    {
        CRect rect;
        std::string text;
        bool isSelected;
        int value;
    };

    void AddTab(std::string text, bool isSelected, int value);
    void BuildIndexTabs(bool isNarrow);
    void BuildTopTabs();
    void DrawState(CDC* dc, int width) const;
    void Choose(int value);
    bool ClickCaption(CWnd* owner, int& signalDate);

    int m_category = 0;
    int m_height = 0;
    std::vector<Tab> m_tabs;
    std::string m_caption;
    CRect m_captionRect;
    CRect m_helpRect; // a mark that opens an explanation
};
