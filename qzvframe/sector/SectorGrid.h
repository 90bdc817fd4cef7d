#pragma once

// The grid of a sector window, with the menu that deletes its indicators and sectors.

#include "modules/qzvctrl/GridCtrl.h"

class CSectorGrid : public CGridCtrl
{
public:
    struct MenuCommands
    {
        int deleteIndicator;
        int deleteAllIndicators;
        int deleteSector;
        int deleteAllSectors;
    };

    explicit CSectorGrid(const MenuCommands& commands) : m_commands(commands) {}

    void Create(CWnd* pane, int id, int fixedCount); // as many fixed rows as fixed columns
    void Reshape(int rows, int columns);             // beside the fixed ones; it stays scrolled as it is
    void FitColumns();
    void OpenMenu(bool isOnIndicator); // at the cursor; the pane gets the command
    void Export(bool isFetching, std::string_view fileName);

private:
    MenuCommands m_commands;
};
