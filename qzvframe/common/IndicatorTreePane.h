#pragma once

// The pane in which indicators are chosen: a tree of all that the window offers, a tree of the user's templates, and a
// field that finds an indicator by its pinyin. What becomes of a choice is each window's own matter.

#include "modules/qzvctrl/ColorEdit.h"
#include "qzvframe/common/BoardTemplates.h"
#include "qzvframe/common/IndicatorItems.h"
#include "qzvframe/common/QzvPane.h"

#include <future>

class CIndicatorTreePane : public CQzvPane
{
public:
    struct Setup
    {
        const char* className;
        BoardKind kind;
        int tabBarId;
        int indicatorsCommand;
        int templatesCommand;
        int indicatorTreeId;
        int templateTreeId;
        int searchFieldId;
        unsigned indicatorActivated;
        unsigned indicatorSelected;
        unsigned templateActivated;
        unsigned templateSelected;
        unsigned searchPicked;
    };

    ~CIndicatorTreePane() override;

    // The file is read on a worker while the window shows; this waits for it.
    const SysIndex& GetIndicators();
    const SysIndicatorRec* FindIndicator(std::string_view key) { return GetIndicators().Find(key); } // good while the pane lives
    const SysIndicatorRec* GetSelectedIndicator() const;

    std::vector<std::string> TemplatesWith(std::string_view key) const; // their names
    void SaveTemplate();
    void DeleteTemplate();

    bool PreTranslateMessage(MSG* message) override;
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    DECLARE_MESSAGE_MAP()

protected:
    CIndicatorTreePane(const Setup& setup, std::string sysIndexPath, std::string templatePath);

    virtual void ChooseIndicator(const SysIndicatorRec& indicator) = 0;
    virtual void ApplyTemplate(const tagMyBoard& board) = 0;
    virtual tagMyBoard MakeTemplate() const = 0; // without a name; without keys nothing is saved

    // A pane with a handler of its own for one of these messages calls the one here first.
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);

    void PlaceTrees(int width, int height); // with the tabs above and the search field below them

    TListTree& IndicatorTree() const { return *m_indicatorTree; }
    virtual void ActivateItem(HTREEITEM item); // of the indicator tree

private:
    void ShowTab(int tab);
    void FillTemplateTree();
    const tagMyBoard* TemplateOf(HTREEITEM item) const;
    void OnSearchChanged();
    void OnSearchPicked(std::string_view key);

    Setup m_setup;
    std::string m_sysIndexPath;
    CBoardTemplates m_templateFile;
    std::vector<tagMyBoard> m_templates;

    std::unique_ptr<CSwitchEx> m_tabBar;
    std::unique_ptr<TListTree> m_indicatorTree;
    std::unique_ptr<TListTree> m_templateTree;
    CColorEdit m_searchField;
    std::unique_ptr<VSearchBox, SearchBoxDeleter> m_searchBox;

    SysIndex m_index;
    CIndicatorItems m_items;
    std::future<SysIndex> m_loading;
};
