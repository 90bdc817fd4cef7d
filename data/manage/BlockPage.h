#pragma once

// The user's blocks and what they hold. Changes of a block's instruments wait until another block or page is chosen or the sheet
// is confirmed; changes of the blocks themselves hold at once.

#include "data/controls/ColorLabel.h"
#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/PropertySheet.h"

class CBlockPage : public CPropertyPage
{
public:
    static constexpr int IDD = 248;
    CBlockPage() : CPropertyPage(IDD) {}

    enum Control {
        NewButton = 257,
        DeleteButton = 258,
        RenameButton = 259,
        ExportButton = 910,
        ImportButton = 911,
        TextButton = 912,
        RemoveCodesButton = 1010,
        AddCodeButton = 1011,
        ClearButton = 1012,
        CodeList = 1028,
        BlockList = 1029,
        TitleLabel = 1034,
        CodeUpButton = 1592,
        CodeDownButton = 1593,
        BlockUpButton = 1594,
        BlockDownButton = 1595,
    };

    bool OnInitDialog() override;
    bool OnSetActive() override;
    bool OnKillActive() override { return SaveBlockCodes("不能打开板块股文件!"); }
    bool PreTranslateMessage(MSG* message) override;

    void ExportTo(const std::string& path);
    void ImportFrom(const std::string& path);
    void ImportText(std::string_view text);

    DECLARE_MESSAGE_MAP()

private:
    void OnBlockChosen(NMHDR*, LRESULT*);
    void OnNewBlock();
    void OnDeleteBlock();
    void OnRenameBlock();
    void OnMoveBlock(int button);
    void OnAddCode() { AddByWizard(0); }
    void OnRemoveCodes();
    void OnClear();
    void OnMoveCode(int button);
    void OnExport();
    void OnImport();
    void OnImportText();

    bool SaveBlockCodes(std::string_view fault = "不能打开板块股文件!不能将选股结果存盘!");
    void LoadBlockCodes(int block);
    void FillBlockList();
    void ShowTitle();
    void FillCodeList();
    int Append(const IndexList& added);
    void AddByWizard(char typed);
    bool IsEditable() const;
    bool IsBlockChosen() const; // tells the user when it isn't
    void Tell(std::string_view text, unsigned icon = MB_ICONINFORMATION) const;

    CIconListCtrl m_blockList;
    CInstrumentListCtrl m_codeList;
    CColorLabel m_title;
    int m_block = -1;
    IndexList m_codes;
    bool m_isChanged = false;
    bool m_isCleared = false; // also of the instruments that no table knows at present
    bool m_isBusy = false;    // the wizard is open, or the blocks are being listed
};

// Asks for a text that names instruments.
class CImportTextDlg : public CDialog
{
public:
    static constexpr int IDD = 782;
    explicit CImportTextDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::string m_text;
    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnReadFile();
};

IndexList FindInstrumentsInText(std::string_view text, bool withHongKong = false); // by code or name, each once
