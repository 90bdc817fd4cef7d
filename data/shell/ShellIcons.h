#pragma once

// The icons of the main tool bar.

enum ShellIcon {
    BackIcon = 34301,
    GridIcon,
    IntradayIcon,
    KlineIcon,
    TextIcon,
    FavoritesIcon,
    ConnectIcon,
    WizardIcon,
    MultiIcon,
    ReplayIcon,
    PageUpIcon,
    PageDownIcon
};

constexpr int ProgramPicture = 127; // the icon of its windows
