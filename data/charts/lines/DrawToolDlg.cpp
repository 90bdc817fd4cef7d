/*
 * Edits a copy of one drawn line in a modal dialog. The caller gives the line to SetRecord before
 * DoModal; the controls are filled from that copy, and OnOK writes them back into it for
 * GetRecord. The line store isn't touched here, so the caller has to put the result there. For
 * lines other than notes, OK also changes the pen in the user settings.
 */
#include "data/charts/lines/DrawToolDlg.h"

#include "data/charts/lines/DrawTool.h"
#include "data/controls/ColorScheme.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <cfloat>

namespace
{

constexpr int DrawToolTemplate = 880;

// The item data numbers the samples of both boxes in one row: styles take 0 to 4 and widths,
// starting at PenStyles, 5 to 14. A choice out of range is drawn in, so that a width of 12 selects
// the last item, 9.
void FillSamples(CComboBox& box, const char* name, int count, int firstSample, int chosen)
{
    constexpr int itemHeight = 20;
    // Index -1 sets the height of the closed box's field, and 0 that of the items in the list.
    box.SetItemHeight(-1, itemHeight);
    box.SetItemHeight(0, itemHeight);
    for (int i = 0; i < count; ++i)
        box.SetItemData(box.AddString(name + std::to_string(i)), static_cast<std::uintptr_t>(firstSample + i));
    box.SetCurSel(std::clamp(chosen, 0, count - 1));
}

} // namespace

BEGIN_MESSAGE_MAP(CDrawToolDlg, CDialog)
    ON_BN_CLICKED(ColorButton, OnColorButton)
    ON_BN_CLICKED(DefaultCheck, OnDefaultCheck)
END_MESSAGE_MAP()

CDrawToolDlg::CDrawToolDlg(CWnd* parent)
    : CNoteStyleDlg(DrawToolTemplate, parent), m_useDefault(g_settings.usesDefaultLine), m_style(g_settings.lineStyle),
      m_width(g_settings.lineWidth)
{
    m_color = static_cast<COLORREF>(g_settings.lineColor);
}

void CDrawToolDlg::SetRecord(const DrawLineRecord& line)
{
    m_record = line;
    m_isNote = IsTextTool(line.tool);
    // A measured distance counts as having no anchors, like an unknown tool. Its value fields are
    // then disabled and OnOK does nothing.
    m_anchorCount = line.tool == DrawToolMeasure ? 0 : FindDrawTool(line.tool).anchors;
    if (IsTextTool(line.tool)) {
        m_useDefault = !line.hasOwnTextColor;
        m_color = m_useDefault ? g_scheme[SchemeText] : COLORREF { line.textColor };
        m_style = m_width = 0;
        m_text = text::Field(line.text);
    } else if (m_anchorCount > 0) {
        m_useDefault = !line.line.hasOwnStyle;
        // The pen taken from the settings by the constructor stays in the controls, ready for when
        // the user clears the default check.
        if (m_useDefault)
            return;
        m_color = line.line.color;
        m_style = line.line.style;
        m_width = line.line.width;
    }
}

void CDrawToolDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, ColorButton, m_colorButton);
    DDX_Control(exchange, StyleBox, m_styleBox);
    DDX_Control(exchange, WidthBox, m_widthBox);
    DDX_Check(exchange, DefaultCheck, m_useDefault);
    DDX_Text(exchange, TextEdit, m_text);
    DDV_MaxChars(exchange, m_text, LongestNote);
}

bool CDrawToolDlg::OnInitDialog()
{
    // The base class comes first: it runs the data exchange that attaches the boxes and the colour
    // button, which the next two calls use.
    CDialog::OnInitDialog();
    FillControls();
    EnableControls();
    return true;
}

void CDrawToolDlg::FillControls()
{
    SetDlgItemText(ToolText, FindDrawTool(m_record.tool).label);
    SetDlgItemText(CodeText, FormatLineInstrument(m_record));
    SetDlgItemText(IndicatorText, FormatLineIndicator(m_record));
    SetDlgItemText(PeriodText, FormatLinePeriod(m_record));
    // The rows are reached by adding k to the first id, so the ids must follow one another. From
    // 2024 to 2030 there is room for six value fields.
    for (int k = 0; k < MostAnchors; ++k) {
        const bool isThere = k < m_anchorCount;
        SetDlgItemText(
            FirstValueEdit + k, isThere ? FormatLineValue(m_record, static_cast<double>(m_record.GetAnchor(k).value)) : "--.---");
        SetDlgItemText(FirstTimeText + k, isThere ? FormatAnchorTime(m_record, k) : "------");
    }
    if (IsTextTool(m_record.tool))
        ShowNoteSize(m_record.fontSize);
    ShowColor();
    FillSamples(m_styleBox, "LineType", PenStyles, 0, m_style);
    FillSamples(m_widthBox, "LineWidth", PenWidths, PenStyles, m_width);
}

void CDrawToolDlg::EnableControls()
{
    const bool isNote = IsTextTool(m_record.tool);
    // Tools that mark times keep their value fields locked, although they have anchors.
    for (int k = 0; k < MostAnchors; ++k)
        GetDlgItem(FirstValueEdit + k)->EnableWindow(k < m_anchorCount && !IsTimeTool(m_record.tool));
    m_colorButton.EnableWindow(!m_useDefault);
    m_styleBox.EnableWindow(!m_useDefault && !isNote);
    m_widthBox.EnableWindow(!m_useDefault && !isNote);
    for (const int id : { int { TextEdit }, int { SizeEdit }, int { SizeSpin } })
        GetDlgItem(id)->EnableWindow(isNote);
}

void CDrawToolDlg::OnDefaultCheck()
{
    // Reads the one box directly; a full UpdateData would also check the length of the text and
    // might show a message.
    m_useDefault = IsDlgButtonChecked(DefaultCheck);
    EnableControls();
}

// On false, OnOK returns before EndDialog and the dialog stays open. The colour is stored even
// when the default is used; hasOwnTextColor tells which one counts.
bool CDrawToolDlg::TakeNote()
{
    const std::string_view note = text::Trim(m_text);
    if (note.empty()) {
        ShowMessageBox(m_hWnd, "不想显示文本就直接删掉吧...");
        return false;
    }
    m_record.hasOwnTextColor = !m_useDefault;
    m_record.textColor = m_color;
    m_record.fontSize = TakeNoteSize();
    text::SetField(m_record.text, note);
    return true;
}

void CDrawToolDlg::TakePen()
{
    m_record.line.hasOwnStyle = !m_useDefault;
    m_record.line.color = m_color;
    // GetCurSel gives -1 when nothing is chosen, which becomes the first sample.
    m_record.line.style = g_settings.lineStyle = std::max(m_styleBox.GetCurSel(), 0);
    m_record.line.width = g_settings.lineWidth = std::max(m_widthBox.GetCurSel(), 0);
    g_settings.usesDefaultLine = m_useDefault;
    g_settings.lineColor = static_cast<int>(m_color);
}

void CDrawToolDlg::OnOK()
{
    // UpdateData fails when the note is longer than LongestNote, and nothing has been written to
    // the record by then.
    if (m_anchorCount == 0 || !UpdateData(true))
        return;
    if (!IsTextTool(m_record.tool))
        TakePen();
    else if (!TakeNote())
        return;
    for (int k = 0; k < m_anchorCount; ++k) {
        const LineAnchor anchor = m_record.GetAnchor(k);
        const std::string typed = GetDlgItemText(FirstValueEdit + k);
        if (typed == FormatLineValue(m_record, static_cast<double>(anchor.value)))
            continue; // unchanged: the anchor keeps all its digits, of which the field shows only some
        // A number beyond the range of float has to be limited before the cast: 1e50 becomes
        // FLT_MAX. The anchor's time is kept.
        const double value = std::clamp<double>(text::ToDouble(typed), -FLT_MAX, FLT_MAX);
        m_record.SetAnchor(k, { anchor.time, static_cast<float>(value) });
    }
    EndDialog(IDOK);
}
