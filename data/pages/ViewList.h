#pragma once

// The open pages of the program, in the order in which they were last in front. Every page registers itself:
//
//     g_viewList.AddView("行情图", this);          when it opens
//     g_viewList.ActivateView(activated, this);    in OnActivateView
//     g_viewList.RemoveView(this);                 when it closes

#include "data/pages/RowList.h"
#include "platform/ui/View.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Pages that show one instrument, or have a current one, derive from this as well.
class InstrumentView
{
public:
    virtual ~InstrumentView() = default;
    virtual int GetCurrentStock() { return -1; }       // its global index
    virtual bool ShowInstrument(int) { return false; } // false: it is shown elsewhere

    // Orders. Before one is typed or chosen, lists that choose no instrument for the page leave their row, so that none is lit by mistake.
    virtual int GetOrderedStock() { return GetCurrentStock(); }
    virtual void LeaveRows() {}

    // A new login may number the instruments anew. The page replaces every number that it keeps; -1 says that one is gone. Its
    // units have their instruments already.
    using Numbering = std::function<int(int before)>;
    virtual void RenumberInstruments(const Numbering&) {}
    virtual void OnMarketsChanged() {} // the extended markets have come, and no quote of theirs is known yet

    // Lists of instruments
    using Indexes = std::vector<std::int16_t>;
    virtual void ShowCategory(int /* category */, int /* block */) {}
    virtual GridRowList GetSteppingRows() { return {}; }            // what other pages step through; a grid may have more to fetch
    virtual bool OpenCurrentInChart() { return false; }             // with its list; false: it has none to give along
    virtual int GetSteppedTo() { return -1; }                       // the last one to which the user has turned there
    virtual void GoOnFrom(int, const GridRowList&) {}               // what he has turned to there, -1: nothing; and that page's list
    virtual bool TakeDropped(int, const Indexes&) { return false; } // an instrument dragged here, and those to step through

    // Keys and functions of the shell. False: the shell does what it does without the page.
    virtual bool RunPageFunction(int) { return false; }
    virtual bool OnEscape() { return false; }

    // Quotes
    virtual void RequestPageQuotes(int /* channel */) {}
    virtual Indexes CollectStaleCodes(int /* capacity */, bool /* second */) const { return {}; } // whose order flow is old

    virtual bool RefreshLook() { return false; } // colours, columns or fonts have changed; false: painting anew is enough
    virtual void OnSettingsChanged() {}          // the user has confirmed the settings sheet
    virtual void KeepDefaults() {}               // what the next page of its kind begins with goes into the settings
};

class CViewList
{
public:
    void AddView(std::string_view title, CView* view); // it becomes the active one, and its frame shows the title
    void RemoveView(const CView* view);                // the last one before it becomes active
    void ActivateView(bool activated, CView* view);
    void SetViewTitle(std::string_view subject, const CView* view); // what the page is about now, behind its title

    CView* ActiveView() const; // null when there is none
    const std::vector<CView*>& GetHistory() const { return m_history; }
    CView* StepBack(); // the view that was in front before, now the active one; null when there is none

    // How often the user has turned to a page: pressed a key or button in it, opened another, or an instrument in it.
    void NoteTurn() { ++m_turns; }
    int CountTurns() const { return m_turns; }

    // In the order in which they opened.
    int GetCount() const { return static_cast<int>(m_views.size()); }
    CView* GetView(int position) const;
    template <typename View>
    std::vector<View*> GetViews() const
    {
        std::vector<View*> found;
        for (const Entry& entry : m_views) {
            if (auto* view = dynamic_cast<View*>(entry.view))
                found.push_back(view);
        }
        return found;
    }
    template <typename View>
    int GetOpenCount() const
    {
        return static_cast<int>(GetViews<View>().size());
    }

    void SendToAll(unsigned message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void PostToAll(unsigned message, WPARAM wParam = 0, LPARAM lParam = 0) const;

private:
    struct Entry
    {
        CView* view;
        std::string title;
    };
    std::vector<Entry> m_views;
    std::vector<CView*> m_history; // the last is the active one
    int m_turns = 0;
};
extern CViewList g_viewList;

bool IsActiveViewValid();
InstrumentView* GetActiveInstrumentView(); // null when the page in front is none
int GetActiveViewCodeIndex();              // -1 when the page in front has no instrument
int GetLastViewCodeIndex();                // then that of the page before it, and so on
