#pragma once

// A small tree of XML in pools of its own. It owns all nodes, attributes and texts, and never looks into a text's code page.

#include "modules/api/XmlDocument.h"
#include "modules/shieldcrt/BlockPool.h"

#include <functional>
#include <string>

struct XmlStr
{
    char* text = nullptr;
    bool isPooled = false;
};

struct XmlAttr
{
    XmlAttr* next = nullptr;
    XmlStr name;
    XmlStr value;
};

struct XmlNode
{
    XmlNode* parent = nullptr; // null at the top level
    XmlNode* next = nullptr;
    XmlNode* firstChild = nullptr;
    XmlNode* lastChild = nullptr;
    XmlStr name; // of a text node: its text
    XmlAttr* firstAttr = nullptr;
    int kind = XNODE_DECL;
};

class CLiteXml : public IXmlDocument
{
public:
    explicit CLiteXml(const char* rootName = nullptr);
    ~CLiteXml() override;

    int GetNodeType(XmlNode* node) override;
    const char* GetNodeName(XmlNode* node) override;
    const char* GetNodeText(XmlNode* node) override;
    XmlNode* GetParent(XmlNode* node) override;
    XmlNode* GetFirstChild(XmlNode* parent) override;
    XmlNode* GetNextSibling(XmlNode* node) override;
    XmlNode* FindChild(XmlNode* parent, const char* name) override;
    XmlNode* InsertChild(XmlNode* parent, XmlNode* after, const char* name, int nameLength, int kind) override;
    XmlNode* AddChild(XmlNode* parent, const char* name, int kind, int flags) override;
    XmlNode* CreatePath(const char* path, int kind, int flags) override;
    XmlNode* FindPath(const char* path) override;
    int DeleteChildrenByAttr(XmlNode* parent, const char* name, const char* attrName, const char* attrValue) override;
    int DeleteChildren(XmlNode* parent, const char* name) override;
    int DeleteNode(XmlNode* node) override;
    int SetNodeText(XmlNode* node, const char* text) override;
    int SetNodeType(XmlNode* node, int kind) override;

    const char* GetAttrName(XmlAttr* attr) override;
    const char* GetAttrText(XmlNode* node, const char* attrName) override;
    const char* GetAttrValue(XmlAttr* attr) override;
    XmlAttr* GetFirstAttr(XmlNode* node) override;
    XmlAttr* GetNextAttr(XmlAttr* attr) override;
    XmlAttr* FindAttr(XmlNode* node, const char* name) override;
    XmlAttr* InsertAttr(XmlNode* node, XmlAttr* after) override;
    XmlAttr* AddAttr(XmlNode* node, const char* name) override;
    int SetAttr(XmlNode* node, const char* name, const char* value) override;
    int SetAttrNameValue(XmlAttr* attr, const char* name, const char* value) override;
    int DeleteAttr(XmlNode* node, const char* name) override;
    int DeleteAllAttrs(XmlNode* node) override;

    void Clear() { DeleteChildren(nullptr, nullptr); } // a fresh root element is left

private:
    struct Path
    {
        XmlNode* start = nullptr;
        std::vector<std::string> names;
    };

    XmlNode& Holder(XmlNode* parent) { return parent ? *parent : m_top; }
    XmlNode* NameRoot(std::string_view name); // null while there is no root element
    XmlNode* AddNode(XmlNode* parent, XmlNode* after, std::string_view name, int kind);
    XmlNode* LastLeadingDeclaration(XmlNode* parent);
    Path ReadPath(const char* path);
    void DeleteChildrenIf(XmlNode* parent, const std::function<bool(XmlNode*)>& isMeant);
    void FreeContent(XmlNode& node); // its children and attributes
    void FreeNode(XmlNode* node);
    XmlAttr* AddAttrAt(XmlAttr*& link, std::string_view name, std::string_view value);
    XmlAttr* PutAttr(XmlNode& node, const char* name, std::string_view value);
    void FreeAttrAt(XmlAttr*& link);
    void SetText(XmlStr& target, std::string_view text);
    void FreeText(const XmlStr& text);

    CBlockPool m_nodes;
    CBlockPool m_attrs;
    CBlockPool m_texts;
    XmlNode m_top; // its children are the top level
    std::string m_rootName;
};
