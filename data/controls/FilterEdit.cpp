/*
 * Keeps unwanted characters out of an edit in two stages. Single keystrokes are tested before the
 * edit gets them; after any change the whole text is tested again, which catches pasted text and
 * double-byte characters. Both stages rest on the same test for single bytes, and m_filter selects
 * its rule.
 */
#include "data/controls/FilterEdit.h"

#include "platform/base/Text.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CFilterEdit>("CFilterEdit");

BEGIN_MESSAGE_MAP(CFilterEdit, CEdit)
    ON_WM_CHAR()
    ON_CONTROL_REFLECT_EX(EN_UPDATE, OnUpdate)
END_MESSAGE_MAP()

bool CFilterEdit::IsAllowed(int filter, char character)
{
    static constexpr std::string_view digits = "0123456789", letters = "abcdefABCDEF", punctuation = "~!@#$%^&*()_+|-=\\{}[]:;'<>?,\"";
    const bool isDigit = digits.find(character) != std::string_view::npos;
    switch (filter) {
    case FilterDigits: return isDigit;
    case FilterHexadecimal: return isDigit || letters.find(character) != std::string_view::npos;
    case FilterPlain:
    case FilterPointAndSlash:
    case FilterName:
        // The point and the slash are not in the punctuation list, so they are decided separately:
        // the point is barred only by FilterPlain, the slash allowed only by FilterPointAndSlash.
        return punctuation.find(character) == std::string_view::npos && (character != '.' || filter != FilterPlain)
            && (character != '/' || filter == FilterPointAndSlash);
    default: return true;
    }
}

std::string_view CFilterEdit::GetAllowedStart(int filter, std::string_view text)
{
    const bool isNumber = filter == FilterDigits || filter == FilterHexadecimal;
    size_t at = 0;
    while (at < text.size()) {
        const size_t bytes = text::CharBytes(text, at);
        // A character of two bytes is judged as a whole: number filters stop at it, the others let
        // it through. Its second byte must not be tested alone, as it may look like punctuation.
        if (bytes == 2 ? isNumber : !IsAllowed(filter, text[at]))
            break;
        at += bytes;
    }
    return text.substr(0, at);
}

// Unlike GetAllowedStart, this goes on after a barred character: with FilterDigits "12a3" becomes
// "123", not "12".
std::string CFilterEdit::KeepAllowed(int filter, std::string_view text)
{
    std::string kept;
    while (!text.empty()) {
        const std::string_view start = GetAllowedStart(filter, text);
        kept += start;
        text.remove_prefix(start.size());
        // Steps over the barred character by its full width, so that no half of one stays behind.
        text.remove_prefix(text.empty() ? 0 : text::CharBytes(text, 0));
    }
    return kept;
}

// Bytes of a Chinese character pass here; the correction of the whole text sees them together.
void CFilterEdit::OnChar(unsigned character, unsigned, unsigned)
{
    // Control characters such as Backspace must reach the edit too. A character that does not get
    // to Default is dropped.
    if (character < ' ' || character > '~' || IsAllowed(m_filter, static_cast<char>(character)))
        Default();
}

bool CFilterEdit::OnUpdate()
{
    const std::string whole = GetWindowText();
    const std::string_view allowed = GetAllowedStart(m_filter, whole);
    // A text that passes is left alone, so an update caused by SetWindowText below cannot start
    // another correction.
    if (allowed.size() != whole.size()) {
        int start, end;
        // Setting the text loses the caret, so the selection is read before and put back after.
        GetSel(start, end);
        SetWindowText(allowed);
        SetSel(start, end);
    }
    // False lets the parent receive the notification as well.
    return false;
}
