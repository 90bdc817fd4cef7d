#pragma once

// How many boxes a ranking has, and which kind stands in which.

#include "data/grids/ranking/Rankings.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

#include <span>

class CZhSortSetDlg : public CDialog
{
public:
    static constexpr int IDD = 631;
    enum Control { FirstLayoutRadio = 1373, DefaultButton = 1598, PlaceButton = 1610, BoxList = 1755, KindList = 1805, KindsLabel = 4830 };
    explicit CZhSortSetDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    RankingOptions m_options = PlainRankings;
    int m_layout = Layout3By3;
    bool m_isLayoutOnly = false;  // the kinds are the host's
    bool m_hasTwoLayouts = false; // those of the floating window

    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    std::span<const RankingLayout> GetChoices() const;
    void HideKinds();
    void AddKind(CListCtrl& list, int kind) const;
    void FillBoxes();
    void OnLayout(int id);
    void OnPlace();
    void OnKindDoubleClick(NMHDR*, LRESULT*) { OnPlace(); }
    void OnDefault();

    CListCtrl m_kinds, m_boxes;
    CImageList m_icons;
};
