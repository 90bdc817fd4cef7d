#pragma once

// The modules that the program loads by name, from its start to its end. What they offer stands in ModuleEntries.h. Window
// thread only.

#include "data/bridge/ModuleEntries.h"

#include <string>

// ---- Start and end

bool StartOutsideModules();         // before the login. False, after telling the user, when the program can't run without one
bool StartRunModules();             // once the tables are open: the run and deep modules, the formula engine, the plug-ins
void StartFrameModules(HWND frame); // once the main frame is created
void EndFrameModules();             // before it goes
void UnloadOutsideModules();

// Of one that is needed only now. Where an update has put another in its place, the user hears that alone.
void TellOfMissingModule(std::string_view text);

// Named by the trade client at the start: 1 to 7 for a broker's own edition, 0 for the plain program.
inline int g_editionCode = 0;
inline std::string g_brokerName;

// This edition runs inside the broker's own program and keeps information and analyses for his customers: 1 for them, in every
// other edition, and where his service module lets the user in; else the user is told so.
constexpr int EmbeddedTradeEdition = 2;
int RequireEmbeddedTradeLogin(HWND window);

// ---- Each module. Loaders answer 1 when all that is needed is there; a module that is missing an entry stays loaded.

int LoadCalcToolModule();
int ShowCalcTool(HWND frame); // the calculator
void UnloadCalcToolModule();

int LoadTradeClientModule();
int InitTradeClientModule(
    char* brokerName, const char* installFolder, const char* userFolder, const char* configuration, const char* resources);
void UnloadTradeClientModule();
bool IsPaperTradeOn(); // the configuration offers an account for practice

int LoadFeedClientModule(); // with an order-book window, and gone with it
void UnloadFeedClientModule();

int LoadUrlParamModule(); // 1 without loading where the edition needs none
void UnloadUrlParamModule();

int LoadEncryptModule();
void UnloadEncryptModule();

int LoadImageModule();
void UnloadImageModule();

int LoadQjsRunModule();
int InitQjsRunModule();
void UnloadQjsRunModule();

int LoadRunModule();
int InitRunModule();
void UnloadRunModule();

int LoadDeepModule();
int InitDeepModule();
void UnloadDeepModule();

bool UsesQj(); // the edition has it, and the user wants it
int LoadQjModule();
int InitQjModule();
void UnloadQjModule();

int LoadGridScriptModule();
void UnloadGridScriptModule();

int LoadKhfxModule();
void InitKhfxModule();
void UnloadKhfxModule();

// The analysis windows: three modules in a folder of their own, loaded by the first page that needs them.
bool HasFrameLibrary(); // this edition has the financial windows
int LoadJBPluginModules();
void InitJBPluginModules();
void InitDataEngineOnce(); // the same, and the engine's data
void UnloadJBPluginModules();
void FreeJBPluginModules();
