#include "modules/shieldcrt/ChineseScripts.h"

#include "platform/base/CodePages.h"
#include "platform/base/Text.h"

namespace
{

constexpr int Terminated = -1;

int Convert(std::string (*convert)(std::string_view), const char* source, int sourceLength, char* target, int targetSize)
{
    if (!source || !target || targetSize <= 0 || sourceLength == 0 || sourceLength < Terminated)
        return 0;
    const bool isTerminated = sourceLength == Terminated;
    const std::string converted = convert({ source, isTerminated ? std::strlen(source) : static_cast<size_t>(sourceLength) });

    // Characters of BIG5 are built like those of GBK, so the same cut keeps them whole.
    const std::string_view fitting = text::Cut(converted, static_cast<size_t>(targetSize - isTerminated));
    fitting.copy(target, fitting.size());
    if (isTerminated)
        target[fitting.size()] = '\0';
    return static_cast<int>(fitting.size());
}

std::string ToBig5(std::string_view gb)
{
    return WideCharToMultiByte(CP_BIG5, MultiByteToWideChar(CP_GBK, LCMapString(LCMAP_TRADITIONAL_CHINESE, gb)));
}

std::string ToGb(std::string_view big5)
{
    return LCMapString(LCMAP_SIMPLIFIED_CHINESE, WideCharToMultiByte(CP_GBK, MultiByteToWideChar(CP_BIG5, big5)));
}

} // namespace

int GbToBig5(const char* source, int sourceLength, char* target, int targetSize)
{
    return Convert(ToBig5, source, sourceLength, target, targetSize);
}

int Big5ToGb(const char* source, int sourceLength, char* target, int targetSize)
{
    return Convert(ToGb, source, sourceLength, target, targetSize);
}
