// The pages of the settings sheet that list instruments: those of the status bar, and those with a text of the user's own.

#include "data/controls/TextInputDlg.h"
#include "data/frame/OptionPage.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/quote/ConfigLists.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/settings/ListPage.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

// Of Shenzhen or Shanghai: both lists keep six characters of a code.
const CodeRecord* ChooseInstrument(CWnd* owner)
{
    // One instrument at most comes back. Cancelling, and OK with nothing chosen, both give null,
    // so callers have a single case to test.
    CSelectInstrumentDlg dialog(owner);
    dialog.m_isSingle = true;
    dialog.m_offersExtended = false;
    return dialog.DoModal() == IDOK && !dialog.m_chosen.empty() ? g_stockTable->GetCodeRecord(dialog.m_chosen.front()) : nullptr;
}

// An instrument that the table doesn't know keeps its bare code, so its row can still be seen,
// moved and removed. For the status bar this text is also the name by which CListPage recognises
// an entry that is there already.
std::string Named(int market, const std::string& code)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    return record ? code + "  " + std::string(text::Field(record->name)) : code;
}

// The size of g_state.statusCodes is the limit of rows, which is what lets OnApply copy the whole
// list back without counting.
class CStatusBarPage : public CListPage<StatusCode>
{
public:
    static constexpr int IDD = 571;
    CStatusBarPage() : CListPage(IDD, { { "状态栏中的品种", 100 } }, std::ssize(g_state.statusCodes))
    {
        // Empty slots are left out here, so gaps between the stored codes close up on the page and
        // stay closed after OnApply.
        std::ranges::copy_if(g_state.statusCodes, std::back_inserter(m_entries), [](const StatusCode& one) { return !one.code.empty(); });
    }

    void DoDataExchange(CDataExchange* exchange) override
    {
        constexpr int ShownCheck = 1020, BigCheck = 1021;
        DDX_Check(exchange, ShownCheck, m_isShown);
        DDX_Check(exchange, BigCheck, m_isBig);
    }

    bool OnApply() override
    {
        g_settings.statusBar = m_isShown;
        g_settings.bigStatusBar = m_isBig;
        // The list may be shorter than the array. With three entries, the slots from the fourth on
        // must be blank, or codes that the user removed would remain there.
        std::ranges::fill(g_state.statusCodes, StatusCode());
        std::ranges::copy(m_entries, g_state.statusCodes);
        return true;
    }

private:
    std::vector<std::string> TextsOf(const StatusCode& entry) const override { return { Named(entry.market, entry.code) }; }

    // The entry before is not looked at: changing a row means choosing an instrument anew, and
    // null from the dialog leaves the row as it was.
    std::optional<StatusCode> Ask(const StatusCode*) override
    {
        const CodeRecord* record = ChooseInstrument(this);
        return record ? std::optional(StatusCode { record->market, std::string(text::Field(record->code)) }) : std::nullopt;
    }

    // Both switches are copies that the check boxes work on; g_settings gets them back only in
    // OnApply.
    bool m_isShown = g_settings.statusBar;
    bool m_isBig = g_settings.bigStatusBar;
};

class CShortcutsPage : public CListPage<ShortcutString>
{
public:
    static constexpr int IDD = 572;
    CShortcutsPage() : CListPage(IDD, { { "快捷键", 30 }, { "品种", 70 } }, INT_MAX) { m_entries = GetShortcutStrings(); }

    bool OnApply() override
    {
        SetShortcutStrings(m_entries);
        // A failed write only brings a warning. The page still counts as applied, since the list
        // was handed over before.
        if (!SaveShortcutStrings())
            ShowMessageBox(m_hWnd, "快捷键不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        return true;
    }

private:
    // The keys come first because CListPage takes the first column for the entry's name. Keys that
    // another row has already thus replace that row instead of standing twice.
    std::vector<std::string> TextsOf(const ShortcutString& entry) const override { return { entry.text, Named(entry.market, entry.code) }; }

    std::optional<ShortcutString> Ask(const ShortcutString* before) override
    {
        // For an existing row only the keys are asked for, and its instrument stays. A new row
        // needs the instrument first, as the prompt names it.
        ShortcutString entry = before ? *before : ShortcutString {};
        if (!before) {
            const CodeRecord* record = ChooseInstrument(this);
            if (!record)
                return std::nullopt;
            entry = { "", record->market, std::string(text::Field(record->code)) };
        }
        CTextInputDlg ask(this);
        ask.Title = "快捷键";
        ask.Prompt = Named(entry.market, entry.code) + " 的快捷键:";
        ask.Text = entry.text;
        // Keys that can't be typed, or that the user would rather not take over, open the dialog
        // again; only cancelling leaves without an entry.
        while (ask.DoModal() == IDOK) {
            // " ab1 " becomes "AB1", so keys that differ only in case or outer blanks count as the
            // same in the comparisons that follow.
            entry.text = text::Upper(text::Trim(ask.Text));
            if (!CanBeTyped(entry.text))
                ShowMessageBox(m_hWnd, "快捷键须为1至8个字母或数字!", MB_ICONWARNING);
            else if (MayTakeKeys(entry))
                return entry;
        }
        return std::nullopt;
    }

    // The parameter is unsigned because isalnum is undefined for negative values, which the bytes
    // of Chinese text are where char is signed.
    static bool CanBeTyped(std::string_view keys)
    {
        constexpr size_t longest = 8;
        return !keys.empty() && keys.size() <= longest && std::ranges::all_of(keys, [](unsigned char key) { return std::isalnum(key); });
    }

    // Once 24 opens a share, who types it to withdraw his orders leaves them in the market.
    bool MayTakeKeys(const ShortcutString& entry) const
    {
        // The first use found, in the order function, code, other shortcut, is the one that the
        // question names. An entry never conflicts with itself: its own code as keys raises no
        // question, nor does the old version of a changed row, which is still in m_entries at this
        // time.
        const auto function = std::ranges::find(KeyWizardTable(), entry.text, &KeyWizardEntry::key);
        const CodeRecord* hidden = g_stockTable->FindCodeRecordAnyMarket(entry.text);
        const auto other = std::ranges::find(m_entries, entry.text, &ShortcutString::text);
        std::string use;
        if (function != KeyWizardTable().end())
            use = "“" + function->text + "”的快捷键";
        else if (hidden && (hidden->market != entry.market || text::Field(hidden->code) != entry.code))
            use = "“" + std::string(text::Field(hidden->name)) + "”的代码";
        else if (other != m_entries.end() && (other->market != entry.market || other->code != entry.code))
            use = "“" + Named(other->market, other->code) + "”的快捷键";
        else
            return true;
        const std::string question = entry.text + " 是" + use + ",确定改为打开此品种吗?";
        // No is the default button, so a hasty Enter takes nothing over and Ask shows the dialog
        // again.
        return ShowMessageBox(m_hWnd, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
    }
};

// A page is built anew at each call, so its members start from the settings of that moment.
const OptionPage statusBarPage(60, [] { return std::make_unique<CStatusBarPage>(); });
const OptionPage shortcutsPage(80, [] { return std::make_unique<CShortcutsPage>(); });

} // namespace
