// CalcPad.dll: what a trade costs, brings, and at which price it breaks even.

#include "modules/api/CodeKind.h"
#include "modules/api/ModuleCallbacks.h"
#include "modules/calcpad/TradeCosts.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"
#include "platform/ui/Ui.h"

#include <bit>
#include <cmath>
#include <utility>

namespace
{

constexpr int calculatorDialog = 62011;
constexpr int noMarket = -1;
constexpr int priceTimer = 1;
constexpr unsigned pricePeriod = 1000;
// BuyEdit to MoreQuantityEdit must stay consecutive, here 103 to 110, because the message map
// sends that whole range to OnFigureChanged.
enum Control {
    CodeEdit = 101,
    NameText,
    BuyEdit,
    SellEdit,
    QuantityEdit,
    CommissionEdit,
    LeastEdit,
    StampEdit,
    MorePriceEdit,
    MoreQuantityEdit,
    FeeText = 111,
    BreakEvenText,
    ProfitText,
    PercentText,
    AverageText,
};

InstrumentPriceCallback g_prices = nullptr;
// 0 until ShowFunc first succeeds. It holds a handle and not a pointer, since the dialog object is
// handed over to its window.
HWND g_calculator = 0;

// Ties an edit field to its key in the settings file and its member of TradeRates, so that
// loading, saving and calculating all run over one table.
struct RateSetting
{
    int control;
    const char* key;
    double TradeRates::*rate;
};
constexpr RateSetting rateSettings[] = {
    { CommissionEdit, "Commission", &TradeRates::commission }, { LeastEdit, "LeastCommission", &TradeRates::leastCommission }, { StampEdit, "StampTax", &TradeRates::stampTax },
};

std::string SettingsFile() { return files::UserDataFolder() + "calcpad.ini"; }

class CCalculatorDlg : public CDialog
{
public:
    CCalculatorDlg() : CDialog(calculatorDialog) {}
    bool OnInitDialog() override;
    void OnOK() override {} // Enter leaves the figures as they are
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnCodeChanged();
    // Without a market this does nothing. A poll that fails leaves the market, name and price as
    // they were.
    void OnTimer(std::uintptr_t) { ShowPrice(m_market); }
    bool ShowPrice(int market); // false: nobody knows the code there
    void OnFigureChanged(int control);
    // Whatever is none of these three counts as a share, KindOther included, so an unknown code is
    // taxed.
    bool IsShare() const { return !IsFundKind(m_kind) && !IsBondKind(m_kind) && !IsWarrantKind(m_kind); }
    void SetTaxed(bool isTaxed);
    void Calculate();
    int GetPriceDecimals() const { return IsShare() && m_kind != KindShBShare ? 2 : 3; }
    double Typed(int control) const { return ReadTypedNumber(GetDlgItemText(control)).value_or(0); }

    int m_market = noMarket;      // of the code
    int m_kind = KindOther;       // of the code
    bool m_isSaleTyped = false;   // else its price follows the market
    std::string m_otherTax = "0"; // that of shares, while a fund, bond or warrant is chosen
};

BEGIN_MESSAGE_MAP(CCalculatorDlg, CDialog)
    ON_WM_TIMER()
    ON_EN_CHANGE(CodeEdit, OnCodeChanged)
    ON_CONTROL_RANGE(EN_CHANGE, BuyEdit, MoreQuantityEdit, OnFigureChanged)
END_MESSAGE_MAP()

bool CCalculatorDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    const TradeRates usual;
    // The defaults of TradeRates fill in for keys that the file lacks.
    for (const RateSetting& setting : rateSettings)
        SetDlgItemText(setting.control, ini::GetText(SettingsFile(), "Rates", setting.key, text::Format("%g", usual.*setting.rate)));
    SetTimer(priceTimer, pricePeriod);
    return true;
}

void CCalculatorDlg::OnCancel()
{
    // Puts the tax of shares back into its field first; otherwise closing on a fund would store
    // the fund's figure as StampTax.
    SetTaxed(true);
    {
        ini::CBatch batch(SettingsFile());
        for (const RateSetting& setting : rateSettings)
            ini::SetText(SettingsFile(), "Rates", setting.key, GetDlgItemText(setting.control));
    }
    DestroyWindow();
}

// A whole code brings its name and its price, which counts as the sale's.
void CCalculatorDlg::OnCodeChanged()
{
    SetDlgItemText(NameText, "");
    m_kind = KindOther;
    SetTaxed(true);
    // Judges by the market and the mark of the previous code, so it must run before both are set
    // anew. A typed sale price stays until a price of the new code replaces it.
    if (m_market != noMarket && !m_isSaleTyped)
        SetDlgItemText(SellEdit, ""); // it was the other instrument's
    // Also drops the mark that clearing the field has just set through OnFigureChanged.
    m_isSaleTyped = false;
    // Market 0 is asked first and wins where both know the code.
    m_market = ShowPrice(0) ? 0 : ShowPrice(1) ? 1 : noMarket;
}

bool CCalculatorDlg::ShowPrice(int market)
{
    constexpr size_t codeLength = 6;
    std::string code(text::Trim(GetDlgItemText(CodeEdit)));
    char name[64] = {};
    int last = 0, before = 0;
    if (market == noMarket || code.size() != codeLength || !g_prices)
        return false;
    g_prices(code.data(), static_cast<short>(market), name, &last, &before);
    // A name that merely repeats the code counts as unknown.
    if (text::Field(name) == code)
        return false;
    // The kind must be set before the next steps, as both the tax and the number of decimals
    // depend on it.
    m_kind = GetCodeKind(market, code);
    SetTaxed(IsShare());
    // The integers carry the bits of floats. Without a positive last price the one before it
    // serves.
    const float price = std::bit_cast<float>(last) > 0 ? std::bit_cast<float>(last) : std::bit_cast<float>(before);
    const std::string written = text::Format("%.*f", GetPriceDecimals(), price);
    SetDlgItemText(NameText, std::string(name) + "  " + written);
    // A price that was typed, or a field that has the focus, is left alone, so the timer doesn't
    // overwrite what the user is entering.
    if (price > 0 && !m_isSaleTyped && GetFocus() != GetDlgItem(SellEdit)) {
        SetDlgItemText(SellEdit, written);
        // Setting the text raised EN_CHANGE, and OnFigureChanged took it for typing. Without this
        // reset the price would follow the market only once.
        m_isSaleTyped = false;
    }
    return true;
}

void CCalculatorDlg::OnFigureChanged(int control)
{
    // Stays set when other fields change; only a new code or a price from the market clears it.
    m_isSaleTyped |= control == SellEdit;
    Calculate();
}

// Who sells funds, bonds or warrants pays no stamp tax.
void CCalculatorDlg::SetTaxed(bool isTaxed)
{
    // The field and m_otherTax swap texts whenever the state flips. With 0.05 in the field, a fund
    // shows "0" and keeps "0.05" aside; the next share brings it back. The early return matters: a
    // second swap in the same state would show the wrong tax.
    CWnd* tax = GetDlgItem(StampEdit);
    if (tax->IsWindowEnabled() == isTaxed)
        return;
    tax->EnableWindow(isTaxed);
    SetDlgItemText(StampEdit, std::exchange(m_otherTax, GetDlgItemText(StampEdit)));
}

void CCalculatorDlg::Calculate()
{
    TradeRates rates;
    // Empty or unreadable fields count as 0, and so do negative rates.
    for (const RateSetting& setting : rateSettings)
        rates.*setting.rate = std::max(Typed(setting.control), 0.0);
    const int decimals = GetPriceDecimals();
    // The last argument is the price step: 0.01 with two decimals, 0.001 with three.
    const TradeOutcome outcome = CalcTrade(Typed(BuyEdit), Typed(SellEdit), Typed(QuantityEdit), rates, std::pow(0.1, decimals));
    // A result of exactly 0 leaves its field blank.
    const auto put = [this](int control, double value, int digits = 2, const char* unit = "") {
        SetDlgItemText(control, value != 0 ? text::Format("%.*f%s", digits, value, unit) : std::string());
    };
    put(FeeText, outcome.buyFee + outcome.sellFee);
    put(BreakEvenText, outcome.breakEven, decimals);
    put(ProfitText, outcome.profit);
    put(PercentText, outcome.percent, 2, "%");
    put(AverageText,
        Typed(MoreQuantityEdit) > 0 ? CalcAverageCost(Typed(BuyEdit), Typed(QuantityEdit), Typed(MorePriceEdit), Typed(MoreQuantityEdit))
                                    : 0,
        decimals);
}

int RegisterCallBack(InstrumentPriceCallback prices)
{
    // Until this is called ShowPrice finds nothing, yet typed figures are still calculated.
    g_prices = prices;
    return 1;
}

// One calculator beside the pages; asked for again, it comes to the front.
int ShowFunc(HWND owner)
{
    if (CWnd* open = CWnd::FromHandle(g_calculator)) {
        open->SetActiveWindow();
        return 1;
    }
    auto dialog = std::make_unique<CCalculatorDlg>();
    if (!dialog->Create(calculatorDialog, CWnd::FromHandle(owner)))
        return 0;
    // Taken before the dialog is moved away below. If Create fails, the dialog is freed and the
    // old handle stays.
    g_calculator = dialog->m_hWnd;
    dialog->CenterWindow(CWnd::FromHandle(owner));
    dialog->ShowWindow(SW_SHOW);
    CWnd::KeepWithWindow(std::move(dialog));
    return 1;
}

const modules::CRegistration registration("CalcPad.dll", {
    modules::Export("CALCTOOL_ShowFunc", ShowFunc), modules::Export("CALCTOOL_RegisterCallBack", RegisterCallBack),
});

} // namespace
