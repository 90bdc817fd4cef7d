#pragma once

// What the trees of information have in common. They are built from the information settings, and anew with WM_INFO_NOTIFY.

#include "data/info/trees/PanelTree.h"
#include "data/quote/ConfigLists.h"
#include "modules/api/NewsClient.h"

// Values of WM_SHELL_FUNCTION and WM_INFOVIEW_FUNC beside columns and the client's tools.
enum InfoValue { HostNoticeValue = 960, FirstNoticeValue = 961, LastNoticeValue = 969, FirstTitleValue = 100'000'000 };
inline std::vector<ext_info_title> FunctionTreeTitles; // by their value

void OpenInfoValue(int value); // what the main frame does with one

class CInfoTree : public CPanelTree
{
public:
    DECLARE_MESSAGE_MAP()

protected:
    static constexpr int TreeId = 806;
    explicit CInfoTree(int scrollBarId) : CPanelTree(TreeId, scrollBarId) {}

    bool AsksForTradeLogin(); // true, with an item that says so, where information waits for one

private:
    LRESULT OnInfoNotify(WPARAM, LPARAM);
};

// Nodes hang together by their ids: 3 holds 301, which holds 30101.
constexpr int NodeIdBase = 100;
constexpr bool IsTopNode(const InfoTreeNode& node) { return node.id < NodeIdBase; }
constexpr bool IsChildNode(const InfoTreeNode& node, const InfoTreeNode& parent)
{
    return node.id > (IsTopNode(parent) ? NodeIdBase : NodeIdBase * NodeIdBase) && node.id / NodeIdBase == parent.id;
}
constexpr int ColumnOf(int providerId, int nodeId) { return providerId + nodeId * NodeIdBase; }
