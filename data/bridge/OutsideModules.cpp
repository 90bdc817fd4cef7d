/*
 * Loads the program's companion libraries by name, fills the global function pointers through
 * which they are called, and takes them down again. A table of entries for each library drives
 * both ways: Load sets the pointers, Unload clears them before it frees the library, so a null
 * pointer means that the function cannot be called. StartOutsideModules comes first, as it finds
 * the broker and with it the edition that later steps ask for; StartRunModules, StartFrameModules
 * and EndFrameModules follow, and UnloadOutsideModules is last.
 */
#include "data/bridge/OutsideModules.h"

#include "data/bridge/FormulaStart.h"
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/NoteUrls.h"
#include "data/bridge/QjSwap.h"
#include "data/bridge/TeModuleSet.h"
#include "data/bridge/TradeQueries.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "modules/api/RibbonBar.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "platform/base/ReplacedProgram.h"
#include "platform/base/Text.h"

#include <span>

namespace
{

struct BoundEntry
{
    const char* name;
    FARPROC* function = nullptr; // null: it must be there, but nobody calls it
    bool isOptional = false;
};
// Takes the entry's name from the pointer variable itself, so the variable must be spelled exactly
// like the function the library exports.
#define REQUIRED(entry)                                                                                                                    \
    {                                                                                                                                      \
#entry, reinterpret_cast < FARPROC*>(&entry)                                                                                       \
    }
// Looked up like the others, but its absence leaves the module whole, so a caller has to test the
// pointer before using it.
#define OPTIONAL(entry)                                                                                                                    \
    {                                                                                                                                      \
#entry, reinterpret_cast < FARPROC*>(&entry), true                                                                                 \
    }

// Handle and isWhole are kept apart: a library that loaded but lacks a required entry has a handle
// and is not whole. It stays in memory until Unload.
struct OutsideModule
{
    const char* file;
    std::span<const BoundEntry> entries;
    const char* folder = ""; // below the install folder
    HMODULE handle = nullptr;
    bool isWhole = false;
};

constexpr char analysisFolder[] = "DAVererav\\";

const BoundEntry calcToolEntries[] = { REQUIRED(CALCTOOL_ShowFunc), REQUIRED(CALCTOOL_RegisterCallBack) };

const BoundEntry tradeClientEntries[] = {
    REQUIRED(TC_Init_Environ), REQUIRED(TC_Login), REQUIRED(TC_GetLoginRet), REQUIRED(TC_DoPellamJy), REQUIRED(TC_CreateAll),
    REQUIRED(TC_ArrangeWnd), REQUIRED(TC_RegisterCallBack), REQUIRED(TC_PreTransMsg), REQUIRED(TC_GetJyStatus),
    REQUIRED(TC_BeforeHideWT), REQUIRED(TC_GetRightInfo), { "TC_GetVersion" }, { "TC_GetClientInfo" }, REQUIRED(TC_GetDlg),
    REQUIRED(TC_Uninit), { "TC_SetFeedBackMsg" }, REQUIRED(TC_DoPellamGN), { "TC_AfterStatusChange" },
    OPTIONAL(TC_GetL2Info), OPTIONAL(TC_CallExtrenURL), OPTIONAL(TC_DoGridJy),
};

const BoundEntry feedClientEntries[] = {
    REQUIRED(FClient_Start), REQUIRED(FClient_SubScribleHQ), REQUIRED(FClient_DataACK), REQUIRED(FClient_10_DataACK),
    { "FClient_GetLastErr" }, REQUIRED(FClient_End),
};

const BoundEntry urlParamEntries[] = { REQUIRED(getEncryptParameter) };
const BoundEntry encryptEntries[] = { REQUIRED(T_Encrypt), REQUIRED(T_Encode) };
const BoundEntry imageEntries[] = { REQUIRED(NewQZVImg), REQUIRED(DeleteQZVImg), { "QZV_JieTu" }, { "NewGP" }, { "DeleteGP" } };

const BoundEntry brokerServiceEntries[] = {
    REQUIRED(QS_Init), REQUIRED(QS_RegisterCallBack), REQUIRED(QS_MainFrameCreated), REQUIRED(QS_BeforeLoginJY),
    REQUIRED(QS_AfterLoginJY), REQUIRED(QS_TransferURL), { "QS_Option" }, { "QS_GetCustomInfo" }, REQUIRED(QS_MainFrameClosed),
    REQUIRED(QS_Uninit), OPTIONAL(QS_Trigger), OPTIONAL(QS_ShowMiniPage), OPTIONAL(QS_GN),
};

const BoundEntry runEntries[] = {
    REQUIRED(QZV_Init), REQUIRED(QZV_RegisterCallBack), { "QZV_PrepareHomePage" }, { "QZV_SetTopInfoTitle" },
    REQUIRED(QZV_MainFrameCreated), REQUIRED(QZV_TransferURL), { "QZV_Option" }, REQUIRED(QZV_MakeWebPage),
    REQUIRED(QZV_ShowInfoWorkshop), REQUIRED(QZV_HasJGData), REQUIRED(QZV_ShowJGDialog), REQUIRED(QZV_MainFrameClosed),
    REQUIRED(QZV_Uninit), OPTIONAL(QZV_ProcessIEContent), OPTIONAL(QZV_ShowGN),
};

const BoundEntry deepEntries[] = { REQUIRED(QzvDeep_Init), REQUIRED(QzvDeep_RegisterCallBackFunc), REQUIRED(QzvDeep_Func),
    REQUIRED(QzvDeep_Uninit) };

const BoundEntry qjEntries[] = {
    REQUIRED(UQJ_Init), REQUIRED(UQJ_RegisterCallBack), REQUIRED(UQJ_SetLoginType), REQUIRED(UQJ_Login), REQUIRED(UQJ_ShowMainWnd),
    REQUIRED(UQJ_PreTransMsg), REQUIRED(UQJ_Resize), REQUIRED(UQJ_TransSpecialData), REQUIRED(UQJ_Uninit), { "UQJ_AddZqPlan" },
    REQUIRED(UQJ_GetTgcToken),
};

const BoundEntry gridScriptEntries[] = {
    REQUIRED(XMLFunc_Init), REQUIRED(XMLFunc_RegisterCallBack), REQUIRED(XMLFunc_Uninit), REQUIRED(NewXMLFunc), REQUIRED(DelXMLFunc),
};

const BoundEntry reportKitEntries[] = {
    REQUIRED(InitDataEngin), REQUIRED(AddPyScriptPath), REQUIRED(RegisterCallBack), REQUIRED(UnInitDataEngin), { "ReloadDataEnginCfg" },
    REQUIRED(SaveCWCacheInfo), { "DoCWCacheOption" }, REQUIRED(GetThisMoudleVersion), { "CreateIniReportWnd" }, { "DestroyIniReportWnd" },
    REQUIRED(CreateIndicatorDeskInstance), REQUIRED(DeleteIndicatorDeskInstance), REQUIRED(ProcessLoadIndex), REQUIRED(Creat3X1TWnd),
    REQUIRED(Delete3X1TWnd), REQUIRED(CreateDomainGridWnd), REQUIRED(DeleteDomainGridWnd), { "CreatePyGridWnd" }, { "DestroyPyGridWnd" },
    REQUIRED(CreateF10Wnd), REQUIRED(DestroyF10Wnd), REQUIRED(PopF10WndAsModalDlg),
};

const BoundEntry topicReportEntries[] = { REQUIRED(CreateTopicReportWnd), REQUIRED(DeleteTopicReportWnd) };

const BoundEntry frameLibraryEntries[] = {
    REQUIRED(CreateQzvGPCwzbWnd), REQUIRED(DeleteQzvGPCwzbWnd), REQUIRED(CreateBkhbWnd), REQUIRED(DeleteBkhbWnd),
    REQUIRED(CreateBkCwzbWnd), REQUIRED(DeleteBkCwzbWnd), REQUIRED(CreateJJhenbiWnd), REQUIRED(DeleteJJhenbiWnd),
};

const BoundEntry khfxEntries[] = {
    REQUIRED(InitKHFXData), REQUIRED(UnInitKHFXData), REQUIRED(RegisterCallBackFunc), REQUIRED(CreateKHFXWnd), REQUIRED(DeleteKHFXWnd),
    REQUIRED(CreateGRCGWnd), REQUIRED(DeleteGRCGWnd),
};

OutsideModule calcTool { "CalcPad.dll", calcToolEntries };
OutsideModule tradeClient { "TradeCore.dll", tradeClientEntries };
OutsideModule feedClient { "FeedClient.dll", feedClientEntries };
OutsideModule urlParam { "UrlParam.dll", urlParamEntries };
OutsideModule encryptor { "Encryptor.dll", encryptEntries };
OutsideModule imageTool { "QZVImage.dll", imageEntries };
OutsideModule brokerService { "QJSRun.dll", brokerServiceEntries };
OutsideModule runModule { "QZVRun.dll", runEntries };
OutsideModule deepModule { "QZVDeep.dll", deepEntries };
OutsideModule qjModule { "QJ.dll", qjEntries };
OutsideModule gridScript { "GridScript.dll", gridScriptEntries };
OutsideModule reportKit { "ReportKit.dll", reportKitEntries, analysisFolder };
OutsideModule topicReport { "QzvTopicReport.dll", topicReportEntries, analysisFolder };
OutsideModule frameLibrary { "QzvFrame.dll", frameLibraryEntries, analysisFolder };
OutsideModule khfx { "CustView.dll", khfxEntries };

bool g_isAnalysisReady = false;
// Up from the start of the data engine to its end; tells UnloadJBPluginModules whether there is a
// cache to save and an engine to stop.
bool g_isDataEngineStarted = false;
// Set once InitKHFXData has run, so that UnInitKHFXData is called only after it.
bool g_isKhfxReady = false;

// A module is looked for until it is there; its entries are looked up once.
int Load(OutsideModule& module)
{
    // Once the library is loaded the first verdict stands: an incomplete one gives 0 each time
    // without a new search, and only Unload allows another.
    if (module.handle)
        return module.isWhole;
    module.handle = LoadLibrary(g_strHomePath + module.folder + module.file);
    if (!module.handle)
        return 0;
    module.isWhole = true;
    // Goes through all entries even after one is missing, so an incomplete module leaves the
    // pointers it does have set. A set pointer alone does not prove that the module is whole.
    for (const BoundEntry& entry : module.entries) {
        const FARPROC function = GetProcAddress(module.handle, entry.name);
        if (entry.function)
            *entry.function = function;
        module.isWhole &= function || entry.isOptional;
    }
    return module.isWhole;
}

void Unload(OutsideModule& module)
{
    if (!module.handle)
        return;
    // Cleared before the library goes: callers test these pointers, and one left over would lead
    // into memory that is no longer there.
    for (const BoundEntry& entry : module.entries) {
        if (entry.function)
            *entry.function = nullptr;
    }
    FreeLibrary(module.handle);
    module.handle = nullptr;
    module.isWhole = false;
}

// Its last call, also of a module that never counted as present, and then the module itself.
void Unload(OutsideModule& module, int (*&uninitialise)())
{
    // The reference is to the same pointer that the module's table lists, so the plain Unload
    // clears it and a second call does nothing.
    if (uninitialise)
        uninitialise();
    Unload(module);
}

using InitEntry = int (*)(const char* installFolder, const char* userFolder, const char* configuration, int reserved);
void Initialise(InitEntry init) { init(g_strHomePath.c_str(), g_strUserPath.c_str(), EditionFile().c_str(), 0); }

// The number under which the configuration lists the broker: [Version] Broker1 to Broker7.
int FindEdition(const std::string& broker)
{
    constexpr int editions = 7;
    // An empty name skips the search and gives 0, so it cannot match an entry without text. Of
    // equal entries the lowest number wins.
    for (int edition = 1; edition <= editions && !broker.empty(); ++edition) {
        if (GetEditionText("Version", "Broker" + std::to_string(edition)) == broker)
            return edition;
    }
    return 0;
}

// Gives false so that a caller can show the text and leave in one statement; where that caller
// returns an int it is 0.
bool Fail(std::string_view text, std::uint32_t icon)
{
    ShowMessageBox(0, text, MB_OK | icon);
    return false;
}

} // namespace

// ---- Start and end

bool StartOutsideModules()
{
    ReadLogoUrl();
    LoadUrlParamModule();
    if (!LoadEncryptModule() || !LoadImageModule())
        return Fail("Encryptor或QZVImage.dll模块加载文件失败!", MB_ICONWARNING);
    // No text here, as InitQjsRunModule shows its own; the other loaders only return 0 and leave
    // the message to this function.
    if (GetEditionNumber("Version", "CustomJCB") && !InitQjsRunModule())
        return false;
    if (UsesQj() && !InitQjModule())
        return Fail("QuelmarQJ模块加载文件失败!", MB_ICONWARNING);

    char broker[256] = {};
    // Loaded here first so that a missing library and a failed initialisation give different
    // messages; the load inside InitTradeClientModule then only returns the earlier result.
    if (!LoadTradeClientModule())
        return Fail("交易模块装载失败!请检查运行环境是否完整.", MB_ICONERROR);
    if (!InitTradeClientModule(broker, g_strHomePath.c_str(), g_strUserPath.c_str(), EditionFile().c_str(), "res_std.dll"))
        return Fail("交易模块初始化失败装载失败!请检查运行环境是否完整.", MB_ICONERROR);
    // The trade client has had its chance to write the broker's name into the 256 bytes by now. A
    // broker the configuration does not list gets edition 0 and an empty brokerKey.
    g_brokerName = text::Field(broker);
    g_editionCode = FindEdition(g_brokerName);
    g_tradeAccounts.brokerKey = g_editionCode ? g_brokerName : "";
    return true;
}

int RequireEmbeddedTradeLogin(HWND window)
{
    constexpr int rightsRequest = 3;
    char question[80] = {}, answer[4472] = {};
    int length = 0;
    // 1 lets the user go on: in another edition, without a window, with a trade login, or when the
    // broker's module grants it. Where QS_GN is null, the login alone decides between the last
    // two.
    if (g_editionCode != EmbeddedTradeEdition || !window || IsTradeLoggedIn()
        || (QS_GN && QS_GN(rightsRequest, question, sizeof question, answer, &length, 0)))
        return 1;
    ShowMessageBox(window, "您的权限不够,请登录Quelmar内嵌交易系统!", MB_ICONWARNING);
    return 0;
}

bool StartRunModules()
{
    if (!InitRunModule() || !InitDeepModule())
        return Fail("QzvRun和QzvDeep模块装载失败!请检查运行环境是否完整.", MB_ICONERROR);
    InitFormulaEngine();
    g_teModules.LoadAll();
    ReadNoteUrls();
    RegisterCallBackToRibbonBarDLL(OnModuleDataRequest, OnModuleCommand, OnModuleQuery);
    SetPathInfoToRibbonBarDLL(g_strHomePath.c_str(), g_strUserPath.c_str(), "teststock.dll", 0);
    return true;
}

void StartFrameModules(HWND frame)
{
    // StartOutsideModules loads the broker's service only where the edition has it, so its
    // pointers may be null here.
    if (QS_MainFrameCreated)
        QS_MainFrameCreated(frame);
    if (QZV_MainFrameCreated)
        QZV_MainFrameCreated(frame);
    INFO_Init(g_strHomePath.c_str(), g_strUserPath.c_str());
    INFO_RegisterCallBack(OnModuleDataRequest, OnModuleCommand, OnModuleQuery);
    // Grid scripts are an extra: if they are switched off or the library is not whole, the start
    // ends here without a message.
    if (!GetEditionNumber("Other", "HasXMLFunc") || !LoadGridScriptModule())
        return;
    Initialise(XMLFunc_Init);
    XMLFunc_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
}

void EndFrameModules()
{
    // Has to run while the modules are still loaded; after Unload both pointers are null and
    // nobody is told.
    for (const auto tell : { QS_MainFrameClosed, QZV_MainFrameClosed }) {
        if (tell)
            tell();
    }
}

void UnloadOutsideModules()
{
    g_teModules.Release();
    // Runs in this order. The module unloaders pass over a library that was never loaded, so none
    // has to be asked about first.
    constexpr void (*unloaders[])() = {
        UnloadTradeClientModule, UnloadJBPluginModules, UnloadKhfxModule, UnloadUrlParamModule, UnloadEncryptModule, UnloadImageModule,
        UnloadQjsRunModule, UnloadQjModule, UnloadRunModule, UnloadDeepModule, UnloadGridScriptModule, ReleaseTradeCaches, UnloadCalcToolModule,
    };
    for (const auto unload : unloaders)
        unload();
}

void TellOfMissingModule(std::string_view text)
{
    if (!modules::IsReplaced())
        Fail(text, MB_ICONERROR);
}

// ---- Calculator

int LoadCalcToolModule() { return Load(calcTool); }
void UnloadCalcToolModule() { Unload(calcTool); }

int ShowCalcTool(HWND frame)
{
    if (!LoadCalcToolModule()) {
        TellOfMissingModule("CalcPad.dll模块装载失败!");
        return 0;
    }
    CALCTOOL_RegisterCallBack(GetInstrumentPrice);
    return CALCTOOL_ShowFunc(frame);
}

// ---- Trade client

int LoadTradeClientModule() { return Load(tradeClient); }

bool IsPaperTradeOn() { return GetEditionNumber("Version", "PaperTrade") != 0; }

// The login then has an account to offer beside the quotes.
static void OfferPaperAccount()
{
    if (IsPaperTradeOn()) {
        // Kept as a function that works on the account tables later; it fills in kinds only where
        // none are listed, so a list that is already there stays.
        g_completeTradeAccounts = [](TradeAccountTables& tables) {
            // Both lead to the same accounts; whoever signs up is told to choose the second.
            if (tables.kinds.empty())
                tables.kinds = { { FundAccount, "模拟帐号" }, { UserNameAccount, "用户帐号" } };
        };
    }
}

int InitTradeClientModule(
    char* brokerName, const char* installFolder, const char* userFolder, const char* configuration, const char* resources)
{
    if (!LoadTradeClientModule())
        return 0;
    const int result = TC_Init_Environ(brokerName, installFolder, userFolder, configuration, resources, 0);
    // Done whatever the result was: on failure the callbacks, services and paper account are in
    // place all the same, and the caller decides by the return value.
    TC_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
    ConnectTradeServices();
    OfferPaperAccount();
    return result;
}

// A client that fails at the very end must not keep the program from saving the rest.
void UnloadTradeClientModule()
{
    // If TC_Uninit throws, the plain Unload behind it is not reached, so the handler does that
    // part without calling TC_Uninit again.
    try {
        Unload(tradeClient, TC_Uninit);
    } catch (const std::exception&) {
        Unload(tradeClient);
    }
}

// ---- Those without a start of their own

int LoadFeedClientModule() { return Load(feedClient); }
void UnloadFeedClientModule() { Unload(feedClient); }

int LoadUrlParamModule()
{
    constexpr int linkedEdition = 5;
    // Only a NewJy of 5 needs the library; for other values the answer is 1 with nothing loaded,
    // so 1 does not mean that getEncryptParameter is set.
    return GetEditionNumber("Version", "NewJy") != linkedEdition || Load(urlParam);
}
void UnloadUrlParamModule() { Unload(urlParam); }

int LoadEncryptModule() { return Load(encryptor); }
void UnloadEncryptModule() { Unload(encryptor); }

int LoadImageModule() { return Load(imageTool); }
void UnloadImageModule() { Unload(imageTool); }

// ---- Broker service, run and deep modules, QJ, scripts

int LoadQjsRunModule() { return Load(brokerService); }

int InitQjsRunModule()
{
    if (!LoadQjsRunModule())
        return Fail("QJSRun.dll装载失败!", MB_ICONWARNING);
    Initialise(QS_Init);
    QS_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
    return 1;
}

void UnloadQjsRunModule() { Unload(brokerService, QS_Uninit); }

int LoadRunModule() { return Load(runModule); }

int InitRunModule()
{
    if (!LoadRunModule())
        return 0;
    Initialise(QZV_Init);
    QZV_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
    return 1;
}

void UnloadRunModule() { Unload(runModule, QZV_Uninit); }

int LoadDeepModule() { return Load(deepModule); }

int InitDeepModule()
{
    if (!LoadDeepModule())
        return 0;
    Initialise(QzvDeep_Init);
    QzvDeep_RegisterCallBackFunc(OnModuleDataRequest, OnModuleCommand, OnModuleQuery);
    return 1;
}

void UnloadDeepModule() { Unload(deepModule, QzvDeep_Uninit); }

// The edition has to offer it, and the common system file can still switch it off; without a
// setting there it is on.
bool UsesQj() { return GetEditionNumber("Other", "HasQJ") && ini::GetInt(SystemCommonFile(), "Other", "UseQJ", 1); }
int LoadQjModule() { return Load(qjModule); }

int InitQjModule()
{
    if (!LoadQjModule())
        return 0;
    // Here the callbacks are registered before the initialisation, whose own result is the answer.
    UQJ_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
    return UQJ_Init(g_strHomePath.c_str(), g_strUserPath.c_str(), EditionFile().c_str());
}

void UnloadQjModule()
{
    Unload(qjModule, UQJ_Uninit);
    g_isQjLoggedIn = false;
}

int LoadGridScriptModule() { return Load(gridScript); }
void UnloadGridScriptModule() { Unload(gridScript, XMLFunc_Uninit); }

// ---- Analysis windows

bool HasFrameLibrary() { return g_editionCode == 0 || g_editionCode == 1 || g_editionCode == 2 || g_editionCode == 5; }

int LoadJBPluginModules()
{
    if (!Load(reportKit) || !Load(topicReport))
        return 0;
    // Editions without the frame library succeed too, and its window functions then stay null.
    return !HasFrameLibrary() || Load(frameLibrary);
}

void InitJBPluginModules()
{
    if (g_isAnalysisReady || g_isDataEngineStarted)
        return;
    // A failure leaves both flags down, so the next call tries again and tells of it again.
    if (!LoadJBPluginModules()) {
        TellOfMissingModule("IniReport等模块装载失败!");
        return;
    }
    files::CreateFolder(g_strTemplatePath + "cache");
    RegisterCallBack(OnModuleDataRequest, OnModuleCommand, OnModuleQuery);
    AddPyScriptPath(g_strFiguresPath + "pylib\\");
    g_isAnalysisReady = true;
}

void InitDataEngineOnce()
{
    if (g_isDataEngineStarted)
        return;
    InitJBPluginModules();
    // Null where the report kit could not be loaded; the flag then stays down and a later call
    // starts over.
    if (!InitDataEngin)
        return;
    InitDataEngin(g_strTemplatePath + "cache\\", EditionFile());
    g_isDataEngineStarted = true;
}

void UnloadJBPluginModules()
{
    // The order counts: the cache is saved while the engine still runs, the engine ends while its
    // library is loaded, and then the libraries go.
    if (g_isDataEngineStarted && SaveCWCacheInfo)
        SaveCWCacheInfo();
    if (g_isDataEngineStarted && UnInitDataEngin)
        UnInitDataEngin();
    FreeJBPluginModules();
}

void FreeJBPluginModules()
{
    // Frees without saving or stopping anything, which is the work of UnloadJBPluginModules. With
    // both flags down the next InitJBPluginModules loads anew.
    for (OutsideModule* module : { &reportKit, &topicReport, &frameLibrary })
        Unload(*module);
    g_isAnalysisReady = g_isDataEngineStarted = false;
}

// ---- The customer's own holdings

int LoadKhfxModule() { return GetEditionNumber("Other", "HasKHFX") && Load(khfx); }

void InitKhfxModule()
{
    if (g_isKhfxReady || !LoadKhfxModule())
        return;
    // Registered first, so that InitKHFXData can already ask the program for data.
    RegisterCallBackFunc(OnModuleDataRequest, OnModuleCommand);
    InitKHFXData();
    g_isKhfxReady = true;
}

void UnloadKhfxModule()
{
    if (g_isKhfxReady && UnInitKHFXData)
        UnInitKHFXData();
    g_isKhfxReady = false;
    Unload(khfx);
}

// The last function answers whether the tool is there by loading it, so the library may be in
// memory before the command is ever given.
static const FrameCommand showsCalculator(
    CommandCalculator, [](CWnd& frame) { ShowCalcTool(frame.m_hWnd); }, {}, [] { return LoadCalcToolModule() != 0; });
