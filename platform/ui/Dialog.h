#pragma once

// Dialogs out of templates, and the exchange of their controls' values with the members of a class.
//
// A template is a piece of a text file NAME.rc (UTF-8) beside the code that uses it; every such file is compiled in:
//
//     340 DIALOG 0, 0, 220, 96
//     CAPTION "设定参数"
//     BEGIN
//         LTEXT       "天数(&D):", -1, 8, 10, 40, 8
//         EDITTEXT    1001, 52, 8, 60, 12, ES_NUMBER
//         CONTROL     "", 1002, "SysListView32", LVS_REPORT | WS_TABSTOP, 8, 26, 204, 44
//         DEFPUSHBUTTON "确定", IDOK, 110, 74, 48, 15
//         PUSHBUTTON  "取消", IDCANCEL, 164, 74, 48, 15
//     END

#include "platform/ui/Controls.h"
#include "platform/ui/WindowClass.h"

#include <functional>

class CMenuBar;
struct DialogTemplate;

// ---- Data exchange

class CDataExchange
{
public:
    CDataExchange(CWnd* dialog, bool save) : m_pDlgWnd(dialog), m_bSaveAndValidate(save) {}

    CWnd* m_pDlgWnd;
    bool m_bSaveAndValidate; // true: from the controls into the members

    CWnd* PrepareCtrl(int id);
    CWnd* PrepareEditCtrl(int id);
    void LimitLast(int bytes); // no more can be typed into the edit last prepared
    // Puts the focus back to the control last prepared and ends the exchange: UpdateData answers false.
    [[noreturn]] void Fail();
    [[noreturn]] void Fail(std::string_view message); // shows it first

private:
    CWnd* m_last = nullptr;
    bool m_lastIsEdit = false;
};

void DDX_Control(CDataExchange* exchange, int id, CWnd& control); // the object takes the control over, once
void DDX_Text(CDataExchange* exchange, int id, std::string& value);
void DDX_Text(CDataExchange* exchange, int id, int& value);
void DDX_Text(CDataExchange* exchange, int id, unsigned& value);
void DDX_Text(CDataExchange* exchange, int id, float& value);
void DDX_Text(CDataExchange* exchange, int id, double& value);
void DDX_Check(CDataExchange* exchange, int id, int& value);
void DDX_Check(CDataExchange* exchange, int id, bool& value);
void DDX_Radio(CDataExchange* exchange, int id, int& value); // id of the group's first button; -1: none
void DDX_CBIndex(CDataExchange* exchange, int id, int& value);

// Checks of the control exchanged just before; also the limit of its edit, so that too much cannot be typed.
void DDV_MaxChars(CDataExchange* exchange, std::string_view value, int bytes);
void DDV_MinMaxInt(CDataExchange* exchange, int value, int minimum, int maximum);
void DDV_MinMaxUInt(CDataExchange* exchange, unsigned value, unsigned minimum, unsigned maximum);
void DDV_MinMaxDouble(CDataExchange* exchange, double value, double minimum, double maximum);

// ---- Dialog

class CDialog : public CWnd
{
public:
    CDialog();
    explicit CDialog(int templateId, CWnd* parent = nullptr);
    ~CDialog() override;

    // Modal: the answer is what EndDialog gets; -1 when there is no such template. Other windows of the program don't
    // take input meanwhile, but messages, timers and replies go on.
    virtual int DoModal();
    void EndDialog(int result);

    // Modeless: a window beside or, with WS_CHILD in the template, inside its parent.
    bool Create(int templateId, CWnd* parent = nullptr);

    int GetTemplateId() const { return m_templateId; }
    bool IsModal() const { return m_isModal; }

    virtual bool OnInitDialog(); // false: the focus was set here
    virtual void OnOK();         // UpdateData, then ends the dialog
    virtual void OnCancel();     // Esc and the close box come here, too

    void GotoDlgCtrl(CWnd* control);
    void SetDefID(int id); // the button that Enter presses
    int GetDefID() const;
    void MapDialogRect(CRect* rect) const; // from dialog units to pixels

    CMenuBar* GetMenuBar() const { return m_menuBar.get(); } // of a template with MENU

    bool PreTranslateMessage(MSG* message) override;
    LRESULT DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    DECLARE_MESSAGE_MAP()

protected:
    // For dialogs that the layer makes up itself.
    bool Build(const DialogTemplate& how, CWnd* parent, bool modal);
    int RunModal();

    CWnd* m_pParentWnd = nullptr;
    int m_templateId = 0;

private:
    bool TranslateKey(const MSG& message);
    void MakeControls(const DialogTemplate& how);

    bool m_isModal = false;
    bool m_ended = false;
    int m_result = -1;
    int m_defaultId = IDOK;
    std::vector<std::unique_ptr<CWnd>> m_controls; // of the template; one that a member took over is empty
    std::unique_ptr<CMenuBar> m_menuBar;
};

// ---- Templates

// Controls of the program's own are named by their class: CONTROL "", 1001, "VRLN_SwitchEx", ... (see WindowClass.h).

namespace templates
{

// What a compiled .rc file does by itself.
struct Source
{
    Source(const char* file, const char* text);
};

std::vector<int> DialogIds(); // of the whole program, rising
std::vector<int> MenuIds();
std::string_view DialogFile(int id);

// Faults found in the templates: "Login.rc(12): unknown control class ..."
std::vector<std::string> Problems();

// Opens the dialog unseen: visible controls that overlap, leave it or cut their text.
std::vector<std::string> LayoutFaults(int dialogId);

} // namespace templates
