// What lives inside other people's programs, each out of its real library: the GIF control and the add-in's dialogs.

#include "modules/api/GifPlayer.h"
#include "modules/tradecore/AddinPort.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Theme.h"

namespace
{

// A container of the GIF control. It takes the size that the control asks for.
class CGifContainer : public CWnd, ole::IOleInPlaceSite
{
public:
    // The object was activated with this window as its site and may still call it, so it is closed
    // before the members and the base window go.
    ~CGifContainer() override
    {
        if (m_object)
            m_object->Close();
    }

    // Creates the window without a size, then gets the object from the library's class factory.
    // When the library or factory can't be had, the window stays empty and WindowProc leaves
    // painting to CWnd.
    void Play(CWnd& parent, CPoint at, const char16_t* file, int zoom)
    {
        Create("GifContainer", "", WS_CHILD | WS_VISIBLE, CRect(at, CSize()), &parent, 0);
        // Both are set before the activation, because OnPosRectChange computes with them and the
        // object may call it from then on.
        m_at = at;
        m_zoom = zoom;
        const auto getClassObject = GetProcAddressAs<ole::GetClassObject>(LoadLibrary("GifCanvas.dll"), "DllGetClassObject");
        ole::IClassFactory* factory = nullptr;
        void* made = nullptr;
        if (!getClassObject || getClassObject(ole::CLSID_GifPlayer, &factory) != ole::S_OK)
            return;
        factory->CreateInstance(ole::IOleObject::Id, &made);
        m_object.reset(static_cast<ole::IOleObject*>(made));
        m_object->InPlaceActivate(this, {});
        Query<ole::IGifPlayer>()->LoadFromFile(file);
    }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT || !m_object)
            return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        // Whatever the picture leaves uncovered shows the panel's colour.
        dc.FillSolidRect(GetClientRect(), GetTheme().panel);
        Query<ole::IViewObject>()->Draw(&dc, GetClientRect());
        return 0;
    }

private:
    // QueryInterface hands out a counted reference, as is the rule in COM. Held takes it over for
    // the one statement that uses it.
    template <typename Interface>
    addin::Held<Interface> Query()
    {
        void* found = nullptr;
        m_object->QueryInterface(Interface::Id, &found);
        return addin::Held<Interface>(static_cast<Interface*>(found));
    }

    void OnPosRectChange(const CRect& position) override
    {
        // Takes the size from the object but the place from Play: 30 by 20 at zoom 2 becomes 60 by
        // 40 at m_at.
        MoveWindow(CRect(m_at, { position.Width() * m_zoom, position.Height() * m_zoom }));
    }
    void InvalidateRect(const CRect&) override { Invalidate(false); }

    addin::Held<ole::IOleObject> m_object;
    CPoint m_at;
    int m_zoom = 1;
};

const GalleryPage animation("模块", "GIF 动画", { 420, 150 }, [](GalleryPanel& panel) {
    constexpr char16_t file[] = u"programs\\gallery\\candles.gif";
    panel.Label(20, 28, "原始大小");
    panel.Add<CGifContainer>().Play(panel, { 120, 20 }, file, 1);
    panel.Label(20, 92, "放大两倍");
    panel.Add<CGifContainer>().Play(panel, { 120, 68 }, file, 2);
});

// The host's broker answers every request with an error, so the dialogs run without a server. A
// name that no entry bears opens nothing.
void RunAddinDialog(std::string_view feature)
{
    CAddinPort host("", "", [](const BrokerRequest&) { return BrokerAnswer { .errorKind = 1, .errorText = "这里没有交易主站!" }; });
    host.Load();
    for (addin::IFeatureEntry* entry : host.GetFeatures())
        if (entry->GetFeatureName() == feature)
            host.RunFeature(*entry);
}

const GalleryPage signUp = GalleryPage::Popup("模块", "用户注册", { 40, 40 }, [](CWnd&) { RunAddinDialog("EmbDialog.FN3"); });
const GalleryPage password = GalleryPage::Popup("模块", "修改密码", { 40, 40 }, [](CWnd&) { RunAddinDialog("EmbDialog.FN23"); });

} // namespace
