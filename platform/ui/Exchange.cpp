// Values between the controls of a dialog and the members of its class.

#include "platform/ui/Dialog.h"
#include "platform/ui/native/ControlParts.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <array>
#include <charconv>
#include <limits>

namespace
{

// Thrown by Fail to leave DoDataExchange at once, and caught in UpdateData. It carries nothing,
// since a message has been shown by then.
struct ExchangeFailed
{};

constexpr char WantsInteger[] = "请输入一个整数。";
constexpr char WantsNumber[] = "请输入一个数字。";

} // namespace

// Runs DoDataExchange in one direction; false without a window or after Fail. Nothing is rolled
// back: members exchanged before the failing one keep their new values.
bool CWnd::UpdateData(bool save)
{
    if (!m_hWnd)
        return false;
    CDataExchange exchange(this, save);
    SilentExchange quiet(save ? 0 : m_hWnd);
    try {
        DoDataExchange(&exchange);
        return true;
    } catch (const ExchangeFailed&) {
        return false;
    }
}

// A control that the template lacks is a mistake of the program: said once in the log, the rest works.
CWnd* CDataExchange::PrepareCtrl(int id)
{
    // Remembered even when null, so that a check after a missing control doesn't act on the one
    // before it.
    m_last = m_pDlgWnd->GetDlgItem(id);
    m_lastIsEdit = false;
    if (!m_last)
        std::fprintf(stderr, "dialog \"%s\" has no control %d\n", text::ToUtf8(m_pDlgWnd->GetWindowText()).c_str(), id);
    return m_last;
}

CWnd* CDataExchange::PrepareEditCtrl(int id)
{
    CWnd* control = PrepareCtrl(id);
    m_lastIsEdit = control != nullptr;
    return control;
}

void CDataExchange::LimitLast(int bytes)
{
    // DDX_Text serves combo boxes as well, and these know the limit by another message.
    if (m_last && m_lastIsEdit)
        m_last->SendMessage(
            text::EqualNoCase(m_last->GetClassName(), "ComboBox") ? std::uint32_t { CB_LIMITTEXT } : std::uint32_t { EM_LIMITTEXT },
            static_cast<WPARAM>(bytes));
}

void CDataExchange::Fail()
{
    // All this must happen before the throw. Selecting the whole text lets the user type over it.
    if (m_last) {
        m_last->SetFocus();
        if (m_lastIsEdit)
            m_last->SendMessage(EM_SETSEL, 0, -1);
    }
    throw ExchangeFailed();
}

void CDataExchange::Fail(std::string_view message)
{
    // With the control still to see which one is meant.
    if (m_last)
        m_last->SetFocus();
    // The box takes the focus while it is open, so Fail sets it once more and selects the text.
    m_pDlgWnd->MessageBox(message, {}, MB_ICONWARNING);
    Fail();
}

// ---- Controls and texts

void DDX_Control(CDataExchange* exchange, int id, CWnd& control)
{
    // Exchanges run again and again: an object that has its window is passed over. PrepareCtrl
    // isn't called then either, so the control last prepared stays the one before.
    if (!control.m_hWnd && exchange->PrepareCtrl(id))
        control.SubclassDlgItem(id, exchange->m_pDlgWnd);
}

void DDX_Text(CDataExchange* exchange, int id, std::string& value)
{
    CWnd* edit = exchange->PrepareEditCtrl(id);
    if (!edit)
        return;
    if (exchange->m_bSaveAndValidate)
        value = edit->GetWindowText();
    else if (edit->GetWindowText() != value)
        edit->SetWindowText(value);
}

namespace
{

// Blanks around the number are fine, anything else beside it is not.
template <typename Number>
bool ReadNumber(std::string_view typed, Number* value)
{
    typed = text::Trim(typed);
    // from_chars takes a minus but no plus.
    if (typed.starts_with('+'))
        typed.remove_prefix(1);
    // The number must reach to the end: "12a" stops after two characters and fails, as does an
    // empty text.
    const auto [stop, error] = std::from_chars(typed.data(), typed.data() + typed.size(), *value);
    return error == std::errc() && stop == typed.data() + typed.size();
}

std::string ShowNumber(std::int64_t value) { return std::to_string(value); }
// Fifteen digits show 0.1 as 0.1; seventeen would give 0.10000000000000001.
std::string ShowNumber(double value) { return text::Format("%.15g", value); }

// The shortest that is read back as the same number.
std::string ShowNumber(float value)
{
    // Without exponent the largest float has 39 digits and the smallest 45 places after the point,
    // so 64 characters are enough.
    std::array<char, 64> digits;
    return { digits.data(), std::to_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed).ptr };
}

// Wide is the type that is read and shown, Number that of the member. Whole numbers go through 64
// bits: 3000000000 is read in full, then refused for an int and taken for an unsigned.
template <typename Wide, typename Number>
void ExchangeNumber(CDataExchange* exchange, int id, Number& value, const char* complaint)
{
    CWnd* edit = exchange->PrepareEditCtrl(id);
    if (!edit)
        return;
    if (!exchange->m_bSaveAndValidate)
        return edit->SetWindowText(ShowNumber(static_cast<Wide>(value)));
    Wide read = 0;
    if (!ReadNumber(edit->GetWindowText(), &read))
        exchange->Fail(complaint);
    // Floating types need no such check: from_chars itself refuses 1e50 for a float.
    if constexpr (std::is_integral_v<Number>)
        if (read < static_cast<Wide>(std::numeric_limits<Number>::min()) || read > static_cast<Wide>(std::numeric_limits<Number>::max()))
            exchange->Fail(complaint);
    // Fail doesn't return, so a text that can't be read leaves the member as it was.
    value = static_cast<Number>(read);
}

} // namespace

void DDX_Text(CDataExchange* exchange, int id, int& value) { ExchangeNumber<std::int64_t>(exchange, id, value, WantsInteger); }
void DDX_Text(CDataExchange* exchange, int id, unsigned& value) { ExchangeNumber<std::int64_t>(exchange, id, value, WantsInteger); }
void DDX_Text(CDataExchange* exchange, int id, float& value) { ExchangeNumber<float>(exchange, id, value, WantsNumber); }
void DDX_Text(CDataExchange* exchange, int id, double& value) { ExchangeNumber<double>(exchange, id, value, WantsNumber); }

// ---- Choices

void DDX_Check(CDataExchange* exchange, int id, int& value)
{
    CWnd* button = exchange->PrepareCtrl(id);
    if (!button)
        return;
    // 2 is the third state of a check box. Other values are brought into range: -1 clears it, 5
    // gives 2.
    if (exchange->m_bSaveAndValidate)
        value = static_cast<int>(button->SendMessage(BM_GETCHECK));
    else
        button->SendMessage(BM_SETCHECK, static_cast<WPARAM>(std::clamp(value, 0, 2)));
}

void DDX_Check(CDataExchange* exchange, int id, bool& value)
{
    // The third state is saved as true. Without the control the value comes back unchanged.
    int check = value;
    DDX_Check(exchange, id, check);
    value = check != 0;
}

void DDX_Radio(CDataExchange* exchange, int id, int& value)
{
    CWnd* first = exchange->PrepareCtrl(id);
    // Stays -1 when no button is checked, and also when the first one is missing.
    if (exchange->m_bSaveAndValidate)
        value = -1;
    int index = 0;
    // The group ends before the next control with WS_GROUP. The first button usually has that
    // style itself and is therefore exempt.
    for (CWnd* one = first; one && (one == first || !(one->GetStyle() & WS_GROUP)); one = one->GetNextSibling()) {
        const std::uint32_t kind = one->GetStyle() & BS_TYPEMASK;
        // Other controls in the group don't count: button, label, button have the indexes 0 and 1.
        if (!text::EqualNoCase(one->GetClassName(), "Button") || (kind != BS_RADIOBUTTON && kind != BS_AUTORADIOBUTTON))
            continue;
        // Each button is set or cleared, so -1 leaves none checked.
        if (!exchange->m_bSaveAndValidate)
            one->SendMessage(BM_SETCHECK, index == value);
        else if (one->SendMessage(BM_GETCHECK))
            value = index;
        ++index;
    }
}

void DDX_CBIndex(CDataExchange* exchange, int id, int& value)
{
    CWnd* combo = exchange->PrepareCtrl(id);
    if (!combo)
        return;
    // -1 stands for no choice in both directions.
    if (exchange->m_bSaveAndValidate)
        value = static_cast<int>(combo->SendMessage(CB_GETCURSEL));
    else
        combo->SendMessage(CB_SETCURSEL, static_cast<WPARAM>(value));
}

// ---- Checks

void DDV_MaxChars(CDataExchange* exchange, std::string_view value, int bytes)
{
    // Counted in bytes: a character of two bytes uses up two.
    if (!exchange->m_bSaveAndValidate)
        exchange->LimitLast(bytes);
    else if (value.size() > static_cast<size_t>(std::max(0, bytes)))
        exchange->Fail(text::Format("最多只能输入 %d 个字符。", bytes));
}

template <typename Number>
static void CheckRange(CDataExchange* exchange, Number value, Number minimum, Number maximum, const char* kind)
{
    // Put as a negation so that "nan", which from_chars accepts, is refused: its comparisons are
    // false. The member already holds the refused number by now, so callers must heed the false of
    // UpdateData.
    if (exchange->m_bSaveAndValidate && !(value >= minimum && value <= maximum))
        exchange->Fail(text::Format("请输入 %s 到 %s 之间的%s。", ShowNumber(minimum).c_str(), ShowNumber(maximum).c_str(), kind));
}

void DDV_MinMaxInt(CDataExchange* exchange, int value, int minimum, int maximum)
{
    CheckRange<std::int64_t>(exchange, value, minimum, maximum, "整数");
}
void DDV_MinMaxUInt(CDataExchange* exchange, unsigned value, unsigned minimum, unsigned maximum)
{
    // In 64 bits a bound of 4294967295 is compared and shown as it is, not as -1.
    CheckRange<std::int64_t>(exchange, value, minimum, maximum, "整数");
}
void DDV_MinMaxDouble(CDataExchange* exchange, double value, double minimum, double maximum)
{
    CheckRange(exchange, value, minimum, maximum, "数字");
}
