#pragma once

// Room for a password. It is never copied, and is wiped when it goes.

#include <cstring>
#include <string_view>

template <int Size>
class CSecretText
{
public:
    CSecretText() = default;
    CSecretText(const CSecretText&) = delete;
    CSecretText& operator=(const CSecretText&) = delete;
    ~CSecretText() { Wipe(); }

    // From an operation of the host that takes a buffer and its size.
    template <typename Object>
    void Fetch(Object& from, void (Object::*copy)(char*, int))
    {
        Wipe();
        (from.*copy)(m_text, Size);
        m_text[Size - 1] = '\0';
    }
    void Wipe() { explicit_bzero(m_text, Size); }

    const char* Get() const { return m_text; }
    std::string_view View() const { return m_text; }

private:
    char m_text[Size] = {};
};
