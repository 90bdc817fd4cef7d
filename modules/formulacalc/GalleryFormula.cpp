// The formula window in the gallery, over the shipped formulas and one with a fault.

#include "modules/formulacalc/FormulaDlg.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Robot.h"

namespace
{

// Both pages share this one book, so what one page puts in is there for the other. The load is
// tried again at each call for as long as the book holds no indicator formula.
CFormulaBook& Book()
{
    static CFormulaBook book;
    if (book.GetCount(IndicatorFormula) == 0)
        book.Load("install\\", "");
    return book;
}

const GalleryPage shipped = GalleryPage::Popup("公式", "系统公式", { 860, 560 },
    [](CWnd& owner) { CFormulaDlg(Book(), IndicatorFormula, Book().Find(IndicatorFormula, "MACD"), DaySlot, &owner).DoModal(); });

const GalleryPage faulty = GalleryPage::Popup("公式", "编译错误", { 860, 560 }, [](CWnd& owner) {
    FormulaText formula = Book().GetText(IndicatorFormula, Book().Find(IndicatorFormula, "KDJ"));
    formula.info.code = "KDJ-2";
    formula.info.number = -1;
    formula.text = "RSV:=(CLOSE-LLV(LOW,N))/(HHV(HIGH,N)-LLV(LOW,N))*100;\nK:SMA(RSV,M1,1);\nD:SMA(K,M9,1);\nJ:3*K-2*D;";
    // Once KDJ-2 is in the shared book, a later opening uses that entry instead of putting it in
    // again.
    const int known = Book().Find(IndicatorFormula, "KDJ-2");
    CFormulaDlg dialog(Book(), IndicatorFormula, known >= 0 ? known : Book().Put(formula), DaySlot, &owner);
    // Queued before DoModal, which does not return until the dialog has closed.
    CRobot().Later([] { // the page may have closed by then
        if (auto* shown = dynamic_cast<CFormulaDlg*>(CWnd::GetActiveWindow()))
            shown->SendMessage(WM_COMMAND, MAKEWPARAM(150, BN_CLICKED), 0);
    });
    dialog.DoModal();
});

} // namespace
