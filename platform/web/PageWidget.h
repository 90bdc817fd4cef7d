#pragma once

// The script-less page: text, pictures and links.

#include "platform/web/WebRequest.h"

#include <QtCore/QUrl>
#include <QtGui/QImage>
#include <QtWidgets/QTextBrowser>

#include <map>

QString DecodePage(const WebAnswer& answer); // Chinese pages name their coding in the header or in the page; many are GBK

class PageWidget : public QTextBrowser
{
public:
    explicit PageWidget(QWidget* parent);

    QImage picture; // in the place of a page that isn't there
    bool hasPage = false;

    void Open(std::string_view address, std::function<void()> loaded);
    bool Show(const QString& html, const QUrl& address); // false: the page would hold up the program, and the one before stays
    const QUrl& GetAddress() const { return m_address; }

protected:
    QVariant loadResource(int type, const QUrl& name) override;
    void doSetSource(const QUrl&, QTextDocument::ResourceType) override {}
    void paintEvent(QPaintEvent* event) override;

private:
    QUrl m_address;
    std::unique_ptr<CWebRequest> m_page;
    std::map<QUrl, std::unique_ptr<CWebRequest>> m_pictures;
};
