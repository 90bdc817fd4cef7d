/*
 * Plays a picture file inside an OLE container and persists only the file's name. LoadFromFile and
 * Load both end in ReloadImage, which opens the picture, starts or stops the frame thread and
 * reports the new size to the site. Each tick comes back through _OnTimer, which steps one frame,
 * sets the wait for that frame and asks for a repaint, while Draw paints whichever frame is
 * current.
 */
#include "gifcanvas/GifPlayer.h"

using namespace ole;

namespace
{

int g_living = 0;

int ToHimetric(int pixels)
{
    constexpr int perInch = 2540, pixelsPerInch = 96;
    // Half the divisor is added so that the division rounds to the nearest: 100 pixels give
    // (254000 + 48) / 96 = 2646, where plain truncation would give 2645.
    return (pixels * perInch + pixelsPerInch / 2) / pixelsPerInch;
}

bool ReadExactly(IStream& stream, void* bytes, std::uint32_t count)
{
    std::uint32_t read = 0;
    // A stream near its end may deliver fewer bytes than asked for, so the count is checked
    // besides the result.
    return stream.Read(bytes, count, &read) == S_OK && read == count;
}

// Unit by unit, so that a wild count costs no more memory than the stream has.
std::optional<std::u16string> ReadName(IStream& stream, std::uint32_t byteCount)
{
    if (byteCount % sizeof(char16_t) != 0)
        return {};
    std::u16string name;
    for (char16_t unit = 0; name.size() < byteCount / sizeof unit; name += unit)
        if (!ReadExactly(stream, &unit, sizeof unit))
            return {};
    // Cuts at the first terminator; without one, find returns npos and the whole text stays.
    return name.substr(0, name.find(u'\0'));
}

} // namespace

// ---- The object

CGifPlayer::CGifPlayer() { ++g_living; }
CGifPlayer::~CGifPlayer() { --g_living; }
int CGifPlayer::CountLiving() { return g_living; }

HRESULT CGifPlayer::Create(GUID id, void** object)
{
    auto* const player = new CGifPlayer; // owned by its references
    const HRESULT result = player->QueryInterface(id, object);
    // Gives up the reference the player was born with. After a successful query the caller's
    // reference remains; after a failed one this was the last, and the player is deleted.
    player->Release();
    return result;
}

HRESULT CGifPlayer::QueryInterface(GUID id, void** object)
{
    if (!object)
        return E_POINTER;
    // Each base lies at its own address in the object, so the casts must happen before the type is
    // lost to void*. IUnknown goes through IGifPlayer, which gives the same pointer whichever
    // interface is asked.
    const std::pair<GUID, void*> interfaces[] = {
        { IUnknown::Id, static_cast<IUnknown*>(static_cast<IGifPlayer*>(this)) },
        { IGifPlayer::Id, static_cast<IGifPlayer*>(this) },
        { IOleObject::Id, static_cast<IOleObject*>(this) },
        { IViewObject::Id, static_cast<IViewObject*>(this) },
        { IPersistStreamInit::Id, static_cast<IPersistStreamInit*>(this) },
    };
    const auto found = std::ranges::find(interfaces, id, &std::pair<GUID, void*>::first);
    *object = found == std::end(interfaces) ? nullptr : found->second;
    if (!*object)
        return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

unsigned CGifPlayer::Release()
{
    // Copied to a local because the member no longer exists after the delete.
    const unsigned left = --m_references;
    if (left == 0)
        delete this;
    return left;
}

// ---- Playing

HRESULT CGifPlayer::LoadFromFile(const char16_t* FileName)
{
    // Null and an empty text stay distinct: Save writes a count of 0 for the first and of 2, the
    // bare terminator, for the second.
    m_fileName = FileName ? std::optional<std::u16string>(FileName) : std::nullopt;
    ReloadImage();
    return S_OK;
}

void CGifPlayer::ReloadImage()
{
    m_image.emplace(m_fileName.value_or(u""));
    if (m_image->IsAnimated())
        m_thread.Start(m_image->GetFrameDelay());
    else
        m_thread.Stop();

    const CSize size = m_image->GetSize();
    // The corner set by the container stays; only the size follows the picture.
    m_position = CRect(m_position.TopLeft(), size);
    SetExtent({ ToHimetric(size.cx), ToHimetric(size.cy) });
    if (m_site)
        m_site->OnPosRectChange(m_position);
    AskForRepaint();
}

HRESULT CGifPlayer::_OnTimer()
{
    if (!m_image || !m_image->IsAnimated())
        return S_OK;
    m_image->NextFrame();
    // Frames may differ in delay, so each one sets its own wait. The worker is already running
    // here, and Start merely wakes it with the new interval.
    m_thread.Start(m_image->GetFrameDelay());
    AskForRepaint(); // last: the container may release the control in it
    return S_OK;
}

void CGifPlayer::StopAnimation()
{
    m_thread.Stop();
    m_image.reset();
}

void CGifPlayer::AskForRepaint()
{
    if (m_site)
        m_site->InvalidateRect(CRect(m_position));
    else if (m_sink)
        m_sink->OnViewChange();
}

// ---- In its container

HRESULT CGifPlayer::InPlaceActivate(IOleInPlaceSite* site, const CRect& position)
{
    m_site = site;
    m_position = position;
    return S_OK;
}

HRESULT CGifPlayer::SetExtent(CSize himetric)
{
    m_extent = himetric;
    return S_OK;
}

HRESULT CGifPlayer::GetExtent(CSize* himetric)
{
    if (!himetric)
        return E_POINTER;
    *himetric = m_extent;
    return S_OK;
}

HRESULT CGifPlayer::Close()
{
    StopAnimation();
    return S_OK;
}

HRESULT CGifPlayer::Draw(CDC* dc, const CRect& bounds)
{
    if (!dc)
        return E_POINTER;
    if (m_image)
        m_image->Draw(*dc, bounds);
    return S_OK;
}

HRESULT CGifPlayer::SetAdvise(IAdviseSink* sink)
{
    m_sink = sink;
    return S_OK;
}

// ---- The stream: a count of bytes, then the name in UTF-16 with its terminator. No name counts 0.

HRESULT CGifPlayer::Save(IStream* stream)
{
    if (!stream)
        return E_POINTER;
    // The terminator counts too: a name of 5 units takes (5 + 1) * 2 = 12 bytes.
    const auto byteCount = static_cast<std::uint32_t>(m_fileName ? (m_fileName->size() + 1) * sizeof(char16_t) : 0);
    if (stream->Write(&byteCount, sizeof byteCount) != S_OK || (m_fileName && stream->Write(m_fileName->c_str(), byteCount) != S_OK))
        return E_UNEXPECTED;
    return S_OK;
}

HRESULT CGifPlayer::Load(IStream* stream)
{
    if (!stream)
        return E_POINTER;
    std::uint32_t byteCount = 0;
    const auto name = ReadExactly(*stream, &byteCount, sizeof byteCount) ? ReadName(*stream, byteCount) : std::nullopt;
    // A stream that ends early or holds an odd count fails before anything changes, so the present
    // name and picture remain.
    if (!name)
        return E_UNEXPECTED;
    return LoadFromFile(byteCount == 0 ? nullptr : name->c_str());
}
