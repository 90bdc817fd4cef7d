#pragma once

// Settings in a tree of XML, read or written: a section is an element, a value its attribute, a list a run of elements of one
// name. What is missing reads as its default.

#include "modules/api/XmlDocument.h"

#include <string>

class CXmlProfile;
class CXmlNodeIterator;

// An element of a profile, or the place of one that isn't there. It owns nothing.
class CXmlProfileNode
{
public:
    static constexpr int CreateAlways = 1; // also while loading

    CXmlProfileNode() = default;
    CXmlProfileNode(const CXmlProfile* profile, XmlNode* node) : m_pPX(profile), m_node(node) {}

    bool IsValid() const { return m_node != nullptr; }
    CXmlProfileNode GetChild(const char* name, int flags = 0) const;      // created while storing
    CXmlNodeIterator GetChildren(const char* name, int count = -1) const; // storing, a count replaces them by so many empty ones

    // False: the default was taken.
    bool ReadString(const char* attr, char* target, int targetSize, const char* defaultText = nullptr) const;
    bool ReadInt(const char* attr, int* value, int defaultValue) const;
    bool ReadBool(const char* attr, bool* value, bool defaultValue) const;
    bool ReadValBool(const char* section, const char* key, bool* value, bool defaultValue) const; // "Val" of section/key

    bool WriteText(const char* attr, const char* text) const;
    bool WriteInt(const char* attr, int value) const;
    bool WriteDefaultMark(const char* attr) const; // false where the profile's flags ask for none
    bool ExchangeInt(const char* attr, int* value, int defaultValue) const;

private:
    IXmlDocument* GetDocument() const; // null without an element
    const char* FindText(const char* attr) const;

    const CXmlProfile* m_pPX = nullptr;
    XmlNode* m_node = nullptr;
};

// The children of one name, or those that fit a pattern.
class CXmlNodeIterator
{
public:
    CXmlNodeIterator(const CXmlProfile* profile, XmlNode* parent, const char* name, int count);

    int GetCount() const { return m_count; }
    XmlNode* GetHeadPosition() const;
    CXmlProfileNode GetNext(XmlNode** position) const; // the child there; the position moves on, to null behind the last

private:
    XmlNode* FindFrom(XmlNode* node) const;

    const CXmlProfile* m_pPX;
    XmlNode* m_parent;
    std::string m_name; // empty: all
    bool m_bLikeCompare;
    int m_count = 0;
};

class CXmlProfile
{
public:
    // What becomes of a value that equals its default. With either, the mark reads as missing.
    enum Flag { MarksDefaults = 1, RemovesDefaults = 2 };
    static constexpr bool Loading = true, Storing = false;

    CXmlProfile(IXmlDocument* doc, bool isLoading, int flags = 0); // without a document everything is missing
    CXmlProfile(const CXmlProfile&) = delete;

    bool IsLoading() const { return m_isLoading; }
    int GetFlags() const { return m_flags; }
    IXmlDocument* GetDocument() const { return m_doc; }
    CXmlProfileNode GetRoot() const { return { this, m_hRoot }; }
    CXmlProfileNode GetSection(const char* name, int flags = 0) const;

private:
    const bool m_isLoading;
    const int m_flags;
    IXmlDocument* const m_doc;
    XmlNode* const m_hRoot;
};

bool MatchWildcard(const char* text, const char* pattern); // '*' and '?' over the whole text; case matters
