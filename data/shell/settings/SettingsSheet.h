#pragma once

// 系统设置: the pages that the rooms have registered, and what makes their changes seen at once.

#include "platform/ui/PropertySheet.h"

class CSettingsSheet : public CPropertySheet
{
public:
    explicit CSettingsSheet(CWnd* parent);

    CPropertyPage* ShowPage(std::string_view title); // null where this edition lacks it

private:
    std::vector<std::unique_ptr<CPropertyPage>> m_made;
};
