/*
 * Two C entry points to the indicator desk: one runs it as a modal dialog and returns its last
 * save result, the other numbers the references in a user indicator's formula without opening the
 * desk.
 */
#include "indicatordesk/IndicatorDesk.h"
#include "indicatordesk/ScriptFiles.h"

extern "C" int ShowIndicatorDesk(IndicatorContainer* container)
{
    if (!CScintillaWnd::LoadScintillaLibrary()) {
        CWnd().MessageBox("无法加载SciLexer.dll", "错误", MB_ICONERROR);
        return 0;
    }
    CIndicatorDesk desk(*container);
    desk.DoModal();
    return desk.LastSaveResult;
}

extern "C" int GetIdxNameMapping(IndicatorContainer* container, const std::string* name, std::vector<std::string>* mapping)
{
    const UsrIndex* indicator = name->empty() ? nullptr : AsUserIndicator(container->Find(*name));
    CWnd nobody;
    std::optional<std::string> formula = indicator ? ReadFormula(*container, *indicator, nobody) : std::nullopt;
    // An empty or unknown name, a record that is no user indicator and an empty formula all end
    // here, with the mapping untouched.
    if (!formula || formula->empty())
        return 0;
    NumberReferences(*formula, *mapping);
    return 1;
}
