#pragma once

// What the program calls of outside modules, by the names under which they offer it. An entry is null while its module is
// missing or doesn't have it: test it first.

#include "modules/api/ModuleCallbacks.h"
#include "modules/api/OutsideWindows.h"
#include "modules/api/QzvFrame.h"
#include "platform/base/Types.h"

#include <cstdint>
#include <string>

struct MSG;

// CalcPad.dll
inline int (*CALCTOOL_ShowFunc)(HWND owner) = nullptr;
inline int (*CALCTOOL_RegisterCallBack)(InstrumentPriceCallback prices) = nullptr;

// TradeCore.dll
inline int (*TC_Init_Environ)(char* brokerName, const char* installFolder, const char* userFolder, const char* configuration,
    const char* resources, int reserved) = nullptr;
inline int (*TC_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*TC_Login)(int, int, void* record, int flag) = nullptr;
inline int (*TC_GetLoginRet)(char* text) = nullptr;
inline int (*TC_GetJyStatus)(char* text, int* value, int reserved) = nullptr; // bit 0: logged in
inline int (*TC_GetRightInfo)(std::uint32_t* rights, int clientKind, char* text, int accountKind) = nullptr;
inline int (*TC_GetDlg)(int number) = nullptr;
inline int (*TC_DoPellamGN)(int request, const void* asked, int askedLength, void* answer, int* answerLength, int reserved) = nullptr;
inline int (*TC_DoPellamJy)(
    int kind, int level, int market, const char* code, const char* name, const char* price, const char* quantity, int source) = nullptr;
inline int (*TC_DoGridJy)(
    int market, const char* code, const char* name, const char* price, char* reply, int* side, void* reorder) = nullptr;
inline int (*TC_CreateAll)(HWND parent, int reserved) = nullptr;
inline int (*TC_ArrangeWnd)(int bottomMargin) = nullptr;
inline int (*TC_PreTransMsg)(MSG* message) = nullptr;
inline int (*TC_BeforeHideWT)() = nullptr;
inline int (*TC_GetL2Info)(char* user, char* password) = nullptr; // 256 bytes each
inline int (*TC_CallExtrenURL)(const char* address) = nullptr;
inline int (*TC_Uninit)() = nullptr;

// FeedClient.dll
inline int (*FClient_Start)(const void* host, const void* proxy, HWND window, std::uint32_t message) = nullptr;
inline int (*FClient_SubScribleHQ)(
    std::uint8_t market, const char* code, int identity, void* subscription, int hasTenLevels, int reserved) = nullptr;
inline int (*FClient_DataACK)(std::uint8_t market, const char* code, void* record) = nullptr;
inline int (*FClient_10_DataACK)(std::uint8_t market, const char* code, void* record) = nullptr;
inline int (*FClient_End)() = nullptr;

// UrlParam.dll, Encryptor.dll
inline const char* (*getEncryptParameter)(const char* branch, const char* account, const char* accountKind) = nullptr;
inline int (*T_Encrypt)(const char* text, int length, char* out, int room, int kind, const char* key) = nullptr; // the length written
inline int (*T_Encode)(const char* bytes, int length, char* out, int room, int kind) = nullptr;

// QZVImage.dll
inline IQzvImage* (*NewQZVImg)() = nullptr;
inline void (*DeleteQZVImg)(IQzvImage** image) = nullptr;

// QJSRun.dll
inline int (*QS_Init)(const char* installFolder, const char* userFolder, const char* configuration, int reserved) = nullptr;
inline int (*QS_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*QS_MainFrameCreated)(HWND frame) = nullptr;
inline int (*QS_MainFrameClosed)() = nullptr;
inline int (*QS_BeforeLoginJY)(int reserved) = nullptr;
inline int (*QS_AfterLoginJY)(int reserved) = nullptr;
inline int (*QS_TransferURL)(char* address, int market, const char* code, int reserved) = nullptr; // 1000 bytes, changed in place
inline int (*QS_Trigger)(int event, int reserved) = nullptr;
inline int (*QS_ShowMiniPage)(HWND frame) = nullptr;
inline int (*QS_GN)(int request, const void* asked, int askedLength, void* answer, int* answerLength, int reserved) = nullptr;
inline int (*QS_Uninit)() = nullptr;

// QZVRun.dll
inline int (*QZV_Init)(const char* installFolder, const char* userFolder, const char* configuration, int reserved) = nullptr;
inline int (*QZV_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*QZV_MainFrameCreated)(HWND frame) = nullptr;
inline int (*QZV_MainFrameClosed)() = nullptr;
inline int (*QZV_TransferURL)(char* address, int market, const char* code, int reserved) = nullptr;
inline int (*QZV_MakeWebPage)(int page, int kind, int count, const void* records, int, int, int, int isLight) = nullptr;
inline int (*QZV_ShowInfoWorkshop)(HWND frame) = nullptr;
inline int (*QZV_HasJGData)(const char* code, int market, int reserved) = nullptr;
inline int (*QZV_ShowJGDialog)(int index, int reserved) = nullptr;
inline int (*QZV_ProcessIEContent)(
    char* result, const char* title, const char* second, const char* third, const char* address, int, int) = nullptr;
inline int (*QZV_ShowGN)(int request, const void* asked, int askedLength, void* answer, int* answerLength, unsigned long param) = nullptr;
inline int (*QZV_Uninit)() = nullptr;

// QZVDeep.dll
inline int (*QzvDeep_Init)(const char* installFolder, const char* userFolder, const char* configuration, int reserved) = nullptr;
inline int (*QzvDeep_RegisterCallBackFunc)(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query) = nullptr;
inline int (*QzvDeep_Func)(int market, const char* code, const char* name, int command, const void* bars, int byteCount, int, int* result,
    int period, int) = nullptr;
inline int (*QzvDeep_Uninit)() = nullptr;

// QJ.dll
inline int (*UQJ_Init)(const char* installFolder, const char* userFolder, const char* configuration) = nullptr;
inline int (*UQJ_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*UQJ_SetLoginType)(const char* user, int flag, HWND window, int message, int mode, int reserved) = nullptr;
inline int (*UQJ_Login)(int kind, const char* account, const char* branch, int reserved) = nullptr;
inline int (*UQJ_ShowMainWnd)() = nullptr;
inline int (*UQJ_PreTransMsg)(MSG* message) = nullptr;
inline int (*UQJ_Resize)(HWND window) = nullptr;
inline int (*UQJ_TransSpecialData)(int id, int reserved) = nullptr;
inline int (*UQJ_GetTgcToken)(char* text) = nullptr;
inline int (*UQJ_Uninit)() = nullptr;

// GridScript.dll
inline int (*XMLFunc_Init)(const char* installFolder, const char* userFolder, const char* configuration, int reserved) = nullptr;
inline int (*XMLFunc_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*XMLFunc_Uninit)() = nullptr;
inline void* (*NewXMLFunc)(HWND parent) = nullptr;
inline void (*DelXMLFunc)(void* pane) = nullptr;

// ReportKit.dll
inline int (*RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query) = nullptr;
inline int (*AddPyScriptPath)(const std::string& folder) = nullptr;
inline int (*InitDataEngin)(const std::string& cacheFolder, const std::string& configuration) = nullptr;
inline int (*SaveCWCacheInfo)() = nullptr;
inline int (*UnInitDataEngin)() = nullptr;
inline std::string* (*GetThisMoudleVersion)(std::string* version) = nullptr;
inline IF10Wnd* (*CreateF10Wnd)(HWND parent, const CRect& rect, std::uint32_t style, int id) = nullptr;
inline void (*DestroyF10Wnd)(IF10Wnd* window) = nullptr;
inline void (*PopF10WndAsModalDlg)(
    const std::string& title, int width, int height, const std::string& script, const std::string& parameter) = nullptr;
inline IIndicatorDesk* (*CreateIndicatorDeskInstance)() = nullptr;
inline void (*DeleteIndicatorDeskInstance)(IIndicatorDesk* desk) = nullptr;
inline bool (*ProcessLoadIndex)(
    IIndicatorDesk* desk, const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes) = nullptr;
inline I3X1Wnd* (*Creat3X1TWnd)(IIndicatorDesk* desk, const std::string& scheme, const std::string& userScheme, int, int, HWND parent,
    const CRect& rect, std::uint32_t style, int id) = nullptr;
inline void (*Delete3X1TWnd)(I3X1Wnd* window) = nullptr;
inline IDomainGridWnd* (*CreateDomainGridWnd)(
    IIndicatorDesk* desk, HWND parent, HWND owner, const CRect& rect, std::uint32_t style, int id) = nullptr;
inline void (*DeleteDomainGridWnd)(IDomainGridWnd* window) = nullptr;

// QzvTopicReport.dll
inline ITopicReportWnd* (*CreateTopicReportWnd)(HWND parent, const CRect& rect, std::uint32_t style, int id) = nullptr;
inline void (*DeleteTopicReportWnd)(ITopicReportWnd* window) = nullptr;

// QzvFrame.dll
inline CreateFrameWndEntry* CreateQzvGPCwzbWnd = nullptr;
inline CreateFrameWndEntry* CreateBkhbWnd = nullptr;
inline CreateFrameWndEntry* CreateBkCwzbWnd = nullptr;
inline CreateFundWndEntry* CreateJJhenbiWnd = nullptr;
inline DeleteFrameWndEntry* DeleteQzvGPCwzbWnd = nullptr;
inline DeleteFrameWndEntry* DeleteBkhbWnd = nullptr;
inline DeleteFrameWndEntry* DeleteBkCwzbWnd = nullptr;
inline DeleteFrameWndEntry* DeleteJJhenbiWnd = nullptr;

// QzvEDB.dll, which no edition has
inline IEconomyWnd* (*CreatQzvEDBWnd)(HWND parent, const CRect& rect, std::uint32_t style, int id) = nullptr;
inline void (*DeleteQzvEDBWnd)(IEconomyWnd* window) = nullptr;

// CustView.dll
inline int (*RegisterCallBackFunc)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
inline int (*InitKHFXData)() = nullptr;
inline int (*UnInitKHFXData)() = nullptr;
inline ICustomerWnd* (*CreateKHFXWnd)(HWND parent, int, int) = nullptr;
inline void (*DeleteKHFXWnd)(ICustomerWnd* window) = nullptr;
inline ICustomerWnd* (*CreateGRCGWnd)(HWND parent, int, int) = nullptr;
inline void (*DeleteGRCGWnd)(ICustomerWnd* window) = nullptr;
