/*
 * Lists the files that a login fetches and decides which comes after which. A row's index in the
 * table of MakePostLoginFiles is the step number that StepAfter works with, until it returns
 * NoticesFollow or UpdatesFollow. Both use the names in g_mainConfig: the first empties unsuitable
 * ones there, and the second passes over cache files without a name. Apart from that, a timer
 * queues a request for news again and again.
 */
#include "data/login/PostLoginFiles.h"

#include "data/frame/FrameEvents.h"
#include "data/login/LoginEdition.h"
#include "data/quote/HostChoice.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Files.h"

// The comments on a day come at its close: a terminal that runs on asks for them as well.
constexpr int newsTimer = 566;
constexpr unsigned newsPeriod = 600000;
static const FrameTimer asksForNews(newsTimer, newsPeriod, [] {
    if (g_shell.queueRefresh)
        g_shell.queueRefresh(RefreshNews, 0, std::vector<std::int16_t> { 0 }, 0, 0);
});

// Earlier versions left these among the files of the user, whose own they would count as.
static std::string InsteadOfUsersFile(const std::string& name)
{
    // The folder is made even for an empty name, but Delete is not called then, as its path would
    // be the user folder itself.
    files::CreateFolder(g_strUserPath + HostPackageFolder);
    if (!name.empty())
        files::Delete(g_strUserPath + name);
    return HostPackageFolder + name;
}

std::vector<PostLoginFile> MakePostLoginFiles()
{
    // A reference, so that a cleared name is also empty for StepAfter, which reads g_mainConfig
    // later.
    auto& config = g_mainConfig;
    // They come from a settings file, and become names of local ones.
    for (std::string* name : { &config.brokerPackage, &config.cacheFile, &config.secondCacheFile }) {
        if (!files::IsSafeName(*name))
            name->clear();
    }
    // The order of rows is fixed by the numbers in StepAfter and by the step constants: a row put
    // in between would shift all that follow.
    return {
        { "券商信息文件", config.brokerPackage, InsteadOfUsersFile(config.brokerPackage), HostPackageFolder },
        { "概念板块股", "block_gn.dat", "hq_cache\\block_gn.dat" },
        { "风格板块股", "block_fg.dat", "hq_cache\\block_fg.dat" },
        { "指数板块股", "block_zs.dat", "hq_cache\\block_zs.dat" },
        { "行业板块", "qzvhy.cfg", "hq_cache\\qzvhy.cfg" },
        { "指数数据", "qzvzsbase.cfg", "hq_cache\\qzvzsbase.cfg" },
        { "终端配置文件", "zd.zip", "hq_cache\\zd.zip", "hq_cache\\" },
        { "信息文件", "zhb.zip", "hq_cache\\zhb.zip", "hq_cache\\" },
        { "机构数据文件", "jg.zip", "hq_cache\\jg.zip", "hq_cache\\" },
        { "趋势导航信息", "xml/vorn_std.xml", InsteadOfUsersFile("vorn_std.xml"), nullptr, true },
        { "券商趋势导航信息", "xml/vorn_qs.xml", InsteadOfUsersFile("vorn_qs.xml"), nullptr, true },
        { "财务信息数据", "cw/cwview.zip", "cw_cache\\cwview.zip", "cw_cache\\", true },
        { "缓冲信息文件", "xml/" + config.cacheFile, "hq_cache\\" + config.cacheFile },
        { "缓冲信息文件", "signals/" + config.secondCacheFile, "signals\\" + config.secondCacheFile },
    };
}

// With every option on and both cache files named, the broker file leads through 0, 9, 11, 10, 12,
// 13 to NoticesFollow. The table files run from 1 to 8 and end at UpdatesFollow, where an edition
// that is no terminal goes from 5 straight to 7.
int StepAfter(int step)
{
    const int firstCache = g_mainConfig.cacheFile.empty() ? NoticesFollow : 12;
    switch (step) {
    case BrokerStep: return GetEditionNumber("Other", "HasXMLFunc") ? 9 : firstCache;
    case 9: return g_UserRights.extendedQuotes ? 11 : 10;
    case 11: return 10;
    case 10: return firstCache;
    case 12: return g_mainConfig.secondCacheFile.empty() ? NoticesFollow : 13;
    case 13: return NoticesFollow;
    case 5: return g_loginEdition.isTerminal ? 6 : 7;
    case 7: return g_oemOptions.HasQzvGPGrade || HasAdvancedInformation() ? 8 : UpdatesFollow;
    case 8: return UpdatesFollow;
    default: return step + 1;
    }
}
