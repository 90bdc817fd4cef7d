#pragma once

// "公告消息": the host's categories of notices, the titles of one, and the chosen text. What was read online is kept in the
// folder info_cache for the time without a link.

#include "data/info/texts/ReaderEdit.h"
#include "data/info/texts/TextPage.h"
#include "data/pages/unit/LostWindowReplies.h"
#include "platform/ui/Lists.h"

#include <map>

// The categories that the login named. Behind the last one the page lists another, whose texts are files of the host.
std::vector<RemoteMessageKind> GetNoticeCategories();
constexpr const char* HarbourName = "信息港资讯";

class CNewsView : public CTextPage
{
public:
    enum ControlId { TitlesId = 140, TextId = 141, CategoriesId = 166, CannotSaveId = 167 };

    CNewsView() : CTextPage({ .name = "News", .title = "公告消息", .toolBar = 10, .requests = KindNewsView }) {}

    void OnDraw(CDC* dc) override;
    bool RefreshLook() override;
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override { return m_text.OnCmdMsg(id, code, ui) || CView::OnCmdMsg(id, code, ui); }
    bool PreTranslateMessage(MSG* message) override;
    void RenumberInstruments(const Numbering&) override; // another login may have other categories

    DECLARE_MESSAGE_MAP()

private:
    // Categories and titles
    void FillCategories();
    void ChooseCategory(int category);
    bool IsHarbour() const { return m_category == std::ssize(m_kinds); }
    void AddTitle(std::string_view title);
    void TakeTitles();
    void ReadCachedTitles();

    void Ask(int tag); // for the next part of what the tag names
    void Send();
    void OnTimer(std::uintptr_t);

    // Notices
    void OpenNotice(int item);
    std::string GetListPath() const;
    std::string GetNoticePath() const;
    void TakeNoticeInfo();
    void TakeNoticeChunk();
    void Save(const std::string& path, std::string_view bytes);

    // The harbour
    bool TakeHarbourFile(int tag); // true when it is whole
    void ListHarbour();
    void OpenHarbourTitle(int item);

    // The window
    int GetListsHeight() const;
    void Arrange();
    void MoveFocus();
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int, int) { Arrange(); }
    void OnSetFocus(CWnd*);
    LRESULT OnOpen(WPARAM function, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnReply(WPARAM channel, LPARAM);
    void OnCategoryChanged(NMHDR*, LRESULT*);
    void OnTitleChanged(NMHDR*, LRESULT*);
    void OnLink(NMHDR* notice, LRESULT*);
    void OnCannotSave();
    void OnFullWindow();
    void OnUpdateFullWindow(CCmdUI* ui) { ui->SetCheck(m_isFullWindow); }

    std::vector<RemoteMessageKind> m_kinds;
    int m_category = -1;
    bool m_isFromHost = false; // not the titles that were kept
    int m_item = -1;
    int m_awaited = 0; // the tag of the reply
    CLostWindowReplies m_lostReplies;
    std::string m_received; // of the text or file that is on its way

    std::string m_harbourFile;
    std::vector<std::string> m_harbourLines; // of the titles listed
    std::map<std::string, std::string> m_harbourTexts;

    bool m_hasWarned = false; // once is enough for a full disk
    bool m_isFullWindow = false;
    CFont m_font;
    CImageList m_icons;
    CListCtrl m_categories;
    CListCtrl m_titles;
    CReaderEdit m_text { &NewsSearchWords };
};
