#pragma once

// An edit that takes only some characters, typed or pasted, such as those that a name may hold.

#include "platform/ui/Controls.h"

enum EditFilter {
    FilterNone = 0,
    FilterDigits = 1,
    FilterPlain = 2,         // no punctuation at all
    FilterPointAndSlash = 3, // none but "." and "/"
    FilterName = 4,          // none but "."
    FilterHexadecimal = 5,
};

class CFilterEdit : public CEdit
{
public:
    void SetFilter(int filter) { m_filter = filter; }
    static bool IsAllowed(int filter, char character);
    static std::string_view GetAllowedStart(int filter, std::string_view text); // up to the first character that isn't
    static std::string KeepAllowed(int filter, std::string_view text);

    DECLARE_MESSAGE_MAP()

protected:
    void OnChar(unsigned character, unsigned repeat, unsigned flags);
    bool OnUpdate();

private:
    int m_filter = FilterNone;
};
