#pragma once

// Asks for one line of text.
//
//     CTextInputDlg ask(this);
//     ask.Title = "版面名称";
//     ask.Prompt = "请输入新版面的名称:";
//     if (ask.DoModal() == IDOK) Use(ask.Text);

#include "platform/ui/Dialog.h"

class CTextInputDlg : public CDialog
{
public:
    explicit CTextInputDlg(CWnd* parent = nullptr, int templateId = 267) : CDialog(templateId, parent) {}

    std::string Text;
    std::string Prompt;
    std::string Title;

    bool IsEdited = false; // by the user, though it may read as before

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    DECLARE_MESSAGE_MAP()

private:
    void OnEdit() { IsEdited = true; }
};

// The same with a button that looks for a file.
class CTextInputBrowseDlg : public CTextInputDlg
{
public:
    explicit CTextInputBrowseDlg(CWnd* parent = nullptr) : CTextInputDlg(parent, 268) {}

    bool ShowBrowse = false;
    std::string Filter; // "文本文件(*.txt)|*.txt||"

    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnBrowse();
};
