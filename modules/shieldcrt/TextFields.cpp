#include "modules/shieldcrt/TextFields.h"

#include "platform/base/Text.h"

bool ParseBool(const char* text)
{
    return text && (text::EqualNoCase(text, "YES") || text::EqualNoCase(text, "TRUE") || text::EqualNoCase(text, "1"));
}

int FindCharFrom(const char* text, char ch, int from)
{
    const std::string_view withTerminator(text, std::strlen(text) + 1);
    if (from < 0 || static_cast<size_t>(from) >= withTerminator.size())
        return -1;
    const size_t at = text::Find(withTerminator, ch, static_cast<size_t>(from));
    return at == std::string_view::npos ? -1 : static_cast<int>(at);
}

int CountChar(const char* text, char ch) { return static_cast<int>(text::Split(text, ch).size()) - 1; }

char* GetField(const char* text, char* out, int outSize, int index, char separator)
{
    if (outSize <= 0)
        return out;
    int start = 0;
    for (int field = 1; field < index; ++field) {
        start = FindCharFrom(text, separator, start) + 1;
        if (start == 0) {
            out[0] = '\0';
            return out;
        }
    }
    const std::string_view rest = text + start;
    text::SetField(out, static_cast<size_t>(outSize), rest.substr(0, text::Find(rest, separator)));
    return out;
}
