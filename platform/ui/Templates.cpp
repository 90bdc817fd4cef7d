// Reads .rc files: dialogs and menus.

#include "platform/ui/native/Templates.h"

#include "platform/base/Text.h"
#include "platform/ui/Dialog.h"

#include <dlfcn.h>
#include <sys/auxv.h>

#include <charconv>
#include <set>
#include <utility>

namespace
{

// A word that may stand in place of a number, with its value. Styles, extended styles and ids
// share one table, and Parser::Value compares the spelling exactly, while keywords such as DIALOG
// are taken in any case.
struct Name
{
    const char* name;
    std::uint32_t value;
};

// Takes the text and the value from the same constant, so the two can't drift apart. Entries
// written out in full give their value themselves.
#define NAMED(name)                                                                                                                        \
    Name { #name, static_cast < std::uint32_t>(name) }
// A name with the value 0 is accepted and changes nothing, with or without NOT. A name that is
// missing here makes Value throw, which costs the control or the whole piece in which it stands.
constexpr Name StyleNames[] = {
    NAMED(WS_OVERLAPPED), NAMED(WS_TABSTOP), NAMED(WS_GROUP), NAMED(WS_THICKFRAME), NAMED(WS_SYSMENU), NAMED(WS_HSCROLL), NAMED(WS_VSCROLL),
    NAMED(WS_BORDER), NAMED(WS_CAPTION), NAMED(WS_CLIPCHILDREN), NAMED(WS_DISABLED), NAMED(WS_VISIBLE),
    NAMED(WS_CHILD), NAMED(WS_POPUP), NAMED(WS_MAXIMIZE), NAMED(WS_MINIMIZE), Name { "WS_MINIMIZEBOX", WS_GROUP }, Name { "WS_MAXIMIZEBOX", WS_TABSTOP },
    Name { "WS_DLGFRAME", 0x00400000 },
    NAMED(WS_EX_TOPMOST), NAMED(WS_EX_TOOLWINDOW), NAMED(WS_EX_CLIENTEDGE), NAMED(WS_EX_STATICEDGE), NAMED(WS_EX_NOACTIVATE),
    NAMED(DS_ABSALIGN), NAMED(DS_MODALFRAME), NAMED(DS_CENTER),
    NAMED(BS_PUSHBUTTON), NAMED(BS_DEFPUSHBUTTON), NAMED(BS_CHECKBOX), NAMED(BS_AUTOCHECKBOX), NAMED(BS_RADIOBUTTON), NAMED(BS_3STATE),
    NAMED(BS_AUTO3STATE), NAMED(BS_GROUPBOX), NAMED(BS_AUTORADIOBUTTON), NAMED(BS_OWNERDRAW), NAMED(BS_LEFTTEXT),
    NAMED(BS_LEFT), NAMED(BS_RIGHT), NAMED(BS_CENTER), NAMED(BS_PUSHLIKE), NAMED(BS_MULTILINE), NAMED(BS_NOTIFY), NAMED(BS_FLAT),
    NAMED(ES_LEFT), NAMED(ES_RIGHT), NAMED(ES_MULTILINE), NAMED(ES_UPPERCASE), NAMED(ES_PASSWORD),
    NAMED(ES_AUTOVSCROLL), NAMED(ES_AUTOHSCROLL), NAMED(ES_NOHIDESEL), NAMED(ES_READONLY), NAMED(ES_WANTRETURN), NAMED(ES_NUMBER),
    NAMED(SS_LEFT), NAMED(SS_CENTER), NAMED(SS_RIGHT), NAMED(SS_ICON), NAMED(SS_BLACKFRAME), NAMED(SS_GRAYFRAME), NAMED(SS_SIMPLE),
    NAMED(SS_LEFTNOWORDWRAP), NAMED(SS_OWNERDRAW), NAMED(SS_BITMAP), NAMED(SS_ETCHEDHORZ), NAMED(SS_ETCHEDFRAME),
    NAMED(SS_NOPREFIX), NAMED(SS_NOTIFY), NAMED(SS_CENTERIMAGE), NAMED(SS_SUNKEN), NAMED(SS_ENDELLIPSIS),
    NAMED(LBS_NOTIFY), NAMED(LBS_SORT), NAMED(LBS_OWNERDRAWFIXED), NAMED(LBS_OWNERDRAWVARIABLE), NAMED(LBS_HASSTRINGS),
    NAMED(LBS_NOINTEGRALHEIGHT), NAMED(LBS_EXTENDEDSEL), NAMED(LBS_STANDARD),
    NAMED(CBS_DROPDOWN), NAMED(CBS_DROPDOWNLIST), NAMED(CBS_OWNERDRAWFIXED), NAMED(CBS_OWNERDRAWVARIABLE), NAMED(CBS_AUTOHSCROLL),
    NAMED(CBS_HASSTRINGS),
    NAMED(SBS_HORZ), NAMED(SBS_VERT), NAMED(TBS_AUTOTICKS),
    NAMED(UDS_SETBUDDYINT), NAMED(UDS_ALIGNRIGHT), NAMED(UDS_AUTOBUDDY), NAMED(UDS_ARROWKEYS),
    NAMED(PBS_SMOOTH),
    NAMED(DTS_UPDOWN), NAMED(DTS_SHOWNONE), NAMED(DTS_TIMEFORMAT), Name { "DTS_RIGHTALIGN", 0 },
    NAMED(LVS_ICON), NAMED(LVS_REPORT), NAMED(LVS_SINGLESEL), NAMED(LVS_SHOWSELALWAYS), NAMED(LVS_SORTASCENDING),
    NAMED(LVS_NOCOLUMNHEADER), NAMED(LVS_NOSORTHEADER),
    Name { "LVS_SHAREIMAGELISTS", 0 }, Name { "LVS_ALIGNLEFT", 0 },
    NAMED(TVS_HASBUTTONS), NAMED(TVS_HASLINES), NAMED(TVS_LINESATROOT), NAMED(TVS_SHOWSELALWAYS), NAMED(TVS_CHECKBOXES),
    NAMED(TVS_FULLROWSELECT), Name { "TVS_DISABLEDRAGDROP", 0 },
    NAMED(TCS_BOTTOM), NAMED(TCS_BUTTONS),
    NAMED(TBSTYLE_TOOLTIPS), NAMED(TBSTYLE_WRAPABLE), NAMED(TBSTYLE_FLAT), NAMED(TBSTYLE_LIST),
    NAMED(IDOK), NAMED(IDCANCEL), NAMED(IDABORT), NAMED(IDRETRY), NAMED(IDIGNORE), NAMED(IDYES), NAMED(IDNO),
    Name { "IDC_STATIC", 0xFFFFFFFF }, Name { "IDHELP", 9 }, Name { "IDI_ICON", 0 },
};

// A statement with a name of its own for its control. The order is: text (where it has one), id, place, styles.
struct Statement
{
    const char* name;
    const char* className;
    std::uint32_t style;
    // False where the id follows the statement's name at once, as with EDITTEXT.
    bool hasText = true;
};
// These styles are there before any that the line adds, so "NOT WS_TABSTOP" can take one away
// again. ReadControl adds WS_CHILD and WS_VISIBLE to all of them.
constexpr Statement Statements[] = {
    { "LTEXT", "Static", SS_LEFT | WS_GROUP }, { "CTEXT", "Static", SS_CENTER | WS_GROUP }, { "RTEXT", "Static", SS_RIGHT | WS_GROUP },
    { "PUSHBUTTON", "Button", BS_PUSHBUTTON | WS_TABSTOP }, { "DEFPUSHBUTTON", "Button", BS_DEFPUSHBUTTON | WS_TABSTOP },
    { "CHECKBOX", "Button", BS_CHECKBOX | WS_TABSTOP }, { "AUTOCHECKBOX", "Button", BS_AUTOCHECKBOX | WS_TABSTOP },
    { "STATE3", "Button", BS_3STATE | WS_TABSTOP }, { "AUTO3STATE", "Button", BS_AUTO3STATE | WS_TABSTOP },
    { "RADIOBUTTON", "Button", BS_RADIOBUTTON }, { "AUTORADIOBUTTON", "Button", BS_AUTORADIOBUTTON },
    { "GROUPBOX", "Button", BS_GROUPBOX }, { "ICON", "Static", SS_ICON },
    { "EDITTEXT", "Edit", ES_LEFT | WS_BORDER | WS_TABSTOP, false }, { "LISTBOX", "ListBox", LBS_NOTIFY | WS_BORDER | WS_TABSTOP, false },
    { "COMBOBOX", "ComboBox", WS_TABSTOP, false }, { "SCROLLBAR", "ScrollBar", SBS_HORZ, false },
};

// Thrown by Reader and Parser where the text can't be understood. Parser::Try catches it and adds
// file and line.
struct Fault
{
    std::string text;
};

struct Token
{
    enum Kind { End, Word, Number, String, Sign } kind = End;
    std::string text; // GBK
    // Counts only where the kind is Number.
    std::int64_t number = 0;
    int line = 1;
    // Line breaks matter in two places: reading goes on at such a token after a fault, and the
    // marks of a menu entry end before it.
    bool startsLine = false;
};

// Cuts the text into tokens and holds one of them ahead, so the parser can look at Now() before it
// decides to take it. The text isn't copied and must outlive the reader.
class Reader
{
public:
    explicit Reader(std::string_view utf8) : m_text(utf8)
    {
        // The byte order mark would otherwise come out as signs before the first number.
        if (m_text.starts_with("\xEF\xBB\xBF"))
            m_text.remove_prefix(3);
        Next();
    }

    const Token& Now() const { return m_now; }
    // Only for bare words: "END" in quotes is a String and closes nothing.
    bool Is(std::string_view word) const { return m_now.kind == Token::Word && text::EqualNoCase(m_now.text, word); }
    bool IsSign(char sign) const { return m_now.kind == Token::Sign && m_now.text[0] == sign; }

    Token Take()
    {
        Token taken = std::move(m_now);
        Next();
        return taken;
    }
    // The token is consumed only where it matches; otherwise the reader stays where it is and the
    // next alternative can be tried.
    bool TakeWord(std::string_view word) { return Is(word) && (Next(), true); }
    bool TakeSign(char sign) { return IsSign(sign) && (Next(), true); }
    void WantSign(char sign)
    {
        if (!TakeSign(sign))
            throw Fault { text::Format("'%c' expected before %s", sign, Shown().c_str()) };
    }
    std::string TakeString()
    {
        if (m_now.kind != Token::String)
            throw Fault { "a text in quotes expected before " + Shown() };
        std::string all = Take().text;
        while (m_now.kind == Token::String) // pieces beside each other are one text
            all += Take().text;
        return all;
    }
    std::string Shown() const { return m_now.kind == Token::End ? "the end of the file" : "\"" + m_now.text + "\""; }
    void SkipLine()
    {
        // Moves at least one token, even from the start of a line, so a loop around it always gets
        // on.
        do
            Next();
        while (m_now.kind != Token::End && !m_now.startsLine);
    }

private:
    static bool IsWordByte(char byte) { return std::isalnum(static_cast<unsigned char>(byte)) || byte == '_'; }

    // Up to the next token; true when a line ended on the way.
    bool SkipBlanks()
    {
        // The start of the text counts as the start of a line, so a # line may also come first.
        bool newLine = m_at == 0;
        while (m_at < m_text.size()) {
            const std::string_view rest = m_text.substr(m_at);
            // Lines with // or # are skipped up to their line break, not past it, so that it is
            // counted here.
            if (rest[0] == '\n') {
                newLine = true;
                ++m_line;
                ++m_at;
            } else if (rest.starts_with("//") || (rest[0] == '#' && newLine)) // includes and the like say nothing here
                m_at = std::min(m_text.find('\n', m_at), m_text.size());
            else if (rest.starts_with("/*")) {
                const size_t end = std::min(m_text.find("*/", m_at + 2), m_text.size() - 2) + 2;
                // Breaks inside the comment count for the line numbers but don't set newLine: what
                // follows the closing mark still belongs to the line on which the comment began.
                m_line += static_cast<int>(std::count(
                    m_text.begin() + static_cast<std::ptrdiff_t>(m_at), m_text.begin() + static_cast<std::ptrdiff_t>(end), '\n'));
                m_at = end;
            } else if (std::isspace(static_cast<unsigned char>(rest[0])))
                ++m_at;
            else
                break;
        }
        return newLine;
    }

    void Next()
    {
        // Clears what the last token left; at the end of the text the kind stays End, however
        // often this is called.
        m_now = {};
        m_now.startsLine = SkipBlanks();
        m_now.line = m_line;
        if (m_at >= m_text.size())
            return;
        const char first = m_text[m_at];
        if (first == '"')
            return ReadString();
        size_t end = m_at + 1;
        // A minus belongs to the number only directly before a digit: "-1" is one token, while "-
        // 1" is a sign and a number.
        const bool isNegative = first == '-' && end < m_text.size() && std::isdigit(static_cast<unsigned char>(m_text[end]));
        if (!IsWordByte(first) && !isNegative)
            m_now.kind = Token::Sign;
        else
            while (end < m_text.size() && IsWordByte(m_text[end]))
                ++end;
        std::string_view word = m_text.substr(m_at, end - m_at);
        m_at = end;
        m_now.text = word;
        if (m_now.kind == Token::Sign)
            return;
        m_now.kind = Token::Word;
        if (!std::isdigit(static_cast<unsigned char>(first)) && !isNegative)
            return;
        m_now.kind = Token::Number;
        // from_chars knows neither the prefix nor the L, so both are cut off: "0x50L" is read as
        // 50 to the base 16, which is 80. The token's text keeps the full spelling.
        const bool isHex = word.starts_with("0x") || word.starts_with("0X");
        if (isHex)
            word.remove_prefix(2);
        if (word.ends_with('L'))
            word.remove_suffix(1);
        const auto [stop, error] = std::from_chars(word.data(), word.data() + word.size(), m_now.number, isHex ? 16 : 10);
        // Something like "12ab", or a number too large for 64 bits, remains a word. Where a value
        // is wanted it is then reported as an unknown name.
        if (error != std::errc() || stop != word.data() + word.size())
            m_now.kind = Token::Word;
    }

    // The bytes are gathered as UTF-8 and converted at the end. In UTF-8 a quote or backslash byte
    // is never part of a longer character, whereas the second byte of a GBK character can be a
    // backslash.
    void ReadString()
    {
        std::string utf8;
        for (++m_at; m_at < m_text.size(); ++m_at) {
            const char byte = m_text[m_at];
            const char next = m_at + 1 < m_text.size() ? m_text[m_at + 1] : '\0';
            // The break itself isn't consumed, so the next token still starts a line. What was
            // gathered so far becomes the text.
            if (byte == '\n')
                break; // the closing quote is missing
            if (byte == '"' && next != '"') {
                ++m_at;
                break;
            }
            // A doubled quote stands for one: the second is stepped over here and the first is
            // added below, so "a""b" gives a"b.
            if (byte == '"')
                ++m_at;
            else if (byte == '\\' && next) {
                ++m_at;
                // Behind a backslash, n, t and r become control characters; other characters stand
                // for themselves, so two backslashes give one.
                utf8 += next == 'n' ? '\n' : next == 't' ? '\t' : next == 'r' ? '\r' : next;
                continue;
            }
            utf8 += byte;
        }
        m_now.kind = Token::String;
        m_now.text = text::FromUtf8(utf8);
    }

    std::string_view m_text;
    size_t m_at = 0;
    int m_line = 1;
    Token m_now;
};

// Reads a whole file in one pass: Run calls ReadPiece for each template, which goes on to
// ReadDialog or ReadMenu. A template is added to m_out only once it has been read to its end, so a
// fault outside a dialog's controls drops the whole template and leaves a line in the problems.
class Parser
{
public:
    Parser(std::string_view file, std::string_view utf8) : m_file(file), m_in(utf8) {}

    templates::Contents Run()
    {
        // After a fault the next template is looked for at a line that begins with a number, as
        // templates do.
        while (m_in.Now().kind != Token::End)
            Try([this] { ReadPiece(); }, [this] { return m_in.Now().startsLine && m_in.Now().kind == Token::Number; });
        return std::move(m_out);
    }

private:
    // After a fault reading goes on where the next sound part may begin.
    template <typename Read, typename IsNext>
    void Try(Read read, IsNext isNext)
    {
        // Remembered before reading, so the message names the line where the part began, even if
        // the fault shows only further down.
        const int line = m_in.Now().line;
        try {
            read();
        } catch (const Fault& fault) {
            m_out.problems.push_back(text::Format("%s(%d): %s", m_file.c_str(), line, fault.text.c_str()));
            // The current token is tested first: if something is missing at the end of a line, the
            // fault shows at the start of the next one, which must not be skipped.
            while (m_in.Now().kind != Token::End && !isNext())
                m_in.SkipLine();
        }
    }

    std::uint32_t Value()
    {
        const Token token = m_in.Take();
        // A negative number wraps round here, and Number() turns it back: -1 becomes 0xFFFFFFFF
        // and then -1 again, the same id that IDC_STATIC gives.
        if (token.kind == Token::Number)
            return static_cast<std::uint32_t>(token.number);
        for (const Name& name : StyleNames)
            if (token.kind == Token::Word && token.text == name.name)
                return name.value;
        throw Fault { "unknown name \"" + token.text + "\"" };
    }
    int Number() { return static_cast<int>(Value()); }
    int Id()
    {
        // Controls without an id of their own may say 65535.
        const int id = Number();
        return id == 0xFFFF ? -1 : id;
    }

    // "A | B | NOT C" on top of what is there anyway.
    std::uint32_t Styles(std::uint32_t styles)
    {
        // Works from left to right. Starting from WS_CHILD | WS_VISIBLE, "WS_BORDER | NOT
        // WS_VISIBLE" leaves WS_CHILD | WS_BORDER.
        do {
            const bool isNot = m_in.TakeWord("NOT");
            const std::uint32_t value = Value();
            styles = isNot ? styles & ~value : styles | value;
        } while (m_in.TakeSign('|'));
        return styles;
    }
    CRect Place()
    {
        const int x = Number();
        m_in.WantSign(',');
        const int y = Number();
        m_in.WantSign(',');
        const int width = Number();
        m_in.WantSign(',');
        // The file gives width and height, the rectangle wants right and bottom: "7, 10, 50, 14"
        // becomes 7, 10, 57, 24. The units of the file are kept.
        return { x, y, x + width, y + Number() };
    }
    bool TakeBegin() { return m_in.TakeWord("BEGIN") || m_in.TakeSign('{'); }
    bool IsEnd() const { return m_in.Is("END") || m_in.IsSign('}'); }

    void ReadPiece()
    {
        // Taking a token first also makes sure that Run gets on after a fault.
        const Token id = m_in.Take();
        if (id.kind != Token::Number)
            throw Fault { "a template begins with its number, not with \"" + id.text + "\"" };
        const int number = static_cast<int>(id.number);
        if (m_in.TakeWord("DIALOG") || m_in.TakeWord("DIALOGEX"))
            return ReadDialog(number, id.line);
        if (m_in.TakeWord("MENU") || m_in.TakeWord("MENUEX")) {
            if (!TakeBegin())
                throw Fault { "BEGIN expected before " + m_in.Shown() };
            CMenu menu;
            // A fault inside leaves through here, so a menu is kept whole or not at all.
            ReadMenu(menu);
            m_out.menus.emplace_back(number, std::move(menu));
            return;
        }
        throw Fault { "DIALOG or MENU expected before " + m_in.Shown() };
    }

    // ---- Dialogs

    void ReadDialog(int id, int line)
    {
        DialogTemplate dialog;
        dialog.id = id;
        // File and line stay with the dialog for the messages that Read writes later.
        dialog.file = m_file;
        dialog.line = line;
        while (m_in.Now().kind == Token::Word) // DISCARDABLE and its like
            m_in.Take();
        dialog.rect = Place();
        // Holds only where the head has no STYLE line; ReadHead starts that from 0 and so replaces
        // all of this.
        dialog.style = WS_POPUP | WS_BORDER | WS_SYSMENU;
        // ReadHead throws at a word that it doesn't know and also at the end of the file, so a
        // missing BEGIN can't keep this loop going.
        while (!TakeBegin())
            ReadHead(dialog);
        // Only after the whole head, since CAPTION and STYLE may come in either order.
        if (!dialog.caption.empty() && !(dialog.style & WS_CHILD))
            dialog.style |= WS_CAPTION;
        while (!IsEnd()) {
            // Must be thrown outside the inner Try. That would catch it, find nothing left to skip
            // and return, and this loop would never end.
            if (m_in.Now().kind == Token::End)
                throw Fault { text::Format("dialog %d has no END", id) };
            // A bad control costs only itself: it isn't added, and reading goes on at the next
            // line within the same dialog.
            Try([&] { ReadControl(dialog); }, [this] { return m_in.Now().startsLine; });
        }
        m_in.Take();
        m_out.dialogs.push_back(std::move(dialog));
    }

    void ReadHead(DialogTemplate& dialog)
    {
        const Token word = m_in.Take();
        if (text::EqualNoCase(word.text, "STYLE"))
            dialog.style = Styles(0);
        else if (text::EqualNoCase(word.text, "EXSTYLE"))
            dialog.exStyle = Styles(0);
        else if (text::EqualNoCase(word.text, "CAPTION"))
            dialog.caption = m_in.TakeString();
        else if (text::EqualNoCase(word.text, "MENU"))
            dialog.menu = Number();
        else if (text::EqualNoCase(word.text, "FONT")) {
            dialog.fontPoints = Number();
            m_in.WantSign(',');
            dialog.fontFace = m_in.TakeString();
            // Further values behind the name of the font are read, so that they are no fault, and
            // dropped.
            while (m_in.TakeSign(','))
                Number();
        } else
            throw Fault { "unknown line \"" + word.text + "\" in the head of a dialog" };
    }

    void ReadControl(DialogTemplate& dialog)
    {
        const Token word = m_in.Take();
        ControlTemplate control;
        control.line = word.line;
        if (text::EqualNoCase(word.text, "CONTROL")) {
            control.text = TakeText();
            m_in.WantSign(',');
            control.id = Id();
            m_in.WantSign(',');
            // The class may stand in quotes or as a bare word.
            control.className = m_in.Now().kind == Token::String ? m_in.TakeString() : m_in.Take().text;
            m_in.WantSign(',');
            // CONTROL has its styles before the place; the statements with names of their own have
            // them behind it.
            control.style = Styles(WS_CHILD | WS_VISIBLE);
            m_in.WantSign(',');
            control.rect = Place();
            if (m_in.TakeSign(','))
                control.exStyle = Styles(0);
            dialog.controls.push_back(std::move(control));
            return;
        }
        const auto* statement = std::find_if(
            std::begin(Statements), std::end(Statements), [&](const Statement& one) { return text::EqualNoCase(word.text, one.name); });
        if (statement == std::end(Statements))
            throw Fault { "unknown control \"" + word.text + "\"" };
        control.className = statement->className;
        if (statement->hasText) {
            control.text = TakeText();
            m_in.WantSign(',');
        }
        control.id = Id();
        m_in.WantSign(',');
        control.rect = Place();
        control.style = statement->style | WS_CHILD | WS_VISIBLE;
        // Both lists may be missing, but the extended styles can only come as the second one.
        if (m_in.TakeSign(','))
            control.style = Styles(control.style);
        if (m_in.TakeSign(','))
            control.exStyle = Styles(0);
        // The two lowest bits hold the kind of a combo box. Where the line names none, it becomes
        // a drop-down list. A box made with CONTROL has returned above and keeps its styles as
        // written.
        if (control.className == "ComboBox" && !(control.style & 3))
            control.style |= CBS_DROPDOWNLIST;
        dialog.controls.push_back(std::move(control));
    }

    // An icon is named by its number.
    std::string TakeText() { return m_in.Now().kind == Token::Number ? m_in.Take().text : m_in.TakeString(); }

    // ---- Menus

    void ReadMenu(CMenu& menu)
    {
        // The caller has taken BEGIN, and this takes the matching END, so each POPUP can call it
        // again for the level below. At the end of the file the token is neither of the known
        // words, and the fault ends all levels.
        while (!IsEnd()) {
            const Token word = m_in.Take();
            if (text::EqualNoCase(word.text, "POPUP")) {
                const std::string title = m_in.TakeString();
                const unsigned flags = MenuFlags();
                if (!TakeBegin())
                    throw Fault { "BEGIN expected before " + m_in.Shown() };
                CMenu below;
                ReadMenu(below);
                menu.AppendMenu(flags, std::move(below), title);
            } else if (!text::EqualNoCase(word.text, "MENUITEM"))
                throw Fault { "MENUITEM, POPUP or END expected instead of \"" + word.text + "\"" };
            else if (m_in.TakeWord("SEPARATOR"))
                menu.AppendMenu(MF_SEPARATOR);
            else {
                // Title, id and marks are read in steps of their own, because the order in which a
                // call's arguments are evaluated isn't fixed.
                const std::string title = m_in.TakeString();
                m_in.WantSign(',');
                const int id = Number();
                menu.AppendMenu(MenuFlags(), id, title);
            }
        }
        m_in.Take();
    }

    unsigned MenuFlags()
    {
        static constexpr std::pair<const char*, unsigned> names[] = { { "CHECKED", MF_CHECKED }, { "GRAYED", MF_GRAYED },
            { "INACTIVE", MF_DISABLED }, { "MENUBREAK", MF_MENUBREAK }, { "MENUBARBREAK", MF_MENUBARBREAK }, { "DEFAULT", MF_DEFAULT },
            { "HELP", 0 } };
        unsigned flags = 0;
        // Marks may stand with or without commas: ", CHECKED, GRAYED" and "CHECKED GRAYED" give
        // the same flags. Without a comma, a word on a new line is the next entry, and BEGIN opens
        // the popup.
        while (m_in.TakeSign(',') || (m_in.Now().kind == Token::Word && !m_in.Now().startsLine && !m_in.Is("BEGIN"))) {
            const Token word = m_in.Take();
            const auto* found =
                std::find_if(std::begin(names), std::end(names), [&](const auto& one) { return text::EqualNoCase(one.first, word.text); });
            if (found == std::end(names))
                throw Fault { "unknown mark \"" + word.text + "\" of a menu entry" };
            flags |= found->second;
        }
        return flags;
    }

    std::string m_file;
    Reader m_in;
    templates::Contents m_out;
};

// ---- All files of the program and of the libraries that it has loaded

// The program or the library in which an address lies. Each numbers its templates for itself.
using Owner = const void*;

// All addresses within one loaded program or library give the same base address, which makes it
// usable as a key. Null where dladdr finds none.
Owner OwnerOf(const void* address)
{
    Dl_info found {};
    return dladdr(address, &found) ? found.dli_fbase : nullptr;
}

struct File
{
    const char* name;
    const char* text;
};

// The same number in two libraries makes two entries. The nodes of a map don't move when others
// are added, which keeps pointers to the templates good.
template <typename Template>
using ByOwner = std::map<Owner, std::map<int, Template>>;

struct Store
{
    std::mutex guard; // a worker may load a library
    // Filled by the constructor of Source and emptied by All.
    std::vector<File> unread;
    ByOwner<DialogTemplate> dialogs;
    ByOwner<CMenu> menus;
    std::vector<std::string> problems;
};

// Made at the first call, so a Source that is constructed before main finds it ready, whatever the
// order of construction.
Store& TheStore()
{
    static Store store;
    return store;
}

void Read(const File& file, Store& store)
{
    // The address of the text itself tells whose file it is, so the text has to lie in the data of
    // its program or library.
    const Owner owner = OwnerOf(file.text);
    templates::Contents contents = templates::Parse(file.name, file.text);
    std::vector<std::string>& problems = contents.problems;
    for (DialogTemplate& dialog : contents.dialogs) {
        // An unknown class is only reported; the dialog is stored all the same.
        for (const ControlTemplate& control : dialog.controls)
            if (!IsWindowClass(control.className))
                problems.push_back(text::Format(
                    "%s(%d): unknown control class \"%s\" in dialog %d", file.name, control.line, control.className.c_str(), dialog.id));
        // Kept for the message, since the dialog may be moved from in the next step.
        const int line = dialog.line;
        const auto [place, isNew] = store.dialogs[owner].try_emplace(dialog.id, std::move(dialog));
        // try_emplace leaves an existing entry alone: the first dialog with a number stays, and
        // the later one is dropped and reported.
        if (!isNew)
            problems.push_back(
                text::Format("%s(%d): dialog %d is there already, in %s", file.name, line, place->first, place->second.file.c_str()));
    }
    for (auto& [id, menu] : contents.menus)
        if (!store.menus[owner].try_emplace(id, std::move(menu)).second)
            problems.push_back(text::Format("%s: menu %d is there already", file.name, id));
    for (std::string& problem : problems) {
        // Texts are GBK inside the program, but the error output gets UTF-8.
        std::fprintf(stderr, "%s\n", text::ToUtf8(problem).c_str());
        store.problems.push_back(std::move(problem));
    }
}

// A file is read when the next template is asked for. What was read stays where it is, so pointers to it hold.
const Store& All()
{
    Store& store = TheStore();
    std::unique_lock lock(store.guard);
    // Taking the list and leaving an empty one under the lock hands each file to just one caller.
    // A library loaded meanwhile adds to the new list, which the next call reads.
    const std::vector<File> files = std::exchange(store.unread, {});
    lock.unlock();
    for (const File& file : files)
        Read(file, store);
    return store;
}

// Looks first for the template of the asker's own library, then for the program's, then for the
// first in the order of the map. Null where nobody has the number.
template <typename Template>
const Template* Find(const ByOwner<Template>& all, int id, const void* asker)
{
    // AT_PHDR is the address of the program's own headers in memory, so its owner is the main
    // program and not a library.
    static const Owner program = OwnerOf(reinterpret_cast<const void*>(getauxval(AT_PHDR)));
    const Owner askersOwner = OwnerOf(asker);
    const Template* best = nullptr;
    for (const auto& [owner, templates] : all) {
        const auto found = templates.find(id);
        if (found == templates.end())
            continue;
        if (owner == askersOwner)
            return &found->second;
        // The first find is kept as a last resort and gives way to the program's. The loop goes
        // on, because the asker's own may still come.
        if (!best || owner == program)
            best = &found->second;
    }
    return best;
}

template <typename Template>
std::vector<int> Ids(const ByOwner<Template>& all)
{
    // A number that several owners use appears once, and the result is in ascending order.
    std::set<int> ids;
    for (const auto& [owner, templates] : all)
        for (const auto& [id, one] : templates)
            ids.insert(id);
    return { ids.begin(), ids.end() };
}

} // namespace

namespace templates
{

Contents Parse(std::string_view file, std::string_view utf8) { return Parser(file, utf8).Run(); }

Source::Source(const char* file, const char* text)
{
    // Only the two pointers are noted, so registering costs little, and name and text must stay
    // valid until All reads them.
    const std::lock_guard lock(TheStore().guard);
    TheStore().unread.push_back({ file, text });
}

const DialogTemplate* FindDialog(int id, const void* asker) { return Find(All().dialogs, id, asker); }

const CMenu* FindMenu(int id, const void* asker) { return Find(All().menus, id, asker); }

std::vector<int> DialogIds() { return Ids(All().dialogs); }

std::vector<int> MenuIds() { return Ids(All().menus); }

std::string_view DialogFile(int id)
{
    const DialogTemplate* found = FindDialog(id);
    // The view points into the stored dialog, which stays in place; it is empty for an unknown
    // number.
    return found ? std::string_view(found->file) : std::string_view();
}

// All() first reads the files that still wait, so their problems are included.
std::vector<std::string> Problems() { return All().problems; }

} // namespace templates
