#pragma once

// Stands in for the browser's engine where that can't start. It shows the pages of this machine, without scripts; those of a page's
// frames follow each other.

#include "platform/web/BrowserEngine.h"

namespace browser
{

View* MakePlainView(QWidget* parent, Listener* listener);

} // namespace browser
