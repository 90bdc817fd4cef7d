#pragma once

// What outside modules hand back: windows for a page to hold, and pictures. The module that made a thing deletes it.

#include "modules/api/Origin.h"
#include "platform/base/Geometry.h"

#include <string>

class IF10Wnd
{
public:
    virtual ~IF10Wnd() = default;
    virtual void MoveTo(int left, int top, int right, int bottom, int reserved) = 0;
    // The page definition, what it is about, and the page's entry: "InitContainer". False when there is nothing to show.
    virtual int Load(const std::string& path, const std::string& parameter, const std::string& entry, Origin origin) = 0;
};

// The indicators that a desk offers. Windows keep it; release it after them.
class IIndicatorDesk
{
public:
    virtual ~IIndicatorDesk() = default;
    virtual void Release() = 0;
};

// Instruments, indicators and values side by side.
class I3X1Wnd
{
public:
    virtual ~I3X1Wnd() = default;
    virtual void MoveTo(const CRect& rect, int repaint) = 0;
    virtual int Load(const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes,
        const std::string& scheme, const std::string& userScheme) = 0;
    virtual int Command(int command, const std::string& first, const std::string& second) = 0;
};

struct [[gnu::packed]] DomainInstrument
{
    std::int16_t market;
    char code[10];
};
static_assert(sizeof(DomainInstrument) == 12);

struct PaneColors
{
    std::uint32_t background, text, lines, selection, rise, fall, level;
    const char* font;
    int fontHeight;
};

// A grid of instruments that takes the place of the quote grid.
class IDomainGridWnd
{
public:
    virtual ~IDomainGridWnd() = default;
    virtual void Notify(int message, int value) = 0;
    virtual void SetColors(const PaneColors& colors) = 0;
    virtual int LoadPage(const std::string& path, const DomainInstrument* instruments, int count) = 0;
    virtual void Scroll(int direction, int position, int reserved) = 0;
    virtual void Place(int left, int top, int right, int bottom, int reserved) = 0; // all 0: hidden
    virtual int GetRowCount(int reserved) = 0;
    virtual void Activate(int reserved) = 0;
    virtual int GetCurrentInstrument(short* market, char* code) = 0; // up to 99 characters
    virtual void Refresh(int kind, int reserved) = 0;
};

// The same for pages that scripts define.
class IScriptGridWnd : public IDomainGridWnd
{
public:
    virtual int ShowFile(const std::string& path, int reserved) = 0;
    virtual void Tick(int reserved) = 0;
};

class ITopicReportWnd
{
public:
    virtual ~ITopicReportWnd() = default;
    virtual int Show(const std::string& definition, const std::string& folder, const std::string& parameter, int isDeep) = 0;
    virtual void SetInstrument(const std::string& code, int refresh) = 0;
    virtual void MoveTo(const CRect& rect, int repaint) = 0;
    virtual int Command(int command, const std::string& first, const std::string& second) = 0;
};

// The window of the economic database.
class IEconomyWnd
{
public:
    virtual ~IEconomyWnd() = default;
    virtual int Load(const std::string& treeRoots, const std::string& scriptFolder, const std::string& userTemplates) = 0;
    virtual void MoveTo(const CRect& rect, int repaint) = 0;
};

// One of the two windows about the customer's own holdings.
class ICustomerWnd
{
public:
    virtual ~ICustomerWnd() = default;
    virtual void MoveTo(const CRect& rect, int repaint) = 0;
    virtual int SetStock(short market, const char* code) = 0; // lights its row; an empty code lights none
};

class IQzvImage
{
public:
    virtual ~IQzvImage() = default;
    virtual int Load(const std::string& path, int mode) = 0;   // ImageFile
    virtual int Save(const std::string& path, int format) = 0; // PngPicture
};
enum ImageLoadMode { ImageFile = 1 };
enum ImageFormat { BmpPicture = 1, JpegPicture = 2, PngPicture = 4 };
