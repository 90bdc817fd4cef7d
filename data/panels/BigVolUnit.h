/*
 * Declares a side unit that leaves filtering, hit tests and drawing to the CDeepWarnList it owns.
 */
#pragma once

// The monitor of big money as a list within a page.

#include "data/pages/DeepWarn.h"
#include "data/panels/SideUnit.h"

class CBigVolUnit : public CSideUnit
{
public:
    explicit CBigVolUnit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    const CDeepWarnList& GetList() const { return m_list; }

private:
    // The list isn't tied to one instrument, so the unit does without one.
    bool NeedsInstrument() const override { return false; }
    void Forget() override;
    // Nothing to fetch here: Refilter fills the list.
    void Load(bool) override {}
    bool OnKey(int key) override;
    void OnClick(CPoint at);
    void OnDoubleClick(CPoint at);
    void PaintSheet(CTextSheet& sheet) override { m_list.DrawDeepWarnItem(sheet, LocalRect.Size()); }

    CDeepWarnList m_list;
};
