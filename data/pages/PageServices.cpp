#include "data/pages/PageServices.h"

#include "data/controls/TextInputDlg.h"
#include "data/ids/GridColumnIds.h"
#include "data/ids/Messages.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkWindows.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

static ShellCode NoShellCode() { return { "", -1 }; }

PageServices g_pageServices;
ShellCode ShellCurrentCode;
ShellCode TxtViewCode = NoShellCode();
PageHandOver g_handOver;

// New tables may no longer hold what was to be opened next.
static const bool forgetsCodes = AddLocalStore(30, {}, [] {
    ShellCurrentCode = {};
    TxtViewCode = NoShellCode();
});

bool IsCodePageKind(const GridRowList& list)
{
    return list.isValid && CanHostSort(list.sortColumn) && !(list.category == -1 || (list.category >= 15 && list.category <= 32));
}

static int FindTypedInstrument(std::string_view typed)
{
    if (const int index = g_stockTable->GetCodeIndexAnyMarket(typed); index >= 0)
        return index;
    const std::string initials = text::Upper(typed);
    for (const int start : { 0, FirstExtendedIndex }) {
        const int count = g_stockTable->GetCount(start ? ExtendedCount : MainCount);
        for (int i = 0; i < count; ++i) {
            const CodeRecord* code = start ? g_stockTable->GetDsRecord(start + i) : g_stockTable->GetCodeRecord(i);
            if (code && (text::Field(code->pinyin) == initials || text::Field(code->name) == typed))
                return start + i;
        }
    }
    return -1;
}

int AskForInstrument(CWnd* owner)
{
    CTextInputDlg dialog(owner);
    dialog.Title = "选择品种";
    dialog.Prompt = "请输入品种的代码,名称或拼音简称";
    while (dialog.DoModal() == IDOK && !dialog.Text.empty()) {
        if (const int index = FindTypedInstrument(dialog.Text); index >= 0)
            return index;
        ShowMessageBox(owner ? owner->m_hWnd : 0, "没有这个品种!", MB_OK | MB_ICONWARNING);
    }
    return -1;
}

void ExecuteFunction(int kind, int number)
{
    if (g_pageServices.executeFunction)
        g_pageServices.executeFunction(kind, number);
}

CView* ActivateViewByName(std::string_view name)
{
    return g_pageServices.activateViewByName ? g_pageServices.activateViewByName(name) : nullptr;
}

void CloseViewByName(std::string_view name)
{
    if (g_pageServices.closeViewByName)
        g_pageServices.closeViewByName(name);
}

void NotifyViewActivate(std::string_view name, std::string_view shortName, std::string_view code)
{
    if (g_pageServices.notifyViewActivate)
        g_pageServices.notifyViewActivate(name, shortName, code);
}

static void ShowInFront(const CodeRecord* code)
{
    auto* view = GetActiveInstrumentView();
    if (view)
        view->ShowInstrument(g_stockTable->GetGlobalIndex(code));
}

void OpenCodeInComView(const CodeRecord* code, const BrowseList* list, bool inAnotherPage)
{
    if (!code)
        return;
    if (g_pageServices.openCodeInComView)
        g_pageServices.openCodeInComView(code, list, inAnotherPage);
    else
        ShowInFront(code);
}

void OpenCodeInCurrentComView(const CodeRecord* code)
{
    if (!code)
        return;
    if (g_pageServices.openCodeInCurrentComView)
        g_pageServices.openCodeInCurrentComView(code);
    else
        ShowInFront(code);
}

void SwitchComView(const CodeRecord* code, const BrowseList* list, bool byEnter)
{
    if (!code)
        return;
    if (g_pageServices.switchComView)
        g_pageServices.switchComView(code, list, byEnter);
    else
        ShowInFront(code);
}

bool OpenKeyGuyOnChar(const MSG& message, CWnd* window, bool& isOpen, bool leavesLayout)
{
    const bool isTyped = message.message == WM_CHAR && !isOpen;
    return isTyped && g_pageServices.openKeyGuyOnChar && g_pageServices.openKeyGuyOnChar(message, window, isOpen, leavesLayout);
}

const CodeRecord* RunKeyGuyDlg(const KeyGuyCall& call) { return g_pageServices.runKeyGuyDlg ? g_pageServices.runKeyGuyDlg(call) : nullptr; }

int ChooseCompanionOf(CWnd* owner, const CodeRecord* base, CompanionUse use)
{
    if (g_pageServices.chooseCompanion)
        return g_pageServices.chooseCompanion(owner, base, use);
    return g_pageServices.chooseInstrument ? g_pageServices.chooseInstrument(owner) : -1;
}

bool ConfirmAutoPageTurn(CWnd* view)
{
    const std::string question = text::Format("您确认自动换页吗?(换页间隔:%d秒)", g_settings.autoPageSeconds);
    return ShowMessageBox(view->m_hWnd, question, MB_OKCANCEL | MB_ICONWARNING) == IDOK;
}

void NotifyHomePageViews() { g_viewList.PostToAll(WM_HOMEPAGE_REFRESH); }

bool AskExport(CWnd* owner, std::string_view name, ExportChoice& choice, bool hasRows)
{
    if (g_pageServices.askExport)
        return g_pageServices.askExport(owner, name, choice, hasRows);
    CFileDialog dialog(false, "txt", name, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
        "文本文件(*.TXT)|*.TXT|Excel文件(*.XLS)|*.XLS|PNG图象文件(*.PNG)|*.PNG||", owner);
    if (dialog.DoModal() != IDOK)
        return false;
    choice.path = dialog.GetPathName();
    choice.format = static_cast<ExportChoice::Format>(std::clamp(dialog.GetFilterIndex() - 1, 0, 2));
    return true;
}

LRESULT SendToFrame(unsigned message, WPARAM wParam, LPARAM lParam) { return ::SendMessage(g_hMainWnd, message, wParam, lParam); }
void PostToFrame(unsigned message, WPARAM wParam, LPARAM lParam) { ::PostMessage(g_hMainWnd, message, wParam, lParam); }
