#include "modules/utilkit/Pinyin.h"

#include "modules/utilkit/PinyinTable.h"
#include "platform/base/CodePages.h"
#include "platform/base/Text.h"

#include <array>
#include <cctype>
#include <memory>

namespace pinyin
{

namespace
{

struct Word
{
    std::string_view text;
    std::string_view initials;
};

constexpr Word Words[] = {
    { "银行", "YH" }, { "商行", "SH" }, { "央行", "YH" }, { "农行", "NH" }, { "工行", "GH" }, { "建行", "JH" },
    { "招行", "ZH" }, { "中行", "ZH" }, { "交行", "JH" }, { "分行", "FH" }, { "投行", "TH" }, { "太行", "TH" },
    { "行业", "HY" }, { "行情", "HQ" }, { "行长", "HZ" },
    { "重庆", "CQ" }, { "重组", "CZ" }, { "重整", "CZ" }, { "重启", "CQ" }, { "重新", "CX" }, { "重药", "CY" },
    { "成长", "CZ" }, { "增长", "ZZ" }, { "事长", "SZ" }, { "社长", "SZ" },
    { "西藏", "XZ" }, { "藏药", "ZY" }, { "藏格", "ZG" }, { "宝藏", "BZ" }, { "青藏", "QZ" },
    { "音乐", "YY" }, { "乐器", "YQ" }, { "乐清", "YQ" }, { "调整", "TZ" }, { "调味", "TW" }, { "空调", "KT" },
    { "调节", "TJ" }, { "调控", "TK" }, { "弹性", "TX" }, { "会计", "KJ" }, { "人参", "RS" }, { "番禺", "PY" },
    { "东阿", "DE" }, { "阿胶", "EJ" }, { "供给", "GJ" }, { "大厦", "DS" }, { "广厦", "GS" }, { "会稽", "KJ" },
};

// For each pair of bytes the row of its syllable, counted from 1, and whether one of the words starts with it.
class Readings
{
public:
    Readings()
    {
        for (std::uint16_t row = 0; PinyinTable[row].syllable; ++row) {
            const std::string_view characters = PinyinTable[row].characters;
            for (size_t at = 0; at + 1 < characters.size(); at += 2)
                m_rows[Place(characters.substr(at))] = static_cast<std::uint16_t>(row + 1);
        }
        for (const Word& word : Words)
            m_rows[Place(word.text)] |= StartsWord;
    }

    std::string_view Syllable(std::string_view character) const
    {
        const int row = m_rows[Place(character)] & ~StartsWord;
        return row ? PinyinTable[row - 1].syllable : std::string_view();
    }

    const Word* FindWord(std::string_view text) const
    {
        if (m_rows[Place(text)] & StartsWord)
            for (const Word& word : Words)
                if (text.starts_with(word.text))
                    return &word;
        return nullptr;
    }

private:
    static constexpr std::uint16_t StartsWord = 0x8000;

    static size_t Place(std::string_view character)
    {
        return static_cast<size_t>(static_cast<unsigned char>(character[0]) << 8 | static_cast<unsigned char>(character[1]));
    }

    std::array<std::uint16_t, 0x10000> m_rows {};
};

const Readings& All()
{
    static const auto readings = std::make_unique<const Readings>();
    return *readings;
}

} // namespace

std::string_view Syllable(std::string_view character)
{
    return character.size() >= 2 && text::CharBytes(character, 0) == 2 ? All().Syllable(character) : std::string_view();
}

std::string Initials(std::string_view name)
{
    std::string initials;
    for (size_t at = 0; at < name.size();) {
        const size_t bytes = text::CharBytes(name, at);
        const std::string_view rest = name.substr(at);
        at += bytes;
        if (bytes == 1) {
            if (rest[0] > ' ' && rest[0] < 0x7F)
                initials += rest[0];
        } else if (const Word* word = All().FindWord(rest)) {
            initials += word->initials;
            at += word->text.size() - bytes;
        } else if (const std::string_view syllable = All().Syllable(rest); !syllable.empty())
            initials += syllable[0];
        else if (const char plain = HalfWidth(rest); std::isalnum(static_cast<unsigned char>(plain)))
            initials += plain;
    }
    return text::Upper(initials);
}

} // namespace pinyin
