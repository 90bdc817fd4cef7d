#pragma once

// The analysis windows of QzvFrame.dll, as the pages that hold them see them.

#include "platform/base/Geometry.h"

#include <cstdint>
#include <string>

class CWnd;

class IQzvFrame
{
public:
    virtual ~IQzvFrame() = default;
    virtual void MoveTo(const CRect* rect, bool repaint) = 0;
};

// A window is made with the files of its indicators and of the user's templates. Any Delete entry takes any window.
using CreateFrameWndEntry = IQzvFrame*(
    CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath, std::uint32_t style, int id);
using CreateFundWndEntry = IQzvFrame*(CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath,
    const std::string* userIndexPath, std::uint32_t style, int id);
using DeleteFrameWndEntry = void(IQzvFrame* window);
