#pragma once

// Pages as pictures: for files and for paper.

#include "platform/ui/View.h"

#include <string_view>

bool SavePagePicture(CWnd& page, std::string_view path); // with a thin frame; false when it could not be written

// What a page shows when printing begins, for CView's printing functions.
class CPrintedPage
{
public:
    static bool Prepare(const CWnd& page, CPrintInfo& info); // false: the user would rather have a light ground first
    void Take(CWnd& page);
    void Print(CDC* dc, const CPrintInfo& info);
    void Clear() { MemBitmap = {}; }

private:
    CBitmap MemBitmap;
};
