/*
 * Checks the digest, the codings, the cipher, the pinyin tables and the settings files of the kit
 * against fixed answers. Chinese literals are GBK here, two bytes a character, which the expected
 * lengths rely on. The tests of packed files depend on the pass phrase in force, and the key file
 * that can change it is state of the whole process, so the last test has to put it back.
 */
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "modules/utilkit/Pinyin.h"
#include "modules/utilkit/PinyinTable.h"
#include "modules/utilkit/QzvIni.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(Digest, IsThePublishedOne)
{
    EXPECT_EQ(MD5_Text(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(MD5_Text("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    // Lengths around the end of a block.
    EXPECT_EQ(
        MD5_Text("12345678901234567890123456789012345678901234567890123456789012345678901234567890"), "57edf4a22be3c955ac49da2e2107b67a");
    // MD5 appends one byte and an eight-byte length: 55 + 1 + 8 = 64 just fits one block, while 56
    // bytes need a second one.
    EXPECT_EQ(MD5_Text(std::string(55, 'a')), "ef1772b6dff9a122358552954ad0df65");
    EXPECT_EQ(MD5_Text(std::string(56, 'a')), "3b0c8ac703f828b04c6c197006d17218");
    EXPECT_EQ(MD5_Text(std::string(64, 'a')), "014842d480b571495a4a0363793f7367");
}

TEST(Base64, FillsTheLastGroup)
{
    for (const auto& [text, wanted] :
        { std::pair { "", "" }, { "f", "Zg==" }, { "fo", "Zm8=" }, { "foo", "Zm9v" }, { "\xFF\xFE", "//4=" } }) {
        // The old content must be replaced, not appended to.
        std::string coded = "old";
        EXPECT_NE(Base64Encode(text, coded), 0);
        EXPECT_EQ(coded, wanted);
    }
}

TEST(Blowfish, IsThePublishedCipher)
{
    struct Case
    {
        unsigned char key[8];
        std::uint32_t plain[2];
        std::uint32_t enciphered[2];
    };
    for (const Case& known : { Case { {}, { 0, 0 }, { 0x4EF99745, 0x6198DD78 } },
             Case { { 0x01, 0x23, 0x45, 0x67, 0x89, 0xAB, 0xCD, 0xEF }, { 0x11111111, 0x11111111 }, { 0x61F9C380, 0x2281B096 } } }) {
        const CBlowfish cipher(known.key, 8);
        std::uint32_t left = known.plain[0], right = known.plain[1];
        cipher.EncryptBlock(left, right);
        EXPECT_EQ(left, known.enciphered[0]);
        EXPECT_EQ(right, known.enciphered[1]);
        // Deciphering works in place on the result above and must lead back to the plain halves.
        cipher.DecryptBlock(left, right);
        EXPECT_EQ(left, known.plain[0]);

        // In a buffer each half lies with its lowest byte first.
        std::uint32_t buffer[4] = { known.plain[0], known.plain[1], known.plain[0], known.plain[1] };
        EXPECT_EQ(cipher.Encrypt(buffer, 16), 1);
        EXPECT_EQ(buffer[0], known.enciphered[0]);
        EXPECT_EQ(buffer[3], known.enciphered[1]);
    }
}

TEST(Blowfish, RefusesPartialBlocksAndEmptyKeys)
{
    // Fifteen bytes, compared with the copy after the refusals: a refused call may not have
    // enciphered even the first whole block.
    std::string bytes = "123456789012345";
    const std::string before = bytes;
    CBlowfish cipher("key", 3);
    for (const std::uint32_t length : { 7u, 9u, 15u })
        EXPECT_EQ(cipher.Encrypt(bytes.data(), length), 0);
    EXPECT_EQ(cipher.Encrypt(bytes.data(), 0), 1);
    EXPECT_EQ(CBlowfish("", 0).Encrypt(bytes.data(), 8), 0);
    EXPECT_EQ(bytes, before);

    // Blowfish repeats a short key over its whole schedule, so "abcdabcd" and "abcd" are the same
    // key. Deciphering with the short one succeeds only if nothing of "key" is left.
    cipher.SetKey("abcdabcd", 8); // a new key, not one upon the other
    ASSERT_EQ(cipher.Encrypt(bytes.data(), 8), 1);
    EXPECT_EQ(CBlowfish("abcd", 4).Decrypt(bytes.data(), 8), 1);
    EXPECT_EQ(bytes, before);
}

TEST(Pinyin, NamesByTheirInitials)
{
    // Some characters are read by the word they stand in: 行 gives H in 银行 but X alone, 重 gives C
    // in 重庆 but Z in 重工. Blanks, wide punctuation and half a character at the end vanish, a wide Ａ
    // becomes a plain one, and small letters become capitals.
    for (const auto& [name, initials] : { std::pair { "平安银行", "PAYH" }, { "重庆啤酒", "CQPJ" }, { "商业大厦", "SYDS" },
             { "浙江广厦", "ZJGS" }, { "厦门港务", "XMGW" }, { "会稽山", "KJS" }, { "三一重工", "SYZG" }, { "长江电力", "CJDL" },
             { "创业成长", "CYCZ" }, { "厦门钨业", "XMWY" }, { "西藏天路", "XZTL" }, { "万  科Ａ", "WKA" }, { "*st国华", "*STGH" },
             { "珠江鋼琴", "ZJGQ" }, { "垚鑫，（集團）", "YXJT" }, { "300ETF", "300ETF" }, { "行\xD0", "X" }, { "", "" } })
        EXPECT_EQ(pinyin::Initials(name), initials) << text::ToUtf8(name);
    EXPECT_STREQ(GetPYStr("平安银行", 3), "PAY");
    EXPECT_STREQ(GetPYStr("平安银行", -1), "");
}

TEST(Pinyin, KnowsEveryCommonCharacterInOrder)
{
    // The 3,755 common characters are sorted by their syllables.
    std::string_view previous = "A";
    // Each lead byte from 0xB0 on has 94 characters. The last code, 3754 = 39 * 94 + 88, gives the
    // bytes 0xD7 0xF9.
    for (int code = 0; code < 3755; ++code) {
        const char character[] = { static_cast<char>(0xB0 + code / 94), static_cast<char>(0xA1 + code % 94) };
        const std::string_view syllable = pinyin::Syllable({ character, 2 });
        // An unknown character gives an empty syllable, which sorts before "A" and so fails here
        // too.
        ASSERT_LE(previous, syllable) << code;
        previous = syllable;
    }
    EXPECT_EQ(previous, "ZUO");
    for (const auto& [character, syllable] : { std::pair { "啊", "A" }, { "逼", "BI" }, { "谬", "MIU" }, { "吕", "LU" }, { "略", "LUE" },
             { "亍", "CHU" }, { "噩", "E" }, { "亻", "" }, { "丿", "" }, { "，", "" }, { "A", "" }, { "", "" } })
        EXPECT_EQ(pinyin::Syllable(character), syllable);

    size_t known = 0;
    // The table ends with a row whose syllable is null.
    for (const PinyinRow* row = PinyinTable; row->syllable; ++row)
        known += std::string_view(row->characters).size() / 2;
    EXPECT_GT(known, 20'900u);
}

TEST(QzvIni, PackedAndPlainFilesReadAlike)
{
    const CTemporaryFolder folder;
    const std::string plain = "[HQHOST]\r\nHostNum=2\r\nHostName01=\"上海电信\"\r\n";
    const std::string packed = PackQzvIni(plain, "marigol@wisp");
    EXPECT_EQ(packed.find("HostNum"), std::string::npos);
    for (const std::string& bytes : { plain, packed }) {
        ASSERT_TRUE(files::Replace(folder / "hosts.dat", bytes));
        const HQZVINI file = OpenQzvIni(folder / "HOSTS.DAT", GetQzvIniPassPhrase());
        ASSERT_TRUE(file);
        EXPECT_EQ(GetQZVProfileInt("hqhost", "HOSTNUM", 7, file), 2);
        EXPECT_EQ(GetQZVProfileInt("hqhost", "missing", 7, file), 7);
        // Room for five bytes and the end. The value has eight, and the fifth would be half of 电,
        // so four are copied.
        char buffer[6];
        EXPECT_EQ(GetQZVProfileString("HQHOST", "HostName01", "", buffer, sizeof buffer, file), 4u);
        EXPECT_STREQ(buffer, "上海");
        EXPECT_EQ(GetQZVProfileString("HQHOST", "x", "缺省", buffer, sizeof buffer, file), 4u);
        CloseQzvIni(file);
    }

    EXPECT_FALSE(OpenQzvIni(folder / "missing", "x"));
    EXPECT_FALSE(UnpackQzvIni(packed, "another"));
    EXPECT_FALSE(UnpackQzvIni(packed, ""));
    // Every cut from 8 bytes up to one byte short must be noticed, not unpacked in part.
    for (size_t size = 8; size < packed.size(); ++size)
        EXPECT_FALSE(UnpackQzvIni(packed.substr(0, size), "marigol@wisp")) << size;
}

TEST(Keys, AnInstallationMayHaveItsOwn)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(files::Replace(folder / "keys.ini", "[Keys]\r\nQzvIni=other\r\n"));
    SetKeyFile(folder / "keys.ini");
    EXPECT_EQ(GetQzvIniPassPhrase(), "other");
    // A name that the key file lacks falls back on the key given by the caller.
    EXPECT_EQ(GetCipherKey("Another", "fixed"), "fixed");
    // Without this, tests that run later in the same process would get "other" as their pass
    // phrase.
    SetKeyFile("");
    EXPECT_EQ(GetQzvIniPassPhrase(), "marigol@wisp");
}
