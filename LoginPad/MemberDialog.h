#pragma once

// A dialog that asks the member service. While a worker waits for the answer the form rests, and can still be closed.

#include "LoginPad/HttpClient.h"
#include "LoginPad/LauncherSettings.h"
#include "LoginPad/Skin.h"

#include <future>
#include <span>

class CMemberDialog : public CSkinDialog
{
public:
    enum { FirstEdit = 1000, LastEdit = 1003, StatusLabel = 1100 };

    DECLARE_MESSAGE_MAP()

protected:
    static constexpr int LongestField = 20; // of new accounts and passwords

    struct CodeText
    {
        std::string_view code;
        std::string_view text;
    };

    CMemberDialog(int templateId, SkinPicture ground, LauncherSettings settings);

    static void ExchangeField(CDataExchange* exchange, int id, std::string& value);

    // Tells the user by itself when no answer comes.
    void Send(std::string url, std::string_view status);
    virtual void OnReply(const std::string& reply) = 0;
    bool IsWaiting() const { return m_reply.valid(); }

    void Tell(std::string_view text);
    void TellCode(std::string_view code, std::span<const CodeText> texts, std::string_view otherwise); // an empty text isn't shown

    const LauncherSettings m_settings;

private:
    LRESULT OnReplyReady(WPARAM, LPARAM);
    void OnCut(int edit);
    void EnableForm(bool on);

    std::future<std::optional<std::string>> m_reply;
    HWND m_focusBefore = 0;
};
