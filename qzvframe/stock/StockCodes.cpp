#include "qzvframe/stock/StockCodes.h"

#include "modules/api/CodeKind.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/Text.h"
#include "qzvframe/common/QzvPane.h"

namespace
{

constexpr std::string_view FirstDigitsOfShares = "036";
constexpr CSize PickRoom { 200, 250 };

struct [[gnu::packed]] HostPickRequest
{
    KeyWizardCall call;
    char spare[41];
};
static_assert(sizeof(HostPickRequest) == 60);

// The wizard opens to the right of the edit.
std::optional<KeyWizardChoice> HostPick(char seed, const CRect& edit)
{
    const ModuleQueryCallback ask = GetCallbackFunc();
    const bool isLetter = !text::IsLeadByte(seed);
    HostPickRequest request { .call = { edit.right, edit.bottom - PickRoom.cy, edit.right + PickRoom.cx, edit.bottom, 0, isLetter, seed } };
    KeyWizardChoice answer {};
    int answerSize = sizeof answer;
    if (!ask || !ask(ModuleRunKeyWizard, &request, sizeof request, &answer, answerSize, 0))
        return {};
    return answer;
}

} // namespace

std::string DisplayText(std::string_view code, std::string_view name) { return std::string(code) + ".[" + std::string(name) + "]"; }

std::string CodeOf(std::string_view displayText) { return std::string(displayText.substr(0, displayText.find('.'))); }

void CStockCodes::Load()
{
    m_securities.clear();
    for (const tagSECUMAIN& security : CwFileUtil::GetAllSecuMain(GetGlobalMainT2EEClientSession())) {
        if (FirstDigitsOfShares.find(security.code[0]) != std::string_view::npos)
            m_securities.emplace(text::Field(security.code), security);
    }
}

std::string CStockCodes::TextOfToday(const std::string& displayText) const
{
    const auto found = m_securities.find(CodeOf(displayText));
    return found == m_securities.end() ? displayText : DisplayText(found->first, text::Field(found->second.abbreviation));
}

StockEntry CStockCodes::EntryOf(std::string_view displayText) const
{
    StockEntry entry { .code = CodeOf(displayText) };
    const size_t open = text::Find(displayText, '[');
    entry.name = open == displayText.npos ? displayText : displayText.substr(open + 1, displayText.size() - open - 2);
    if (const auto found = m_securities.find(entry.code); found != m_securities.end())
        entry.securityId = text::Field(found->second.securityId);
    return entry;
}

std::string CStockCodes::PickTyped(CEdit& edit) const
{
    const std::string typed = edit.GetWindowText();
    if (typed.empty())
        return {};
    CRect place;
    edit.GetWindowRect(&place);
    const HWND window = edit.m_hWnd;
    const std::optional<KeyWizardChoice> picked = HostPick(typed.front(), place);
    if (!IsWindow(window))
        return {};
    edit.SetWindowText({});
    edit.SetFocus();
    if (!picked)
        return {};

    // An index of one exchange may have the code of a share of the other.
    const auto found = m_securities.find(text::Field(picked->code));
    if (found == m_securities.end() || text::ToInt(text::Field(found->second.market)) != picked->market) {
        const bool isShare = IsAShareKind(GetCodeKind(picked->market, text::Field(picked->code)));
        ShowNotice(edit.GetParent(), isShare ? "数据表中还没有该股票的财务数据!" : "该品种没有财务数据,请选择深沪Ａ股!");
        return {};
    }
    return DisplayText(found->first, text::Field(found->second.abbreviation));
}
