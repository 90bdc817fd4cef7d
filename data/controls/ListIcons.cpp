/*
 * Builds a 16-pixel image list, adding the icons in the order given.
 */
#include "data/controls/ListIcons.h"

CImageList MakeListIcons(std::initializer_list<int> icons)
{
    constexpr int size = 16;
    CImageList images;
    images.Create(size, size);
    for (const int icon : icons)
        images.AddIcon(icon);
    return images;
}
