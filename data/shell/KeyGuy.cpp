/*
 * Decides whether a typed character opens the keyboard wizard at once or is gathered first. In
 * TakeTypedKey a plain key opens it directly, while a lead byte starts g_collected, which takes
 * what follows for the same window until OpenCollectedKeys empties it. ChooseByKeys stands apart:
 * it runs the wizard for a caller that wants an instrument back.
 */
#include "data/shell/KeyGuy.h"

#include "data/manage/InstrumentListCtrl.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/LinkWindows.h"
#include "data/shell/Openers.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

struct CollectedKeys
{
    HWND window = 0;
    std::string typed;
    bool leavesLayout = false;
};
CollectedKeys g_collected;

void WaitForMore()
{
    if (CWnd* frame = CWnd::FromHandle(g_hMainWnd))
        frame->SetTimer(CollectedKeysTimer, CollectedKeysWait); // anew
}

bool OpensWizard(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.' || c == '?'; }

} // namespace

bool TakeTypedKey(const MSG& typed, CWnd* window, bool& isOpen, bool leavesLayout)
{
    const char c = static_cast<char>(typed.wParam);
    if (!window || IsEditFocused())
        return false;
    // Tested before all else: the second byte of a character can look like a letter or like
    // another lead byte.
    if (!g_collected.typed.empty() && g_collected.window == window->m_hWnd) {
        g_collected.typed += c;
        WaitForMore();
        return true;
    }
    if (text::IsLeadByte(c)) {
        g_collected = { window->m_hWnd, std::string(1, c), leavesLayout };
        WaitForMore();
        return true;
    }
    if (!OpensWizard(c))
        return false;
    isOpen = true;
    RunKeyWizard(window, std::string(1, c), leavesLayout, typed.lParam != PlainKeyOfList);
    isOpen = false;
    return true;
}

void OpenCollectedKeys()
{
    // Emptied before the wizard runs, so that later characters don't join these.
    const CollectedKeys collected = std::exchange(g_collected, {});
    CWnd* window = CWnd::FromHandle(collected.window);
    if (window && collected.typed.size() > 1) // half a character finds nothing
        RunKeyWizard(window, collected.typed, collected.leavesLayout);
}

const CodeRecord* ChooseByKeys(const KeyGuyCall& call)
{
    CWnd* over = call.over ? call.over : CWnd::GetFocus();
    CKeyWizardDlg wizard(over, call.typed ? std::string(1, call.typed) : std::string(),
        { .market = call.market, .category = call.category, .onlyInstruments = true });
    wizard.place = call.at;
    // A cancelled wizard gives nullptr.
    return wizard.DoModal() == IDOK ? g_stockTable->GetCodeRecord(wizard.chosen.index) : nullptr;
}
