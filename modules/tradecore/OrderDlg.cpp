#include "modules/tradecore/OrderDlg.h"

#include "modules/api/CodeKind.h"
#include "modules/common/PriceLook.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstring>

namespace
{

enum Control { BuyButton = 101, SellButton, CodeEdit, NameLabel, PriceEdit, QuoteLabel, QuantityEdit, RoomLabel, LimitLabel, NoteLabel };
constexpr int Template = 62021;
constexpr const char* usualNote = "模拟交易: 按当前行情成交, 不涉及真实资金。";
constexpr size_t codeLength = 6;
constexpr double mostShares = 999999999; // that the form offers
constexpr int Timer = 1;
constexpr unsigned timerPeriod = 100;
constexpr int readTicks = 5; // a busy program counts none, so what was typed meanwhile still comes before the last

// What a quantity counts.
const char* UnitOf(const PaperStock& stock)
{
    const int kind = GetCodeKind(stock.market, stock.code);
    return IsBondKind(kind) ? "张" : IsFundKind(kind) || IsWarrantKind(kind) ? "份" : "股";
}

COrderDlg* g_openForm = nullptr;

} // namespace

BEGIN_MESSAGE_MAP(COrderDlg, CDialog)
    ON_WM_CTLCOLOR()
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_MESSAGE(WM_USERGOESON, OnUserGoesOn)
    ON_EN_CHANGE(CodeEdit, OnCodeTyped)
    ON_EN_CHANGE(PriceEdit, OnPriceTyped)
    ON_EN_CHANGE(QuantityEdit, OnQuantityTyped)
    ON_BN_CLICKED(BuyButton, OnSideChosen)
    ON_BN_CLICKED(SellButton, OnSideChosen)
END_MESSAGE_MAP()

COrderDlg::COrderDlg(CWnd* parent) : CDialog(Template, parent)
{
    ClosePassingNotice(); // about the order before
    if (g_openForm)       // lists beside the pages take orders, too
        g_openForm->GiveUp();
}

int COrderDlg::GetSide() const { return IsDlgButtonChecked(SellButton) ? PaperSell : PaperBuy; }

// An order on the wrong side costs money, so the window says it twice.
void COrderDlg::ShowSide()
{
    const std::string name = GetSide() == PaperBuy ? "买入" : "卖出";
    const std::string kind = isPreset ? "预埋单"
        : gridOrders > 0              ? text::Format("格线下单(%d单)", gridOrders)
        : isLightning                 ? "闪电下单"
                                      : "委托下单";
    SetWindowText(name + " 模拟交易 - " + kind);
    SetDlgItemText(IDOK, isPreset ? "预埋" + name : name);
    Invalidate();
}

const CBrush* COrderDlg::OnCtlColor(CDC* dc, CWnd* control, unsigned)
{
    constexpr COLORREF white = RGB(255, 255, 255), red = RGB(0xD0, 0x20, 0x2A), green = RGB(0x08, 0x80, 0x3F);
    const bool isBuy = GetSide() == PaperBuy;
    if (control == GetDlgItem(IDOK)) {
        dc->SetTextColor(white);
        dc->SetBkColor(isBuy ? red : green);
    } else if (control == GetDlgItem(isBuy ? BuyButton : SellButton)) {
        dc->SetTextColor(isBuy ? GetPriceLook().rise : GetPriceLook().fall);
    } else if (control == GetDlgItem(NoteLabel) && !m_refusal.empty()) {
        dc->SetTextColor(GetTheme().warning);
    }
    return nullptr;
}

bool COrderDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    static_cast<CEdit*>(GetDlgItem(CodeEdit))->SetLimitText(codeLength);
    static_cast<CEdit*>(GetDlgItem(PriceEdit))->SetLimitText(10);
    CheckRadioButton(BuyButton, SellButton, side == PaperSell ? SellButton : BuyButton);
    ShowSide();
    SetDlgItemText(CodeEdit, code);
    m_terms = g_paperClient.GetTerms(code, market);
    ShowInstrument();
    const bool isPriceGiven = text::ToDouble(text::Trim(price)) > 0;
    if (isPriceGiven)
        SetDlgItemText(PriceEdit, text::Trim(price));
    const std::string given(text::Trim(quantity));
    SetDlgItemText(QuantityEdit, isOffered ? LimitToRoom(text::ToDouble(given)) : given == "0" ? "" : given);
    m_price = { .isOffered = isBestPrice || !isPriceGiven }; // his own stays also where it is the same
    m_quantity = { .isOffered = isOffered && g_paperClient.GetChoices().takesBookQuantity };
    m_unreadTicks = readTicks;
    g_openForm = this;
    m_shownBefore = g_paperClient.GetShownInstrument();
    m_turnsBefore = g_paperClient.CountPageTurns();
    ShowRoom();
    SetTimer(Timer, timerPeriod);
    GoTo(m_terms ? QuantityEdit : CodeEdit);
    return false;
}

// Whoever types into the form has read it, but not what he has typed before it was there.
void COrderDlg::NoteHand()
{
    if (m_isRenewing)
        return;
    if (!HasKeyWaited())
        m_unreadTicks = 0;
    if (!std::exchange(m_refusal, {}).empty())
        SetDlgItemText(NoteLabel, usualNote);
}

void COrderDlg::OnCodeTyped()
{
    NoteHand();
    const std::string typed = GetDlgItemText(CodeEdit);
    DropOfferedQuantity();
    m_terms = typed.size() == codeLength ? g_paperClient.GetTerms(typed) : std::nullopt;
    ShowInstrument();
    ShowRoom();
}

// The other side has another best price. One that was typed, or picked in a chart, holds for both.
void COrderDlg::OnSideChosen()
{
    NoteHand();
    m_isNamed = false;
    if (GetSide() != side)
        DropOfferedQuantity();
    if (m_terms && m_price.isOffered)
        Offer();
    ShowSide();
    ShowRoom();
}

void COrderDlg::OnPriceTyped()
{
    NoteHand();
    m_price = {};
    ShowRoom();
}

void COrderDlg::OnQuantityTyped()
{
    NoteHand();
    m_quantity = {};
}

// The user wants another order, or has turned the page to another share: this order isn't for what he sees.
void COrderDlg::GiveUp()
{
    if (!IsWindowVisible())
        return; // it has ended
    EndDialog(IDCANCEL);
    CancelDialogsOf(m_hWnd);
}

// Nobody reads what lies behind a message or another window.
void COrderDlg::OnTimer(std::uintptr_t)
{
    const std::optional<PaperStock> shown = g_paperClient.GetShownInstrument();
    const int turns = g_paperClient.CountPageTurns();
    if (m_terms && shown == m_terms->stock) { // as if it had been opened there
        m_shownBefore = shown;
        m_turnsBefore = turns;
    }
    if (turns != m_turnsBefore && shown != m_shownBefore)
        return GiveUp();
    if (GetActiveWindow() == this) {
        for (int* ticks : { &m_unreadTicks, &m_price.unreadTicks, &m_quantity.unreadTicks })
            *ticks = std::max(*ticks - 1, 0);
    }
    FollowQuote();
}

// What is offered follows the quotes until the user's hand is on it, and once more where it is of an old one.
void COrderDlg::FollowQuote()
{
    if (!m_terms)
        return;
    const auto terms = g_paperClient.GetTerms(m_terms->stock.code, m_terms->stock.market);
    if (!terms)
        return;
    m_terms = terms;
    ShowQuote();
    ShowRoom(); // another order may be dealt meanwhile, or a new day begin
    if (m_price.isOffered && HasFreshQuote() && (m_offerDay == 0 || !IsInHand()))
        Offer();
}

// He has typed a quantity to the price, or is about to change a part of what stands there.
bool COrderDlg::IsInHand() const
{
    const auto isBeingChanged = [this](int control) {
        const auto* field = static_cast<const CEdit*>(GetDlgItem(control));
        int from = 0, to = 0;
        field->GetSel(from, to);
        return GetFocus() == field && to - from != static_cast<int>(field->GetWindowText().size());
    };
    const bool hasTyped = !m_quantity.isOffered && !GetDlgItemText(QuantityEdit).empty();
    return m_isNamed || hasTyped || isBeingChanged(PriceEdit) || isBeingChanged(QuantityEdit);
}

void COrderDlg::OnDestroy()
{
    g_paperClient.Watch(*this, {});
    if (g_openForm == this)
        g_openForm = nullptr;
    Default();
}

void COrderDlg::ShowInstrument()
{
    m_isNamed = false;
    g_paperClient.Watch(*this, m_terms ? std::optional(m_terms->stock) : std::nullopt);
    if (!m_terms) {
        SetDlgItemText(NameLabel, GetDlgItemText(CodeEdit).size() == codeLength ? "没有这个沪深品种!" : "");
        for (const int label : { PriceEdit, QuoteLabel, LimitLabel })
            SetDlgItemText(label, "");
        return;
    }
    SetDlgItemText(NameLabel, m_terms->stock.name);
    ShowQuote();
    Offer();
}

// That at which an order becomes a deal at once. The lots alone change so often that there would be no moment to read them.
void COrderDlg::Offer()
{
    const PaperQuote& quote = m_terms->quote;
    const bool isBuy = GetSide() == PaperBuy;
    const double offered = isBuy ? quote.ask : quote.bid;
    const double last = quote.Price();
    const bool wasOld = m_offerDay == 0;
    m_offerDay = HasFreshQuote() ? g_paperClient.GetBook().Now().date : 0;
    const bool isNew = Renew(m_price, PriceEdit, last > 0 ? text::Format("%.*f", m_terms->decimals, offered > 0 ? offered : last) : "");
    if (m_quantity.isOffered && (isNew || wasOld))
        Renew(m_quantity, QuantityEdit, LimitToRoom((isBuy ? quote.askLots : quote.bidLots) * m_terms->lot));
}

// Whether it is another text.
bool COrderDlg::Renew(Field& field, int control, const std::string& text)
{
    auto* edit = static_cast<CEdit*>(GetDlgItem(control));
    const bool isNew = edit->GetWindowText() != text;
    if (isNew) {
        int from = 0, to = 0;
        edit->GetSel(from, to); // also behind another window
        m_isRenewing = true;
        edit->SetWindowText(text);
        m_isRenewing = false;
        field.unreadTicks = readTicks;
        if (GetFocus() == edit || from != to)
            edit->SetSel(0, -1); // what is typed takes its place
    }
    field.isOffered = true;
    return isNew;
}

// It was that of another instrument's order book, or of its other side.
void COrderDlg::DropOfferedQuantity()
{
    if (!m_quantity.isOffered)
        return;
    SetDlgItemText(QuantityEdit, "");
    m_quantity = {};
}

bool COrderDlg::HasFreshQuote() const { return g_paperClient.GetOffer(m_terms->stock).Price() > 0; }

void COrderDlg::ShowQuote()
{
    const PaperQuote& quote = m_terms->quote;
    const int decimals = m_terms->decimals;
    const auto priced = [&](double price) { return price > 0 ? text::Format("%.*f", decimals, price) : std::string("--"); };
    SetDlgItemText(QuoteLabel, "现价" + priced(quote.last) + " 买" + priced(quote.bid) + " 卖" + priced(quote.ask));
    EnableDlgItem(QuoteLabel, HasFreshQuote()); // an old price must not look live
    const std::string limits = text::Format("涨停 %.*f   跌停 %.*f", decimals, m_terms->upperLimit, decimals, m_terms->lowerLimit);
    const bool isForNextDay = quote.phase >= MarketClosing; // the page still shows those of today
    SetDlgItemText(LimitLabel, m_terms->upperLimit > 0 ? (isForNextDay ? "次日 " : "") + limits : "");
}

// What the account and the market allow at the price that stands there. Null: nothing can be said yet.
std::optional<int> COrderDlg::GetRoom() const
{
    const double typed = ReadTypedNumber(GetDlgItemText(PriceEdit)).value_or(0);
    if (m_terms && GetSide() == PaperSell)
        return g_paperClient.GetBook().GetFreeQuantity(m_terms->stock);
    if (!m_terms || typed <= 0)
        return {};
    constexpr double roundingError = 1e-6; // the money may be worth whole lots to the cent
    const double lots = std::floor(g_paperClient.GetBook().GetFreeMoney() / typed / m_terms->lot + roundingError);
    const bool isTaken = g_paperClient.CheckOrder(*m_terms, PaperBuy, typed, m_terms->lot).empty();
    return isTaken ? static_cast<int>(std::clamp(lots * m_terms->lot, 0.0, mostShares)) : 0;
}

// Empty: the quantity is left to the user.
std::string COrderDlg::LimitToRoom(double offered) const
{
    const int most = static_cast<int>(std::min(offered, mostShares));
    const int quantity = std::min(most, GetRoom().value_or(most));
    return quantity > 0 ? std::to_string(quantity) : "";
}

void COrderDlg::ShowRoom()
{
    const std::optional<int> room = GetRoom();
    SetDlgItemText(
        RoomLabel, room ? text::Format("%s %d %s", GetSide() == PaperSell ? "可卖" : "可买", *room, UnitOf(m_terms->stock)) : "");
}

// In the form: a message would take what is typed next.
void COrderDlg::Refuse(std::string_view why, int control)
{
    m_refusal = why;
    m_isUnsent = true;
    m_unreadTicks = readTicks;
    SetDlgItemText(NoteLabel, why);
    MessageBeep();
    GoTo(control);
}

void COrderDlg::GoTo(int control)
{
    auto* field = static_cast<CEdit*>(GetDlgItem(control));
    field->SetFocus();
    field->SetSel(0, -1); // what is typed takes its place
}

void COrderDlg::OnOK()
{
    for (const int control : { CodeEdit, PriceEdit, QuantityEdit }) {
        if (GetFocus() == GetDlgItem(control) && IsForPage(control))
            return LeaveToPage(GetDlgItemText(control), VK_RETURN);
    }
    const std::optional<Order> order = HasSeenForm() ? ReadOrder() : std::nullopt;
    if (!order || !HasSeenOffer())
        return;
    const std::string quantity(text::Trim(GetDlgItemText(QuantityEdit)));
    const bool isMeant = ConfirmQuantity(quantity);
    if (!IsWindowVisible()) // he has given it up meanwhile
        return;
    if (!isMeant)
        return LeaveToPage(quantity, VK_RETURN);
    side = GetSide();
    if (!isPreset)
        return PlaceOrders(order->price, order->quantity);
    if (const std::string why = g_paperClient.AddPreset(*m_terms, side, order->price, order->quantity); !why.empty())
        return RefuseOrder(why);
    CDialog::OnOK();
}

// Else the key was meant for what has opened the form, as the second of two quick Returns or clicks, or typed before anybody saw the form.
bool COrderDlg::HasSeenForm()
{
    if (m_unreadTicks == 0 && !HasKeyWaited())
        return true;
    m_unreadTicks = readTicks;
    m_isUnsent = true;
    if (auto* field = dynamic_cast<CEdit*>(GetFocus()))
        field->SetSel(0, -1); // he may type it again
    return false;
}

// None: the form says what is wrong, or has gone on to the quantity.
std::optional<COrderDlg::Order> COrderDlg::ReadOrder()
{
    const auto refuse = [this](std::string_view why, int control) {
        Refuse(why, control);
        return std::nullopt;
    };
    if (!m_terms)
        return refuse("请输入正确的沪深证券代码!", CodeEdit);
    const std::optional<double> at = ReadTypedNumber(GetDlgItemText(PriceEdit));
    if (!at)
        return refuse("请输入正确的委托价格!", PriceEdit);
    const std::string quantity(text::Trim(GetDlgItemText(QuantityEdit)));
    const CWnd* field = GetFocus();
    if (field == GetDlgItem(CodeEdit) || (quantity.empty() && field == GetDlgItem(PriceEdit))) {
        GoTo(QuantityEdit); // it comes next: the code brings its price along, and a quantity there was for another one
        return {};
    }
    const std::optional<int> count = ReadTypedQuantity(quantity);
    if (!count && !quantity.empty())
        return refuse("请输入正确的委托数量!", QuantityEdit);
    if (count.value_or(0) > 0)
        return Order { *at, *count };
    std::string why = g_paperClient.CheckOrder(*m_terms, GetSide(), *at, m_terms->lot);
    if (why.empty() && GetSide() == PaperSell && !isPreset)
        why = g_paperClient.GetBook().CheckSale(m_terms->stock, 1);
    RefuseOrder(why.empty() ? "委托数量必须大于0!" : why);
    return {};
}

// What the form offers may be old, or have just changed.
bool COrderDlg::HasSeenOffer()
{
    if (m_offerDay != g_paperClient.GetBook().Now().date)
        m_offerDay = 0; // the form was left open over night
    FollowQuote();
    if (m_price.isOffered && g_paperClient.GetBook().tradingDay() > 0 && !HasFreshQuote()) { // the host is there, so one will come
        Refuse("行情还没有到,请稍候再委托!", QuantityEdit);
        return false;
    }
    if (m_price.unreadTicks == 0 && m_quantity.unreadTicks == 0)
        return true;
    m_isNamed = true;
    const std::string changed = m_quantity.unreadTicks > 0
        ? "委托价格和数量刚变为" + GetDlgItemText(PriceEdit) + "和" + GetDlgItemText(QuantityEdit)
        : "委托价格刚变为" + GetDlgItemText(PriceEdit);
    m_price.unreadTicks = m_quantity.unreadTicks = 0; // he reads them here
    Refuse(changed + ",请核对后再委托!", QuantityEdit);
    return false;
}

// Also an index.
std::optional<PaperTerms> COrderDlg::FindByCode(const std::string& typed)
{
    for (const int market : { 0, 1 }) {
        if (auto found = typed.size() == codeLength ? g_paperClient.GetTerms(typed, market) : std::nullopt)
            return found;
    }
    return {};
}

// Who takes an order for done types on for the next share or index, and its code lands here. So may the letters of one more: they would
// answer a question with Yes and No.
bool COrderDlg::ConfirmQuantity(const std::string& quantity)
{
    const auto other = FindByCode(quantity);
    if (!other)
        return true;
    const std::string question = "委托数量" + quantity + "也是" + other->stock.name + "的代码, 确定委托这么多吗?";
    return MessageBox(question, "模拟交易", MB_OKCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2) == IDOK;
}

// Who takes an order for done types on for the next share, and what names one is no price and no quantity: initials, a code that begins
// with 0, and one that is more than he can order. An o or l is a slip of somebody who types a number.
bool COrderDlg::IsForPage(int control) const
{
    const std::string typed(text::Trim(GetDlgItemText(control)));
    if (typed.empty() || (control == CodeEdit && (m_terms || !m_isUnsent)))
        return false;
    const auto isOfName = [](unsigned char byte) { return std::isalpha(byte) && !std::strchr("oOlI", byte); };
    const bool isChinese = text::IsLeadByte(typed[0]), hasLeadingZero = typed[0] == '0' && typed.size() > 1 && std::isdigit(typed[1]);
    if (isChinese || hasLeadingZero || std::ranges::any_of(typed, isOfName))
        return true;
    if (control != QuantityEdit || !m_terms || !FindByCode(typed))
        return FindByCode(typed).has_value();
    const int count = ReadTypedQuantity(typed).value_or(0);
    const double at = ReadTypedNumber(GetDlgItemText(PriceEdit)).value_or(0);
    return (!isPreset && count > GetRoom().value_or(0)) || !g_paperClient.CheckOrder(*m_terms, GetSide(), at, count).empty();
}

void COrderDlg::LeaveToPage(const std::string& typed, int key)
{
    EndDialog(IDCANCEL);
    TypeBehind(typed, key);
}

// He chooses the next share with the mouse, or types its code into a list beside the page.
LRESULT COrderDlg::OnUserGoesOn(WPARAM to, LPARAM message)
{
    if (!to || (!m_isUnsent && message != WM_CHAR))
        return 0;
    EndDialog(IDCANCEL);
    return 1;
}

// Behind a refusal, a key that turns a page is for the page: it does nothing in a field. What is typed on a button is for the field that
// is meant: as an access key, an initial of the next share would turn the order to the other side.
bool COrderDlg::PreTranslateMessage(MSG* message)
{
    const auto key = static_cast<int>(message->wParam);
    if (message->message == WM_CHAR && key > VK_SPACE && !dynamic_cast<CEdit*>(CWnd::FromHandle(message->hwnd))) {
        GoTo(m_terms ? QuantityEdit : CodeEdit);
        GetFocus()->SendMessage(WM_CHAR, message->wParam, message->lParam);
        return true;
    }
    const bool turnsPage = key == VK_PRIOR || key == VK_NEXT || key == VK_UP || key == VK_DOWN || (key >= VK_F1 && key <= VK_F12);
    if (message->message != WM_KEYDOWN || !turnsPage || !m_isUnsent || !dynamic_cast<CEdit*>(GetFocus()))
        return CDialog::PreTranslateMessage(message);
    LeaveToPage("", key);
    return true;
}

void COrderDlg::RefuseOrder(std::string_view why) { Refuse(why, why.starts_with("委托价格") ? PriceEdit : QuantityEdit); }

// As many of them as the account allows.
void COrderDlg::PlaceOrders(double at, int count)
{
    std::string told, why;
    const bool hasHost = g_paperClient.GetBook().tradingDay() > 0;
    for (int i = 0; i < std::max(gridOrders, 1); ++i) {
        int number = 0;
        why = g_paperClient.Place(*m_terms, side, at, count, &number);
        if (!why.empty())
            break;
        const auto& orders = g_paperClient.GetBook().GetOrders();
        const auto order = std::ranges::find(orders, number, &PaperOrder::number);
        const bool isDone = order != orders.end() && order->Open() == 0;
        told += text::Format("%s%s %s %d%s, 委托价格%.*f, %s.", i > 0 ? "\r\n" : "", side == PaperBuy ? "买入" : "卖出",
            m_terms->stock.name.c_str(), count, UnitOf(m_terms->stock), m_terms->decimals, at,
            isDone ? "已全部成交" : text::Format("委托已提交, 合同号%d, %s", number, hasHost ? "等待成交" : "行情恢复后才能成交").c_str());
    }
    if (told.empty())
        return RefuseOrder(why);
    if (why.empty())
        MessageBox(told, "模拟交易", MB_ICONINFORMATION | MB_PASSING);
    else
        MessageBox(told + "\r\n其余未提交: " + why, "模拟交易", MB_ICONWARNING | MB_PASSING);
    CDialog::OnOK();
}
