/*
 * Moves a window within the linked list of its parent's children.
 */
#include "platform/ui/TabOrder.h"

#include "platform/ui/native/Window.h"

void PlaceBehind(CWnd& window, CWnd& sibling)
{
    if (!window.m_hWnd || !sibling.m_hWnd || &window == &sibling)
        return;
    CWnd::Window* const moved = window.GetWindow();
    CWnd::Window* const before = sibling.GetWindow();
    if (!moved->parent || moved->parent != before->parent)
        return;
    // Must come before the links are set: before->next may be the moved window itself, which would
    // then follow itself.
    moved->Leave();
    moved->previous = before;
    moved->next = before->next;
    (moved->next ? moved->next->previous : moved->parent->lastChild) = moved;
    before->next = moved;
}
