#pragma once

// Reads a text piece by piece, up to the next of its delimiters.

#include <string>
#include <string_view>

class CTokenizer
{
public:
    CTokenizer(std::string_view text, std::string_view delimiters) : m_text(text), m_delimiters(delimiters) {}

    std::string NextToken();
    std::string NextQuotedToken(bool isQuoted, std::string_view missing = {});
    int NextInt(int missing = 0);
    float NextFloat(float missing = 0);  // these two with a point or a comma
    bool NextBool(bool missing = false); // a number, "true" or "false"
    bool HasMoreTokens() const { return m_position < m_text.size(); }

    void SetDelimiters(std::string_view delimiters) { m_delimiters = delimiters; }
    void SetText(std::string_view text);

private:
    std::string TakeUpTo(std::string_view ends);

    std::string m_text;
    std::string m_delimiters;
    size_t m_position = 0;
};
