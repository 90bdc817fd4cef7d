#include "data/grids/ranking/ZhSortSetDlg.h"

#include "data/controls/ListIcons.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>

namespace
{

// In the order of the radio buttons
constexpr RankingLayout allLayouts[] = { Layout3By3, Layout2By2, Layout1By2, Layout1By3, Layout1By4, Layout1By5, Layout1By6, Layout2By3 };
constexpr RankingLayout twoLayouts[] = { Layout3By3, Layout1By4 };
constexpr int lastLayoutRadio = CZhSortSetDlg::FirstLayoutRadio + int { RankingLayoutCount } - 1;

void Select(CListCtrl& list, int row) { list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED); }

} // namespace

BEGIN_MESSAGE_MAP(CZhSortSetDlg, CDialog)
    ON_COMMAND_RANGE(FirstLayoutRadio, lastLayoutRadio, OnLayout)
    ON_BN_CLICKED(PlaceButton, OnPlace)
    ON_BN_CLICKED(DefaultButton, OnDefault)
    ON_NOTIFY(NM_DBLCLK, KindList, OnKindDoubleClick)
END_MESSAGE_MAP()

std::span<const RankingLayout> CZhSortSetDlg::GetChoices() const
{
    return m_hasTwoLayouts ? std::span<const RankingLayout>(twoLayouts) : allLayouts;
}

bool CZhSortSetDlg::OnInitDialog()
{
    constexpr int columnWidth = 160;
    CDialog::OnInitDialog();
    m_kinds.SubclassDlgItem(KindList, this);
    m_boxes.SubclassDlgItem(BoxList, this);
    m_icons = MakeListIcons({ FolderIcon, FormulaIcon }); // by prices, by flows
    for (CListCtrl* list : { &m_kinds, &m_boxes }) {
        list->SetExtendedStyle(LVS_EX_FULLROWSELECT);
        list->SetImageList(&m_icons, LVSIL_SMALL);
        list->InsertColumn(0, "", LVCFMT_LEFT, columnWidth);
    }
    for (int kind = 1; kind <= (g_HostOptions.secondCodeSet ? RankingKindCount : PlainRankingKinds); ++kind)
        AddKind(m_kinds, kind);
    Select(m_kinds, 0);

    const auto choices = GetChoices();
    if (m_hasTwoLayouts)
        SetDlgItemText(FirstLayoutRadio + 1, "1行4列");
    for (int radio = 0; radio < RankingLayoutCount; ++radio)
        ShowDlgItem(FirstLayoutRadio + radio, radio < std::ssize(choices));
    const auto chosen = std::min<int>(std::ranges::find(choices, m_layout) - choices.begin(), std::ssize(choices) - 1);
    CheckRadioButton(FirstLayoutRadio, lastLayoutRadio, FirstLayoutRadio + chosen);
    OnLayout(FirstLayoutRadio + chosen);
    if (m_isLayoutOnly)
        HideKinds();
    return true;
}

// Older hosts fix the kinds of rankings: hides their lists and moves the other controls into the place.
void CZhSortSetDlg::HideKinds()
{
    constexpr int layoutGroup = 4831;
    const auto placeOf = [this](const CWnd* control) {
        CRect place;
        control->GetWindowRect(&place);
        ScreenToClient(&place);
        return place;
    };
    const int freed = placeOf(GetDlgItem(layoutGroup)).left - placeOf(&m_kinds).left;
    for (const int control : { KindsLabel, KindList, BoxList, PlaceButton, DefaultButton })
        ShowDlgItem(control, false);
    std::vector<int> kept { layoutGroup, IDOK, IDCANCEL };
    for (int radio = FirstLayoutRadio; radio <= lastLayoutRadio; ++radio)
        kept.push_back(radio);
    for (const int control : kept) {
        CRect place = placeOf(GetDlgItem(control));
        place.OffsetRect(-freed, 0);
        GetDlgItem(control)->MoveWindow(place);
    }
    CRect window;
    GetWindowRect(&window);
    MoveWindow(window.left + freed / 2, window.top, window.Width() - freed, window.Height());
}

void CZhSortSetDlg::AddKind(CListCtrl& list, int kind) const
{
    const std::string title = IsRankingKind(kind) ? GetRankingTitle(kind, g_settings.riseMinutes) : "空栏目";
    list.InsertItem(list.GetItemCount(), title, kind >= FirstFlowRanking);
}

void CZhSortSetDlg::FillBoxes()
{
    const int selected = m_boxes.GetNextItem(-1, LVNI_SELECTED);
    const int count = GetRankingShape(m_layout).BoxCount();
    m_boxes.DeleteAllItems();
    for (int box = 0; box < count; ++box)
        AddKind(m_boxes, m_options[static_cast<size_t>(box)]);
    Select(m_boxes, std::clamp(selected, 0, count - 1));
}

void CZhSortSetDlg::OnLayout(int id)
{
    m_layout = GetChoices()[static_cast<size_t>(id - FirstLayoutRadio)];
    FillBoxes();
}

// Puts the chosen kind into the chosen box. If another box has it already, the two boxes swap their kinds.
void CZhSortSetDlg::OnPlace()
{
    const int kind = m_kinds.GetNextItem(-1, LVNI_SELECTED) + 1;
    const int box = m_boxes.GetNextItem(-1, LVNI_SELECTED);
    if (kind < 1 || box < 0)
        return;
    std::uint8_t& target = m_options[static_cast<size_t>(box)];
    if (const auto other = std::ranges::find(m_options, kind); other != m_options.end())
        *other = target;
    target = static_cast<std::uint8_t>(kind);
    FillBoxes();
}

void CZhSortSetDlg::OnDefault()
{
    m_options = PlainRankings;
    FillBoxes();
}
