#pragma once

// The files of each kind of window, as the terminal named them when it last opened one. All windows of a kind share them.

#include <string>

inline std::string JJSysIndexPath, JJUserTemplatePath, JJUserIndexPath; // funds
inline std::string BkzbSysIndexPath, BkzbUserTemplatePath;              // sectors over the years
inline std::string BkhbSysIndexPath, BkhbUserTemplatePath;              // sectors side by side
inline std::string GpzbSysIndexPath, GpzbUserTemplatePath;              // shares
