#pragma once

// The way of the keyboard through the controls of a dialog, or of another window with buttons.

#include "platform/ui/Dialog.h"

namespace dialogkeys
{

bool IsButton(const CWnd* control);
bool IsPushButton(const CWnd* control);
bool WantsAllKeys(const CWnd* control);
bool WantsEnter(const CWnd* control); // an edit whose lines it ends, an open list

CWnd* FirstStop(const CDialog& dialog);
void Focus(CWnd& control); // what an edit holds is chosen, so that typing replaces it
void Step(const CWnd& dialog, int by);
bool StepInGroup(CWnd& from, int by); // among the buttons of its group; a radio button is pressed
bool PressMnemonic(const CWnd& dialog, char letter);

} // namespace dialogkeys
