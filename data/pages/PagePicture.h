#pragma once

// Pages as pictures: for files and for paper.

#include "platform/ui/View.h"

#include <string_view>

bool SavePagePicture(CWnd& page, std::string_view path); // with a thin frame; false when it could not be written

// A page that prints what it shows when printing begins.
class CPrintedView : public CView
{
public:
    bool OnPreparePrinting(CPrintInfo* info) override; // false: the user would rather have a light ground first
    void OnBeginPrinting(CDC* dc, CPrintInfo* info) override;
    void OnPrint(CDC* dc, CPrintInfo* info) override;
    void OnEndPrinting(CDC*, CPrintInfo*) override { MemBitmap = {}; }

    DECLARE_MESSAGE_MAP()

private:
    CBitmap MemBitmap;
};
