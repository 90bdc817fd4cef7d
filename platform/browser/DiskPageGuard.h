#pragma once

#include <QtWebEngineCore/QWebEnginePage>
#include <QtWebEngineCore/QWebEngineUrlRequestInterceptor>

namespace browser
{

// A page on the disk sends nothing to the web and has nothing from there: all it can do is to lead there. Of the files beside it, it
// runs those alone that are scripts. WebRTC and WebTransport pass by here, and the engine can't do without the first; so does what the
// page sends while it is left for one of the web. What it could tell by them it can as well write into the address that it leads to: so
// what matters is that it reads no file.
class DiskPageGuard final : public QWebEngineUrlRequestInterceptor
{
public:
    // Without a page it watches all requests, also those that belong to none. A page needs one of its own besides: while another page
    // is on its way, the engine takes that one for the owner of all requests.
    explicit DiskPageGuard(QObject* parent, const QWebEnginePage* page = nullptr) : QWebEngineUrlRequestInterceptor(parent), m_page(page) {}

    void interceptRequest(QWebEngineUrlRequestInfo& request) override;

private:
    const QWebEnginePage* const m_page;
};

} // namespace browser
