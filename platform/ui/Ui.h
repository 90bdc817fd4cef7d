#pragma once
#include "platform/base/Base.h"
