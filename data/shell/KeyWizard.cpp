/*
 * Turns typed keys into a ranked list of instruments, functions, blocks and indicators and lets
 * the user choose from it. MatchKeyWizardInput brings the text into one form and calls the Match
 * functions in order of rank. They share one CMatches, which applies the scope to instruments and
 * stops at the maximum, so an earlier call wins both the better place and the room. CKeyWizardDlg
 * repeats this at each change of the input, keeps its rows in the order of m_matches and hands the
 * selected item over in chosen.
 */
#include "data/shell/KeyWizard.h"

#include "data/formula/indicators/FormulaRun.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/pages/com/ComView.h"
#include "data/quote/ConfigLists.h"
#include "data/shell/MainFrame.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/CodePages.h"
#include "platform/base/Text.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

enum Control { InputEdit = 1001, MatchList = 1002, NoMatchLabel = 1003 };

constexpr const char* hintCode = "代码";
constexpr const char* hintInitials = "简称";
constexpr const char* hintName = "名称";
constexpr const char* hintFormerName = "曾用名";
constexpr const char* hintShortcut = "快捷";
constexpr const char* hintBlock = "板块";
constexpr const char* hintFunction = "功能";

// Longer input is not compared with codes at all.
constexpr size_t longestCode = 8;

// Collects matches, each instrument once.
class CMatches
{
public:
    CMatches(const KeyWizardScope& scope, int maximum) : m_maximum(static_cast<size_t>(std::max(maximum, 0))), m_market(scope.market)
    {
        // A negative category sets no limit. m_isLimited tells this from a category without codes,
        // whose empty m_allowed lets no instrument through.
        if (scope.category < 0)
            return;
        m_allowed = GetCategoryCodes(0, scope.category);
        // Add looks numbers up with a binary search, which needs them sorted.
        std::sort(m_allowed.begin(), m_allowed.end());
        m_isLimited = true;
    }

    bool IsFull() const { return items.size() >= m_maximum; }

    // The first hint stays: an instrument found by its code is not added again for its initials.
    // The index must not be negative, as it is a place in m_seen.
    void Add(const CodeRecord& record, int index, const char* hint)
    {
        if (IsFull() || (m_market >= 0 && record.market != m_market)
            || (m_isLimited && !std::binary_search(m_allowed.begin(), m_allowed.end(), index)))
            return;
        // Grows in leaps: index 2500 in an empty vector makes room for 3500, and the next 999
        // numbers need no new memory.
        if (m_seen.size() <= static_cast<size_t>(index))
            m_seen.resize(index + 1000);
        if (m_seen[index])
            return;
        m_seen[index] = true;
        items.push_back({ .index = index, .key = record.code, .text = record.name, .hint = hint });
    }
    // Functions and blocks are not checked for repeats. Their callers keep whole and partial
    // matches apart instead.
    void Add(const KeyWizardEntry& entry)
    {
        if (!IsFull())
            items.push_back({ .kind = entry.kind, .number = entry.number, .key = entry.key, .text = entry.text, .hint = hintFunction });
    }

    void AddBlock(const std::string& name, const std::string& abbreviation, int command)
    {
        if (!IsFull())
            items.push_back({ .number = command, .key = abbreviation, .text = name, .hint = hintBlock });
    }

    std::vector<KeyWizardItem> items;

private:
    size_t m_maximum;
    int m_market;
    bool m_isLimited = false;
    IndexList m_allowed;
    std::vector<bool> m_seen;
};

// Extended instruments have a range of numbers of their own, hence two walks. Numbers without a
// record are passed over.
template <typename Action>
void ForEachInstrument(Action action)
{
    const auto walk = [&](int first, int count) {
        for (int index = first; index < first + count; ++index) {
            if (const CodeRecord* record = g_stockTable->GetCodeRecord(index))
                action(*record, index);
        }
    };
    walk(0, g_stockTable->GetCount(MainCount));
    walk(FirstExtendedIndex, g_stockTable->GetCount(ExtendedCount));
}

// Ranks by walking the table several times: whole codes, beginnings of codes, initials, former
// names. A whole code passes the second test as well; CMatches drops the repeat.
void MatchLetters(const std::string& typed, CMatches& matches)
{
    if (typed.size() <= longestCode) {
        ForEachInstrument([&](const CodeRecord& record, int index) {
            if (typed == record.code)
                matches.Add(record, index, hintCode);
        });
        ForEachInstrument([&](const CodeRecord& record, int index) {
            if (std::string_view(record.code).starts_with(typed))
                matches.Add(record, index, hintCode);
        });
    }
    ForEachInstrument([&](const CodeRecord& record, int index) {
        if (std::string_view(record.pinyin).starts_with(typed))
            matches.Add(record, index, hintInitials);
    });
    for (const ProfileRecord& profile : g_stockTable->GetProfiles()) {
        const std::string_view name = text::Field(profile.formerName);
        // Names that only mark a state of the share were never its name.
        if (name.empty() || name[0] == 'S' || name[0] == '*' || !std::string_view(GetPYStr(name, longestCode)).starts_with(typed))
            continue;
        // A profile may belong to an instrument that the table doesn't have; it is left out.
        const int index = g_stockTable->GetCodeIndex(text::Field(profile.code), profile.market);
        if (const CodeRecord* record = index < 0 ? nullptr : g_stockTable->GetCodeRecord(index))
            matches.Add(*record, index, hintFormerName);
    }
}

// The scope holds here, too: a shortcut to an instrument of another market or category adds
// nothing.
void MatchShortcut(const std::string& typed, CMatches& matches)
{
    const ShortcutString* shortcut = FindShortcutString(typed);
    const int index = shortcut ? g_stockTable->GetCodeIndex(shortcut->code, shortcut->market) : -1;
    if (const CodeRecord* record = index < 0 ? nullptr : g_stockTable->GetCodeRecord(index))
        matches.Add(*record, index, hintShortcut);
}

// Expects typed in upper case and not empty, so a block without an abbreviation never matches. The
// place in g_userBlocks becomes the command: the third block gives CommandFirstUserBlock + 2.
void MatchBlocks(const std::string& typed, bool whole, CMatches& matches)
{
    for (size_t i = 0; i < g_userBlocks.size(); ++i) {
        const UserBlock& block = g_userBlocks[i];
        const std::string abbreviation = text::Upper(block.abbreviation);
        const bool isWhole = abbreviation == typed;
        if (whole ? isWhole : !isWhole && abbreviation.starts_with(typed))
            matches.AddBlock(block.name, block.abbreviation, CommandFirstUserBlock + static_cast<int>(i));
    }
}

// "16" and "17" stand in the table twice: on a chart they show something of its instrument, elsewhere they open a list.
bool SuitsPageInFront(const KeyWizardEntry& entry)
{
    if (entry.kind == CommandKind && entry.number == CommandExport)
        return CMainFrame::IsTakenInFront(CommandExport); // a page of texts has nothing to export
    if (entry.key != "16" && entry.key != "17")
        return true;
    // On a chart the PageSwitch entry gives true == true and stays, while the other gives false ==
    // true and goes. Elsewhere it is the other way round.
    return (entry.kind == PageSwitch) == IsChartInFront();
}

// With whole only equal keys count, without it only longer ones, so the two calls never add the
// same entry twice. Keys are compared as they stand in the table: one with small letters would not
// be found, since typed is in upper case.
void MatchFunctions(const std::string& typed, bool whole, CMatches& matches)
{
    for (const KeyWizardEntry& entry : KeyWizardTable()) {
        const bool isWhole = entry.key == typed;
        if (SuitsPageInFront(entry) && (whole ? isWhole : !isWhole && std::string_view(entry.key).starts_with(typed)))
            matches.Add(entry);
    }
}

// An indicator's number changes with the user's choice of indicators, its code never. One whose code was typed whole comes first.
void MatchIndicators(const std::string& typed, CMatches& matches)
{
    const auto& common = g_settings.commonIndicators;
    for (const bool whole : { true, false }) {
        const auto fits = [&](const std::string& name) {
            const std::string code = text::Upper(name);
            return whole ? code == typed : code != typed && code.starts_with(typed);
        };
        for (const KeyWizardEntry& entry : KeyWizardTable()) {
            // A number below FunctionFirstCommonIndicator wraps round to a huge position and fails
            // the comparison with the size, so one test covers both ends.
            const auto position = static_cast<size_t>(entry.number - FunctionFirstCommonIndicator);
            if (entry.kind == PageFunction && position < common.size() && fits(common[position]))
                matches.Add(entry);
        }
        for (const tag_INDEXINFO* indicator : ListFormulas(IndicatorFormula)) {
            // Formulas among the common indicators are left to the loop above, or they would be
            // listed twice.
            if (std::ranges::find(common, indicator->code) == common.end() && fits(indicator->code))
                matches.Add({ indicator->name, indicator->code, PageFunction, FunctionFirstIndicator + indicator->number });
        }
    }
}

// A Chinese input method makes other signs of some keys: 。 of the dot before a function's number, and in one of its modes full-width
// letters and digits. A text that holds any other Chinese character is a name and stays as it is.
std::string AsKeys(std::string_view typed)
{
    std::string keys;
    // Goes by whole characters, so the second byte of one is never taken for a key.
    for (size_t at = 0; at < typed.size(); at += text::CharBytes(typed, at)) {
        const bool isPlain = text::CharBytes(typed, at) == 1;
        const char key = isPlain ? typed[at] : typed.substr(at).starts_with("。") ? '.' : HalfWidth(typed.substr(at));
        // No key for this character: the whole text goes back untouched, including what was
        // already converted. A dot sign before a 5, in contrast, becomes ".5".
        if (!key)
            return std::string(typed);
        keys += key;
    }
    return keys;
}

} // namespace

bool IsChartInFront()
{
    // Without an active view the cast gives a null pointer and the answer is false.
    const auto* page = dynamic_cast<const CUnitView*>(g_viewList.ActiveView());
    return dynamic_cast<const CComView*>(page) || (page && (page->GetFocusUnitOfType(FXT_UNIT) || page->GetFocusUnitOfType(ZST_UNIT)));
}

std::vector<KeyWizardItem> MatchKeyWizardInput(std::string_view input, const KeyWizardScope& scope, int maximum)
{
    CMatches matches(scope, maximum);
    const std::string typed = text::Upper(text::Trim(AsKeys(input)));
    // Every code begins with an empty text, so blank input would otherwise list the whole table.
    if (typed.empty())
        return {};
    // A lead byte that is left after AsKeys means a name. It may stand anywhere in the
    // instrument's name, and codes, initials and shortcuts are not tried.
    if (std::ranges::any_of(typed, [](char c) { return text::IsLeadByte(c); })) {
        ForEachInstrument([&](const CodeRecord& record, int index) {
            if (text::Find(record.name, typed) != std::string_view::npos)
                matches.Add(record, index, hintName);
        });
        if (!scope.onlyInstruments)
            MatchIndicators(typed, matches);
        return std::move(matches.items);
    }
    // What the user has named himself comes first: many instruments may begin with the same letters.
    MatchShortcut(typed, matches);
    // Whoever types a whole function number means the function, even if some codes begin with the same digits.
    if (!scope.onlyInstruments) {
        MatchFunctions(typed, true, matches);
        MatchBlocks(typed, true, matches);
    }
    MatchLetters(typed, matches);
    if (!scope.onlyInstruments) {
        // Partial matches get the room that is left. If instruments have already filled the 200
        // rows of the dialog, nothing is added here until another letter narrows them down.
        MatchBlocks(typed, false, matches);
        MatchFunctions(typed, false, matches);
        MatchIndicators(typed, matches);
    }
    return std::move(matches.items);
}

BEGIN_MESSAGE_MAP(CKeyWizardDlg, CDialog)
    ON_WM_ERASEBKGND()
    ON_MESSAGE(WM_USERGOESON, OnUserGoesOn)
    ON_EN_CHANGE(InputEdit, OnTyped)
    ON_LBN_DBLCLK(MatchList, OnRowDoubleClicked)
END_MESSAGE_MAP()

constexpr int dialogTemplate = 170;

// What kind of thing it is shows at a glance.
static CColorListBox::LineColor ColorOf(const KeyWizardItem& item)
{
    // Comes first because extended numbers would pass the next test, too.
    if (item.index >= FirstExtendedIndex)
        return CColorListBox::DarkBlue;
    if (item.index >= 0)
        return IsIndexRecord(g_stockTable->GetCodeRecord(item.index)) ? CColorListBox::Violet : CColorListBox::Usual;
    return item.hint == hintBlock ? CColorListBox::Blue : CColorListBox::DarkRed;
}

// In columns: a letter is half as wide as a Chinese character.
static std::string LineOf(const KeyWizardItem& item)
{
    // The padding counts bytes, which fits the columns as long as a Chinese character has two of
    // them: eleven fill the 22. A key of more than eight letters is not cut and pushes its row to
    // the right.
    constexpr size_t keyLetters = 8, nameLetters = 22;
    return text::Format("%-*s %-*s %s", static_cast<int>(keyLetters), item.key.c_str(), static_cast<int>(nameLetters),
        std::string(text::Cut(item.text, nameLetters)).c_str(), item.hint.c_str());
}

CKeyWizardDlg::CKeyWizardDlg(CWnd* parent, std::string_view typed, const KeyWizardScope& scope)
    : CDialog(dialogTemplate, parent), m_typed(text::Upper(typed)), m_scope(scope)
{}

bool CKeyWizardDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText("键盘精灵");
    m_input.SubclassDlgItem(InputEdit, this);
    m_list.SubclassDlgItem(MatchList, this);
    PlaceInCorner();
    // The list is attached before the text goes in, as a change of the input leads to OnTyped,
    // which fills the list.
    m_input.SetWindowText(m_typed);
    // The caret goes behind the first key, so that the next one is added and doesn't replace it.
    m_input.SetSel(static_cast<int>(m_typed.size()), static_cast<int>(m_typed.size()));
    // A list takes plain keys: an input method would get the second letter of some initials as its first.
    const CWnd* typedInto = GetFocus();
    // The focus is still where the user typed, so this has to come before SetFocus. A wizard
    // opened without a key doesn't ask that window; takesInputMethod can rule the input method out
    // in every case.
    m_input.EnableInputMethod(takesInputMethod && (m_typed.empty() || !typedInto || typedInto->TakesInputMethod()));
    m_input.SetFocus();
    ShowMatches();
    // False keeps the focus on the input; with true the dialog would set its own.
    return false;
}

// Puts the lower right corner on that of the parent, or the upper left one at place, but not
// beyond the work area. With a width of 300, a place at 1700 and a work area that ends at 1920,
// the right edge would be 2000; it is held at 1920 and the wizard begins at 1620. Without a parent
// it stays where it is.
void CKeyWizardDlg::PlaceInCorner()
{
    CRect own, over;
    GetWindowRect(&own);
    if (!m_pParentWnd)
        return;
    m_pParentWnd->GetWindowRect(&over);
    if (place)
        over = { *place, own.Size() };
    const CRect work = GetWorkArea(m_pParentWnd);
    const int right = std::min(over.right, work.right);
    const int bottom = std::min(over.bottom, work.bottom);
    MoveWindow({ { right - own.Width(), bottom - own.Height() }, own.Size() });
}

bool CKeyWizardDlg::OnEraseBkgnd(CDC* dc)
{
    const CBrush border(GetTheme().strongLine);
    dc->FillSolidRect(GetClientRect(), GetTheme().panel);
    dc->FrameRect(GetClientRect(), &border);
    return true;
}

// Who clicks beside the wizard has given up what was typed: the next code begins anew.
LRESULT CKeyWizardDlg::OnUserGoesOn(WPARAM, LPARAM)
{
    EndDialog(IDCANCEL);
    return 1;
}

void CKeyWizardDlg::OnTyped() { ShowMatches(); }

void CKeyWizardDlg::ShowMatches()
{
    constexpr int shown = 200; // nobody reads on; another letter narrows the list
    const std::string typed = m_input.GetWindowText();
    m_matches = MatchKeyWizardInput(typed, m_scope, shown);
    // Behind a code that nobody knows only a whole one goes on: an order and its quantity were for the share that there isn't.
    constexpr size_t wholeCode = 6;
    // After Return on an unknown "XYZ" m_refusedLength is 3. Once nine letters stand there, as in
    // "XYZ123456", the last six are looked up alone. At any other length the list stays empty.
    if (m_matches.empty() && m_refusedLength > 0 && typed.size() == m_refusedLength + wholeCode) {
        const std::string code = typed.substr(m_refusedLength);
        m_matches = MatchKeyWizardInput(code, m_scope, shown);
        // Functions, blocks and longer codes go: only an instrument with exactly this code may
        // follow a refused one.
        std::erase_if(m_matches, [&code](const KeyWizardItem& item) { return item.index < 0 || item.key != code; });
    }
    m_list.SetRedraw(false);
    m_list.ResetContent();
    // The list must not sort its rows, since OnOK takes the row number as the place in m_matches.
    for (const KeyWizardItem& item : m_matches)
        m_list.SetItemData(m_list.AddString(LineOf(item)), ColorOf(item));
    // The best match is selected at once, so Return takes it without a step into the list.
    m_list.SetCurSel(m_matches.empty() ? -1 : 0);
    m_list.SetRedraw(true);
    // Blank input shows an empty list and not the label, as nothing has been looked for yet.
    const bool findsNothing = m_matches.empty() && !text::Trim(m_input.GetWindowText()).empty();
    ShowDlgItem(MatchList, !findsNothing);
    ShowDlgItem(NoMatchLabel, findsNothing);
}

// Return without a match leaves the wizard open and only notes how much of the input is refused. A
// second refusal moves this mark on: after "XYZ123450" it is 9, and the next code is expected
// behind that.
void CKeyWizardDlg::OnOK()
{
    const int row = m_list.GetCurSel();
    if (row < 0 || row >= static_cast<int>(m_matches.size())) {
        m_refusedLength = m_input.GetWindowText().size();
        return;
    }
    // Filled before the dialog ends, as the caller reads it after IDOK.
    chosen = m_matches[row];
    EndDialog(IDOK);
}

// The keys stay in the input; those that move go to the list.
bool CKeyWizardDlg::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN) {
        const int key = static_cast<int>(message->wParam);
        if (key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT) {
            const int step = key == VK_UP ? -1 : key == VK_DOWN ? 1 : key == VK_PRIOR ? -10 : 10;
            // An empty list is left out because clamp needs an upper bound that isn't below the
            // lower one. From row 4 Page Up gives -6, which becomes 0.
            if (const int count = m_list.GetCount(); count > 0)
                m_list.SetCurSel(std::clamp(m_list.GetCurSel() + step, 0, count - 1));
            // Swallowed even when the list is empty, so that these keys never move the caret in
            // the input.
            return true;
        }
        // The input hasn't handled the key yet: Backspace on the last letter only deletes it, and
        // the next one closes the wizard.
        if (key == VK_BACK && m_input.GetWindowText().empty()) {
            EndDialog(IDCANCEL);
            return true;
        }
    }
    return CDialog::PreTranslateMessage(message);
}
