#pragma once

// All of the layer that works without windows.

#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Geometry.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "platform/base/Programs.h"
#include "platform/base/Reader.h"
#include "platform/base/Registry.h"
#include "platform/base/Replacement.h"
#include "platform/base/Secrets.h"
#include "platform/base/Text.h"
#include "platform/base/Types.h"
