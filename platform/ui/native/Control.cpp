/*
 * Keeps one table of native control classes, filled as ControlClass objects are constructed, and
 * searches it by name without regard to case, to make a widget or answer its messages.
 */
#include "platform/ui/native/Control.h"
#include "platform/ui/native/Glyphs.h"

#include "platform/base/Text.h"

namespace
{

struct Row
{
    const char* name;
    ControlClass::Make make;
    ControlClass::Answer answer;
};

std::vector<Row>& Classes()
{
    // Made at the first call, so that it is there even for a ControlClass that is constructed at
    // namespace scope in another file.
    static std::vector<Row> classes;
    return classes;
}

const Row* FindClass(std::string_view name)
{
    for (const Row& row : Classes())
        if (text::EqualNoCase(row.name, name))
            return &row;
    return nullptr;
}

} // namespace

ControlClass::ControlClass(const char* name, Make make, Answer answer) { Classes().push_back({ name, make, answer }); }

QWidget* MakeControlWidget(std::string_view className, const ControlSetup& how)
{
    const Row* row = FindClass(className);
    if (!row)
        return nullptr;
    WaitForFontSettings();
    return row->make(how);
}

bool AnswerControlMessage(CWnd::Window& window, MessageCall& call)
{
    if (!window.isControl || !window.widget)
        return false;
    const Row* row = FindClass(window.wnd->GetClassName());
    return row && row->answer && row->answer(window.widget, call);
}
