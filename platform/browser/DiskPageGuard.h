#pragma once

#include <QtWebEngineCore/QWebEngineUrlRequestInterceptor>

namespace browser
{

// Of the files on the disk a page runs those alone that are scripts, and shows none that the engine reads otherwise than the program.
// All else about them the engine refuses by itself.
class DiskPageGuard final : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;
    void interceptRequest(QWebEngineUrlRequestInfo& request) override;
};

} // namespace browser
