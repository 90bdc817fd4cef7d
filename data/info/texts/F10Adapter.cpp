// The basic data as a unit of a page.

#include "data/controls/ColorScheme.h"
#include "data/ids/Messages.h"
#include "data/info/texts/F10TextComponent.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/ComponentAdapter.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"

namespace
{

int F10ComponentCategory = 0; // the next one begins with it

// Ties the text window to a unit of a page: it stamps its requests with the page id and a running
// number, by which the adapter picks out the reply to the last one. The base class does the
// loading and calls BeginRequest and GetAsker on the way.
class CF10HideWnd : public CF10TextComponent
{
public:
    explicit CF10HideWnd(const UnitCreateBlock& block) : CF10TextComponent(0, F10ComponentCategory, nullptr), m_block(block) {}
    ~CF10HideWnd() override { F10ComponentCategory = GetCategory(); }

    bool IsReplyToLast(int number) const { return number == m_number; }
    bool HasPageBegunAnew() const // it takes no reply to what was asked before
    {
        // Compares the host's present page id with the one used for the last request.
        return m_block.Host->SendMessage(WM_SET_REQUEST_VIEW, 0, m_block.UnitId) != m_pageId;
    }

private:
    // The requests of a unit share one id, so those of this one are told apart by their number.
    void BeginRequest(RequestTag) override
    {
        constexpr int mostNumbers = 255;
        // Runs from 1 to 255 and then back to 1, since 255 % 255 + 1 = 1; 0 stands for no request
        // yet. A repeat through AskAgain doesn't come here and keeps its number.
        m_number = m_number % mostNumbers + 1;
    }
    Asker GetAsker() override
    {
        // Read anew for each send, so a repeat after the page has begun anew carries the new id.
        m_pageId = static_cast<std::uint16_t>(m_block.Host->SendMessage(WM_SET_REQUEST_VIEW, 0, m_block.UnitId));
        return { m_pageId, PackReplyTag(m_block.UnitId, m_number) };
    }

    ButtonRows MeasureButtons(int clientWidth) const override
    {
        constexpr int width = 65, besideShare = 70, besideLongName = 140;
        const int reserve = IsExtended() ? besideLongName : besideShare;
        return { .width = width, .room = clientWidth - reserve, .left = reserve, .shift = 0 };
    }

    void DrawStrip(CDC& dc) override
    {
        CF10TextComponent::DrawStrip(dc);
        const CRect all = GetClientRect();
        // The layout of CF10TextComponent leaves this last pixel row free below the text.
        dc.FillSolidRect(0, all.bottom - 1, all.right, 1, g_scheme[SchemeAxes]);
    }

    const UnitCreateBlock& m_block;
    int m_number = 0;
    std::uint16_t m_pageId = 0;
};

class CF10Adapter : public CComponentAdapter
{
public:
    // The base is constructed before m_window, so Block is ready when the window takes a reference
    // to it. It has to outlive the window.
    explicit CF10Adapter(const UnitCreateBlock& block) : CComponentAdapter(block), m_window(Block) {}

    int Create(HWND parent) override
    {
        if (m_window.m_hWnd)
            return 1;
        if (!m_window.Create(CWnd::FromHandle(parent)))
            return 0;
        // Starts with the view's active instrument, or with ShellCurrentCode where there is none.
        const CodeRecord* active = g_stockTable->GetCodeRecord(GetActiveViewCodeIndex());
        Show(active ? CodeOf(*active) : ShellCurrentCode);
        return 1;
    }

    void Arrange(int width, int height) override { m_window.MoveWindow(0, 0, width, height); }
    void SetStock(const CodeRecord& code) override { Show(CodeOf(code)); }
    void OnReply(WPARAM number, LPARAM) override
    {
        if (m_window.IsReplyToLast(static_cast<int>(number)))
            m_window.OnReply();
    }
    bool IsLoading() const override { return m_window.IsWaiting(); }

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM) override
    {
        // AskAgain repeats the open request and does nothing when no reply is awaited. Of the
        // paint messages, only one with wParam 1 makes the window ask the host for its page id.
        if (message == WM_UNIT_RELOAD || (message == WM_PAINT && wParam == 1 && m_window.HasPageBegunAnew()))
            m_window.AskAgain();
        else if (m_window.m_hWnd && (message == WM_PAGE_PREPARE_PRINT || message == WM_UNIT_REPAINTALL))
            m_window.ApplyLook();
        else if (m_window.m_hWnd && message == WM_PAGE_RELOAD)
            m_window.Reload(static_cast<PageReload>(wParam));
        return 0;
    }

private:
    static ShellCode CodeOf(const CodeRecord& code) { return { std::string(text::Field(code.code)), code.market }; }

    void Show(const ShellCode& code)
    {
        // The window reads TxtViewCode while it handles the message, so the global has to be set
        // first.
        TxtViewCode = code;
        m_window.SendMessage(WM_INFO_CODE_CHANGED);
    }

    CF10HideWnd m_window;
};

const AdapterClass<CF10Adapter> registered(F10_UNIT);

} // namespace
