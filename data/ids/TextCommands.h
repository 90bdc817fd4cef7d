#pragma once

// Commands of the views that show texts of information.

constexpr int CommandSelectAllText = 32959;
constexpr int CommandCopyText = 32960;
constexpr int CommandTextToNotes = 32961;
constexpr int CommandFullWindowText = 32963;
constexpr int CommandSearchTexts = 33228;
constexpr int CommandFirstTextSource = 33769; // the sources of basic data
constexpr int CommandLastTextSource = 33776;
