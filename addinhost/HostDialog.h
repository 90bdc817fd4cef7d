#pragma once

// A dialog inside the host: the host sees its messages first, shows its message boxes and sends it the broker's replies.
// It needs the host with its modules for messages and sessions.

#include "addinhost/HostContext.h"
#include "platform/ui/Dialog.h"

#include <optional>

class CHostDialog : public CDialog
{
public:
    static constexpr std::uintptr_t ReplyTimer = 1; // ends the wait for a host that stays silent

    CHostDialog(int templateId, const HostContext& context);

    bool PreTranslateMessage(MSG* message) final;
    virtual bool TranslateInput(MSG* message) { return CDialog::PreTranslateMessage(message); } // its own share of that
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    DECLARE_MESSAGE_MAP()

protected:
    addin::IAddinPort& GetHost() const { return *m_context.host; }
    int ShowMessage(const std::string& text, const char* caption, std::uint32_t flags);

    // One reply at a time is awaited, by its tag. OnReply gets it, or null when none comes.
    void AwaitReply(LPARAM tag);
    bool IsAwaitingReply() const { return m_awaited.has_value(); }
    virtual void OnReply(addin::IReply* reply, LPARAM tag) = 0;
    virtual void OnLateReply(addin::IReply&, LPARAM) {}
    static bool HasFailed(addin::IReply* reply) { return !reply || reply->GetErrorKind() != 0; }
    void ShowFailure(addin::IReply* reply);

    HostContext m_context;

private:
    LRESULT OnReplyMessage(WPARAM id, LPARAM tag);
    void OnTimer(std::uintptr_t id);
    void EndWaiting(addin::IReply* reply);

    std::optional<LPARAM> m_awaited;
};
