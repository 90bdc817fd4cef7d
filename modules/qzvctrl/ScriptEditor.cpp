/*
 * Surrounds the Scintilla window with a menu, shortcut keys, a status line and a font that is kept
 * between sessions. One table of commands serves both the menu, which finds an entry by its place,
 * and the keyboard, which finds it by its key; either way the entry's member pointer is run.
 * Notices that the control sends to its parent are reflected back here and keep the status line,
 * the braces, the indentation, the bookmarks and the folds in step with the text. Create has to
 * succeed before anything else is called, since nearly all of it works by messages to the window.
 */
#include "modules/qzvctrl/ScriptEditor.h"

#include "modules/qzvctrl/ScriptErrors.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/base/Tokenizer.h"
#include "platform/ui/CommonDialogs.h"

namespace
{

constexpr int StatusHeight = 18, StatusGap = 4;
constexpr int Bold = 700;

std::string SettingsPath() { return files::UserDataFolder() + "ScriptEditor.ini"; }

// Kept as: "宋体",14,0,0,0
std::optional<LOGFONT> LoadFont()
{
    CTokenizer kept(ini::GetText(SettingsPath(), "Editor", "Font"), ",");
    if (!kept.HasMoreTokens())
        return std::nullopt;
    LOGFONT font;
    // The fields are read in the order in which SaveFont writes them. Of the weight only bold or
    // not is kept: 800 is saved as 1 and comes back as 700.
    font.lfFaceName = kept.NextQuotedToken(true);
    font.lfHeight = kept.NextInt(font.lfHeight);
    font.lfWeight = kept.NextBool() ? Bold : font.lfWeight;
    font.lfItalic = kept.NextBool();
    font.lfUnderline = kept.NextBool();
    return font;
}

bool SaveFont(const LOGFONT& font)
{
    return ini::SetText(SettingsPath(), "Editor", "Font",
        text::Format("\"%s\",%d,%d,%d,%d", font.lfFaceName.c_str(), font.lfHeight, font.lfWeight >= Bold, font.lfItalic, font.lfUnderline));
}

class CLineChoice : public CDialog
{
public:
    CLineChoice(CWnd* parent, int line, int count) : CDialog(Template, parent), line(line), m_count(count) {}
    // Runs in both directions: it shows the line at first and takes the user's number back, which
    // the caller reads from line after IDOK.
    void DoDataExchange(CDataExchange* exchange) override
    {
        DDX_Text(exchange, LineEdit, line);
        DDV_MinMaxInt(exchange, line, 1, m_count);
    }
    int line;

private:
    static constexpr int Template = 21102, LineEdit = 101;
    int m_count;
};

} // namespace

BEGIN_MESSAGE_MAP(CScriptEditor, CScintillaWnd)
    ON_WM_CONTEXTMENU()
    ON_NOTIFY_REFLECT_EX(SCN_UPDATEUI, OnUpdated)
    ON_NOTIFY_REFLECT_EX(SCN_CHARADDED, OnCharacterAdded)
    ON_NOTIFY_REFLECT_EX(SCN_MARGINCLICK, OnMarginClicked)
END_MESSAGE_MAP()

const CScriptEditor::Command CScriptEditor::Commands[] = {
    { "撤销(&U)\tCtrl+Z", &CScriptEditor::Undo, &CScriptEditor::CanUndo },
    { "重做(&R)\tCtrl+Y", &CScriptEditor::Redo, &CScriptEditor::CanRedo },
    {},
    { "剪切(&T)\tCtrl+X", &CScriptEditor::Cut, &CScriptEditor::HasSelection },
    { "复制(&C)\tCtrl+C", &CScriptEditor::Copy, &CScriptEditor::HasSelection },
    { "粘贴(&P)\tCtrl+V", &CScriptEditor::Paste, &CScriptEditor::CanPaste },
    { "删除(&D)\tDel", &CScriptEditor::Clear, &CScriptEditor::HasSelection },
    { "全选(&A)\tCtrl+A", &CScriptEditor::SelectAll, &CScriptEditor::HasText },
    {},
    { "查找和替换(&F)...\tCtrl+F", &CScriptEditor::Find, nullptr, nullptr, 'F', false, true },
    { "查找下一个(&N)\tF3", &CScriptEditor::FindNext, nullptr, nullptr, VK_F3 },
    { "查找上一个(&V)\tShift+F3", &CScriptEditor::FindPrevious, nullptr, nullptr, VK_F3, true },
    { "转到行(&G)...\tCtrl+G", &CScriptEditor::ChooseLine, nullptr, nullptr, 'G', false, true },
    {},
    { "书签(&B)\tCtrl+F2", &CScriptEditor::MarkLine, nullptr, &CScriptEditor::IsMarked, VK_F2, false, true },
    { "下一个书签(&K)\tF2", &CScriptEditor::NextBookmark, nullptr, nullptr, VK_F2 },
    { "上一个书签(&L)\tShift+F2", &CScriptEditor::PreviousBookmark, nullptr, nullptr, VK_F2, true },
    {},
    { "折叠或展开(&E)", &CScriptEditor::FoldBlock, &CScriptEditor::HasBlock },
    { "改写方式(&O)\tIns", &CScriptEditor::ToggleOvertype, nullptr, &CScriptEditor::GetOvertype },
    { "字体(&S)...", &CScriptEditor::ChooseFont },
};

// The place covers both windows. With a bottom of 300 the editor ends at 282, and the status line
// takes 286 to 300.
bool CScriptEditor::Create(CRect place, CWnd* dialog, int id)
{
    place.bottom -= StatusHeight;
    if (!CScintillaWnd::Create({}, WS_CHILD | WS_VISIBLE | WS_TABSTOP, place, dialog, id))
        return false;
    m_status.Create({}, WS_CHILD | WS_VISIBLE, { place.left, place.bottom + StatusGap, place.right, place.bottom + StatusHeight }, dialog);
    ApplyStandardSettings();
    // Without this Scintilla reports no clicks in this margin, and OnMarginClicked could not set
    // bookmarks there.
    SendMessage(SCI_SETMARGINSENSITIVEN, SelectionMargin, true);
    EditPython();
    // Comes last, so that no setting above can override the user's font.
    if (const auto font = LoadFont())
        UseFont(*font);
    return true;
}

void CScriptEditor::ShowScript(std::string_view script)
{
    SetText(script);
    // Scintilla takes off one mark at a time, and a line can hold several, hence the loop.
    while (HasBookmark(1)) // those of the lines before have come together here
        DeleteBookmark(1);
    // Has to follow SetText, which could otherwise be undone back to the previous script. The
    // margin is then fitted to the new number of lines.
    SendMessage(SCI_EMPTYUNDOBUFFER);
    ShowLineNumbers(true);
}

// The report must count lines as the editor shows them. If it names none, LineInError gives 0 and
// the caret stays, but the focus still moves here.
void CScriptEditor::GotoFault(std::string_view report)
{
    if (const int line = LineInError(report))
        GotoLine(line);
    SetFocus();
}

// ---- Menu and keys

void CScriptEditor::OnContextMenu(CWnd*, CPoint screen)
{
    CMenu menu;
    int id = 0;
    for (const Command& command : Commands) {
        // Separators use up a number as well, so that an id less 1 is the index in Commands: the
        // first separator is 3 and the entry for cutting is 4. Ids begin at 1 because
        // TrackPopupMenu answers 0 when nothing is chosen.
        ++id;
        const bool isOffered = !command.isOffered || (this->*command.isOffered)();
        const bool isOn = command.isOn && (this->*command.isOn)();
        if (command.text)
            menu.AppendMenu((isOffered ? MF_ENABLED : MF_GRAYED) | (isOn ? MF_CHECKED : MF_UNCHECKED), id, command.text);
        else
            menu.AppendMenu(MF_SEPARATOR);
    }
    if (const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_NONOTIFY, screen.x, screen.y, this))
        (this->*Commands[chosen - 1].run)();
}

// Catches the keys before the control sees them; returning true keeps them from it. isOffered
// isn't asked here, which works because no entry has both that and a key.
bool CScriptEditor::PreTranslateMessage(MSG* message)
{
    const auto isPressed = [&](const Command& command) {
        // A key of 0 marks an entry without a shortcut here. Shift and Ctrl must match exactly, so
        // F3 and Shift+F3 stay apart, and Ctrl+Shift+F runs nothing.
        return command.key && command.key == static_cast<int>(message->wParam) && command.withShift == IsKeyDown(VK_SHIFT)
            && command.withControl == IsKeyDown(VK_CONTROL);
    };
    const auto* command = message->message == WM_KEYDOWN ? std::ranges::find_if(Commands, isPressed) : std::end(Commands);
    if (command == std::end(Commands))
        return CScintillaWnd::PreTranslateMessage(message);
    (this->*command->run)();
    return true;
}

// ---- The parent gets these notices, too

bool CScriptEditor::OnUpdated(NMHDR*, LRESULT*)
{
    UpdateBraceHighlight();
    // Scintilla sends this notice when the text, the selection or the caret may have changed, so
    // the line needs no other trigger.
    m_status.SetWindowText(text::Format("第%d行  第%d列  %s", GetCurrentLine(), GetCurrentColumn(), GetOvertype() ? "改写" : "插入"));
    return false;
}

bool CScriptEditor::OnCharacterAdded(NMHDR* header, LRESULT*)
{
    if (reinterpret_cast<SCNotification*>(header)->ch == '\n')
        ContinueLine();
    return false;
}

bool CScriptEditor::OnMarginClicked(NMHDR* header, LRESULT*)
{
    const auto& click = *reinterpret_cast<SCNotification*>(header);
    // Scintilla counts lines from 0 and bookmarks are given from 1, hence the + 1.
    if (click.margin == SelectionMargin)
        ToggleBookmark(Ask(SCI_LINEFROMPOSITION, click.position) + 1);
    ToggleFoldAt(click.margin, click.position);
    return false;
}

// ---- Lines, bookmarks and the font

void CScriptEditor::ChooseLine()
{
    CLineChoice choice(this, GetCurrentLine(), GetLineCount());
    if (choice.DoModal() == IDOK)
        GotoLine(choice.line);
}

// A new line begins below the one before, or further in behind a colon. What it takes along of a comment stays one.
void CScriptEditor::ContinueLine()
{
    const std::string text = GetText();
    const auto caret = static_cast<size_t>(GetCurrentPos());
    // The caret stands behind the "\n" just typed, so it is at least 1, and caret - 1 leaves that
    // "\n" out. For "if x:" and Enter the caret is 6 and before is "if x:".
    const std::string_view before = std::string_view(text).substr(0, caret - 1), written = text::TrimRight(before, " \t");
    // In the first line rfind answers npos, and npos + 1 wraps to 0, the start of the text.
    const std::string_view above = before.substr(before.rfind('\n') + 1);
    std::string start(above.substr(0, above.size() - text::TrimLeft(above, " \t").size()));
    const bool wasInComment = KindOf(GetCurrentStyle()) == Comment; // the style is still that from before the line was broken
    // Breaking "# one two" before "two" adds "# ", and breaking it before the space adds "#"; both
    // give "# two". A rest that begins with "#" needs no addition and goes on to the test for a
    // colon. That colon must be code: one that ends a comment opens no block. At the end of the
    // text, text[caret] is the string's closing zero.
    if (wasInComment && text[caret] != '#')
        start += text[caret] == ' ' ? "#" : "# ";
    else if (written.ends_with(':') && GetKindAt(static_cast<int>(written.size()) - 1) == Code)
        start += '\t';
    if (!start.empty())
        ReplaceSelection(start);
}

void CScriptEditor::ToggleBookmark(int line)
{
    if (HasBookmark(line))
        DeleteBookmark(line);
    else
        AddBookmark(line);
}

void CScriptEditor::StepToBookmark(bool isForward)
{
    const auto step = [&] { return isForward ? FindNextBookmark() : FindPreviousBookmark(); };
    // The caret is remembered because GotoLine below moves it even when there is no bookmark at
    // all.
    const int caret = GetCurrentPos(), end = isForward ? 1 : GetLineCount();
    if (step() >= 0)
        return;
    GotoLine(end);
    if (!HasBookmark(end) && step() < 0)
        GotoPos(caret);
}

void CScriptEditor::ChooseFont()
{
    const LOGFONT before = LoadFont().value_or(LOGFONT { .lfHeight = 14 });
    CFontDialog dialog(&before, this);
    if (dialog.DoModal() != IDOK)
        return;
    // Used before it is saved, so the choice holds for this window even if the file can't be
    // written.
    UseFont(dialog.GetCurrentFont());
    if (!SaveFont(dialog.GetCurrentFont()))
        MessageBox(files::LastErrorText(), "字体", MB_ICONERROR);
}

void CScriptEditor::UseFont(const LOGFONT& font)
{
    // A height of 14 gives 10.5 points, which SetFontSize sends as 1050 hundredths.
    const double points = font.lfHeight * 0.75; // of 96 pixels an inch
    // Each style has a font of its own. The range takes in the default style and that of the line
    // numbers, whose margin is therefore fitted again afterwards.
    for (int style = 0; style <= STYLE_BRACELIGHT; ++style) {
        SetFontName(style, font.lfFaceName.c_str());
        SetFontSize(style, points);
        SetBold(style, font.lfWeight >= Bold);
        SetItalic(style, font.lfItalic);
        SetUnderline(style, font.lfUnderline);
    }
    ShowLineNumbers(true);
}
