#pragma once

// How an edition dresses the program: uioptions.dll of the install folder, section EMBUI. Fields are named after their keys.

#include <string>
#include <vector>

// Numbers whose default is 0, in groups of the windows that read them.
#define OEM_NUMBERS(X)                                                                                                                     \
    X(WebUseInputZjzh) X(NoHelpBtnInLogo) X(HasSoftKeyCaption) X(WriteVersionInLogo) X(CustomQsZXTree) X(NoExpandTitleInQsZXTree)          \
    X(OutStandCusWebPageBack) X(OutStandCusWebPageBack2) X(FormatAndUseYYBID) X(HasRelativeInfo) X(GgxxTopInZxTree)                        \
    X(MainWebPageInsideOpen) X(HasQsZXOnlyLoginJy) X(HasMetaCJZX) X(HasMetaTree2) X(HasGraphTS) X(MetaUseWebProfile)                       \
    X(HintCannotUseMinMetaRight) X(TopShowMetaRightInfo) X(PopNoIEWindow) X(NoSwitchInLogo) X(HasQzvVorn) X(HasQzvGPGrade)                 \
    X(HideCloseBt) X(HideJYControl) X(QSRun) X(AlwaysSoftKey) X(NoCacheRight) X(OutStandZXGHY) X(NoAdvert) X(URLNoSilent)                  \
    X(CanRightButtonInIE) X(CanKeyGuyInAll) X(FirstUseShowDeclare) X(NoJY) X(NoPellamJY) X(MetaRightFromZXCookie)                          \
    X(MetaNoRightCanShowList) X(FirstHideWTFace) X(FirstOpenZXTree) X(FilterMetaRightByZjzh) X(UrgentFromQSRun) X(ForceShowSwitchV)       \
    X(CanUpDownZXG) X(UpDownZXGInJy)

// Texts: the longest that is kept, and what stands for a missing key.
#define OEM_TEXTS(X)                                                                                                                       \
    X(SysTestCaption, 38, "系统检测") X(UserGuideCaption, 38, "使用指南") X(OtherBtCaption, 38, "") X(Sel1Caption, 38, "行情+交易")        \
    X(Sel2Caption, 38, "独立行情") X(Sel3Caption, 38, "独立交易") X(CustomQsZxTreeName, 38, "研究资讯") X(ResDllName, 38, "res_std.dll")   \
    X(ErrURL_notesystem, 298, "") X(WebButtonURL, 298, "") X(WenxHttp, 298, "") X(LogoHelpStr, 47, "") X(LogoHelpURL, 249, "")             \
    X(LogoHelpStr2, 47, "") X(LogoHelpURL2, 249, "") X(LogoIEUrl, 249, "") X(SpecIndexName, 17, "") X(SwitchMoreWebStr1, 17, "")           \
    X(SwitchMoreWebUrl1, 249, "")

struct OemUiOptions
{
#define OEM_FIELD(name) int name = 0;
    OEM_NUMBERS(OEM_FIELD)
#undef OEM_FIELD
#define OEM_FIELD(name, size, missing) std::string name;
    OEM_TEXTS(OEM_FIELD)
#undef OEM_FIELD

    int WritePreNameInLogo = 0;
    int UrgentUseQSIcon = 0;
    int LogoMaxPassordLen = 0; // see PasswordLimit
    int LogoMaxAuthPassLen = 0;

    // The outside QJ module; read only where the program has it.
    int QJBrokerVersion = 0;
    std::string QJSysName;

    // Counted lists. A count below 1 stays as it was read, without entries.
    struct Link
    {
        std::string name;
        std::string address;
    };
    struct MetaKind
    {
        std::string name;
        int type;
    };
    int VBarURLNum = 0;
    int VornBarURLNum = 0;
    int OtherHomePageNum = 0;
    int GPMetaNum = 0;
    std::vector<Link> VBarLinks, VornBarLinks, OtherHomePages;
    std::vector<MetaKind> GPMetaKinds;

    // Without an options file nobody has set a length, and any password must fit.
    static int PasswordLimit(int length) { return length > 0 ? length : LongestPassword; }
    static constexpr int LongestPassword = 30;
};
inline OemUiOptions g_oemOptions;

// Nothing changes when the file can't be read.
void LoadOemUiOptions(OemUiOptions& options, bool hasQjModule = false);
