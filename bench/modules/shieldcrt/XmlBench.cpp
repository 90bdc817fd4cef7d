/*
 * Builds the same tree of products and powers with CLiteXmlDoc and with TinyXML, writes each out
 * as text and compares the times. Both writers take their content from the same two tables and
 * return the number of bytes, which main prints once before measuring. Every run builds a new
 * document and frees it again, so that is part of the time.
 */
#include "bench/Compare.h"
#include "modules/shieldcrt/LiteXmlDoc.h"
#include "platform/base/CodePages.h"

#include <tinyxml.h>

#include <string>

namespace
{

// With their powers the products make 4,600 * 4 = 18,400 elements below the root.
constexpr int Products = 4600, PowersEach = 3; // a megabyte
constexpr std::pair<const char*, const char*> productValues[] = {
    { "CPBMC", "高级行情与资讯套餐" }, { "BEGINDATE", "20260101" }, { "ENDDATE", "20261231" }, { "VALID", "有效" }, { "UTYPE", "交易用户" },
};
constexpr std::pair<const char*, const char*> powerValues[] = { { "CPDM", "1024" }, { "CPMC", "十档行情" } };

// Measured first, then written, as a caller with a buffer of his own has to.
size_t WriteOurs()
{
    CLiteXmlDoc doc("VEXOPROD", CP_GBK);
    const auto add = [&doc](XmlNode* parent, const char* name, const auto& values) {
        // Siblings share one name here, so each call has to add a node and not settle for one that
        // exists.
        XmlNode* node = doc.AddChild(parent, name, XNODE_ELEMENT, XADD_ALWAYS);
        for (const auto& [key, value] : values)
            doc.SetAttr(node, key, value);
        return node;
    };
    for (int product = 0; product < Products; ++product) {
        XmlNode* node = add(doc.GetRootElement(), "PROINFO", productValues);
        for (int power = 0; power < PowersEach; ++power)
            add(node, "POWERINFO", powerValues);
    }
    size_t length = 0;
    doc.Serialize(nullptr, 0, &length, CP_GBK, CP_GBK);
    // The first call had no buffer and only gave the length; this makes exactly that much room for
    // the second.
    std::string bytes(length, '\0');
    doc.Serialize(bytes.data(), bytes.size(), &length, CP_GBK, CP_GBK);
    return length;
}

size_t WriteWithTinyXml()
{
    TiXmlDocument doc;
    TiXmlNode* root = doc.LinkEndChild(new TiXmlElement("VEXOPROD"));
    const auto add = [](TiXmlNode* parent, const char* name, const auto& values) {
        // The parent takes ownership of the new element, so nothing is deleted here; the document
        // frees the whole tree.
        TiXmlElement* element = parent->LinkEndChild(new TiXmlElement(name))->ToElement();
        for (const auto& [key, value] : values)
            element->SetAttribute(key, value);
        return element;
    };
    for (int product = 0; product < Products; ++product) {
        TiXmlNode* node = add(root, "PROINFO", productValues);
        for (int power = 0; power < PowersEach; ++power)
            add(node, "POWERINFO", powerValues);
    }
    TiXmlPrinter printer;
    printer.SetIndent("\t");
    doc.Accept(&printer);
    return printer.Size();
}

} // namespace

int main()
{
    std::printf("%zu bytes against %zu\n", WriteOurs(), WriteWithTinyXml());
    const auto ours = [] { bench::Keep(WriteOurs()); };
    // A limit of 1 means no slower than TinyXML.
    return bench::CReport().Compare("build and write XML, against TinyXML", 1, ours, [] { bench::Keep(WriteWithTinyXml()); }).Result();
}
