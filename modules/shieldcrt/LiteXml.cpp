#include "modules/shieldcrt/LiteXml.h"

#include "modules/shieldcrt/Verify.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr char SourceName[] = "shieldcrt/src/litexml/xml";
constexpr int BlocksPerChunk = 128;
constexpr size_t PooledTextSize = 16;
constexpr size_t LongestRootName = 255;
constexpr std::string_view Blanks = " \t";

bool Is(const XmlStr& text, std::string_view wanted) { return text::EqualNoCase(text.text, wanted); }

} // namespace

CLiteXml::CLiteXml(const char* rootName)
    : m_nodes(1, BlocksPerChunk, sizeof(XmlNode), true), m_attrs(1, BlocksPerChunk, sizeof(XmlAttr), true),
      m_texts(1, BlocksPerChunk, PooledTextSize, true)
{
    CLiteXml::AddChild(nullptr, rootName ? rootName : "ROOT", XNODE_ELEMENT, XADD_FIND);
}

CLiteXml::~CLiteXml() { FreeContent(m_top); }

// ---- Reading nodes

int CLiteXml::GetNodeType(XmlNode* node) { return node ? node->kind : 0; }
const char* CLiteXml::GetNodeName(XmlNode* node) { return node ? node->name.text : nullptr; }
XmlNode* CLiteXml::GetParent(XmlNode* node) { return node ? node->parent : nullptr; }
XmlNode* CLiteXml::GetFirstChild(XmlNode* parent) { return Holder(parent).firstChild; }
XmlNode* CLiteXml::GetNextSibling(XmlNode* node) { return node ? node->next : nullptr; }

const char* CLiteXml::GetNodeText(XmlNode* node)
{
    const XmlNode* first = node ? node->firstChild : nullptr;
    return first && first->kind == XNODE_TEXT ? first->name.text : nullptr;
}

XmlNode* CLiteXml::FindChild(XmlNode* parent, const char* name)
{
    XmlNode* child = name ? Holder(parent).firstChild : nullptr;
    while (child && !Is(child->name, name))
        child = child->next;
    return child;
}

// ---- Adding nodes

XmlNode* CLiteXml::InsertChild(XmlNode* parent, XmlNode* after, const char* name, int nameLength, int kind)
{
    if (!name || nameLength < 0 || (after && after->parent != parent))
        return nullptr;
    const std::string_view exactName = text::Field(name, static_cast<size_t>(nameLength));
    if (XmlNode* root = !parent && kind != XNODE_DECL ? NameRoot(exactName) : nullptr)
        return root;
    return AddNode(parent, after, exactName, kind);
}

XmlNode* CLiteXml::AddChild(XmlNode* parent, const char* name, int kind, int flags)
{
    if (!name || (parent && (parent->kind == XNODE_DECL || parent->kind == XNODE_TEXT)))
        return nullptr;

    XmlNode* found = nullptr;
    if (!parent && kind != XNODE_DECL)
        found = NameRoot(name);
    else if (!(flags & XADD_ALWAYS))
        found = CLiteXml::FindChild(parent, name);
    if (found) {
        if (flags & XADD_CLEARED)
            FreeContent(*found);
        return found;
    }

    if (parent && parent->kind == XNODE_EMPTY)
        parent->kind = XNODE_ELEMENT;
    return AddNode(parent, flags & XADD_FRONT ? nullptr : Holder(parent).lastChild, name, kind);
}

int CLiteXml::SetNodeText(XmlNode* node, const char* text)
{
    if (!node || !text || (node->firstChild && node->firstChild->kind != XNODE_TEXT))
        return 0;
    if (node->firstChild)
        SetText(node->firstChild->name, text);
    else
        AddNode(node, nullptr, text, XNODE_TEXT);
    return 1;
}

int CLiteXml::SetNodeType(XmlNode* node, int kind)
{
    if (node)
        node->kind = kind;
    return node != nullptr;
}

XmlNode* CLiteXml::NameRoot(std::string_view name)
{
    m_rootName = text::Cut(name, LongestRootName);
    XmlNode* root = GetRootElement();
    if (root && !Is(root->name, name))
        SetText(root->name, name);
    return root;
}

// Behind that sibling; without one, in front of all.
XmlNode* CLiteXml::AddNode(XmlNode* parent, XmlNode* after, std::string_view name, int kind)
{
    if (!m_top.firstChild) {
        CLIBVERIFY(!parent, "pParentNode==NULL");
        parent = after = nullptr;
    }
    XmlNode& holder = Holder(parent);
    XmlNode*& link = after ? after->next : holder.firstChild;
    link = new (m_nodes.Alloc()) XmlNode { .parent = parent, .next = link, .kind = kind };
    if (!link->next)
        holder.lastChild = link;
    SetText(link->name, name);
    return link;
}

// ---- Paths

CLiteXml::Path CLiteXml::ReadPath(const char* path)
{
    Path read;
    if (!path)
        return read;
    if (text::TrimLeft(path, Blanks).starts_with("//"))
        read.start = FindChild(nullptr, m_rootName.c_str());
    for (const std::string_view piece : text::Split(path, '/'))
        if (const std::string_view name = text::Trim(piece, Blanks); !name.empty())
            read.names.emplace_back(name);
    return read;
}

XmlNode* CLiteXml::FindPath(const char* path)
{
    auto [node, names] = ReadPath(path);
    for (const std::string& name : names) {
        node = FindChild(node, name.c_str());
        if (!node)
            return nullptr;
    }
    return node;
}

XmlNode* CLiteXml::CreatePath(const char* path, int kind, int flags)
{
    auto [node, names] = ReadPath(path);
    bool isNew = false;
    for (const std::string& name : names) {
        if (XmlNode* child = FindChild(node, name.c_str())) {
            node = child;
            continue;
        }
        if (isNew)
            node->kind = XNODE_ELEMENT;
        if (node && node->kind != XNODE_ELEMENT)
            return nullptr;
        XmlNode* const after = kind == XNODE_DECL ? LastLeadingDeclaration(node) : Holder(node).lastChild;
        node = AddNode(node, flags & XADD_FRONT ? nullptr : after, name, kind);
        isNew = true;
    }
    return node;
}

XmlNode* CLiteXml::LastLeadingDeclaration(XmlNode* parent)
{
    XmlNode* last = nullptr;
    for (XmlNode* child = Holder(parent).firstChild; child && child->kind == XNODE_DECL; child = child->next)
        last = child;
    return last;
}

// ---- Deleting nodes

int CLiteXml::DeleteChildrenByAttr(XmlNode* parent, const char* name, const char* attrName, const char* attrValue)
{
    if (!attrName)
        return 0;
    DeleteChildrenIf(parent, [&](XmlNode* child) {
        const XmlAttr* attr = FindAttr(child, attrName);
        return (!name || Is(child->name, name)) && attr && (!attrValue || Is(attr->value, attrValue));
    });
    return 1;
}

int CLiteXml::DeleteChildren(XmlNode* parent, const char* name)
{
    DeleteChildrenIf(parent, [name](XmlNode* child) { return !name || Is(child->name, name); });
    return 1;
}

int CLiteXml::DeleteNode(XmlNode* node)
{
    if (node == WholeTopLevel())
        FreeContent(m_top);
    else if (node)
        DeleteChildrenIf(node->parent, [node](XmlNode* child) { return child == node; });
    return node != nullptr;
}

void CLiteXml::DeleteChildrenIf(XmlNode* parent, const std::function<bool(XmlNode*)>& isMeant)
{
    // The test may look at texts of a node that goes, so none is freed before all are judged.
    std::vector<XmlNode*> victims;
    XmlNode& holder = Holder(parent);
    holder.lastChild = nullptr;
    for (XmlNode** link = &holder.firstChild; *link;) {
        if (isMeant(*link)) {
            victims.push_back(std::exchange(*link, (*link)->next));
        } else {
            holder.lastChild = *link;
            link = &(*link)->next;
        }
    }
    for (XmlNode* victim : victims)
        FreeNode(victim);
    if (!m_top.firstChild)
        AddNode(nullptr, nullptr, m_rootName, XNODE_ELEMENT);
}

void CLiteXml::FreeContent(XmlNode& node)
{
    while (node.firstChild)
        FreeNode(std::exchange(node.firstChild, node.firstChild->next));
    node.lastChild = nullptr;
    CLiteXml::DeleteAllAttrs(&node);
}

void CLiteXml::FreeNode(XmlNode* node)
{
    FreeContent(*node);
    FreeText(node->name);
    m_nodes.Free(node);
}

// ---- Attributes

const char* CLiteXml::GetAttrName(XmlAttr* attr) { return attr ? attr->name.text : nullptr; }
const char* CLiteXml::GetAttrText(XmlNode* node, const char* attrName) { return GetAttrValue(FindAttr(node, attrName)); }
const char* CLiteXml::GetAttrValue(XmlAttr* attr) { return attr ? attr->value.text : nullptr; }
XmlAttr* CLiteXml::GetFirstAttr(XmlNode* node) { return node ? node->firstAttr : nullptr; }
XmlAttr* CLiteXml::GetNextAttr(XmlAttr* attr) { return attr ? attr->next : nullptr; }

XmlAttr* CLiteXml::FindAttr(XmlNode* node, const char* name)
{
    XmlAttr* attr = node && name ? node->firstAttr : nullptr;
    while (attr && !Is(attr->name, name))
        attr = attr->next;
    return attr;
}

XmlAttr* CLiteXml::InsertAttr(XmlNode* node, XmlAttr* after)
{
    return node ? AddAttrAt(after ? after->next : node->firstAttr, "", "") : nullptr;
}

XmlAttr* CLiteXml::AddAttr(XmlNode* node, const char* name) { return node && name ? PutAttr(*node, name, "") : nullptr; }

int CLiteXml::SetAttr(XmlNode* node, const char* name, const char* value) { return node && name && value && PutAttr(*node, name, value); }

int CLiteXml::SetAttrNameValue(XmlAttr* attr, const char* name, const char* value)
{
    if (attr && name)
        SetText(attr->name, name);
    if (attr && value)
        SetText(attr->value, value);
    return attr != nullptr;
}

int CLiteXml::DeleteAttr(XmlNode* node, const char* name)
{
    if (!node || !name)
        return 0;
    const std::string wanted = name; // may be the name of an attribute that goes
    for (XmlAttr** link = &node->firstAttr; *link;) {
        if (Is((*link)->name, wanted))
            FreeAttrAt(*link);
        else
            link = &(*link)->next;
    }
    return 1;
}

int CLiteXml::DeleteAllAttrs(XmlNode* node)
{
    while (node && node->firstAttr)
        FreeAttrAt(node->firstAttr);
    return node != nullptr;
}

XmlAttr* CLiteXml::PutAttr(XmlNode& node, const char* name, std::string_view value)
{
    XmlAttr** link = &node.firstAttr;
    while (*link && !Is((*link)->name, name))
        link = &(*link)->next;
    if (!*link)
        return AddAttrAt(*link, name, value);
    SetText((*link)->value, value);
    return *link;
}

XmlAttr* CLiteXml::AddAttrAt(XmlAttr*& link, std::string_view name, std::string_view value)
{
    link = new (m_attrs.Alloc()) XmlAttr { .next = link };
    SetText(link->name, name);
    SetText(link->value, value);
    return link;
}

void CLiteXml::FreeAttrAt(XmlAttr*& link)
{
    XmlAttr* attr = std::exchange(link, link->next);
    FreeText(attr->name);
    FreeText(attr->value);
    m_attrs.Free(attr);
}

// ---- Texts

// The new text may be a piece of the old one.
void CLiteXml::SetText(XmlStr& target, std::string_view text)
{
    const bool isPooled = text.size() < PooledTextSize;
    auto* const copy = static_cast<char*>(isPooled ? m_texts.Alloc() : ::operator new(text.size() + 1));
    copy[text.copy(copy, text.size())] = '\0';
    FreeText(std::exchange(target, { copy, isPooled }));
}

void CLiteXml::FreeText(const XmlStr& text)
{
    if (text.isPooled)
        m_texts.Free(text.text);
    else
        ::operator delete(text.text);
}
