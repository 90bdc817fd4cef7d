#pragma once

// The whole layer. None of these headers includes a Qt header.

#include "platform/base/Base.h"
#include "platform/ui/App.h"
#include "platform/ui/CmdTarget.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/Controls.h"
#include "platform/ui/DC.h"
#include "platform/ui/Desktop.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Form.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Gdi.h"
#include "platform/ui/Menu.h"
#include "platform/ui/MenuBar.h"
#include "platform/ui/Message.h"
#include "platform/ui/PropertySheet.h"
#include "platform/ui/Splitter.h"
#include "platform/ui/Theme.h"
#include "platform/ui/Wnd.h"
