#pragma once

// Which follow-up orders the terminal is to offer.

#include "platform/ui/Dialog.h"

struct PaperStrategy
{
    bool followsBuys = false;
    bool followsSells = false;
    bool hasStops = false;
    double markup = 2; // per cent, as all that follow
    double markdown = 2;
    double loss = 5;
    double profit = 10;

    void Read(const std::string& file);
    void Write(const std::string& file) const;
};

class CStrategyDlg : public CDialog
{
public:
    static constexpr int IDD = 62023;
    CStrategyDlg(CWnd* parent, const PaperStrategy& before) : CDialog(IDD, parent), strategy(before) {}

    PaperStrategy strategy;

    void DoDataExchange(CDataExchange* exchange) override;
};
