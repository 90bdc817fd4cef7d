#pragma once

// The control: shows a picture file at its own size, and plays it if it is an animated GIF. It keeps the file's name alone.

#include "gifcanvas/FrameThread.h"
#include "gifcanvas/GifImage.h"
#include "modules/api/GifPlayer.h"

#include <optional>

class CGifPlayer final : public ole::IGifPlayer, public ole::IOleObject, public ole::IViewObject, public ole::IPersistStreamInit
{
public:
    static ole::HRESULT Create(ole::GUID id, void** object);
    static int CountLiving();

    ole::HRESULT QueryInterface(ole::GUID id, void** object) override;
    unsigned AddRef() override { return ++m_references; }
    unsigned Release() override; // the last one also ends an animation

    ole::HRESULT LoadFromFile(const char16_t* FileName) override;
    ole::HRESULT _OnTimer() override;

    ole::HRESULT InPlaceActivate(ole::IOleInPlaceSite* site, const CRect& position) override;
    ole::HRESULT SetExtent(CSize himetric) override;
    ole::HRESULT GetExtent(CSize* himetric) override;
    ole::HRESULT Close() override;

    ole::HRESULT Draw(CDC* dc, const CRect& bounds) override;
    ole::HRESULT SetAdvise(ole::IAdviseSink* sink) override;

    ole::HRESULT Load(ole::IStream* stream) override;
    ole::HRESULT Save(ole::IStream* stream) override;

private:
    CGifPlayer();
    ~CGifPlayer();

    void ReloadImage();
    void StopAnimation();
    void AskForRepaint();

    unsigned m_references = 1;
    ole::IOleInPlaceSite* m_site = nullptr;
    ole::IAdviseSink* m_sink = nullptr;
    CRect m_position;
    CSize m_extent;
    std::optional<std::u16string> m_fileName;
    std::optional<CGifImage> m_image;
    FrameThread m_thread { [this] { _OnTimer(); } };
};
