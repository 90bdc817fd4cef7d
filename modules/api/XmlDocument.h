#pragma once

// A tree of XML as the trading client and its add-ins hand it to each other. The order of the operations is binding.
// Names compare without regard to case. A null parent stands for the top level; any other null gives 0 or null.

struct XmlNode;
struct XmlAttr;

enum XmlNodeKind {
    XNODE_DECL,    // may carry attributes, never children
    XNODE_EMPTY,   // an element that is written without content
    XNODE_ELEMENT, // holds elements, or a text as its first child
    XNODE_TEXT,
};

enum XmlAddFlag {
    XADD_FIND = 2,      // a child of that name serves as it is
    XADD_FRONT = 4,     // a new one goes before the others
    XADD_ALWAYS = 8,    // also beside one of that name
    XADD_CLEARED = 0x10 // one that is found loses its children and attributes
};

class IXmlDocument
{
public:
    virtual ~IXmlDocument() = default;

    virtual int GetNodeType(XmlNode* node) = 0;
    virtual const char* GetNodeName(XmlNode* node) = 0; // of a text node: its text
    virtual const char* GetNodeText(XmlNode* node) = 0; // null unless the first child is a text
    virtual XmlNode* GetParent(XmlNode* node) = 0;
    virtual XmlNode* GetFirstChild(XmlNode* parent) = 0;
    virtual XmlNode* GetNextSibling(XmlNode* node) = 0;
    virtual XmlNode* FindChild(XmlNode* parent, const char* name) = 0;

    // The top level holds one element: asked for another, these two rename it.
    virtual XmlNode* InsertChild(XmlNode* parent, XmlNode* after, const char* name, int nameLength, int kind) = 0;
    virtual XmlNode* AddChild(XmlNode* parent, const char* name, int kind, int flags) = 0;

    // "ROOT/a/b" from the top level, "//a/b" from the root element.
    virtual XmlNode* CreatePath(const char* path, int kind, int flags) = 0;
    virtual XmlNode* FindPath(const char* path) = 0;

    // A null name or value fits any. A top level that is left empty gets a new root element.
    virtual int DeleteChildrenByAttr(XmlNode* parent, const char* name, const char* attrName, const char* attrValue) = 0;
    virtual int DeleteChildren(XmlNode* parent, const char* name) = 0;
    virtual int DeleteNode(XmlNode* node) = 0;
    virtual int SetNodeText(XmlNode* node, const char* text) = 0;
    virtual int SetNodeType(XmlNode* node, int kind) = 0;

    virtual const char* GetAttrName(XmlAttr* attr) = 0;
    virtual const char* GetAttrText(XmlNode* node, const char* attrName) = 0;
    virtual const char* GetAttrValue(XmlAttr* attr) = 0;
    virtual XmlAttr* GetFirstAttr(XmlNode* node) = 0;
    virtual XmlAttr* GetNextAttr(XmlAttr* attr) = 0;
    virtual XmlAttr* FindAttr(XmlNode* node, const char* name) = 0;
    virtual XmlAttr* InsertAttr(XmlNode* node, XmlAttr* after) = 0; // without name and value; first where after is null
    virtual XmlAttr* AddAttr(XmlNode* node, const char* name) = 0;  // found or appended, with an empty value
    virtual int SetAttr(XmlNode* node, const char* name, const char* value) = 0;
    virtual int SetAttrNameValue(XmlAttr* attr, const char* name, const char* value) = 0; // null: stays
    virtual int DeleteAttr(XmlNode* node, const char* name) = 0;                          // all of that name
    virtual int DeleteAllAttrs(XmlNode* node) = 0;

    XmlNode* GetRootElement()
    {
        XmlNode* node = GetFirstChild(nullptr);
        while (node && GetNodeType(node) == XNODE_DECL)
            node = GetNextSibling(node);
        return node;
    }

    // For DeleteNode: everything, and no new root element comes.
    static XmlNode* WholeTopLevel() { return reinterpret_cast<XmlNode*>(-1); }
};
