#pragma once

// The whole layer. None of these headers includes a Qt header.

#include "platform/base/Base.h"
#include "platform/ui/CmdTarget.h"
#include "platform/ui/DC.h"
#include "platform/ui/Gdi.h"
#include "platform/ui/Message.h"
#include "platform/ui/Wnd.h"
