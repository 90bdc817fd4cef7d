#include "gifcanvas/GifImage.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

using namespace std::chrono_literals;

namespace
{

constexpr std::uint64_t LongestFile = 64 << 20;
constexpr auto Hundredth = 10ms;
constexpr auto UsualDelay = 100ms;   // where the file names none
constexpr auto ShortestDelay = 10ms; // without any wait an animation would take a whole core

} // namespace

CGifImage::CGifImage(std::u16string_view fileName) : m_frames(files::Read(text::FromUtf16(fileName), LongestFile).value_or("")) {}

std::chrono::milliseconds CGifImage::GetFrameDelay() const
{
    const int hundredths = m_frames.GetHundredths();
    return hundredths < 0 ? UsualDelay : std::max(hundredths * Hundredth, ShortestDelay);
}
