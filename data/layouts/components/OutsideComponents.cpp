// Components whose windows outside modules fill: a topic of the information client, and the two analyses of the user's holdings.

#include "data/bridge/OutsideModules.h"
#include "data/layouts/components/WindowAdapter.h"
#include "data/pages/unit/UnitTypes.h"
#include "modules/api/NewsClient.h"

#include <utility>

namespace
{

class CInfoTopicComponent : public CComponentWnd
{
public:
    ~CInfoTopicComponent() override
    {
        if (Shown)
            INFO_ProcessMsg(TopicPane, m_hWnd, WM_DESTROY, 0, 0);
    }

    int Topic = 0; // 0: none

    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int, int)
    {
        if (Topic && !std::exchange(Shown, true))
            INFO_ShowTopic(m_hWnd, Topic, 0);
        if (Shown)
            INFO_ProcessMsg(TopicPane, m_hWnd, WM_SIZE, 0, 0);
        Invalidate();
    }

    bool Shown = false;
};
BEGIN_MESSAGE_MAP(CInfoTopicComponent, CComponentWnd)
    ON_WM_SIZE()
END_MESSAGE_MAP()

class CInfoTopicAdapter : public CWindowAdapter<CInfoTopicComponent>
{
public:
    using CWindowAdapter::CWindowAdapter;
    void SetParamNumber(int topic) override { m_component.Topic = topic; }
    int GetParamNumber() const override { return m_component.Topic; }
};

class COutWndComponent : public CComponentWnd
{
public:
    ~COutWndComponent() override
    {
        if (OutWnd)
            (showsHoldings ? DeleteGRCGWnd : DeleteKHFXWnd)(OutWnd);
    }

    void SetStock(short market, const char* code)
    {
        if (OutWnd)
            OutWnd->SetStock(market, code);
    }

    bool showsHoldings = false; // else what they are made up of

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*)
    {
        InitKhfxModule();
        const auto create = showsHoldings ? CreateGRCGWnd : CreateKHFXWnd;
        OutWnd = create ? create(m_hWnd, 0, 0) : nullptr;
        if (create && !OutWnd)
            ReportFailedComponent(*this);
        return 0;
    }
    void OnSize(unsigned, int width, int height)
    {
        if (OutWnd)
            OutWnd->MoveTo(CRect(0, 0, width, height - 1), true);
        Invalidate();
    }

    ICustomerWnd* OutWnd = nullptr; // its module deletes it
};
BEGIN_MESSAGE_MAP(COutWndComponent, CComponentWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
END_MESSAGE_MAP()

class COutWndAdapter : public CWindowAdapter<COutWndComponent>
{
public:
    explicit COutWndAdapter(const UnitCreateBlock& block) : CWindowAdapter(block) { m_component.showsHoldings = block.Type == GRCG_UNIT; }
    void SetStock(const CodeRecord& code) override { m_component.SetStock(code.market, code.code); }
    int ProcessMsg(std::uint32_t message, WPARAM, LPARAM) override
    {
        if (message == WM_UNIT_LEAVEROW)
            m_component.SetStock(-1, "");
        return 0;
    }
};

const AdapterClass<CInfoTopicAdapter> topics(INFO_UNIT);
const AdapterClass<COutWndAdapter> customerAnalysis(KHFX_UNIT), holdings(GRCG_UNIT);

} // namespace
