// Until the program's own pictures are there.
#include "platform/ui/DC.h"

[[gnu::weak]] void CDC::DrawIcon(int x, int y, int, int size)
{
    Draw3dRect(CRect(x + 2, y + 2, x + size - 2, y + size - 2), GetTextColor(), GetTextColor());
}
[[gnu::weak]] bool CBitmap::LoadBitmap(int) { return false; }
