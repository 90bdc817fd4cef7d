#pragma once

// The browser of all views, units and dialogs. It keeps the program's own links away from the web, and runs them where they
// come from a page that may. It is always silent: the layer shows no script errors.

#include "data/info/links/LinkOpener.h"
#include "platform/web/Browser.h"

class CWebBrowser2 : public CBrowser
{
public:
    CWebBrowser2();

    // A page does what its address says, so who has chosen that decides what it may do.
    enum Standing {
        Commands,  // a page of the installation or of a trusted site, whose address the program, the user or another such page has chosen
        Guest,     // any other that one of them has chosen
        Stranger,  // chosen by somebody outside: it leads to no file
        Confidant, // the same, on a trusted site, and it was told of the user: it leads to trusted sites alone
    };

    enum class Typing { IntoFields, IntoPage, IntoWizard }; // where typed characters go
    Typing typing = Typing::IntoFields;
    bool hasMenu = false; // also where the edition doesn't allow the right button

    // What somebody outside has sent, or whose address he chose, leads to no file, and no page that it leads to runs a command.
    void Open(std::string_view addressOrPath, Origin chosenBy);
    void Navigate(std::string_view addressOrPath) { Open(addressOrPath, Origin::Own); }

    // The same for a host's notice. It learns of the user on a trusted site, and then leads to trusted sites alone.
    void ShowOutsidePage(std::string addressOrPath);

    // Links with this beginning are the owner's; it gets the text behind it.
    void TakeLinks(std::string_view prefix, std::function<void(std::string_view rest)> take);

    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    bool IsOwners(std::string_view address) const { return m_take && BeginsWith(address, m_ownersPrefix); }
    std::optional<int> Admit(const BrowserLink& link) const;
    void Follow(const BrowserLink& link);
    bool LeadsBack(const MSG& key) const;
    LRESULT OnTakesText(WPARAM, LPARAM);

    std::string m_ownersPrefix;
    std::function<void(std::string_view rest)> m_take;
};

inline bool KeyWizardSwitch = true; // off: a browser that types into the wizard leaves the characters to its page

void ShowWebBackgroundPage(CWebBrowser2& browser); // in a dark scheme, while a page is on its way
