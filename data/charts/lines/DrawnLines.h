#pragma once

// The user's lines on one chart: painting them, and placing, selecting, dragging, editing and deleting one.
// Points count from the unit's own corner.

#include "data/charts/lines/LineChart.h"
#include "data/pages/unit/Unit.h"

#include <memory>

class CChartLayer;

class CDrawnLines
{
public:
    CDrawnLines(const CUnit& unit, std::unique_ptr<LineChart> chart);
    ~CDrawnLines();
    CDrawnLines(const CDrawnLines&) = delete;
    CDrawnLines& operator=(const CDrawnLines&) = delete;

    void PaintDrawnLines(CDC* dc) const;                  // into the picture
    void PaintLayer(CDC* page, CChartLayer& layer) const; // the one under the hand
    bool LackBars() const;                                // one of them has an anchor on a bar that the chart hasn't loaded

    void OnDrawLineCommand(int id);
    int GetDrawTool() const { return m_drawTool; }
    bool IsDrawing() const { return m_hand == Hand::Placing || m_hand == Hand::Dragging; } // the chart should stay as it is
    static bool AreShown();

    // Each is false where no line had a use for the event: then the chart handles it.
    bool OnMouse(std::uint32_t message, CPoint at);
    bool Cancel(); // what the hand has begun
    bool DeleteSelected();
    void OnMouseLost(); // an armed tool stays armed

private:
    struct Selection
    {
        int pane = 0;
        int position = 0;
        unsigned generation = 0; // of the store
        int part = HitBody;
    };
    std::optional<Selection> HitTestDrawnLines(CPoint at) const;
    const DrawLineRecord* GetSelected() const; // null also when the store or the chart has changed since
    void DrawOneLine(CDC* dc, int pane, int position) const;

    bool OnFreeMouse(std::uint32_t message, CPoint at);
    void ShowMenu(CPoint at);
    void ClearSelection();

    bool BeginDrawLine(CPoint at);
    const char* FindRefusal(const LinePane& pane) const;
    void TrackDrawingPoint(CPoint at);
    void PlacePoint(CPoint at);
    void FinishLine();

    void DragSelectedLine(CPoint at);
    void DropSelectedLine();

    void DeleteAll() const;
    void EditSelected() const;
    void Confine(int pane);
    CPoint KeepInPane(CPoint at) const;
    void Reset();
    static void RepaintCharts(); // another one may show the same instrument
    static void OnLinesChanged();
    void ReadAnew();

    const CUnit& m_unit;
    std::unique_ptr<LineChart> m_chart;
    std::optional<Selection> m_selection;

    enum class Hand { Free, Armed, Placing, Holding, Dragging };
    Hand m_hand = Hand::Free;
    int m_drawTool = 0;
    int m_drawPane = 0;
    int m_drawClicks = 0;         // points placed
    DrawLineRecord m_drawLine {}; // that is being placed, or where the dragged one is now
    CPoint m_pressedAt;
};
