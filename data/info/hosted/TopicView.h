/*
 * Declares a page whose module window is made on the first request and let go in Close, before the
 * page's own window.
 */
#pragma once

// "专题数据": the topic module's window with a named topic, or with the deep data of one instrument.

#include "data/info/hosted/HostedViews.h"
#include "data/info/links/TopicLinks.h"

class CTopicView : public CHostedView
{
public:
    CTopicView() : CHostedView("Topic", "专题数据") {}

    // A named topic answers -1 even if m_index still holds the instrument of an earlier deep page.
    int GetCurrentStock() override { return m_isDeep ? m_index : -1; }
    bool ShowInstrument(int index) override;
    void RenumberInstruments(const Numbering& numberOf) override { m_index = numberOf(m_index); }
    void OnDraw(CDC* dc) override;
    DECLARE_MESSAGE_MAP()

protected:
    void Arrange(int width, int height) override;
    void Close() override { m_topic.reset(); }

private:
    bool CreateTopicWindow(int kind);
    void ShowTopic(int kind, std::string_view topic);
    void ShowDeepData(int index);
    void SetInstrument(int index, bool refresh);
    LRESULT OnOpen(WPARAM kind, LPARAM index);
    LRESULT OnShowDeepData(WPARAM infoKind, LPARAM index);
    LRESULT OnRefreshViews(WPARAM, LPARAM);

    std::unique_ptr<ITopicReportWnd, DeletedBy<&DeleteTopicReportWnd>> m_topic;
    bool m_isDeep = false;
    int m_index = -1;
    // ShowInstrument compares it with the next instrument's page to see whether the loaded one can
    // stay.
    std::string m_deepPage;
};
