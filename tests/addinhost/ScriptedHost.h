#pragma once

// The paper client's host with the real library file, and a broker that answers as the test says.

#include "modules/tradecore/AddinPort.h"
#include "tests/TemporaryFolder.h"

class CScriptedHost : CTemporaryFolder, public CAddinPort
{
public:
    struct Asked
    {
        int function;
        BrokerFields fields;
    };

    CScriptedHost() : CAddinPort(Path(), Path(), [this](const BrokerRequest& request) { return Answer(request); }) { Load(); }

    using CTemporaryFolder::operator/;
    addin::IFeatureEntry& Feature(std::string_view name) const
    {
        return **std::ranges::find(GetFeatures(), name, &addin::IFeatureEntry::GetFeatureName);
    }
    std::vector<int> Functions() const
    {
        std::vector<int> functions;
        for (const Asked& one : asked)
            functions.push_back(one.function);
        return functions;
    }

    int MessageBox(const char* text, const char* caption, std::uint32_t flags, int, int) override
    {
        shown.push_back(text::Format("%s|%s|%u", text, caption, flags));
        return button;
    }
    bool FilterMessage(HWND window, std::uint32_t message, WPARAM, LPARAM tag, LRESULT*) override
    {
        if (message != addin::WM_ADDIN_REPLY || tag != lostTag)
            return false;
        waitingWindow = window;
        return true;
    }

    std::map<int, BrokerAnswer> answers; // by function; any other is done
    LPARAM lostTag = -1;                 // that reply never reaches its dialog
    int button = IDOK;

    std::vector<Asked> asked;
    const BrokerSession* lastSession = nullptr;
    std::vector<std::string> shown; // "text|caption|flags"
    HWND waitingWindow = 0;

private:
    BrokerAnswer Answer(const BrokerRequest& request)
    {
        asked.push_back({ request.function, request.fields });
        lastSession = &request.session;
        return answers[request.function];
    }
};
