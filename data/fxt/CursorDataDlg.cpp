/*
 * Shows the figures of the bar at the cursor in a small window beside the chart. The host owns the
 * texts and sends WM_DATAWND_UPDATE after changing them; the window reads them through m_texts,
 * which must therefore outlive its use, and rewrites only what differs. The place comes from the
 * settings when the window is shown and goes back through KeepPlace. Most keys that arrive here
 * are handed on to the chart.
 */
#include "data/fxt/CursorDataDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/controls/GdiKit.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr CPoint usualPlace { 600, 500 }; // from the corner of the main window
constexpr int firstSignKey = 0xBA;        // punctuation

// The window's corner may lie this far outside the main window at the left and at the top, and must lie this far inside at the right
// and at the bottom.
constexpr CSize overhang { 40, 60 };

COLORREF ColorAgainst(const std::string& value, double reference)
{
    // Smaller differences count as level, so that rounding in the floating-point numbers gives no
    // colour. "10.05" against 10.00 is a rise; an empty value is level.
    constexpr double level = 0.0001;
    const double difference = value.empty() ? 0 : text::ToDouble(value) - reference;
    return g_scheme[difference > level ? SchemeGridRise : difference < -level ? SchemeGridFall : SchemeGridLevel];
}

std::string WithPercent(const std::string& value, const std::string& percent)
{
    // "0.15" with "1.50" becomes "0.15(1.50)"; without a percentage there are no brackets.
    return percent.empty() ? value : value + "(" + percent + ")";
}

} // namespace

BEGIN_MESSAGE_MAP(CCursorDataDlg, CDialog)
    ON_MESSAGE(WM_DATAWND_UPDATE, OnUpdate)
    ON_WM_NCHITTEST()
    ON_WM_SYSCOMMAND()
    ON_WM_ERASEBKGND()
    ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CCursorDataDlg::CCursorDataDlg(CWnd* host, int unitId, const BarTextRecord* texts)
    : CDialog(IDD, host), m_host(host), m_unitId(unitId), m_texts(texts)
{}

bool CCursorDataDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // The ids from TimeText to SharesText must follow each other without a gap, since the distance
    // from TimeText is the index in m_fields.
    for (int id = TimeText; id <= SharesText; ++id)
        m_fields[static_cast<size_t>(id - TimeText)].label.SubclassDlgItem(id, this);
    // With 1 the figures stay empty and the host's texts aren't read, but the background brush is
    // made and the labels are set.
    SendMessage(WM_DATAWND_UPDATE, 1);
    return false; // the keys stay with the chart
}

// ---- Place

void CCursorDataDlg::ShowAtKeptPlace(const CRect& chart)
{
    CRect main, own;
    m_host->GetTopLevelParent()->GetWindowRect(&main);
    GetWindowRect(&own);
    CPoint at { g_settings.infoWindowX, g_settings.infoWindowY };
    // For a main window from 0, 0 to 1000, 800, x must lie between -40 and 960 and y between -60
    // and 740, the limits themselves excluded.
    const bool isInside = at.x > main.left - overhang.cx && at.x < main.right - overhang.cx && at.y > main.top - overhang.cy
        && at.y < main.bottom - overhang.cy;
    // The usual place in the settings counts as no choice of the user's. It is then measured from
    // the main window's corner, and moved into the chart, or into the main window if the chart is
    // too small.
    if (!isInside || at == usualPlace) {
        const bool hasRoom = own.Width() <= chart.Width() && own.Height() <= chart.Height();
        at = MoveInto(hasRoom ? chart : main, { main.TopLeft() + usualPlace, own.Size() });
    }
    // The place after all corrections is remembered, so that KeepPlace can tell whether the window
    // was moved since.
    m_openedAt = MoveInto(GetWorkArea(m_host), { at, own.Size() }); // the main window may reach beyond the screen
    MoveWindow({ m_openedAt, own.Size() });
    ShowWindow(g_settings.infoWindowSmall ? SW_SHOWMINIMIZED : SW_SHOWNOACTIVATE);
    m_host->GetTopLevelParent()->SetActiveWindow(); // some desktops activate whatever opens
}

void CCursorDataDlg::KeepPlace() const
{
    if (!m_hWnd)
        return;
    // The normal rectangle holds the place also while the window is minimized. A place that was
    // only corrected on opening doesn't overwrite the kept one.
    if (const CPoint at = GetNormalRect().TopLeft(); at != m_openedAt) {
        g_settings.infoWindowX = at.x;
        g_settings.infoWindowY = at.y;
    }
    g_settings.infoWindowSmall = IsIconic();
}

// ---- Figures

void CCursorDataDlg::SetLastRows(const char* turnoverLabel, bool hasShares)
{
    // A null label empties the row's heading, and Fill then shows no "--" in that row.
    Put(TurnoverLabel, turnoverLabel ? turnoverLabel : "");
    Put(SharesLabel, hasShares ? "流通股" : "");
}

LRESULT CCursorDataDlg::OnUpdate(WPARAM isEmptied, LPARAM)
{
    // The brush is made at the first update and again when the scheme's background changes. The
    // whole window must then be repainted, since Put skips texts that stay the same.
    if (m_ground.m_hollow || m_ground.m_color != g_scheme[SchemeBackground]) {
        m_ground.CreateSolidBrush(g_scheme[SchemeBackground]);
        Invalidate();
    }
    Fill(isEmptied == 1 ? BarTextRecord() : *m_texts);
    return 0;
}

void CCursorDataDlg::Fill(const BarTextRecord& texts)
{
    if (GetWindowText() != texts.name)
        SetWindowText(texts.name);
    Put(TimeLabel, texts.isInterval ? "开始于" : "时间");
    Put(ValueLabel, texts.isInterval ? "结束于" : "数值");
    // Amount and open interest share one row; open interest takes it only when there is no amount.
    const bool isPosition = texts.amount.empty() && !texts.openInterest.empty();
    Put(AmountLabel, !isPosition ? "成交额" : texts.isOrderedVolume ? "订货量" : "持仓量");

    const double before = text::ToDouble(texts.previousClose);
    const auto ofPrice = [before](const std::string& price) {
        // The previous close is rounded to the decimals of the price. With 10.1234 before and
        // "10.12" now, both are 10.12 and the colour is level; unrounded, the difference of
        // -0.0034 would show a fall.
        const size_t point = price.find('.');
        const int decimals = point == std::string::npos ? 0 : static_cast<int>(price.size() - point - 1);
        const double asShown = text::ToDouble(FormatDecimals(before, decimals)); // an adjusted one has more of them
        // Without a positive previous close there is nothing to compare with, and the colour is
        // level.
        return before > 0 ? ColorAgainst(price, asShown) : g_scheme[SchemeGridLevel];
    };
    const COLORREF plain = g_scheme[SchemeText];
    Put(TimeText, texts.date, plain);
    Put(ValueText, texts.value, plain);
    Put(OpenText, WithPercent(texts.open, texts.openChange), ofPrice(texts.open));
    Put(HighText, texts.high, ofPrice(texts.high));
    Put(LowText, texts.low, ofPrice(texts.low));
    Put(CloseText, texts.close, ofPrice(texts.close));
    Put(VolumeText, texts.volume, g_scheme[SchemeGridVolume]);
    Put(AmountText, isPosition ? texts.openInterest : texts.amount, plain);
    // The sign is taken from the percentage, so an empty one leaves the change in the level
    // colour.
    Put(ChangeText, WithPercent(texts.change, texts.changePercent), ColorAgainst(texts.changePercent, 0));
    Put(RangeText, WithPercent(texts.range, texts.rangePercent), plain);
    const auto orUnknown = [&](int label, const std::string& value) {
        // The dashes need a close, so an emptied window stays blank, and a heading, so a row that
        // isn't in use does too.
        return value.empty() && !texts.close.empty() && !GetDlgItemText(label).empty() ? "--" : value;
    };
    Put(TurnoverText, orUnknown(TurnoverLabel, texts.turnover), plain);
    Put(SharesText, orUnknown(SharesLabel, texts.floatShares), plain);
}

// The cursor moves with the hand: what stays the same is not painted again.
void CCursorDataDlg::Put(int id, std::string_view shown)
{
    if (GetDlgItemText(id) != shown)
        SetDlgItemText(id, shown);
}

void CCursorDataDlg::Put(int id, std::string_view shown, COLORREF color)
{
    Put(id, shown);
    // Only ids from TimeText to SharesText may come here; headings have no place in m_fields and
    // go through the overload without a colour.
    Field& field = m_fields[static_cast<size_t>(id - TimeText)];
    // The exchange stores the new colour and compares the old one in a single step, so the label
    // is touched only on a change.
    if (std::exchange(field.color, color) != color)
        field.label.SetTextColor(color);
}

bool CCursorDataDlg::OnEraseBkgnd(CDC* dc)
{
    const CRect client = GetClientRect();
    dc->FillSolidRect(client, g_scheme[SchemeBackground]);
    g_GdiKit.FrameRectWithPen(dc, { 0, 0, client.right - 1, client.bottom - 1 }, g_scheme[SchemeOtherLines]);
    // True tells Windows that the background is done, so it isn't erased a second time.
    return true;
}

const CBrush* CCursorDataDlg::OnCtlColor(CDC* dc, CWnd*, unsigned)
{
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    // The caller gets a pointer to the member, so the brush has to live as long as the window
    // paints with it.
    return &m_ground;
}

// ---- Keys and mouse

void CCursorDataDlg::OnCancel() { m_host->PostMessage(WM_UNIT_CANCEL, 0, m_unitId + 1); }

void CCursorDataDlg::OnSysCommand(unsigned command, LPARAM)
{
    // Windows uses the low four bits of a system command itself, so they are masked off before
    // comparing. Maximizing is swallowed, and everything else takes its usual course.
    constexpr unsigned commandBits = 0xFFF0;
    if ((command & commandBits) != SC_MAXIMIZE)
        Default();
}

// After it was dragged the window has the keys. They are meant for the chart and its keyboard wizard.
bool CCursorDataDlg::PreTranslateMessage(MSG* message)
{
    // This is a key code for WM_KEYDOWN but a character for WM_CHAR, so the test for typing keys
    // below is applied to WM_KEYDOWN only. Pressing 6 passes on just the character, while an arrow
    // key passes on its WM_KEYDOWN.
    const auto key = static_cast<int>(message->wParam);
    // A key that types a character is followed by WM_CHAR, and that alone is passed on.
    const bool types = (key >= '0' && key <= 'Z') || (key >= VK_NUMPAD0 && key <= VK_NUMPAD9) || key == VK_DECIMAL || key >= firstSignKey;
    const bool isForChart = message->message == WM_CHAR || (message->message == WM_KEYDOWN && !types);
    // Escape stays with the dialog, where it leads to OnCancel and so to a message that asks the
    // host to close.
    if (!isForChart || key == VK_ESCAPE)
        return CDialog::PreTranslateMessage(message);
    // The focus moves before the message is posted, so that the keys that follow go straight to
    // the chart.
    m_host->GetTopLevelParent()->SetActiveWindow();
    m_host->SetFocus();
    m_host->PostMessage(message->message, message->wParam, message->lParam);
    return true;
}
