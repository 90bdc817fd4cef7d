#include "addinhost/AddinObject.h"

#include "addinhost/AutoReqProInfo.h"
#include "addinhost/ChangePasswordDialog.h"
#include "addinhost/ConnectionInfoCache.h"
#include "addinhost/DiagnosisDialog.h"
#include "addinhost/GinaExtend.h"
#include "addinhost/GinaExtentAuth.h"
#include "addinhost/PellamExport.h"
#include "addinhost/SignUpDialog.h"
#include "modules/shieldcrt/ResStringCache.h"
#include "platform/base/ModuleStrings.h"

using namespace addin;

namespace
{

constexpr char ModuleName[] = "AddinHost.dll";
constexpr int RowFlags = 4;

constexpr InterfaceRow interfaces[] = {
    { "IAddinPort", "6.12", RowFlags },
    { "IXMLProfile", "6.01", RowFlags },
    { "IGallery", "6.02", RowFlags },
    { "IAddin", "6.03", RowFlags },
    { "IFeatureEntry", "6.05", RowFlags },
    { "IFeature", "6.03", RowFlags },
    { "IHelper", "6.06", RowFlags },
    { "ITcSkinUtility", "6.03", RowFlags },
    { "ITcGUIUtility", "6.07", RowFlags },
    { "ITcComm", "6.03", RowFlags },
    { "ITcClient", "6.11", RowFlags },
    { "ITcUser", "6.05", RowFlags },
    { "ITcJob", "6.08", RowFlags },
    { "IControl", "6.01", RowFlags },
    { "IFeatureForMainView", "6.03", RowFlags },
    { "IFeatureForPopView", "6.03", RowFlags },
    { "IFeatureForOption", "6.02", RowFlags },
};

// Also before LoadLibrary has returned, the library is known by its table of texts.
HMODULE FindOwnModule()
{
    static const modules::CStrings none(ModuleName, {});
    return GetModuleHandle(ModuleName);
}

template <typename Items, typename Copy, typename Convert = std::identity>
int CopyOut(const Items& items, Copy* room, int count, Convert convert = {})
{
    const int held = static_cast<int>(std::size(items));
    if (!room || count == 0)
        return held;
    const int copied = std::clamp(count, 0, held);
    std::transform(std::begin(items), std::begin(items) + copied, room, convert);
    return copied;
}

} // namespace

// Returns 0 where the host lacks what a dialog needs.
template <typename Dialog>
int CAddinObject::RunDialog()
{
    m_context.Refresh();
    if (!m_context.gui || !m_context.comm)
        return 0;
    Dialog(m_context).DoModal();
    return 1;
}

CAddinObject::CAddinObject() : m_module { FindOwnModule(), FindOwnModule() }
{
    const CAddinFeature::Description features[] = {
        { DialogKind, "EmbDialog.FN3", "注册用户", &CAddinObject::RunDialog<CSignUpDialog> },
        { DialogKind, "EmbDialog.FN23", "修改注册用户密码", &CAddinObject::RunDialog<CChangePasswordDialog> },
        { DialogKind, "EmbDialog.FN24", "申请账户诊断", &CAddinObject::RunDialog<CDiagnosisDialog> },
        { LoginKind, "Gina.VEXOCRMAuth", "用户认证", nullptr, &classRecordOf<CGinaExtentAuth> },
        { LoginKind, "GINA.GETULEVEL", "获取用户级别", nullptr, &classRecordOf<CGinaExtend> },
        { AutoRunKind, "AutoRun.GETPROINFO", "获取用户产品信息", nullptr, &classRecordOf<CAutoReqProInfo> },
        { ServiceKind, CPellamExport::FeatureName, "帐户连接信息", nullptr, &classRecordOf<CPellamExport> },
    };
    for (const CAddinFeature::Description& feature : features)
        m_features.push_back(std::make_unique<CAddinFeature>(*this, feature));
}

int CAddinObject::GetInterfaces(InterfaceRow* rows, int count) { return CopyOut(interfaces, rows, count); }

int CAddinObject::GetFeatures(IFeatureEntry** entries, int count)
{
    return CopyOut(m_features, entries, count, [](const auto& feature) { return feature.get(); });
}

int CAddinObject::Attach(IAddinPort* host, void*, void*)
{
    m_context.host = host;
    m_context.Refresh();
    m_mainWindow = host ? host->GetMainWindow() : 0;
    GetConnectionInfoCache().Clear();
    return 1;
}

void CAddinObject::Shutdown() { GetConnectionInfoCache().Clear(); }

bool CAddinObject::PreTranslateMessage(HWND window, MSG* message)
{
    auto* dialog = dynamic_cast<CHostDialog*>(CWnd::FromHandle(window));
    return dialog && message && dialog->TranslateInput(message);
}

int CAddinObject::OnHostEvent(int code, const void* value, void*, void*, void*)
{
    if (code == ResourceModuleEvent) {
        m_module.resources = value ? value : m_module.instance;
        ResetResStrings(m_module.resources);
    }
    return 0;
}
