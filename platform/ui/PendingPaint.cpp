#include "platform/ui/PendingPaint.h"

#include "platform/ui/native/Loop.h"

#include <algorithm>
#include <vector>

static std::vector<CPendingPaint*>& Wanted()
{
    static auto* wanted = new std::vector<CPendingPaint*>; // static windows may go after it otherwise
    return *wanted;
}

CPendingPaint::~CPendingPaint() { std::erase(Wanted(), this); }

void CPendingPaint::Want()
{
    if (!IsWanted())
        Wanted().push_back(this);
    loop::WantPaints();
}

bool CPendingPaint::IsWanted() const { return std::ranges::count(Wanted(), this) != 0; }

void CPendingPaint::DrawAll()
{
    // One that is asked for again meanwhile waits for the next turn.
    for (size_t count = Wanted().size(); count > 0 && !Wanted().empty(); --count) {
        CPendingPaint* first = Wanted().front();
        Wanted().erase(Wanted().begin());
        first->m_draw();
    }
}
