/*
 * Hands out a text in pieces, each call starting where the last one ended. TakeUpTo does the
 * moving for plain and quoted tokens, and the number readers convert what NextToken returns. Two
 * delimiters in a row give an empty token, but one at the very end leaves nothing more to read.
 */
#include "platform/base/Tokenizer.h"

#include "platform/base/Text.h"

#include <sstream>

namespace
{

template <typename Number>
Number NumberIn(const std::string& token, Number missing)
{
    Number number;
    // A number at the start is enough: "12ab" gives 12. An empty token or a number too large for
    // the type gives the missing value.
    return std::istringstream(token) >> number ? number : missing;
}

} // namespace

std::string CTokenizer::TakeUpTo(std::string_view ends)
{
    const size_t start = m_position;
    const size_t end = std::min(text::FindAnyOf(m_text, ends, start), m_text.size());
    m_position = std::min(end + 1, m_text.size());
    return m_text.substr(start, end - start);
}

std::string CTokenizer::NextToken() { return TakeUpTo(m_delimiters); }

std::string CTokenizer::NextQuotedToken(bool isQuoted, std::string_view missing)
{
    if (!HasMoreTokens())
        return std::string(missing);
    if (!isQuoted)
        return NextToken();
    // Drops everything up to the opening quote. From "a,b",5 with a comma as delimiter the token
    // is a,b and the comma behind the quote is skipped, so the next token is 5.
    TakeUpTo("\"");
    std::string token = TakeUpTo("\"");
    if (HasMoreTokens() && m_delimiters.find(m_text[m_position]) != m_delimiters.npos)
        ++m_position;
    return token;
}

int CTokenizer::NextInt(int missing) { return NumberIn(NextToken(), missing); }
float CTokenizer::NextFloat(float missing) { return NumberIn(text::Replace(NextToken(), ",", "."), missing); }

bool CTokenizer::NextBool(bool missing)
{
    const std::string token = text::Lower(NextToken());
    // A word that is neither of the two and no number gives the missing value.
    return token == "true" || (token != "false" && NumberIn<int>(token, missing) != 0);
}

void CTokenizer::SetText(std::string_view text)
{
    m_text = text;
    m_position = 0;
}
