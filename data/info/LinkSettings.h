#pragma once

// What the edition and the trade client decide about links.

#include <string>

std::string GetEditionText(const char* section, const char* key); // of the main configuration
int GetEditionNumber(const char* section, const char* key);
inline int GetTradeEdition() { return GetEditionNumber("Version", "NewJy"); }

bool UsesBrokerService();
bool SignsInToQj(); // that module is in use, and signs in along with the terminal

bool IsTradeSignedIn();
bool IsTradeLocked();
void TellTradeLoginIsMissing(); // by the edition's page for it, or by a message

bool IsLightScheme();
