#pragma once

// A dialog with two extra buttons at the right end of a strip along its top, below the title that the desktop draws. A
// subclass makes and shows them in SetupCaptionButtons, and lays its own contents out in GetContentRect.

#include "data/controls/SkinButton.h"
#include "platform/ui/Dialog.h"

class CCaptionButton : public CSkinButton
{
public:
    bool Create(CWnd* owner, int id, bool isCheckable, bool isChecked, std::string_view text); // unseen
    void SetChecked(bool isChecked) { SetCheck(m_isCheckable && isChecked); }
    void Show(bool show); // and lays the dialog's buttons out anew
    bool IsVisible() const { return m_hWnd && GetStyle() & WS_VISIBLE; }
    int GetWantedWidth() const;

private:
    bool m_isCheckable = false;
};

class CCaptionButtonDlg : public CDialog
{
public:
    static constexpr int StripHeight = 26;

    explicit CCaptionButtonDlg(int templateId, CWnd* parent = nullptr) : CDialog(templateId, parent) {}
    CRect GetContentRect() const; // below the strip, which is there while a button shows

    virtual void OnCaptionButton1() {}
    virtual void OnCaptionButton2() {}
    virtual void SetupCaptionButtons() {}
    void DrawCaptionButtons(); // in the places that their texts need

    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnSize(unsigned kind, int width, int height);
    LRESULT OnSkinButton(WPARAM, LPARAM id);

    enum { Button1 = 0xFFF1, Button2 = 0xFFF2 };
    CCaptionButton m_button1, m_button2;
};
