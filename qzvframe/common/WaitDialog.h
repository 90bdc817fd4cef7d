#pragma once

// A small window with a moving picture that stands over a pane while it waits for its figures.

#include <memory>
#include <string>

class CWnd;
class cWaitDlg;

class cWaitDialog
{
public:
    cWaitDialog();
    ~cWaitDialog();

    void Show(CWnd* over); // nothing while it shows already
    void Close();
    bool IsShown() const;

    std::string Text = "请稍候...";
    bool AllowClose = false; // by Enter or Escape

private:
    std::unique_ptr<cWaitDlg> m_dialog;
};
