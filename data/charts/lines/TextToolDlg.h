#pragma once

// Asks for the text of a note on a chart. Its colour and size are remembered for the next one.

#include "data/controls/FlatButtons.h"
#include "platform/ui/Dialog.h"

// What the dialogs of new notes and of a line's properties have in common.
class CNoteStyleDlg : public CDialog
{
public:
    COLORREF m_color = 0;

protected:
    enum { SizeEdit = 1848, SizeSpin = 1849 };

    using CDialog::CDialog;
    void ShowNoteSize(int size);
    int TakeNoteSize() const;
    void OnColorButton();
    void ShowColor(); // as it will be painted

    bool m_isNote = true;
    CColorPushButton m_colorButton;
};

class CTextToolDlg : public CNoteStyleDlg
{
public:
    enum { TextEdit = 1383, ColorButton = 1592 };

    explicit CTextToolDlg(CWnd* parent = nullptr);

    bool m_pinned = true;
    std::string m_text; // may be empty also after OK

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()
};
