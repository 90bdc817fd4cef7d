#pragma once

// What the broker says of the user's products goes into UserProInfo.xml, and his rights to information into zxcache.dat.

#include "modules/api/AddinHosting.h"

void ProcessProductInfo(addin::IAddinPort& host, addin::IReply& reply);
void KeepInformationRights(addin::IAddinPort& host, const char* rights); // numbers with commas between
