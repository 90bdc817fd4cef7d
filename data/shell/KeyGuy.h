#pragma once

// Characters that are typed into pages and dialogs open the keyboard wizard.

#include "data/pages/PageServices.h"

// A Chinese character comes as two messages and an input method sends several at once: they are gathered until nothing more
// follows. Then the main frame's timer calls OpenCollectedKeys.
constexpr int CollectedKeysTimer = 100;
constexpr unsigned CollectedKeysWait = 10; // milliseconds
void OpenCollectedKeys();

bool TakeTypedKey(const MSG& typed, CWnd* window, bool& isOpen, bool leavesLayout);
const CodeRecord* ChooseByKeys(const KeyGuyCall& call);
