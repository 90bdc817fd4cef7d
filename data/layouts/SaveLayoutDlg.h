#pragma once

// Asks for the names and the keys of a custom layout, and takes none that another one has.

#include "data/controls/ColorLabel.h"
#include "data/controls/FilterEdit.h"
#include "data/layouts/LayoutList.h"
#include "platform/ui/Dialog.h"

class CSaveLayoutDlg : public CDialog
{
public:
    enum Control { MessageLine = 1798, NameEdit = 1801, ShortNameEdit = 1803, QuickCommandEdit = 1804, LeavesCheck = 2051 };

    explicit CSaveLayoutDlg(CWnd* parent = nullptr) : CDialog(630, parent) {}

    // With both names of a layout in the list, it is that layout which is being changed.
    std::string Title = "保存版面";
    std::string Name;
    std::string ShortName;
    bool KeyGuyToExtern = false;

    ScreenLayoutRecord GetLayout() const; // after OK

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnNameChanged();
    const char* FindMistake() const; // null: none
    template <typename Fits>
    bool HasOtherLayout(Fits fits) const;

    std::string QuickCommand;
    int EditedIndex = -1;
    bool m_isFilled = false;
    CFilterEdit m_shortName;
    CColorLabel m_message;
};
