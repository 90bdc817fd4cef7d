// The editor's files, bookmarks, searching and replacing.

#include "modules/qzvctrl/ScintillaWnd.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/Tokenizer.h"

namespace
{

// In the order of the lexers' numbers, from SCLEX_PYTHON on. The first that names an extension has it.
constexpr const char* ExtensionsOfLexers[] = {
    "py", "c|cc|cpp|cxx|cs|h|hh|hpp|hxx|sma|dlg|rc|rc2|idl|odl|mak|js|java", "htm|html|shtml|htt|cfm|tpl|hta",
    "xml|gcl|xsl|svg|xul|xsd|dtd|xslt|axl", "pl|pm|cgi|pod", "sql|spec|body|sps|spb|sf|sp", "vb|bas|frm|cls|ctl|pag|dsr|dob",
    "properties", "err", "iface|mak", "bat|cmd|nt", "xcode", "tex|sty", "lua", "diff", "conf", "pas|inc|pp", "ave", "ada|ads|adb",
    "lsp|lisp|scm|smd|ss", "rb", "e", "e", "tcl", "tab|spf", "ant", "vbs|dsm", "asp|aspx", "php|php3|php4", "bc|cln", "m", "sol",
    "asm", "cpp", "f|for|f90|f95", "f77", "css", "pov", "lt|lot", "src|em",
};

} // namespace

// A row's place in the table gives the number: "cpp" stands in the second row, so it yields
// SCLEX_PYTHON + 1, which is SCLEX_CPP. An extension in no row yields SCLEX_NULL.
int CScintillaWnd::LexerForExtension(std::string_view extension)
{
    int lexer = SCLEX_PYTHON;
    for (const char* extensions : ExtensionsOfLexers) {
        for (CTokenizer list(extensions, "|"); list.HasMoreTokens();) {
            if (text::EqualNoCase(list.NextToken(), extension))
                return lexer;
        }
        // Counts every row passed, so even a row that can never match, such as the second "e", has
        // to stay: without it all lexers behind it would be off by one.
        ++lexer;
    }
    return SCLEX_NULL;
}

// An empty path counts as success and changes nothing. The lexer is set before the file is read,
// so after a failed read the old text stands under the new lexer.
bool CScintillaWnd::LoadFile(std::string_view path)
{
    if (path.empty())
        return true;
    SetLexer(LexerForExtension(path.substr(text::FindLast(path, '.') + 1)));
    const std::optional<std::string> bytes = files::Read(path);
    if (!bytes)
        return false;
    // The editor holds "\n" alone as a line's end; SaveFile puts "\r\n" back.
    SetText(text::Replace(*bytes, "\r\n", "\n"));
    // Setting the text counts as a change, so the save point has to come after it.
    SendMessage(SCI_SETSAVEPOINT);
    return true;
}

bool CScintillaWnd::SaveFile(std::string_view path) const { return files::Replace(path, text::Replace(GetText(), "\n", "\r\n") + '\0'); }

void CScintillaWnd::GotoLine(int line)
{
    SendMessage(SCI_GOTOLINE, line - 1);
    UnfoldCaret();
}

void CScintillaWnd::SetSelection(int start, int end)
{
    SendMessage(SCI_SETSEL, start, end);
    UnfoldCaret();
}

// Hands the line on as Scintilla counts it, from 0: a bookmark in the first line answers 0, so
// callers test for >= 0.
int CScintillaWnd::GotoFoundLine(int lineFromZero)
{
    if (lineFromZero >= 0)
        GotoLine(lineFromZero + 1);
    return lineFromZero;
}

std::string CScintillaWnd::GetSelectedText()
{
    const int start = GetSelectionStart();
    return GetText().substr(static_cast<size_t>(start), static_cast<size_t>(std::max(GetSelectionEnd() - start, 0)));
}

bool CScintillaWnd::SearchForward(const std::string& text) { return Search(text, GetSelectionEnd(), Ask(SCI_GETLENGTH)); }

bool CScintillaWnd::SearchBackward(const std::string& text) { return Search(text, GetSelectionStart(), 0); }

// When from lies behind to, Scintilla searches backwards, which is what SearchBackward relies on.
// On failure the selection stays as it was.
bool CScintillaWnd::Search(const std::string& text, int from, int to)
{
    TextToFind wanted { { from, to }, text.c_str() };
    const auto find = [&] { return Ask(SCI_FINDTEXT, m_searchFlags, reinterpret_cast<LPARAM>(&wanted)) >= 0; };
    if (text.empty() || from == to || !find())
        return false;
    if (wanted.chrgText.cpMin == from && wanted.chrgText.cpMax == from) { // empty, of an expression; it would be found again and again
        wanted.chrg.cpMin += from < to ? 1 : -1;
        if (!find())
            return false;
    }
    SetSelection(static_cast<int>(wanted.chrgText.cpMin), static_cast<int>(wanted.chrgText.cpMax));
    return true;
}

// For an expression, \1 to \9 in the text stand for groups of the latest search, so no other
// search may come between finding and replacing.
void CScintillaWnd::ReplaceTarget(std::string_view text)
{
    SendMessage(
        m_searchFlags & SCFIND_REGEXP ? SCI_REPLACETARGETRE : SCI_REPLACETARGET, text.size(), reinterpret_cast<LPARAM>(text.data()));
}

void CScintillaWnd::ReplaceSelection(std::string_view text)
{
    SendMessage(SCI_TARGETFROMSELECTION);
    ReplaceTarget(text);
    GotoPos(Ask(SCI_GETTARGETEND));
}

int CScintillaWnd::ReplaceAll(std::string_view find, std::string_view replacement, bool inSelection)
{
    if (find.empty())
        return 0;
    SendMessage(SCI_SETSEARCHFLAGS, m_searchFlags);
    SendMessage(SCI_BEGINUNDOACTION); // all of them are taken back at once
    // What lies behind the selection keeps its length, so the end can be worked out anew in each
    // round. With 100 bytes and a selection from 20 to 60 this is 40; a replacement that adds 5
    // bytes moves the end to 105 - 40 = 65.
    const int lengthBehind = inSelection ? Ask(SCI_GETLENGTH) - GetSelectionEnd() : 0;
    int count = 0;
    for (int start = inSelection ? GetSelectionStart() : 0, end; start < (end = Ask(SCI_GETLENGTH) - lengthBehind); ++count) {
        SendMessage(SCI_SETTARGETSTART, start);
        SendMessage(SCI_SETTARGETEND, end);
        const int found = Ask(SCI_SEARCHINTARGET, find.size(), reinterpret_cast<LPARAM>(find.data()));
        if (found < 0 || found >= end)
            break;
        const bool isEmptyMatch = Ask(SCI_GETTARGETEND) == found; // of an expression; it would be found again and again
        ReplaceTarget(replacement);
        start = Ask(SCI_GETTARGETEND);
        // Passes over a whole character, not a byte, so that the next search can't begin inside a
        // multibyte one.
        if (isEmptyMatch)
            start += static_cast<int>(text::CharBytes(GetText(), static_cast<size_t>(start)));
    }
    SendMessage(SCI_ENDUNDOACTION);
    return count;
}
