#pragma once

// The keyboard wizard: whatever is typed into a page finds instruments by code, initials or name, and functions by number.

#include "data/controls/ColorLists.h"
#include "data/ids/Functions.h"
#include "platform/ui/Dialog.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A function of the program under the keys that the menus show. Kind and number are those of ExecuteFunction; commands go
// to the main frame.
struct KeyWizardEntry
{
    std::string text;
    std::string key;
    int kind = CommandKind;
    int number = 0;
};
const std::vector<KeyWizardEntry>& KeyWizardTable(); // ".301" to ".350" are the user's common indicators
void FillIndicatorShortcuts();                       // the table anew: indicators, layouts or what the program can do have changed

bool IsChartInFront(); // alone or in a layout: "16" and "17" then mean its instrument

// What may be found: everything, one market, or the instruments of a category.
struct KeyWizardScope
{
    int market = -1;
    int category = -1;
    bool onlyInstruments = false;
};

struct KeyWizardItem
{
    int index = -1; // global index of an instrument; -1: a function
    int kind = CommandKind;
    int number = 0;
    std::string key;
    std::string text;
    std::string hint; // what was matched: 代码, 简称, 名称, 曾用名, 功能
};
std::vector<KeyWizardItem> MatchKeyWizardInput(std::string_view text, const KeyWizardScope& scope = {}, int maximum = 8000);

class CKeyWizardDlg : public CDialog
{
public:
    explicit CKeyWizardDlg(CWnd* parent, std::string_view typed = {}, const KeyWizardScope& scope = {});

    std::optional<CPoint> place; // of its top left corner on the screen; none: in the corner of its parent
    bool takesInputMethod = true;
    KeyWizardItem chosen; // after IDOK

protected:
    bool OnInitDialog() override;
    void OnOK() override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnEraseBkgnd(CDC* dc);
    LRESULT OnUserGoesOn(WPARAM, LPARAM);
    void OnTyped();
    void OnRowDoubleClicked() { OnOK(); }
    DECLARE_MESSAGE_MAP()

private:
    void ShowMatches();
    void PlaceInCorner();

    std::string m_typed;
    KeyWizardScope m_scope;
    std::vector<KeyWizardItem> m_matches;
    size_t m_refusedLength = 0; // of the text that matches nothing and had Return pressed behind it
    CEdit m_input;
    CColorListBox m_list;
};
