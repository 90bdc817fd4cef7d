/*
 * Lets the user place, select, drag, edit and delete lines on one chart, and paints the stored
 * ones. The hand goes from Free to Armed by a tool command and to Placing by a press, or from Free
 * to Holding and Dragging on an existing line. Until it is finished or dropped, a new or moved
 * line lives in m_drawLine, apart from the shared store. Positions in the store hold for one
 * generation, so a selection carries its generation, and changes first read the file anew, then
 * look up the line.
 */
#include "data/charts/lines/DrawnLines.h"

#include "data/charts/lines/DrawLineBrowseDlg.h"
#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/charts/lines/DrawToolDlg.h"
#include "data/charts/lines/TextToolDlg.h"
#include "data/controls/GdiKit.h"
#include "data/ids/ChartCommands.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <utility>

namespace
{

constexpr Cursor drawingCursor = IDC_CROSS, anchorCursor = IDC_HAND, bodyCursor = IDC_SIZEALL;

// The list serves to repaint all charts after a change, and to tell whether an object still exists
// after a menu has run.
std::vector<CDrawnLines*>& AllCharts()
{
    static auto* all = new std::vector<CDrawnLines*>; // outlives every page
    return *all;
}

// The position must belong to the store's present generation. The reference points into the
// store's records, so don't hold it across a call that changes them.
const DrawLineRecord& LineAt(int position) { return g_drawLines.GetRecords()[static_cast<size_t>(position)]; }

DrawLineRecord MakeLine(int tool, const LinePane& pane)
{
    DrawLineRecord line {};
    const std::string_view code = text::Field(pane.code->code);
    line.tool = tool;
    line.market = pane.code->market;
    text::SetField(line.code, code);
    // The tail begins where the first field ended, as read back from it: if that took six
    // characters of an eight-character code, the last two go here.
    text::SetField(line.codeTail, sizeof line.codeTail, code.substr(text::Field(line.code).size()), false);
    line.decimals = static_cast<std::int8_t>(GetPriceDecimals(pane.code));
    text::SetField(line.indicator, pane.indicator);
    line.period = static_cast<std::int16_t>(pane.period);
    // The record started out zeroed, so hasOwnStyle stays 0 here and the line goes by the default
    // pen.
    if (IsTextTool(tool) || g_settings.usesDefaultLine)
        return line;
    line.line.hasOwnStyle = 1;
    line.line.style = g_settings.lineStyle;
    line.line.width = g_settings.lineWidth;
    line.line.color = static_cast<COLORREF>(g_settings.lineColor);
    return line;
}

// False when the user gives none.
bool AskForText(CWnd* owner, DrawLineRecord& note)
{
    CTextToolDlg dialog(owner);
    dialog.m_pinned = note.tool == DrawToolPinnedText;
    if (dialog.DoModal() != IDOK || dialog.m_text.empty())
        return false;
    text::SetField(note.text, dialog.m_text);
    note.hasOwnTextColor = 1;
    note.textColor = dialog.m_color;
    note.fontSize = g_settings.noteSize;
    // No painting is under way, so the text is measured on a memory context with the chart's font.
    CDC measure;
    measure.CreateCompatibleDC(nullptr);
    g_GdiKit.SelectFont(&measure, ChartFont);
    note.enteredWidth = measure.GetTextExtent(dialog.m_text).cx;
    return true;
}

} // namespace

CDrawnLines::CDrawnLines(const CUnit& unit, std::unique_ptr<LineChart> chart) : m_unit(unit), m_chart(std::move(chart))
{
    AllCharts().push_back(this);
}

// Reset frees the cursor if a drawing was under way; otherwise it would stay confined to a pane
// that is gone.
CDrawnLines::~CDrawnLines()
{
    Reset();
    std::erase(AllCharts(), this);
}

void CDrawnLines::RepaintCharts()
{
    for (const CDrawnLines* lines : AllCharts()) {
        if (lines->m_chart->GetPaneCount() > 0)
            lines->m_chart->Repaint();
    }
}

// Saved at once, so that another terminal on this folder finds them.
void CDrawnLines::OnLinesChanged()
{
    g_drawLines.SaveChanges();
    RepaintCharts();
}

// Before a change. What is selected stays so, wherever it stands now.
void CDrawnLines::ReadAnew()
{
    const DrawLineRecord* selected = GetSelected();
    // A copy, because rereading may replace the records that the pointer leads to. Afterwards the
    // pointer is just tested for null.
    const DrawLineRecord line = selected ? *selected : DrawLineRecord();
    if (!g_drawLines.ReadAnew() || !selected)
        return;
    m_selection->position = g_drawLines.Find(line);
    m_selection->generation = g_drawLines.GetGeneration();
    if (m_selection->position < 0)
        m_selection.reset();
}

bool CDrawnLines::AreShown() { return g_drawLines.GetShowLines(); }

// ---- Painting

void CDrawnLines::PaintDrawnLines(CDC* dc) const
{
    for (int pane = 0; AreShown() && pane < m_chart->GetPaneCount(); ++pane) {
        const CodeRecord* code = m_chart->GetPane(pane).code;
        for (const int position : code ? g_drawLines.GetPositions(*code) : std::span<const int>())
            DrawOneLine(dc, pane, position);
    }
}

// True as soon as one anchor of a line on this chart has a time for which the chart finds no bar.
// Pinned notes don't count.
bool CDrawnLines::LackBars() const
{
    for (int pane = 0; AreShown() && pane < m_chart->GetPaneCount(); ++pane) {
        const CodeRecord* code = m_chart->GetPane(pane).code;
        for (const int position : code ? g_drawLines.GetPositions(*code) : std::span<const int>()) {
            const DrawLineRecord& line = LineAt(position);
            // GetPositions also hands out lines marked as deleted; a negative index is passed over
            // here, in painting and in hit testing.
            if (line.index < 0 || line.tool == DrawToolPinnedText || !m_chart->Holds(pane, line))
                continue;
            for (int k = 0; k < FindDrawTool(line.tool).anchors; ++k) {
                if (!m_chart->FindBar(line.GetAnchor(k).time))
                    return true;
            }
        }
    }
    return false;
}

void CDrawnLines::DrawOneLine(CDC* dc, int pane, int position) const
{
    const DrawLineRecord& line = LineAt(position);
    const auto place = line.index >= 0 && m_chart->Holds(pane, line) ? m_chart->PlaceLine(pane, line, MostAnchors) : std::nullopt;
    if (!place)
        return;
    // Comes before the drawing, since a note is later hit by what is measured here.
    if (IsTextTool(line.tool))
        g_drawLines.MeasureNote(dc, position);
    // Compares addresses within the store, so line must be a reference and not a copy. During a
    // drag the original is painted as left behind, while PaintLayer shows the moving copy.
    const LineLook look = &line != GetSelected() ? LineLook::Plain : m_hand == Hand::Dragging ? LineLook::Left : LineLook::Selected;
    CDrawLineStore::Draw(dc, line, *place, look);
}

void CDrawnLines::PaintLayer(CDC* page, CChartLayer& layer) const
{
    if ((m_hand != Hand::Placing && m_hand != Hand::Dragging) || !m_chart->Holds(m_drawPane, m_drawLine))
        return;
    // While placing, the anchors set so far count, plus the one under the hand: after the first
    // press m_drawClicks is 1 and two anchors are used.
    if (const auto place = m_chart->PlaceLine(m_drawPane, m_drawLine, m_hand == Hand::Placing ? m_drawClicks + 1 : MostAnchors))
        CDrawLineStore::Draw(page, m_drawLine, *place, LineLook::Moving, &layer);
}

// ---- Commands

void CDrawnLines::OnDrawLineCommand(int id)
{
    Cancel();
    ReadAnew();
    switch (id) {
    case CommandDeleteLine:
        if (!DeleteSelected())
            DeleteAll();
        break;
    case CommandRepaintLine: m_chart->Repaint(); break;
    case CommandBrowseLines:
        if (CDrawLineBrowseDlg(m_unit.Host).DoModal() == IDOK)
            RepaintCharts();
        break;
    case CommandHideLines:
        g_drawLines.SetShowLines(!AreShown());
        RepaintCharts();
        break;
    case CommandEditLine: EditSelected(); break;
    default:
        // Tool ids arrive as commands. An id without points is no tool, and the hand stays free
        // after the Cancel above.
        if (GetToolPointCount(id) == 0)
            break;
        ClearSelection();
        m_hand = Hand::Armed;
        m_drawTool = id;
    }
}

// True also when the selection had gone stale: the user meant one line, not all.
bool CDrawnLines::DeleteSelected()
{
    const bool isStale = m_selection && m_selection->generation != g_drawLines.GetGeneration();
    ReadAnew();
    const DrawLineRecord* line = GetSelected();
    // From Compact on, the record behind this pointer is gone or moved; below it is used as a mere
    // yes or no. The selection is dropped for the same reason.
    if (line) {
        Reset();
        g_drawLines.MarkDeleted(m_selection->position);
        g_drawLines.Compact();
    }
    m_selection.reset();
    if (line)
        OnLinesChanged();
    return line || isStale;
}

void CDrawnLines::DeleteAll() const
{
    if (!m_unit.Code || g_drawLines.GetPositions(*m_unit.Code).empty())
        return;
    const CodeRecord code = *m_unit.Code; // the chart may move on while the question is open
    if (ShowMessageBox(m_unit.Host->m_hWnd, "您要删除该品种关联的所有画线吗 ?", MB_ICONQUESTION | MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    // Lines may have changed during the question, so the positions are fetched again. Marking
    // leaves every line in its place, which lets the loop run on; Compact moves them and must wait
    // until it is over.
    g_drawLines.ReadAnew();
    for (const int position : g_drawLines.GetPositions(code))
        g_drawLines.MarkDeleted(position);
    g_drawLines.Compact();
    OnLinesChanged();
}

void CDrawnLines::EditSelected() const
{
    if (!GetSelected())
        return;
    // Other code can run while the dialog is open, so the line is kept by content and found again
    // afterwards. If it is no longer there, the edit is dropped.
    const DrawLineRecord edited = *GetSelected();
    const HWND owner = m_unit.Host->m_hWnd;
    CDrawToolDlg dialog(m_unit.Host);
    dialog.SetRecord(edited);
    const bool isConfirmed = dialog.DoModal() == IDOK;
    g_drawLines.ReadAnew();
    const int position = g_drawLines.Find(edited);
    if (!isConfirmed || position < 0)
        return;
    g_drawLines.Replace(position, dialog.GetRecord());
    RepaintCharts();
    g_drawLines.SaveOrWarn(owner);
}

// ---- The mouse

bool CDrawnLines::OnMouse(std::uint32_t message, CPoint at)
{
    const bool isHeld = m_hand == Hand::Holding || m_hand == Hand::Dragging;
    if ((isHeld && !GetSelected()) || (m_hand == Hand::Placing && !m_chart->Holds(m_drawPane, m_drawLine)) || !AreShown())
        Cancel(); // the chart shows something else by now
    // The wheel is left to the chart even in the middle of a drawing.
    if (message == WM_MOUSEWHEEL)
        return false;
    if (m_hand == Hand::Free)
        return OnFreeMouse(message, at);

    switch (message) {
    case WM_MOUSEMOVE: isHeld ? DragSelectedLine(at) : TrackDrawingPoint(at); break;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (m_hand == Hand::Armed)
            return BeginDrawLine(at);
        if (m_hand == Hand::Placing)
            PlacePoint(at);
        break;
    // Both press and release place a point. A two-point tool is thus drawn in one pull, press to
    // release; a three-point tool takes a second press for its last point.
    case WM_LBUTTONUP:
        if (isHeld)
            DropSelectedLine();
        else if (m_hand == Hand::Placing)
            PlacePoint(at);
        break;
    case WM_RBUTTONUP: Cancel(); break;
    default: break;
    }
    return true;
}

// False means that nothing was in hand, so the caller can tell whether the call had any effect.
bool CDrawnLines::Cancel()
{
    if (m_hand == Hand::Free)
        return false;
    Reset();
    m_chart->Repaint();
    return true;
}

void CDrawnLines::OnMouseLost()
{
    // An armed tool has not confined the cursor or begun a line yet, so it survives.
    if (m_hand != Hand::Armed)
        Cancel();
}

void CDrawnLines::Reset()
{
    // The clip belongs to the whole desktop, so it is lifted just in the states in which this
    // object may have set it.
    if (m_hand != Hand::Free && m_hand != Hand::Armed)
        ClipCursor(nullptr);
    m_hand = Hand::Free;
    m_drawTool = m_drawClicks = 0;
}

void CDrawnLines::Confine(int pane)
{
    m_drawPane = pane;
    CRect room = m_chart->GetPane(pane).rect;
    // Pane rectangles count from the corner of the unit, whereas ClipCursor wants screen
    // coordinates.
    room.OffsetRect(m_unit.Rect.TopLeft());
    m_unit.Host->ClientToScreen(&room);
    ClipCursor(&room);
}

CPoint CDrawnLines::KeepInPane(CPoint at) const
{
    const CRect pane = m_chart->GetPane(m_drawPane).rect;
    // Right and bottom lie outside the pane: with a pane from 0 to 400, x = 450 becomes 399 and -5
    // becomes 0. In a pane without width the left edge wins, because the maximum is taken last.
    return { std::max(std::min(at.x, pane.right - 1), pane.left), std::max(std::min(at.y, pane.bottom - 1), pane.top) };
}

// ---- Placing a new line

const char* CDrawnLines::FindRefusal(const LinePane& pane) const
{
    const bool isIntraday = pane.period == IntradayLinePeriod;
    if (g_drawLines.GetCount() >= MostDrawnLines)
        return isIntraday ? "画线空间已满,不能再画新的自画线!\n请删除其它画线后再画新线."
                          : "画线空间已满,不能再画新的自画线!\n请删除其它画线再画新线.";
    // A price pane takes every tool. Of the others, an intraday pane refuses all and an indicator
    // pane just the regression tools.
    if (pane.hasPrices)
        return nullptr;
    if (isIntraday)
        return "目前只允许在价格区画线!";
    return IsRegressionTool(m_drawTool) ? "一般指标线上不允许画线性回归等画线!" : nullptr;
}

// A press beside the panes puts the tool away, and is the chart's own.
bool CDrawnLines::BeginDrawLine(CPoint at)
{
    const int number = m_chart->GetPaneCount() > 0 ? m_chart->FindPane(at) : -1;
    if (number < 0) {
        Reset();
        return false;
    }
    const LinePane pane = m_chart->GetPane(number);
    if (const char* refusal = FindRefusal(pane); refusal || !pane.code) {
        Reset();
        if (refusal)
            ShowMessageBox(m_unit.Host->m_hWnd, refusal, MB_ICONWARNING);
        return true;
    }
    // Has to come first: it sets m_drawPane, which KeepInPane and the storing of anchors rely on.
    Confine(number);
    m_hand = Hand::Placing;
    // Anchor 0 is set by this press, and the count doubles as the index of the anchor that follows
    // the hand.
    m_drawClicks = 1;
    m_drawLine = MakeLine(m_drawTool, pane);
    m_chart->StoreLineAnchor(m_drawPane, m_drawLine, 0, KeepInPane(at));
    TrackDrawingPoint(at);
    return true;
}

void CDrawnLines::TrackDrawingPoint(CPoint at)
{
    SetCursor(drawingCursor);
    if (m_hand == Hand::Placing)
        m_chart->StoreLineAnchor(m_drawPane, m_drawLine, m_drawClicks, KeepInPane(at));
    m_chart->FollowHand(at);
}

void CDrawnLines::PlacePoint(CPoint at)
{
    m_chart->StoreLineAnchor(m_drawPane, m_drawLine, m_drawClicks, KeepInPane(at));
    // With two points, the press left the count at 1 and the release makes it 2, which finishes
    // the line. With three, the release leaves it at 2 and the next press finishes.
    if (++m_drawClicks >= GetToolPointCount(m_drawTool))
        return FinishLine();
    ClipCursor(nullptr); // the button is up, and the user may go anywhere before he places the third point
    TrackDrawingPoint(at);
}

// Nothing of this object is touched after the dialog: its chart may be gone by then.
void CDrawnLines::FinishLine()
{
    DrawLineRecord line = m_drawLine;
    Cancel();
    // A measurement is shown while it is being pulled and ends here without being stored; a note
    // without text is dropped as well.
    if (line.tool == DrawToolMeasure || (IsTextTool(line.tool) && !AskForText(m_unit.Host, line)))
        return;
    // Goes to the store directly, as this object's own ReadAnew would touch m_selection.
    g_drawLines.ReadAnew();
    if (g_drawLines.Add(line))
        OnLinesChanged();
}

// ---- Selecting and dragging

std::optional<CDrawnLines::Selection> CDrawnLines::HitTestDrawnLines(CPoint at) const
{
    const int pane = AreShown() && m_chart->GetPaneCount() > 0 ? m_chart->FindPane(at) : -1;
    const CodeRecord* code = pane >= 0 ? m_chart->GetPane(pane).code : nullptr;
    if (!code)
        return {};
    // Positions rise, so where lines overlap the one with the lowest position is taken.
    for (const int position : g_drawLines.GetPositions(*code)) {
        const DrawLineRecord& line = LineAt(position);
        const auto place = line.index >= 0 && m_chart->Holds(pane, line) ? m_chart->PlaceLine(pane, line, MostAnchors) : std::nullopt;
        if (const int part = place ? CDrawLineStore::HitTest(line, *place, at) : HitNothing; part != HitNothing)
            return Selection { pane, position, g_drawLines.GetGeneration(), part };
    }
    return {};
}

const DrawLineRecord* CDrawnLines::GetSelected() const
{
    // The generation is checked before the position is used, since a stale position may mean
    // another line or lie past the end.
    if (!m_selection || !AreShown() || m_selection->generation != g_drawLines.GetGeneration())
        return nullptr;
    const DrawLineRecord& line = LineAt(m_selection->position);
    return m_chart->Holds(m_selection->pane, line) ? &line : nullptr;
}

void CDrawnLines::ClearSelection()
{
    if (std::exchange(m_selection, {}))
        m_chart->Repaint();
}

bool CDrawnLines::OnFreeMouse(std::uint32_t message, CPoint at)
{
    constexpr int shortestDrag = 10;
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN) {
        m_pressedAt = at;
        // Cleared before rereading, so there is no old selection to look up again; the hit test
        // below then works on current positions.
        ClearSelection();
        ReadAnew();
    }
    // Just the sideways movement decides: pressed at x = 100, a release at 109 is a click and
    // opens the menu, one at 110 isn't.
    const bool isRightClick = message == WM_RBUTTONUP && std::abs(at.x - m_pressedAt.x) < shortestDrag;
    const auto hit = message == WM_MOUSEMOVE || message == WM_LBUTTONDOWN || isRightClick ? HitTestDrawnLines(at) : std::nullopt;
    if (hit && isRightClick) {
        m_chart->LetGo(); // of the band that the press began
        ClipCursor(nullptr);
    }
    if (!hit || !m_chart->IsFreeAt(at))
        return false;

    SetCursor(hit->part == HitBody ? bodyCursor : anchorCursor);
    if (message == WM_MOUSEMOVE) {
        m_chart->FollowHand(at);
        return true;
    }
    m_selection = hit;
    m_chart->LetGo();
    m_chart->Repaint();
    if (isRightClick) {
        ShowMenu(at);
    } else {
        m_hand = Hand::Holding;
        Confine(hit->pane);
    }
    return true;
}

void CDrawnLines::ShowMenu(CPoint at)
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandEditLine, "编辑画线");
    menu.AppendMenu(MF_STRING, CommandDeleteLine, "删除画线");
    CPoint screen = at + m_unit.Rect.TopLeft();
    m_unit.Host->ClientToScreen(&screen);
    const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, m_unit.Host);
    // Messages run while the menu is open and the page may be destroyed, so this is looked up in
    // the list before any member is used.
    if (command && std::ranges::count(AllCharts(), this))
        OnDrawLineCommand(command);
}

void CDrawnLines::DragSelectedLine(CPoint at)
{
    // A move message without movement must not start a drag, or a plain click would rewrite the
    // line.
    if (m_hand == Hand::Holding && at == m_pressedAt)
        return;
    SetCursor(m_selection->part == HitBody ? bodyCursor : anchorCursor);
    // The shift is counted from the press and applied to the stored line each time, so steps don't
    // add up: at 30 and then 40 pixels away, the line is moved by 30 and then by 40 from its
    // original place.
    m_drawLine = m_chart->MoveLine(m_drawPane, *GetSelected(), m_selection->part, KeepInPane(at) - m_pressedAt);
    // The first step repaints the chart so that the original gets its look as left behind; later
    // steps need the moving layer alone.
    if (std::exchange(m_hand, Hand::Dragging) == Hand::Holding)
        m_chart->Repaint();
    m_chart->FollowHand(at);
}

void CDrawnLines::DropSelectedLine()
{
    // Read before Reset, which sets the hand to Free. The selection survives Reset, and so
    // ReadAnew can find the line again.
    const bool isMoved = m_hand == Hand::Dragging;
    Reset();
    if (!isMoved)
        return;
    ReadAnew();
    // If the line has vanished from the file meanwhile, the selection is empty and the move is
    // given up.
    if (m_selection)
        g_drawLines.Replace(m_selection->position, m_drawLine);
    OnLinesChanged();
}
