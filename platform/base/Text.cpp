#include "platform/base/Text.h"
namespace text { bool IsCharStart(std::string_view, size_t) { return true; } }
