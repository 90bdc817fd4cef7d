#include "data/controls/FontRichEdit.h"

#include "data/controls/ColorScheme.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/App.h"
#include "platform/ui/Menu.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CFontRichEdit>("CFontRichEdit");

static constexpr int firstSource = 33769;
static constexpr size_t maximumSources = 3;

BEGIN_MESSAGE_MAP(CFontRichEdit, CRichEditCtrl)
    ON_WM_RBUTTONUP()
END_MESSAGE_MAP()

void CFontRichEdit::ApplyFont()
{
    const FontSetting& setting = g_settings.fonts[2];
    SetRedraw(false);
    m_font.CreateFont(setting.height, setting.weight, setting.name);
    SetFont(&m_font);
    SetReadOnly(true);
    SetDefaultFormat({ .color = g_scheme[m_hasInfoColors ? SchemeInfoText : SchemeVolume] });
    SetBackgroundColor(g_scheme[m_hasInfoColors ? SchemeInfoBackground : SchemeBackground]);
    SetRedraw(true);
    Invalidate();
}

void CFontRichEdit::OnRButtonUp(unsigned, CPoint at)
{
    CMenu all;
    CMenu* menu = m_menuIndex >= 0 && all.LoadMenu(MenuId) ? all.GetSubMenu(m_menuIndex) : nullptr;
    if (!menu) {
        Default();
        return;
    }
    if (m_menuIndex == SourcesMenu) {
        std::vector<std::string> sources = s_infoSources ? s_infoSources() : std::vector<std::string>();
        if (sources.empty())
            sources.emplace_back("基本资料1");
        sources.resize(std::min(sources.size(), maximumSources));
        for (size_t i = 0; i < sources.size(); ++i)
            menu->AppendMenu(MF_STRING, firstSource + static_cast<int>(i), sources[i]);
    }
    // The commands belong to the main frame.
    CWnd* owner = GetMainWnd() ? GetMainWnd() : GetTopLevelParent();
    ClientToScreen(&at);
    menu->TrackPopupMenu(TPM_RIGHTBUTTON, at.x, at.y, owner);
}
