#pragma once

// The order of a window's children, which Tab and the groups of a dialog follow. Left alone, it is that in which they were made.

class CWnd;

void PlaceBehind(CWnd& window, CWnd& sibling); // nothing happens where they have not the same parent
