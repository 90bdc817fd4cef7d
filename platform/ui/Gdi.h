#pragma once

// What a device context draws with. Colours are 0x00BBGGRR.

#include "platform/base/Geometry.h"
#include "platform/base/Types.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CDC;

constexpr COLORREF CLR_INVALID = 0xFFFFFFFF; // no colour: a pixel outside

// Dashes are one pixel wide: 6 on, 3 off; dots 1 on, 3 off. What lies between keeps its colour. Wider lines are solid.
enum PenStyle { PS_SOLID, PS_DASH, PS_DOT, PS_DASHDOT, PS_DASHDOTDOT, PS_NULL };

class CPen
{
public:
    CPen() = default;
    CPen(int style, int width, COLORREF color) : m_style(style), m_width(width), m_color(color) {}
    bool CreatePen(int style, int width, COLORREF color)
    {
        *this = CPen(style, width, color);
        return true;
    }

    int m_style = PS_SOLID;
    int m_width = 1; // pixels; 0 counts as 1
    COLORREF m_color = 0;
};

class CBrush
{
public:
    CBrush() = default;
    explicit CBrush(COLORREF color) : m_color(color), m_hollow(false) {}
    bool CreateSolidBrush(COLORREF color)
    {
        *this = CBrush(color);
        return true;
    }

    COLORREF m_color = 0xFFFFFF;
    bool m_hollow = true; // a brush that nobody gave a colour fills nothing
};

// Heights as the program uses them: positive is the cell, negative the character, in pixels.
struct LOGFONT
{
    int lfHeight = 12;
    int lfWeight = 400; // 700 is bold
    bool lfItalic = false;
    bool lfUnderline = false;
    int lfEscapement = 0; // tenths of a degree, counter-clockwise
    std::string lfFaceName = "宋体";
};

class CFont
{
public:
    CFont();
    ~CFont();
    CFont(CFont&&) noexcept;
    CFont& operator=(CFont&&) noexcept;

    bool CreateFontIndirect(const LOGFONT& font);
    bool CreateFont(int height, int weight, std::string_view face, bool italic = false, bool underline = false);
    bool CreatePointFont(int tenthsOfPoint, std::string_view face);
    bool GetLogFont(LOGFONT* font) const;

    struct Face;                                   // glyphs and measures, shared by equal fonts
    const Face* GetFace() const { return m_face; } // never null: the default font for one not created

private:
    LOGFONT m_font;
    const Face* m_face;
};

// A picture in memory, 32 bits a pixel, at the pixel ratio of the screen that it was made for.
class CBitmap
{
public:
    CBitmap();
    ~CBitmap();
    CBitmap(CBitmap&&) noexcept;
    CBitmap& operator=(CBitmap&&) noexcept;

    bool CreateCompatibleBitmap(const CDC* like, int width, int height);
    bool LoadBitmap(int id);                    // of the program's own pictures
    bool LoadFile(std::string_view path);       // BMP, PNG, JPEG
    bool SaveFile(std::string_view path) const; // by its ending
    bool DeleteObject();
    CSize GetSize() const;
    bool IsEmpty() const { return GetSize() == CSize(); }

    struct Surface; // the pixels, known to the layer alone
    Surface* GetSurface() const { return m_surface.get(); }

private:
    std::unique_ptr<Surface> m_surface;
};

// Any set of pixels of a window or picture.
class CRgn
{
public:
    CRgn();
    ~CRgn();
    CRgn(CRgn&&) noexcept;
    CRgn& operator=(CRgn&&) noexcept;

    bool CreateRectRgn(int left, int top, int right, int bottom);
    bool CreateRectRgnIndirect(const CRect& rect) { return CreateRectRgn(rect.left, rect.top, rect.right, rect.bottom); }
    bool CreateEllipticRgn(int left, int top, int right, int bottom);
    bool CreatePolygonRgn(const CPoint* points, int count);
    bool CreateFromBitmap(const CBitmap& bitmap, COLORREF transparent);
    enum Combine { RGN_AND = 1, RGN_OR, RGN_XOR, RGN_DIFF, RGN_COPY };
    bool CombineRgn(const CRgn* a, const CRgn* b, int combine);
    void OffsetRgn(int dx, int dy);
    bool PtInRegion(CPoint at) const;

    struct Data;
    const Data* GetData() const { return m_data.get(); }

private:
    std::unique_ptr<Data> m_data;
};
