#pragma once

class QWebEngineProfile;

namespace browser
{

// Starts the engine at the first call. What all pages share; null where the engine can't run.
QWebEngineProfile* GetProfile();
const char* WhyNoEngine(); // then, for the user; else null

} // namespace browser
