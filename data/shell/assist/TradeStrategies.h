#pragma once

// Watches the day's deals and offers follow-up orders: the other side of a finished order, and a sale at a set loss or profit.
// An offer that the user accepts opens the trade client's form; nothing is ordered here.

#include "data/controls/ColorLabel.h"
#include "platform/ui/Dialog.h"

constexpr int TradeStrategyTimer = 30; // of the main frame

void CheckTradeStrategies(CWnd* owner);

enum PromptColor { RedPrompt = 1, GreenPrompt = 2 };
bool ShowOrderPrompt(CWnd* owner, std::string_view text, PromptColor color); // true: the user agrees

class CPromptDlg : public CDialog
{
public:
    static constexpr int IDD = 10060;
    static constexpr int TextLabel = 1726;
    CPromptDlg(CWnd* owner, std::string_view text, PromptColor color) : CDialog(IDD, owner), m_text(text), m_color(color) {}

    bool OnInitDialog() override;

private:
    const std::string m_text;
    const PromptColor m_color;
    CColorLabel m_label;
};
