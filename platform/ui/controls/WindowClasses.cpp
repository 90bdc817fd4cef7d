// The C++ classes behind the native window classes, for templates that name them.

#include "platform/ui/Dialog.h"

// Ties one C++ class to a whole list of native names, so a control known by several names can
// share a class.
template <typename Window>
static void Register(std::initializer_list<const char*> names)
{
    for (const char* name : names)
        RegisterWindowClass<Window>(name);
}

// The bool exists so that the lambda has something to initialise: the registrations run during
// this source file's static initialisation, with no call from elsewhere. The order against statics
// in other source files is not fixed, so none of them should count on these names.
[[maybe_unused]] static const bool g_registered = [] {
    Register<CButton>({ "Button" });
    Register<CEdit>({ "Edit" });
    Register<CStatic>({ "Static" });
    Register<CListBox>({ "ListBox" });
    Register<CComboBox>({ "ComboBox" });
    Register<CScrollBar>({ "ScrollBar" });
    Register<CListCtrl>({ "SysListView32" });
    Register<CTreeCtrl>({ "SysTreeView32" });
    Register<CTabCtrl>({ "SysTabControl32" });
    Register<CHeaderCtrl>({ "SysHeader32" });
    Register<CSliderCtrl>({ "msctls_trackbar32" });
    Register<CSpinButtonCtrl>({ "msctls_updown32" });
    Register<CProgressCtrl>({ "msctls_progress32" });
    Register<CDateTimeCtrl>({ "SysDateTimePick32" });
    Register<CToolBarCtrl>({ "ToolbarWindow32" });
    Register<CStatusBarCtrl>({ "msctls_statusbar32" });
    Register<CRichEditCtrl>({ "RichEdit20A" });
    return true;
}();
