#pragma once

// The window behind VSearchBox: a strip with a close box by which it can be dragged, and the list of what was found.

#include "modules/api/SearchBox.h"
#include "qzvwidgets/SearchListCtrl.h"

class CSearchBox : public CWnd, public VSearchBox
{
public:
    static constexpr int StripWidth = 17;

    CSearchBox(CWnd* parent, CSize size, unsigned message, int mode);

    bool Search(std::string_view text, CPoint corner, bool onlyIfFound) override;
    void AddItem(std::string_view name) override;
    void ClearItems() override { m_entries.clear(); }
    void Hide() override;
    void SetSelectColor(COLORREF color) override { m_list.SetSelectColor(color); }
    bool FilterMessage(MSG* message) override;

    CSearchListCtrl& GetList() { return m_list; }

    DECLARE_MESSAGE_MAP()

private:
    struct SearchEntry
    {
        std::shared_ptr<const std::string> name;
        std::array<std::string, 3> keys; // in capitals: the initials of its characters, those of its words, and itself
    };

    void ShowAt(CPoint corner);
    void HideIfLeft();
    void Pick();
    void Tell(const char* name);
    void ReturnFocus() const;
    CRect CloseRect() const;
    CRect DragRect() const;

    void OnPaint();
    void OnSize(unsigned, int width, int height);
    void OnTimer(std::uintptr_t);
    bool OnSetCursor(CWnd* window, unsigned, unsigned);
    void OnLButtonDown(unsigned, CPoint at);

    HWND m_notified;
    HWND m_focusTaker;
    unsigned m_message;
    CSize m_size;
    HWND m_field = 0; // in which the user types, once it is known
    CSearchListCtrl m_list;
    std::vector<SearchEntry> m_entries;
};
