#pragma once

// A window beside the pages with an order book that FeedClient.dll pushes. Each price has two marks, to buy and to sell there.

#include "data/controls/TextSheet.h"
#include "data/frame/ModelessDialogs.h"
#include "data/records/Records.h"
#include "data/store/settings/IniSection.h"
#include "modules/api/FeedClient.h"
#include "platform/ui/Dialog.h"

class CBookWindow : public CDialog, public OutlivesLogin
{
public:
    struct OrderMark
    {
        CRect rect;
        bool isSell;
        float price;
    };

    bool Create(CWnd* parent) { return CDialog::Create(m_templateId, parent); }
    virtual void FillSheet(CTextSheet& sheet) = 0; // everything in its place
    std::span<const OrderMark> GetMarks() const { return m_marks; }
    bool RefusesWhileOrdering() const; // true, after telling the user so, while the trade client's dialog is open

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

protected:
    CBookWindow(int templateId, const char* section, CSize client, CWnd* parent);

    void StartFeed();
    bool Follow(int index, bool hasTenLevels); // false when no data will come
    const CodeRecord* Code() const;
    virtual void TakeBook(const CodeRecord& code) = 0;

    // The asks above the bids; gives where they end.
    template <int Levels>
    int PaintBook(CTextSheet& sheet, const FeedBookRecord<Levels>& book, int y, int rowStep, int font);
    int PutPrice(CTextSheet& sheet, int left, int right, int y, double price, int font) const;

    int m_index = -1;

private:
    void PaintLevel(CTextSheet& sheet, const CRect& row, const std::string& label, float price, int volume, int font);
    void RestorePlace();
    const OrderMark* FindMark(CPoint at) const;
    LRESULT OnFeedData(WPARAM, LPARAM);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnDestroy();

    CIniSection m_settings; // with its place
    const CSize m_client;
    std::vector<OrderMark> m_marks;
    bool m_isFeedStarted = false;
    bool m_isOrdering = false;
};
