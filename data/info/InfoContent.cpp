/*
 * Turns the records of news titles into addresses and sorts the rolling titles by speed. A life
 * step reads the base path after the settings, and BuildInfoContentUrl puts it before the
 * addresses of the numbered and named kinds. The title lists are copies, so IndexInfoContentItems
 * has to run again when a group changes.
 */
#include "data/info/InfoContent.h"

#include "data/frame/Links.h"
#include "data/quote/ConfigLists.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

namespace
{

enum ContentKind { PlainText = 0, WebPage = 1, PageArchive = 2, NamedFile = 4 };

std::string g_contentPath;

const LifeStep readsContentPath(LifeStep::AfterSettings, 0, ReadContentPath);

} // namespace

void ReadContentPath()
{
    constexpr size_t longest = 259;
    const std::string path = ini::GetText(g_strHomePath + "QzvRun.dat", "QzvRun", "IwContentPath", "http://127.0.0.1/content/");
    g_contentPath = text::Cut(path, longest);
}

std::string BuildInfoContentUrl(const TitleRecord& item)
{
    constexpr int itemsOfFolder = 100;
    const std::string numbered = g_contentPath + text::Format("%d/%d", item.folder, item.item);
    const std::string named(text::Field(item.address));
    // Folder 1234 and item 56 give "1234/56.html" below the base path for WebPage. For NamedFile
    // 1234 / 100 gives the folder "12/", followed by the record's own name. Other kinds, 3 among
    // them, take the address field as a whole.
    switch (item.contentKind) {
    case PlainText: return numbered + ".txt";
    case WebPage: return numbered + ".html";
    case PageArchive: return numbered + ".mht";
    case NamedFile: return g_contentPath + text::Format("%d/", item.folder / itemsOfFolder) + named;
    default: return IsWebAddress(named) ? named : "http://" + named;
    }
}

void IndexInfoContentItems()
{
    InfoTitleList.clear();
    SlowInfoTitleList.clear();
    for (size_t group = 0; group < RollTitleGroups.size(); ++group) {
        auto& list = g_infoProviders.rollInfoSlow[group] ? SlowInfoTitleList : InfoTitleList;
        list.insert(list.end(), RollTitleGroups[group].begin(), RollTitleGroups[group].end());
    }
}
