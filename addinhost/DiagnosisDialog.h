#pragma once

// Asks the broker for a report on the account that is signed in. The window never shows: it only takes the reply.

#include "addinhost/HostDialog.h"

class CDiagnosisDialog : public CHostDialog
{
public:
    static constexpr int Template = 5004;

    explicit CDiagnosisDialog(const HostContext& context) : CHostDialog(Template, context) {}

    int DoModal() override;

private:
    bool SendRequest();
    void OnReply(addin::IReply* reply, LPARAM tag) override;
};
