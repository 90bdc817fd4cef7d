#pragma once

// Shows a picture, and plays it where it has several frames.

#include "platform/ui/Animation.h"
#include "platform/ui/Wnd.h"

class CPictureEx : public CWnd
{
public:
    bool Load(std::string_view bytes); // a GIF or any other picture; the window takes its size
    void Draw();
    void Stop();

    DECLARE_MESSAGE_MAP()

private:
    void OnPaint();
    void OnTimer(std::uintptr_t);
    void WaitForNextFrame();

    CAnimation m_frames;
};
