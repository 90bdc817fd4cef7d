#pragma once

// Stands in a slot whose kind of unit nobody has registered, and says which one it is.

#include "data/pages/unit/Unit.h"

class CNameUnit : public CUnit
{
public:
    explicit CNameUnit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    std::string m_name;
};
