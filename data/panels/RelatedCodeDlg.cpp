/*
 * Lists the instruments related to one and opens the chosen one in the current page. The list is
 * filled once, when the dialog starts; each row carries a pointer to its code record, or null if
 * none was found. Enter and double click share one path, which reads that pointer back from the
 * selected row.
 */
#include "data/panels/RelatedCodeDlg.h"

#include "data/controls/ListIcons.h"
#include "data/pages/PageServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

enum { RelatedList = 1398, RelatedHint = 1726 };

const CodeRecord* FindRelatedCode(const RelationRecord& related)
{
    constexpr size_t hongKongLength = 5;
    const std::string_view code = text::Field(related.code);
    if (code.empty())
        return nullptr;
    if (code.size() != hongKongLength)
        return g_stockTable->FindCodeRecord(code, related.market);
    // For a five-character code the relation's own market isn't used. 31 is tried first, and 48
    // just when that finds nothing.
    const CodeRecord* found = g_stockTable->FindDsRecord(31, code);
    return found ? found : g_stockTable->FindDsRecord(48, code);
}

constexpr int dialogTemplate = 724;

CRelatedCodeDlg::CRelatedCodeDlg(const CodeRecord* code, CWnd* parent) : CDialog(dialogTemplate, parent), m_code(code) {}

BEGIN_MESSAGE_MAP(CRelatedCodeDlg, CDialog)
    ON_NOTIFY(NM_DBLCLK, RelatedList, OnListDoubleClick)
END_MESSAGE_MAP()

void CRelatedCodeDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, RelatedList, m_list);
    DDX_Control(exchange, RelatedHint, m_hint);
}

bool CRelatedCodeDlg::OnInitDialog()
{
    // Comes first, since the controls used below are bound to their members through
    // DoDataExchange.
    CDialog::OnInitDialog();
    m_hint.SetTextColor(RGB(255, 0, 0));
    m_icon = MakeListIcons({ InstrumentIcon });
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.SetImageList(&m_icon, LVSIL_SMALL);
    m_list.InsertColumn(0, "证券代码", LVCFMT_LEFT, 80);
    m_list.InsertColumn(1, "证券名称", LVCFMT_LEFT, 110);
    m_list.InsertColumn(2, "类型", LVCFMT_LEFT, 60);
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(m_code)) {
        const std::string_view code = text::Field(related.code);
        if (code.empty())
            continue;
        const CodeRecord* found = FindRelatedCode(related);
        const int row = m_list.InsertItem(m_list.GetItemCount(), code, 0);
        // An instrument the store doesn't hold is still listed, under the name given by the
        // relation.
        m_list.SetItemText(row, 1, found ? text::Field(found->name) : text::Field(related.name));
        m_list.SetItemText(row, 2, text::Field(related.type));
        m_list.SetItemData(row, reinterpret_cast<std::uintptr_t>(found));
    }
    return true;
}

// The base class's OnOK isn't called, as it would close the dialog. With no row selected, or a row
// whose record is null, nothing happens.
void CRelatedCodeDlg::OnOK()
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    const auto* code = row >= 0 ? reinterpret_cast<const CodeRecord*>(m_list.GetItemData(row)) : nullptr;
    if (code)
        OpenCodeInCurrentComView(code);
}

void CRelatedCodeDlg::OnListDoubleClick(NMHDR*, LRESULT*) { OnOK(); }
