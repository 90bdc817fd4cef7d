#pragma once

// What pages, grids, panels and charts need of the shell above them. The shell hands the functions in at start-up; until
// then, and in tests, each does what its comment says. Commands and messages to the main frame go through SendToFrame and
// PostToFrame.

#include "data/pages/RowList.h"
#include "data/records/Records.h"
#include "platform/ui/View.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct ExportChoice
{
    enum Format { Text, Sheet, Picture };
    Format format = Text;
    std::string path;
    bool allRows = false; // offered only where there are rows
};

int AskForInstrument(CWnd* owner); // by its code or the initials of its name

// A search for one instrument that a dialog starts with the keyboard wizard.
struct KeyGuyCall
{
    int market = -1; // only instruments of this market and category; -1: of any
    int category = -1;
    char typed = 0;           // the wizard begins with this character
    CWnd* over = nullptr;     // it opens at the corner of this window; null: the one with the focus
    std::optional<CPoint> at; // or has its top left corner at this point of the screen
};

enum class CompanionUse { Comparison, KlineOverlay, IntradayOverlay };

struct PageServices
{
    // Default: nothing, null.
    std::function<void(int kind, int number)> executeFunction;
    // The open one, else a new one: "Grid", "Com", "Com2", "Txt". Null also where the user may not open it, which he is told.
    std::function<CView*(std::string_view name)> activateViewByName;
    std::function<void(std::string_view name)> closeViewByName;
    std::function<void(std::string_view name, std::string_view shortName, std::string_view code)> notifyViewActivate;

    // An instrument in the page with its chart, which then steps through the list. Default: the page in front shows it.
    std::function<void(const CodeRecord* code, const BrowseList* list, bool inAnotherPage)> openCodeInComView;
    std::function<void(const CodeRecord* code)> openCodeInCurrentComView;
    std::function<void(const CodeRecord* code, const BrowseList* list, bool byEnter)> switchComView;
    std::function<void()> back; // Esc. Default: nothing

    // The keyboard wizard. Default: it takes no character and finds nothing.
    std::function<bool(const MSG& typed, CWnd* window, bool& isOpen, bool leavesLayout)> openKeyGuyOnChar;
    std::function<const CodeRecord*(const KeyGuyCall& call)> runKeyGuyDlg;

    // Dialogs of other rooms. Default: nothing happens; an instrument is typed, an export asks for its file.
    std::function<int(CWnd* owner)> chooseInstrument = AskForInstrument; // global index, -1
    std::function<int(CWnd* owner, const CodeRecord* base, CompanionUse use)> chooseCompanion;
    std::function<bool(CWnd* owner, std::string_view name, ExportChoice& choice, bool hasRows)> askExport;
    std::function<void(CWnd* page)> runReplay;                             // of the intraday chart; returns when it was closed
    std::function<void(CWnd* owner)> manageTemplates;                      // of indicators
    std::function<bool(CWnd* owner, const CodeRecord& code)> bindTemplate; // true: the instrument's template has changed

    // Runs a change that gives the instruments other numbers; pages and lists find theirs again. Default: the change alone.
    std::function<void(const std::function<void()>& change)> renumberInstruments = [](const auto& change) { change(); };
};
extern PageServices g_pageServices;

void ExecuteFunction(int kind, int number);
CView* ActivateViewByName(std::string_view name);
void CloseViewByName(std::string_view name);
void NotifyViewActivate(std::string_view name, std::string_view shortName, std::string_view code);
void OpenCodeInComView(const CodeRecord* code, const BrowseList* list = nullptr, bool inAnotherPage = false);
void OpenCodeInCurrentComView(const CodeRecord* code);
void SwitchComView(const CodeRecord* code, const BrowseList* list = nullptr, bool byEnter = false);
// True for a character that was typed into a page and opened the wizard, or waits for the other half of a Chinese one; while the
// wizard is open, it has them itself. What is found may be opened in the page of the single instrument instead of the layout in front.
bool OpenKeyGuyOnChar(const MSG& message, CWnd* window, bool& isOpen, bool leavesLayout = false);
const CodeRecord* RunKeyGuyDlg(const KeyGuyCall& call); // null: nothing was chosen

int ChooseCompanionOf(CWnd* owner, const CodeRecord* base, CompanionUse use); // to show beside or over it; -1: none

bool ConfirmAutoPageTurn(CWnd* view); // the user agrees that the page turns by itself
void NotifyHomePageViews();           // to be called after layouts or modules have changed, which the home page lists
bool AskExport(CWnd* owner, std::string_view name, ExportChoice& choice, bool hasRows = false); // false: cancelled

LRESULT SendToFrame(unsigned message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostToFrame(unsigned message, WPARAM wParam = 0, LPARAM lParam = 0);
inline void PostFrameCommand(int id) { PostToFrame(WM_COMMAND, static_cast<WPARAM>(id)); }

// What the shell hands over to the pages that it opens.
struct ShellCode
{
    std::string code = "601398";
    int market = 1;
};
extern ShellCode ShellCurrentCode; // the instrument that a page with a chart opens next
extern ShellCode TxtViewCode;      // that of the text page
inline int TxtViewSource = 0;      // where its text comes from; -1: the capital changes

struct PageHandOver
{
    int comFunction = 0;              // read and cleared by the page that opens next
    bool isDailyReport = false;       // the next list of trades is the daily report; once
    bool refreshesGridInFront = true; // at once; off while its list is about to change
    IndexList stepping;               // what the page with a chart steps through next
    GridRowList page;                 // and the rows of a grid, where more of that list can be fetched
};
extern PageHandOver g_handOver;
