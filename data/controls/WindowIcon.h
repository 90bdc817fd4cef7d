#pragma once

class CWnd;

void SetWindowIcon(CWnd& window, int iconId); // one of the program's own, for its caption and the task bar
