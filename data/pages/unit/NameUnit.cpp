#include "data/pages/unit/NameUnit.h"

#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"

CNameUnit::CNameUnit(const UnitCreateBlock* block) : CUnit(block), m_name(GetUnitTypeName(block->Type)) {}

int CNameUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_PAINT && message != WM_UNIT_REPAINTALL)
        return CUnit::ProcessMsg(message, wParam, lParam);
    if (IsRectEmpty())
        return 1;
    CUnitDC dc(*this);
    DrawCenteredNotice(&dc, LocalRect, m_name);
    return 1;
}
