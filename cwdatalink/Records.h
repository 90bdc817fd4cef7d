#pragma once

// A request and one record of its answer.

#include "modules/api/CwDataLink.h"

#include <string_view>

class Request final : public IRequest
{
public:
    const CwRequestHead* GetHead() const override { return &m_record.head; }
    CwRequestHead* GetHead() override { return &m_record.head; }
    const char* GetBody() const override { return m_record.body; }
    char* GetBody() override { return m_record.body; }
    int GetBodyLength() const override;
    void Reset() override { m_record.head = {}; }
    std::uint16_t GetFirstWord() const override;
    int GetCapacity() const override { return CwRequestCapacity; }

private:
    struct
    {
        CwRequestHead head;
        char body[CwRequestCapacity];
    } m_record {};
};

class Reply final : public IReply
{
public:
    const CwReplyHead* GetHead() const override { return &m_record.head; }
    CwReplyHead* GetHead() override { return &m_record.head; }
    const char* GetBody() const override { return m_record.body; }
    char* GetBody() override { return m_record.body; }
    int GetBodyLength() const override;
    bool Set(const char* data, unsigned length, int code) override;
    int GetCode() const override { return m_record.head.code; }
    int GetTotalLength() const override { return m_record.head.totalLength; }

    // False for a head after which the stream can't be followed, or by which a host refuses.
    bool HasSoundHead() const;

private:
    struct
    {
        CwReplyHead head;
        char body[CwReplyCapacity];
    } m_record {};
};

// Head and body as they are sent; empty when the head counts none or more than the most.
std::string_view BytesOf(const IRequest& request, int most);
