#pragma once

// Asks for a date: the latest for which there are figures, or one of the user's choice.

#include "platform/base/Clock.h"
#include "platform/ui/Dialog.h"

class CReqi : public CDialog
{
public:
    enum Kind { Latest, Custom };
    struct Choice
    {
        int kind = Latest;
        int date = clocks::Today();
    };

    CReqi(CWnd* parent, std::string caption, std::string latest);

    Choice Chosen;
    std::string GetResult() const { return Chosen.kind == Custom ? std::to_string(Chosen.date) : m_latest; } // yyyymmdd

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void EnablePicker();

    std::string m_caption;
    std::string m_latest;
    CDateTimeCtrl m_picker;
};
