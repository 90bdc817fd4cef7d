#include "modules/shieldcrt/XmlProfile.h"

#include "modules/shieldcrt/TextFields.h"
#include "modules/shieldcrt/Verify.h"
#include "platform/base/Text.h"

namespace
{

constexpr char SourceName[] = "shieldcrt/src/litexml/xmlprofile";
constexpr char DefaultMark[] = "[default]";
constexpr int LongestWord = 259; // of a number, a switch or an element's name
constexpr int EitherDefaultFlag = CXmlProfile::MarksDefaults | CXmlProfile::RemovesDefaults;

} // namespace

CXmlProfile::CXmlProfile(IXmlDocument* doc, bool isLoading, int flags)
    : m_isLoading(isLoading), m_flags(flags), m_doc(doc), m_hRoot(doc ? doc->GetRootElement() : nullptr)
{}

CXmlProfileNode CXmlProfile::GetSection(const char* name, int flags) const
{
    CLIBVERIFY(m_hRoot || !m_doc, "m_hRoot!=NULL");
    return GetRoot().GetChild(name, flags);
}

// ---- An element

IXmlDocument* CXmlProfileNode::GetDocument() const
{
    CLIBVERIFY(m_pPX, "m_pPX!=NULL");
    return m_pPX && m_node ? m_pPX->GetDocument() : nullptr;
}

CXmlProfileNode CXmlProfileNode::GetChild(const char* name, int flags) const
{
    IXmlDocument* doc = GetDocument();
    if (!doc)
        return { m_pPX, nullptr };
    const bool creates = !m_pPX->IsLoading() || flags & CreateAlways;
    return { m_pPX, creates ? doc->AddChild(m_node, name, XNODE_ELEMENT, flags) : doc->FindChild(m_node, name) };
}

CXmlNodeIterator CXmlProfileNode::GetChildren(const char* name, int count) const { return { m_pPX, m_node, name, count }; }

const char* CXmlProfileNode::FindText(const char* attr) const
{
    IXmlDocument* doc = GetDocument();
    const char* found = doc ? doc->GetAttrText(m_node, attr) : nullptr;
    return found && m_pPX->GetFlags() & EitherDefaultFlag && text::EqualNoCase(found, DefaultMark) ? nullptr : found;
}

bool CXmlProfileNode::ReadString(const char* attr, char* target, int targetSize, const char* defaultText) const
{
    const char* found = FindText(attr);
    const char* taken = found ? found : defaultText;
    if (targetSize > 0)
        text::SetField(target, static_cast<size_t>(targetSize), taken ? taken : "");
    return found != nullptr;
}

bool CXmlProfileNode::ReadInt(const char* attr, int* value, int defaultValue) const
{
    const char* found = FindText(attr);
    *value = found ? text::ToInt(text::Cut(found, LongestWord)) : defaultValue;
    return found != nullptr;
}

bool CXmlProfileNode::ReadBool(const char* attr, bool* value, bool defaultValue) const
{
    const char* found = FindText(attr);
    *value = found ? ParseBool(found) : defaultValue;
    return found != nullptr;
}

bool CXmlProfileNode::ReadValBool(const char* section, const char* key, bool* value, bool defaultValue) const
{
    return GetChild(section).GetChild(key).ReadBool("Val", value, defaultValue);
}

bool CXmlProfileNode::WriteText(const char* attr, const char* text) const
{
    IXmlDocument* doc = GetDocument();
    return doc && doc->SetAttr(m_node, attr, text);
}

bool CXmlProfileNode::WriteInt(const char* attr, int value) const { return WriteText(attr, std::to_string(value).c_str()); }

bool CXmlProfileNode::WriteDefaultMark(const char* attr) const
{
    IXmlDocument* doc = GetDocument();
    if (!doc)
        return false;
    if (m_pPX->GetFlags() & CXmlProfile::MarksDefaults)
        return WriteText(attr, DefaultMark);
    return m_pPX->GetFlags() & CXmlProfile::RemovesDefaults && doc->DeleteAttr(m_node, attr);
}

bool CXmlProfileNode::ExchangeInt(const char* attr, int* value, int defaultValue) const
{
    if (!m_pPX || m_pPX->IsLoading())
        return ReadInt(attr, value, defaultValue);
    return (*value == defaultValue && WriteDefaultMark(attr)) || WriteInt(attr, *value);
}

// ---- Its children

CXmlNodeIterator::CXmlNodeIterator(const CXmlProfile* profile, XmlNode* parent, const char* name, int count)
    : m_pPX(profile), m_parent(profile ? parent : nullptr), m_name(text::Cut(name ? name : "", LongestWord)),
      m_bLikeCompare(m_name.find_first_of("*?") != std::string::npos)
{
    CLIBVERIFY(m_pPX, "m_pPX!=NULL");
    if (!m_parent)
        return;
    CLIBVERIFY(m_pPX->IsLoading() || !m_bLikeCompare, "m_pPX->IsLoading()||!m_bLikeCompare");
    if (!m_pPX->IsLoading() && count >= 0) {
        m_pPX->GetDocument()->DeleteChildren(m_parent, m_name.c_str());
        for (int made = 0; made < count; ++made)
            m_pPX->GetDocument()->AddChild(m_parent, m_name.c_str(), XNODE_ELEMENT, XADD_ALWAYS);
    }
    for (XmlNode* position = GetHeadPosition(); position; GetNext(&position))
        ++m_count;
}

XmlNode* CXmlNodeIterator::GetHeadPosition() const { return m_parent ? FindFrom(m_pPX->GetDocument()->GetFirstChild(m_parent)) : nullptr; }

CXmlProfileNode CXmlNodeIterator::GetNext(XmlNode** position) const
{
    XmlNode* const child = *position;
    if (child)
        *position = FindFrom(m_pPX->GetDocument()->GetNextSibling(child));
    return { m_pPX, child };
}

XmlNode* CXmlNodeIterator::FindFrom(XmlNode* node) const
{
    IXmlDocument& doc = *m_pPX->GetDocument();
    for (; node; node = doc.GetNextSibling(node)) {
        const char* name = doc.GetNodeName(node);
        if (m_name.empty() || (m_bLikeCompare ? MatchWildcard(name, m_name.c_str()) : text::EqualNoCase(name, m_name)))
            return node;
    }
    return nullptr;
}

bool MatchWildcard(const char* text, const char* pattern)
{
    const std::u16string wideText = text::ToUtf16(text), widePattern = text::ToUtf16(pattern);
    const char16_t* at = wideText.c_str();
    const char16_t* wanted = widePattern.c_str();
    const char16_t* behindStar = nullptr;
    const char16_t* tried = nullptr; // where the text behind the last star began
    while (*at) {
        if (*wanted == u'*') {
            behindStar = ++wanted;
            tried = at;
        } else if (*wanted == u'?' || *wanted == *at) {
            ++wanted;
            ++at;
        } else if (behindStar) {
            wanted = behindStar;
            at = ++tried;
        } else {
            return false;
        }
    }
    return std::u16string_view(wanted).find_first_not_of(u'*') == std::u16string_view::npos;
}
