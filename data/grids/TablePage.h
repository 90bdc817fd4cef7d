#pragma once

// What pages have in common that show one table: their place among the pages, typed keys, tips, and rows that turn over by themselves.

#include "data/pages/PagePicture.h"
#include "data/pages/ViewList.h"

// A menu or dialog lies over the page and will ask for something to be done with the chosen row: until then the page doesn't turn by
// itself, nor is another row chosen.
bool IsBelowMenuOrDialog(const CWnd& page);

class CTablePage : public CPrintedView, public InstrumentView
{
public:
    ~CTablePage() override { g_viewList.RemoveView(this); }

    void OnSettingsChanged() override; // GridPageTimer has another pace
    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    struct Kind
    {
        const char* name;
        const char* title;
        const char* activity; // what modules are told that the user looks at
    };
    explicit CTablePage(const Kind& kind) : m_kind(kind) {}

    virtual void PaintTable(CDC& dc) = 0;
    virtual int GetToolBar() const { return 0; }
    virtual bool OnPageKey(const MSG& message) = 0; // what the keyboard wizard leaves; false: no key of the page
    void SelectToolBar() const;

private:
    void OnDestroy();
    bool OnEraseBkgnd(CDC*) { return true; }

    const Kind m_kind;
    bool m_isWizardOpen = false;
};
