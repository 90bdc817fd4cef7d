#pragma once

// What windows show, as files.

#include <string>

class CBitmap;
class CListCtrl;

int SaveToBMPFile(const CBitmap& picture, const std::string& path);
int ListCtrl2Txt(const CListCtrl& list, const std::string& path); // titles and rows, separated by tabs; 0: not written
