#pragma once

// What the edition and the trade client decide about links.

#include "data/store/settings/MainSettings.h"

inline int GetTradeEdition() { return GetEditionNumber("Version", "NewJy"); }

bool UsesBrokerService();
bool SignsInToQj(); // that module is in use, and signs in along with the terminal

bool IsTradeSignedIn();
bool IsTradeLocked();
void TellTradeLoginIsMissing(); // by the edition's page for it, or by a message

bool IsLightScheme();
