#pragma once

// The kinds of pages, by the names under which menus, keys and links open them.

#include "platform/ui/View.h"

class CWinApp;

enum Audience { Everybody, Customers }; // whom one broker's edition lets open it

struct PageKind
{
    const char* name;
    const char* title;
    const char* viewClass;
    int icon;
    Audience audience = Everybody;
    const char* frameClass = "CChildFrame";
};

void RegisterPages(CWinApp& app); // a document template for each kind

const PageKind* FindPageKind(std::string_view name);
const PageKind* GetPageKind(const CView* view);        // null for a view outside the main frame
bool HasPage(std::string_view name);                   // there is a kind of that name
std::unique_ptr<CWnd> MakePage(std::string_view name); // without a window, to ask what it takes; null for an unknown name

inline HWND g_firstPage = 0; // the view that the program began with; it stays open, and Esc leads no further
