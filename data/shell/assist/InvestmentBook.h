#pragma once

// The user's notepad, diary and investment records, which PortfolioBook.dll keeps.

class CWnd;

void ShowDiary(CWnd& frame); // a new entry is about the instrument in front
