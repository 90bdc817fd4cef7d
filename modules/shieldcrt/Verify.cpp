#include "modules/shieldcrt/Verify.h"

#include "platform/base/Text.h"
#include "platform/ui/Wnd.h"

void ReportVerifyFailure(const char* file, int line, const char* text)
{
    constexpr size_t longestMessage = 1023;
    const std::string message = text::Format("FILE:%s LINE:%d EXCEPTION: %s", file, line, text);
    CWnd().MessageBox(text::Cut(message, longestMessage), "CLIBVERIFY", MB_OK | MB_ICONWARNING);
}
