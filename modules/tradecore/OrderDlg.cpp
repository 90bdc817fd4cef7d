#include "modules/tradecore/OrderDlg.h"

#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

enum Control { BuyButton = 101, SellButton, CodeEdit, NameLabel, PriceEdit, QuoteLabel, QuantityEdit, RoomLabel, LimitLabel };
constexpr int Template = 62021;
constexpr size_t codeLength = 6, quantityLength = 9;

} // namespace

BEGIN_MESSAGE_MAP(COrderDlg, CDialog)
    ON_EN_CHANGE(CodeEdit, OnCodeTyped)
    ON_EN_CHANGE(PriceEdit, OnPriceTyped)
    ON_BN_CLICKED(BuyButton, OnSideChosen)
    ON_BN_CLICKED(SellButton, OnSideChosen)
END_MESSAGE_MAP()

COrderDlg::COrderDlg(CWnd* parent) : CDialog(Template, parent) {}

int COrderDlg::GetSide() const { return IsDlgButtonChecked(SellButton) ? PaperSell : PaperBuy; }

bool COrderDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    static_cast<CEdit*>(GetDlgItem(CodeEdit))->SetLimitText(codeLength);
    static_cast<CEdit*>(GetDlgItem(PriceEdit))->SetLimitText(10);
    static_cast<CEdit*>(GetDlgItem(QuantityEdit))->SetLimitText(quantityLength);
    if (isLightning)
        SetWindowText("模拟交易 - 闪电下单");
    CheckRadioButton(BuyButton, SellButton, side == PaperSell ? SellButton : BuyButton);
    SetDlgItemText(CodeEdit, code);
    m_terms = g_paperClient.GetTerms(code, market);
    ShowInstrument();
    if (text::ToDouble(text::Trim(price)) > 0)
        SetDlgItemText(PriceEdit, text::Trim(price));
    if (const std::string_view given = text::Trim(quantity); given != "0" && given.size() <= quantityLength) // cut off, it would be another
        SetDlgItemText(QuantityEdit, given);
    ShowRoom();
    auto* first = static_cast<CEdit*>(GetDlgItem(m_terms ? QuantityEdit : CodeEdit));
    first->SetFocus();
    first->SetSel(0, -1); // what is typed takes its place
    return false;
}

void COrderDlg::OnCodeTyped()
{
    const std::string typed = GetDlgItemText(CodeEdit);
    m_terms = typed.size() == codeLength ? g_paperClient.GetTerms(typed) : std::nullopt;
    ShowInstrument();
    ShowRoom();
}

void COrderDlg::OnSideChosen()
{
    ShowInstrument();
    ShowRoom();
}

void COrderDlg::OnPriceTyped() { ShowRoom(); }

// Its name, its quote, and the price at which an order becomes a deal at once.
void COrderDlg::ShowInstrument()
{
    if (!m_terms) {
        SetDlgItemText(NameLabel, GetDlgItemText(CodeEdit).size() == codeLength ? "没有这个品种!" : "");
        for (const int label : { PriceEdit, QuoteLabel, LimitLabel })
            SetDlgItemText(label, "");
        return;
    }
    const PaperQuote& quote = m_terms->quote;
    const int decimals = m_terms->decimals;
    const double last = quote.last > 0 ? quote.last : quote.previousClose;
    const double offered = GetSide() == PaperBuy ? quote.ask : quote.bid;
    SetDlgItemText(NameLabel, m_terms->stock.name);
    SetDlgItemText(QuoteLabel, text::Format("现价%.*f 买%.*f 卖%.*f", decimals, last, decimals, quote.bid, decimals, quote.ask));
    SetDlgItemText(PriceEdit, last > 0 ? text::Format("%.*f", decimals, offered > 0 ? offered : last) : "");
    SetDlgItemText(LimitLabel,
        m_terms->upperLimit > 0 ? text::Format("涨停 %.*f   跌停 %.*f", decimals, m_terms->upperLimit, decimals, m_terms->lowerLimit) : "");
}

void COrderDlg::ShowRoom()
{
    std::string room;
    const double typed = text::ToDouble(text::Trim(GetDlgItemText(PriceEdit)));
    if (m_terms && GetSide() == PaperSell) {
        room = text::Format("可卖 %d 股", g_paperClient.GetBook().GetFreeQuantity(m_terms->stock));
    } else if (m_terms && typed > 0) {
        const double lots = std::floor(g_paperClient.GetBook().GetFreeMoney() / typed / m_terms->lot);
        room = text::Format("可买 %.0f 股", std::max(lots, 0.0) * m_terms->lot);
    }
    SetDlgItemText(RoomLabel, room);
}

void COrderDlg::Refuse(std::string_view why, int control)
{
    MessageBox(why, "模拟交易", MB_OK | MB_ICONWARNING);
    GetDlgItem(control)->SetFocus();
}

void COrderDlg::OnOK()
{
    if (!m_terms)
        return Refuse("请输入正确的证券代码!", CodeEdit);
    const double at = text::ToDouble(text::Trim(GetDlgItemText(PriceEdit)));
    const int count = text::ToInt(text::Trim(GetDlgItemText(QuantityEdit)));
    const int chosen = GetSide();
    int number = 0;
    if (const std::string why = g_paperClient.Place(*m_terms, chosen, at, count, &number); !why.empty())
        return Refuse(why, QuantityEdit);

    const auto& orders = g_paperClient.GetBook().GetOrders();
    const auto order = std::ranges::find(orders, number, &PaperOrder::number);
    const bool isDone = order != orders.end() && order->Open() == 0;
    MessageBox(text::Format("%s %s %d股, %s.", chosen == PaperBuy ? "买入" : "卖出", m_terms->stock.name.c_str(), count,
                   isDone ? "已全部成交" : text::Format("委托已提交, 合同号%d, 等待成交", number).c_str()),
        "模拟交易", MB_OK | MB_ICONINFORMATION);
    CDialog::OnOK();
}
