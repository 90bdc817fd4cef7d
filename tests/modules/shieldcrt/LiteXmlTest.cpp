/*
 * Builds XML trees in memory and compares them whole, either as an outline of names or as the
 * exact bytes that would be saved. The first tests cover nodes, paths and attributes; the later
 * ones cover writing, code pages and files. Most tests work on one document step by step, so an
 * expected text often depends on all the calls above it.
 */
#include "modules/shieldcrt/LiteXmlDoc.h"

#include "modules/shieldcrt/ChineseScripts.h"
#include "modules/shieldcrt/DesCipher.h"
#include "platform/base/CodePages.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

std::string Written(CLiteXmlDoc& doc, int textCodePage = CP_GBK, int fileCodePage = CP_GBK)
{
    size_t length = 0;
    // The first call only asks for a size, which may be more than is needed. The second reports
    // the length really written, and the rest of the buffer is cut off.
    EXPECT_TRUE(doc.Serialize(nullptr, 0, &length, textCodePage, fileCodePage));
    std::string bytes(length, 'x');
    EXPECT_TRUE(doc.Serialize(bytes.data(), bytes.size(), &length, textCodePage, fileCodePage));
    return bytes.substr(0, length);
}

std::string Body(CLiteXmlDoc& doc)
{
    const std::string all = Written(doc);
    // Everything up to the first line feed is the declaration, which the callers do not want to
    // repeat.
    return all.substr(all.find('\n') + 1);
}

std::string Declaration(const std::string& encoding) { return "<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>\r\n"; }

// "a(b c) d"
std::string Outline(CLiteXml& doc, XmlNode* parent = nullptr)
{
    std::string outline;
    // A null parent stands for the top level. Each node's link to its parent is checked on the
    // way, so a wrongly linked node fails even if the names are right.
    for (XmlNode* node = doc.GetFirstChild(parent); node; node = doc.GetNextSibling(node)) {
        EXPECT_EQ(doc.GetParent(node), parent);
        outline += (outline.empty() ? "" : " ") + std::string(doc.GetNodeName(node));
        if (doc.GetFirstChild(node))
            outline += "(" + Outline(doc, node) + ")";
    }
    return outline;
}

} // namespace

TEST(LiteXml, KeepsOneRootElementWhateverIsAddedOrDeleted)
{
    CLiteXml doc;
    XmlNode* root = doc.GetRootElement();
    EXPECT_EQ(Outline(doc), "ROOT");
    // The top level has its element already, so adding another returns that one under the new
    // name.
    EXPECT_EQ(doc.AddChild(nullptr, "Other", XNODE_ELEMENT, XADD_ALWAYS), root);
    // The length 5 leaves out the exclamation mark.
    EXPECT_EQ(doc.InsertChild(nullptr, nullptr, "Third!", 5, XNODE_ELEMENT), root);
    doc.AddChild(root, "a", XNODE_EMPTY, XADD_FIND);
    EXPECT_EQ(Outline(doc), "Third(a)");
    // Deleting the root takes its children but keeps the node itself, so the pointer stays good.
    EXPECT_EQ(doc.DeleteNode(root), 1);
    EXPECT_EQ(Outline(doc), "Third");
    doc.DeleteNode(CLiteXml::WholeTopLevel());
    EXPECT_EQ(Outline(doc), "");
    // WholeTopLevel removed even the root; Clear brings it back with the last name it had.
    doc.Clear();
    EXPECT_EQ(Outline(doc), "Third");
}

TEST(LiteXml, PlacesFindsAndDeletesChildren)
{
    CLiteXml doc("r");
    XmlNode* root = doc.GetRootElement();
    XmlNode* a = doc.AddChild(root, "a", XNODE_EMPTY, XADD_FIND);
    // Names are compared without regard to case, so XADD_FIND returns the child that exists.
    EXPECT_EQ(doc.AddChild(root, "A", XNODE_EMPTY, XADD_FIND), a);
    doc.SetAttr(doc.AddChild(root, "a", XNODE_EMPTY, XADD_ALWAYS), "id", "Two");
    doc.AddChild(root, "first", XNODE_EMPTY, XADD_FRONT);
    doc.InsertChild(root, a, "between", 3, XNODE_EMPTY);
    // The child turns its parent from XNODE_EMPTY into XNODE_ELEMENT.
    doc.AddChild(a, "inner", XNODE_EMPTY, XADD_FIND);
    EXPECT_EQ(doc.GetNodeType(a), XNODE_ELEMENT);
    EXPECT_EQ(Outline(doc), "r(first a(inner) bet a)");

    // Only the second "a" has the attribute, and its name and value match whatever their case.
    doc.DeleteChildrenByAttr(root, "a", "ID", "two");
    // The remaining "a" is used again and loses "inner"; no second one appears.
    doc.AddChild(root, "a", XNODE_EMPTY, XADD_CLEARED);
    XmlNode* last = doc.AddChild(root, "last", XNODE_ELEMENT, XADD_FIND);
    doc.DeleteChildren(root, "FIRST");
    EXPECT_EQ(Outline(doc), "r(a bet last)");

    // The root has child elements, so it takes no text.
    EXPECT_EQ(doc.SetNodeText(root, "no"), 0);
    EXPECT_EQ(doc.SetNodeText(last, "a text that is too long for the pool"), 1);
    // The new text begins 32 characters into the old one, at "pool". It must be copied before the
    // old text is released or overwritten.
    EXPECT_EQ(doc.SetNodeText(last, doc.GetNodeText(last) + 32), 1);
    EXPECT_STREQ(doc.GetNodeText(last), "pool");
    EXPECT_FALSE(doc.AddChild(doc.GetFirstChild(last), "under a text", XNODE_EMPTY, XADD_FIND));
}

TEST(LiteXml, WalksAndCreatesPaths)
{
    CLiteXml doc("r");
    // Blanks around a step and empty steps are skipped, and steps that do not exist are created. A
    // leading // starts below the root.
    XmlNode* leaf = doc.CreatePath(" // a /\tb// c ", XNODE_EMPTY, 0);
    EXPECT_EQ(Outline(doc), "r(a(b(c)))");
    EXPECT_EQ(doc.FindPath("R/a/b/c"), leaf);
    EXPECT_EQ(doc.FindPath("//"), doc.GetRootElement());
    // Without the slashes a path starts at the top level, where there is "r" but no "a".
    for (const char* missing : { "", "a", "//a/x" })
        EXPECT_FALSE(doc.FindPath(missing)) << missing;
    // The node c was made as XNODE_EMPTY, and CreatePath does not go on below it, although
    // AddChild can give such a node a child.
    EXPECT_FALSE(doc.CreatePath("//a/b/c/d", XNODE_EMPTY, 0));

    doc.CreatePath("one", XNODE_DECL, 0);
    doc.CreatePath("two", XNODE_DECL, 0);
    doc.CreatePath("front", XNODE_DECL, XADD_FRONT);
    doc.CreatePath("s", XNODE_ELEMENT, 0);
    // Declarations go ahead of the root in the order they came, unless XADD_FRONT puts one first.
    // Unlike AddChild, CreatePath does add a second element at the top.
    EXPECT_EQ(Outline(doc), "front one two r(a(b(c))) s");
}

TEST(LiteXml, AttributesKeepTheirOrderAndMayShareAName)
{
    CLiteXmlDoc doc("r", CP_GBK);
    XmlNode* root = doc.GetRootElement();
    doc.SetAttr(root, "a", "1");
    doc.SetAttr(root, "b", "2");
    doc.SetAttr(root, "A", "3");
    doc.SetAttrNameValue(doc.InsertAttr(root, doc.FindAttr(root, "b")), "a", "4");
    doc.SetAttrNameValue(doc.InsertAttr(root, nullptr), "c", nullptr);
    doc.AddAttr(root, "B");
    // "A" found "a" and changed its value in place to 3. InsertAttr put the second "a" behind b
    // and, given no attribute to follow, c in front. AddAttr found b and emptied it.
    EXPECT_EQ(Body(doc), "<r c=\"\" a=\"3\" b=\"\" a=\"4\"/>\r\n");
    // Both attributes of this name go, not just the first.
    doc.DeleteAttr(root, "a");
    EXPECT_EQ(Body(doc), "<r c=\"\" b=\"\"/>\r\n");
}

TEST(LiteXmlDoc, WritesEachKindOfNodeAndLetsNoTextForgeMarkup)
{
    CLiteXmlDoc doc(nullptr, CP_GBK);
    EXPECT_EQ(Written(doc), Declaration("GB2312") + "<ROOT/>\r\n");

    XmlNode* text = doc.CreatePath("//text", XNODE_ELEMENT, 0);
    doc.SetNodeText(text, "1 < 2 & 3 > 2");
    // A node with text is written with that text alone, so this child must not show up in the
    // output.
    doc.AddChild(text, "behindText", XNODE_EMPTY, XADD_FIND);
    // The double quote would end the value early and is written as an apostrophe, while < becomes
    // an entity.
    doc.SetAttr(doc.CreatePath("//outer/inner", XNODE_EMPTY, 0), "v", "\"/><x");
    // The type decides what is written: as XNODE_EMPTY the parent appears without the child it
    // still has.
    doc.SetNodeType(doc.GetParent(doc.CreatePath("//empty/hidden", XNODE_EMPTY, 0)), XNODE_EMPTY);
    EXPECT_EQ(Body(doc),
        "<ROOT>\r\n\t<text>1 &lt; 2 &amp; 3 > 2</text>\r\n\t<outer>\r\n\t\t<inner v=\"'/>&lt;x\"/>\r\n\t</outer>\r\n"
        "\t<empty/>\r\n</ROOT>\r\n");

    doc.Clear();
    doc.SetAttr(doc.GetRootElement(), "v", std::string(3000, 'x').c_str());
    // What follows the declaration stops at 2047 bytes, with the name and markup counted in.
    EXPECT_EQ(Body(doc).size(), 2047u);
}

TEST(LiteXmlDoc, WritesTheExactBytesOfEveryCodePage)
{
    const auto wide = [](const std::string& ascii, bool isBig) {
        std::string bytes;
        // The s suffix matters: without it the literal would end at its first null and the zero
        // byte would be lost.
        for (const char sign : ascii)
            bytes += isBig ? "\0"s + sign : sign + "\0"s;
        return bytes;
    };
    struct Case
    {
        int textCodePage, fileCodePage;
        std::string name, bytes;
        size_t perByte, more; // the size asked for
    };
    // The size asked for is an upper bound taken from the GBK text. For GB2312 that text has 41 +
    // 7 = 48 bytes, so 49 are asked for and 48 written; for UTF-16 it is 48 * 2 + 4 = 100 against
    // 96. Code page 1252 gets an empty name and the GBK bytes unchanged.
    const Case cases[] = {
        { CP_GBK, CP_GBK, "GB2312", Declaration("GB2312") + "<\xB9\xFA/>\r\n", 1, 1 },
        { CP_GBK, 1252, "", Declaration("") + "<\xB9\xFA/>\r\n", 1, 1 },
        { CP_BIG5, CP_BIG5, "BIG5", Declaration("BIG5") + "<\xB0\xEA/>\r\n", 1, 1 },
        { CP_GBK, CP_UTF8, "UTF-8", Declaration("UTF-8") + "<\xE5\x9B\xBD/>\r\n", 2, 2 },
        { CP_BIG5, CP_UTF8, "UTF-8", Declaration("UTF-8") + "<\xE5\x9C\x8B/>\r\n", 2, 2 },
        { CP_GBK, CP_UTF16, "UTF-16", "\xFF\xFE" + wide(Declaration("UTF-16") + "<", false) + "\xFD\x56" + wide("/>\r\n", false), 2, 4 },
        { CP_GBK, CP_UTF16BE, "unicode", "\xFE\xFF" + wide(Declaration("unicode") + "<", true) + "\x56\xFD" + wide("/>\r\n", true), 2, 4 },
    };
    CLiteXmlDoc doc("国", CP_GBK);
    for (const Case& one : cases) {
        EXPECT_EQ(Written(doc, one.textCodePage, one.fileCodePage), one.bytes) << one.fileCodePage;
        size_t size = 0;
        doc.Serialize(nullptr, 0, &size, one.textCodePage, one.fileCodePage);
        EXPECT_EQ(size, (Declaration(one.name) + "<国/>\r\n").size() * one.perByte + one.more) << one.fileCodePage;

        char small[8];
        // Eight bytes are too few in every case. The call still succeeds where one byte is
        // reckoned per byte of text, and fails where two are.
        EXPECT_EQ(doc.Serialize(small, sizeof small, &size, one.textCodePage, one.fileCodePage), one.perByte == 1);
    }
    const std::string seven = Written(doc, CP_GBK, CP_UTF7);
    // UTF-7 can spell the same text in more than one way, so the test wants bytes of 7 bits only
    // and compares after converting back.
    EXPECT_TRUE(std::ranges::all_of(seven, [](char byte) { return byte > 0; }));
    EXPECT_EQ(text::FromUtf16(MultiByteToWideChar(CP_UTF7, seven)), Declaration("UTF-7") + "<国/>\r\n");
}

TEST(LiteXmlDoc, TurnsScriptsAndMarksWhatACodePageLacks)
{
    CLiteXmlDoc traditional("\xB0\xEA", CP_BIG5);
    EXPECT_EQ(Body(traditional), "<国/>\r\n");
    CLiteXmlDoc cyrillic("国Ж国", CP_GBK);
    // GBK has the Cyrillic letter and Big5 does not; one question mark replaces it and its
    // neighbours stay whole.
    EXPECT_EQ(Written(cyrillic, CP_BIG5, CP_BIG5), Declaration("BIG5") + "<\xB0\xEA?\xB0\xEA/>\r\n");

    char target[4];
    // Two characters need 4 bytes and a null. Only one fits the 4 bytes of the target, and it is
    // never cut in half.
    EXPECT_EQ(GbToBig5("国国", -1, target, sizeof target), 2);
    EXPECT_STREQ(target, "\xB0\xEA");
    // -1 means up to the null; any other negative length, like a null source, gives 0.
    EXPECT_EQ(GbToBig5("国", -2, target, sizeof target), 0);
    EXPECT_EQ(Big5ToGb(nullptr, -1, target, sizeof target), 0);
}

TEST(LiteXmlDoc, SavesPlainOrEncipheredAndSaysWhenTheDiskIsFull)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "a.xml";
    CLiteXmlDoc doc("Secret", CP_GBK);
    const std::string text = Written(doc);

    ASSERT_TRUE(doc.SaveFile(path.c_str(), "phrase", CP_GBK, CP_GBK));
    std::string bytes = files::Read(path).value();
    // The text has 52 bytes and is filled up to 72, a multiple of 24. The 4 bytes in front hold
    // the real length, so the file has 76.
    ASSERT_EQ(bytes.size(), 4 + (text.size() + 23) / 24 * 24);
    EXPECT_EQ(CByteReader(bytes).Read<std::uint32_t>(), text.size());
    EXPECT_EQ(bytes.find("Secret"), std::string::npos);
    // The length is not enciphered, so deciphering begins behind it.
    CDesCipher("phrase", 3).Process(CDesCipher::Decipher, bytes.data() + 4, bytes.size() - 4);
    EXPECT_EQ(bytes.substr(4, text.size()), text);

    ASSERT_TRUE(doc.SaveFile(path.c_str(), nullptr, CP_GBK, CP_GBK));
    // The tree now differs from the file, so the last check can tell whether the failed save
    // touched it.
    doc.SetAttr(doc.GetRootElement(), "new", "1");
    {
        const CFullDisk full;
        EXPECT_FALSE(doc.SaveFile(path.c_str(), nullptr, CP_GBK, CP_GBK));
    }
    EXPECT_EQ(files::Read(path), text);
}
