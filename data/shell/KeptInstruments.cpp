/*
 * Carries references to instruments by number over a change of the instrument tables. The
 * constructor notes market and code for each old number and takes the instruments out of the
 * units; after the change, Renumber and ShowAgain look the same codes up in the new tables. Both
 * translate through NumberOf, which gives -1 for an instrument that is gone. The function stored
 * in g_pageServices at the end keeps the order: construct, change, Renumber, ShowAgain.
 */
#include "data/shell/KeptInstruments.h"

#include "data/bridge/ModuleServices.h"
#include "data/controls/HoverTipList.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/frame/ModelessDialogs.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LifeStep.h"

CKeptInstruments::CKeptInstruments()
{
    // The place in the vector is the old number. A number without a record still takes a place,
    // with market -1, or all later numbers would be off by one.
    for (int index = 0; index < g_stockTable->GetCount(MainCount); ++index) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        m_codes.push_back(code ? IdOf(*code) : InstrumentId { -1, {} });
    }
    for (int index = 0; index < g_stockTable->GetCount(ExtendedCount); ++index) {
        const CodeRecord* code = g_stockTable->GetDsRecord(FirstExtendedIndex + index);
        m_extended.push_back(code ? IdOf(*code) : InstrumentId { -1, {} });
    }
    // A holder may come without release, but Renumber calls renumber untested, so that one has to
    // be set.
    for (const InstrumentHolder* holder : InstrumentHolder::All()) {
        if (holder->release)
            holder->release();
    }
    if (g_hoverTips)
        g_hoverTips->RemoveAllRegions();
    for (int i = 0; i < g_viewList.GetCount(); ++i) {
        CView* view = g_viewList.GetView(i);
        Page page { view->m_hWnd, {} };
        if (auto* units = dynamic_cast<CUnitView*>(view)) {
            units->NewRequestId(); // replies to what was asked before speak of the old numbers
            units->ForEachUnit([&page](int slot, CUnit& unit) {
                // The number is noted before the message below takes the instrument from the unit.
                page.units.emplace_back(slot, unit.StockIndex);
                unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
            });
        }
        m_pages.push_back(std::move(page));
    }
}

int CKeptInstruments::NumberOf(int before) const
{
    const bool isExtended = before >= FirstExtendedIndex;
    const auto& codes = isExtended ? m_extended : m_codes;
    // FirstExtendedIndex + 3 becomes place 3 of m_extended. A number of -1 fails the range check
    // and stays -1.
    const int place = isExtended ? before - FirstExtendedIndex : before;
    if (place < 0 || place >= static_cast<int>(codes.size()))
        return -1;
    const InstrumentId& code = codes[static_cast<size_t>(place)];
    const CodeRecord* record = code.market < 0 ? nullptr : g_stockTable->FindCodeRecord(code.code, code.market);
    return record ? g_stockTable->GetGlobalIndex(record) : -1;
}

void CKeptInstruments::Renumber()
{
    const auto numberOf = [this](int before) { return NumberOf(before); };
    // If 9 is gone and the others have moved, { 5, 9, 12 } becomes { 6, -1, 11 } and then { 6, 11
    // }.
    for (IndexList* list : { &g_handOver.stepping, &g_polledIndexes }) {
        for (std::int16_t& index : *list)
            index = static_cast<std::int16_t>(NumberOf(index));
        std::erase(*list, -1);
    }
    g_handOver.page = {};
    for (const InstrumentHolder* holder : InstrumentHolder::All())
        holder->renumber(numberOf);
}

void CKeptInstruments::ShowAgain()
{
    const auto numberOf = [this](int before) { return NumberOf(before); };
    for (const Page& page : m_pages) {
        CWnd* view = CWnd::FromHandle(page.view);
        if (!view)
            continue;
        if (auto* units = dynamic_cast<CUnitView*>(view)) {
            for (const auto& [slot, before] : page.units) {
                if (CUnit* unit = units->GetUnit(slot))
                    unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(NumberOf(before)), 0);
            }
        }
        // Not an alternative to the units above: a page may be both. The numbers are put right
        // before the messages below make it reload.
        if (auto* instruments = dynamic_cast<InstrumentView*>(view))
            instruments->RenumberInstruments(numberOf);
        view->SendMessage(WM_GRID_RESETTABS); // the lists of composites have other numbers, too
        view->SendMessage(WM_PAGE_RELOAD);
        if (dynamic_cast<CHostedView*>(view)) // its module knows no other way to read its lists anew
            view->SendMessage(WM_REFRESH_VIEWS);
    }
}

static const InstrumentHolder renumbersRefreshJobs([](const InstrumentHolder::Numbering& numberOf) {
    if (g_moduleServices.refreshQueue)
        g_moduleServices.refreshQueue->Renumber(numberOf);
});

static const LifeStep servesRenumbering(LifeStep::AfterSettings, 0, [] {
    g_pageServices.renumberInstruments = [](const std::function<void()>& change) {
        g_modelessDialogs.LetGoOfInstruments();
        // Has to be built before change() runs, as it reads the old tables.
        CKeptInstruments kept;
        change();
        kept.Renumber();
        kept.ShowAgain();
    };
});
