// The page of the settings sheet with the links that the intraday chart offers for its instrument.

#include "data/frame/OptionPage.h"
#include "data/info/trees/WebLinkDlg.h"
#include "data/quote/MainConfig.h"
#include "data/shell/settings/ListPage.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"

namespace
{

class CWebLinksPage : public CListPage<MainConfig::Link>
{
public:
    // MostLinks limits the rows and is also the number of key pairs that Save goes through, so
    // each link on the page has its place in the file.
    static constexpr int IDD = 739, MostLinks = 20;
    CWebLinksPage() : CListPage(IDD, { { "链接描述", 20 }, { "链接地址", 80 } }, MostLinks) { m_entries = g_mainConfig.webPages; }

    // Until the user changes them, the links stay those of the installation.
    bool OnApply() override
    {
        const auto textsOf = [this](const MainConfig::Link& link) { return TextsOf(link); };
        // Names and addresses are compared in order, so moving a link counts as a change too.
        // Without one, the user's file is not touched.
        if (std::ranges::equal(m_entries, g_mainConfig.webPages, {}, textsOf, textsOf))
            return true;
        // The new links are in use from here on, even if saving them fails.
        g_mainConfig.webPages = m_entries;
        if (!Save())
            ShowMessageBox(m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        return true;
    }

private:
    std::vector<std::string> TextsOf(const MainConfig::Link& link) const override { return { link.name, link.address }; }

    // Both texts go into the dialog for a change; a new link starts with the dialog's own
    // defaults.
    std::optional<MainConfig::Link> Ask(const MainConfig::Link* before) override
    {
        CWebLinkDlg dialog(this);
        dialog.caption = before ? "修改链接" : "添加链接";
        if (before) {
            dialog.description = before->name;
            dialog.address = before->address;
        }
        return dialog.DoModal() == IDOK ? std::optional(MainConfig::Link { dialog.description, dialog.address }) : std::nullopt;
    }

    bool Save() const
    {
        const std::string file = UserFile();
        // Opened ahead of the loop, whose 40 changes, two for each index, are answered for by the
        // single result of Commit.
        ini::CBatch batch(file);
        // All 20 places are gone through, not just those in use. With three links, 0 to 2 are
        // written and the keys of 3 to 19 deleted, so that links from a longer list before don't
        // remain in the file.
        for (size_t i = 0; i < MostLinks; ++i) {
            const std::string name = "WebPageName" + std::to_string(i), address = "WebPageURL" + std::to_string(i);
            if (i < m_entries.size()) {
                ini::SetText(file, "EXTERN", name, ini::Quoted(m_entries[i].name));
                ini::SetText(file, "EXTERN", address, m_entries[i].address);
            } else {
                ini::DeleteKey(file, "EXTERN", name);
                ini::DeleteKey(file, "EXTERN", address);
            }
        }
        return batch.Commit();
    }
};

const OptionPage page(90, [] { return std::make_unique<CWebLinksPage>(); });

} // namespace
