#pragma once

// What the units beside the charts have in common: they load when told to, take replies and pushes, and paint a sheet of texts
// between their borders. One that answers further messages overrides ProcessMsg and passes the rest on.

#include "data/controls/TextSheet.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/LostReplies.h"
#include "data/pages/unit/Unit.h"

class CSideUnit : public CUnit, public ChartUnit
{
public:
    using CUnit::CUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void FillSheet(CTextSheet& sheet); // everything in its place

protected:
    // All but Forget are called only while there is an instrument, unless the unit needs none.
    virtual bool NeedsInstrument() const { return true; }
    virtual void Forget() {} // what is held is another instrument's
    virtual void Load(bool mayRequest) = 0;
    virtual void OnReply(int /* sub */) {}                 // the unit is painted afterwards
    virtual bool IsWaiting() const { return IsLoading(); } // for a reply
    virtual void OnReplyLost() { Load(true); }
    virtual void OnPush() {} // of its own instrument
    virtual void OnTimer(int /* id */) {}
    virtual bool OnKey(int /* key */) { return false; }

    virtual void PaintSheet(CTextSheet& sheet) = 0;
    virtual void PaintGround(CDC& /* dc */) {} // what a sheet can't hold: drawn once it is laid out, and beneath it
    void Paint();

    CPoint ToLocal(LPARAM mouse) const { return { GET_X_LPARAM(mouse) - Rect.left, GET_Y_LPARAM(mouse) - Rect.top }; }
    bool CanRequest() const;
    void DrawUnitNotice(CTextSheet& sheet, std::string_view text) const; // in place of what the instrument doesn't have

private:
    bool CanShow() const;
    void AskAgainWhenLost();

    CLostReplies m_lostReplies;
};
