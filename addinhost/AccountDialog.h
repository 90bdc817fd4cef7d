#pragma once

// A form about an account with passwords and a verification code. It connects to the broker, sends one job, and closes when
// that was done.

#include "addinhost/HostControl.h"
#include "addinhost/HostDialog.h"
#include "addinhost/TradeHostList.h"
#include "addinhost/VerifyCode.h"
#include "modules/api/BrokerJobs.h"

class CAccountDialog : public CHostDialog
{
public:
    static constexpr int ShortestPassword = 6, LongestPassword = 20;
    static constexpr LPARAM ConnectTag = 1234; // the job's tag is its function

    struct Form
    {
        int templateId;
        int codeEdit;
        int codePlace; // a hidden item
        broker::Function function;
    };

    CAccountDialog(const Form& form, const HostContext& context) : CHostDialog(form.templateId, context), m_form(form) {}

    bool OnInitDialog() override;
    const std::string& GetShownCode() const { return m_code.GetDigits(); }

    DECLARE_MESSAGE_MAP()

protected:
    // Both answer false: the check ends with the focus on that field.
    bool Refuse(int id, const std::string& why = {});
    bool RefuseRepeat(CHostSecureEdit& edit, int id, const std::string& why); // and empties it

    void OnPasswordCut(); // the field has room for no more: its owner would log in with the whole
    bool CheckCode();     // a wrong one is renewed
    void Connect(const std::string& account);

    virtual void FillJob(addin::ITcJob& job) = 0;
    virtual void ShowSuccess() = 0;
    virtual void WipePasswords() = 0;
    virtual void OnWaiting(bool) {} // from Connect to the job's reply, a failure or the dialog's end

private:
    void OnReply(addin::IReply* reply, LPARAM tag) final;
    void OnLateReply(addin::IReply& reply, LPARAM tag) final;
    bool SendJob(addin::IReply& connected);
    void Fail(addin::IReply* reply);
    void EndExchange();
    void RenewCode();
    CPoint GetCodeCorner() const;
    void OnPaint();
    void OnDestroy();

    const Form m_form;
    VerifyCode m_code;
    TradeHostList m_hosts;
    addin::Held<addin::ITcClient> m_session;
};
