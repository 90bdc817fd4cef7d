#pragma once

// The pane in which sectors are chosen, by a double click in a tree of industries and regions. It remembers the choice.

#include "qzvframe/common/CodeListTree.h"
#include "qzvframe/common/IniProfile.h"
#include "qzvframe/common/QzvPane.h"
#include "qzvframe/common/ReportQuery.h"

struct SectorRecord
{
    std::string key;
    std::string title;
    std::string subCode;      // its code in the list of its category
    std::string categoryCode; // that list
    std::string categoryName;

    bool operator==(const SectorRecord&) const = default;
};

class CBkWnd : public CQzvPane
{
public:
    // The choice is kept in a file of this name beside the templates.
    CBkWnd(std::string_view templatePath, std::string_view fileName);
    ~CBkWnd() override { DestroyWindow(); }

    void SetNotify(HWND window, unsigned message); // sent when sectors were added

    std::vector<std::string> GetSelection() const;            // the keys, the greatest first
    std::string GetShownName(const std::string& key) const;   // of a chosen one; with its category where another has the same
    std::string GetSectorTitle(const std::string& key) const; // "银行_申万二级", no two alike; empty for an unknown one

    void RemoveSector(const std::string& key);
    void RemoveAllSectors();

    void TakeNewTables() override { LoadSectorList(); }

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    LRESULT OnSectorListAnswer(WPARAM, LPARAM);
    void OnTreeDoubleClick(NMHDR*, LRESULT*);

    void LoadSectorList();
    void BuildTree();
    std::string FindSectorKey(const ConstListEntry& entry) const;
    void LoadSelection();
    void SaveSelection() const;
    void NotifyOwner() const;

    std::unique_ptr<CSwitchEx> m_tabBar;
    CCodeListTree m_tree;
    CReportLink m_link;
    std::vector<SectorRecord> m_sectors;
    std::map<std::string, std::string, std::greater<>> SectorSelection; // names by key
    CIniProfile m_file;
    bool m_isLoaded = false; // until then the file knows more than the pane, and is left alone
    HWND m_notified = 0;
    unsigned m_notifyMessage = 0;
};
