#pragma once

// The program's own pictures, by their numbers. A room declares its own in any file of its folder:
//
//     static const Icons icons {
//         { 324, "M2 3h11v9h-11z; accent M5 9l3-3 2 2" },
//     };
//
// An icon is drawn on a field of 16 x 16 pixels with the path data of SVG; whole numbers are the middles of pixels, so that
// lines between them are sharp. All lines have one weight, and the colour of the text around the icon. ";" parts the paths.
// Words before a path change it:
//     fill, soft                          what it surrounds is filled, or filled thinly without a line
//     accent, rise, fall, gold, dim       a colour of its own, which suits the ground

#include "platform/ui/DC.h"

#include <functional>
#include <initializer_list>

struct IconShape
{
    int id;
    const char* shape;
};

class Icons
{
public:
    Icons(std::initializer_list<IconShape> icons);

    static std::vector<int> All();
};

// Pictures with colours of their own. They are drawn when CBitmap::LoadBitmap asks for them, in the scheme of that moment.
struct PictureShape
{
    using Draw = std::function<void(CDC& dc, const CRect& whole)>;
    PictureShape(int number, CSize pixels, Draw how) : id(number), size(pixels), draw(std::move(how)) {}

    // Icons side by side, 16 pixels each, on a colour that image lists leave out.
    PictureShape(int number, std::vector<int> strip, COLORREF ground);

    int id;
    CSize size;
    Draw draw;
    std::vector<int> icons;
};

class Pictures
{
public:
    Pictures(std::initializer_list<PictureShape> pictures);

    static const PictureShape* Find(int id);
    static std::vector<int> All();
};

// Numbers given twice and paths that can't be read.
std::vector<std::string> ArtProblems();
