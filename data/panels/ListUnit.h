#pragma once

// A side unit that is a list, the newest row last, and is paged with the keys: one column beside the charts, or a whole page of
// blocks under a title. While it stands at its end, it goes on with every new row.

#include "data/panels/SideUnit.h"

#include <functional>

class CListUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;

    int GetFirstShown() const { return m_first; }
    int GetLastShown() const { return m_last; }

protected:
    static constexpr int listRowHeight = 18;
    static constexpr int headingY = 28; // of a whole page

    // Where the rows stand
    struct Blocks
    {
        int count = 1;
        int width = 0;
        int top = 0;
        int rowHeight = listRowHeight;
    };

    virtual int RowCount() const = 0;
    virtual bool IsSmall() const = 0;                    // leaves Esc to the page, and pages with the arrows alone
    virtual bool RequestOlder() { return false; }        // the user pages up at the top
    virtual bool ShadesOldRows() const { return false; } // the ground shows that the newest row is out of sight

    bool OnKey(int key) override;
    void OnReplyLost() override;
    void PaintGround(CDC& dc) override;

    bool IsAtEnd() const { return m_isAtEnd; }
    bool HasRoomForOlder() const { return RowCount() < m_pageSize; }
    void ShowEnd();
    void ShowFrom(int first);
    void ShowPageBefore(int added);                           // so many older rows were put in front
    int FirstRequestSize(int usual, int forHighWindow) const; // of a small list: fewer in a low window

    // The title with code and name, the keys' hint and the lines of as many blocks as fit. The headings are the caller's.
    Blocks PaintPageFrame(CTextSheet& sheet, std::string_view title, int narrowestBlock) const;
    Blocks OneColumn(int top, int rowHeight = listRowHeight) const { return { 1, LocalRect.Width(), top, rowHeight }; }
    void ForShownRows(const Blocks& blocks, const std::function<void(int index, const CRect& place)>& paint);

    bool m_isAnswered = false; // the list stands; later replies add to it
    bool m_isPending = false;

private:
    void PageUp();
    void PageDown();

    int m_first = 0, m_last = -1;
    bool m_isAtEnd = true;
    int m_pageSize = 1;
};
