#pragma once

// The information client: titles and texts about instruments and the market, out of the local folder "news", and the user's
// notes out of "notes". It answers at once, and tells the main window by registered messages that titles are there.

#include "modules/api/ModuleCallbacks.h"
#include "platform/base/Types.h"

#include <cstdint>

struct [[gnu::packed]] ext_info_title
{
    std::int16_t type;     // 0: of no type
    std::int16_t listKind; // DayTitles, BarTitles
    std::int32_t item;
    std::int16_t reserved;
    std::int32_t date; // yyyymmdd
    std::int32_t time; // hhmmss
    char text[90];
    std::int16_t mark;
    char further[46];
};
static_assert(sizeof(ext_info_title) == 156);

// A note of the user's diary.
struct [[gnu::packed]] ext_ggbw_title
{
    std::int32_t item;
    char reserved[8];
    std::int32_t date; // yyyymmdd
    std::int32_t time; // hhmmss
    char further[4];
    char text[80];
};
static_assert(sizeof(ext_ggbw_title) == 104);

struct ext_mine_count
{
    char code[8];
    std::int32_t count;
};

enum InfoTitleKind { DayTitles = 1, BarTitles = 2 };

// Windows that the client fills, by the first argument of INFO_ShowFunc and INFO_ProcessMsg.
enum InfoPane { NewsPane = 0, MinePane = 1, NotesPane = 3, TopicPane = 4 };

// The function of INFO_ShowFunc is a column's number, or one of these.
enum InfoTool { InfoSearch = 971, InfoFavorites = 973, InfoSettings = 974 };

// wParam of "SendCjzxMessage": the answer to INFO_AskCjzx2Title is there, or the columns have other contents.
enum NewsNotice { NewsTitlesAnswered = 0, NewsChanged = 1 };

int INFO_Init(const char* installFolder, const char* userFolder);
int INFO_RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query);
int INFO_IsConnect(); // non-zero once it has its folders

// Titles and their text in a window of the program; without a window in one of its own. The titles given are shown, those of
// the instrument or, without either, the newest.
int INFO_ShowFunc(HWND window, int pane, int, int function, int market, const char* code, int count, const ext_info_title* titles,
    const ext_ggbw_title* notes, int selected, LPARAM value);
int INFO_ShowTopic(HWND window, int topic, int);
int INFO_ShowCjzx2Content(HWND window, const ext_info_title* title);
int INFO_ProcessMsg(int pane, HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam); // WM_SIZE, WM_DESTROY

// Information mines: "SendMineMessage" tells that they are there, with the code's number from its third digit on.
int INFO_AskMineTitle(int market, const char* code, int isForBars, int fromDate, int toDate);
int INFO_GetMineNum();
int INFO_GetMineTitle(int count, ext_info_title* titles);
int INFO_GetMineCounts(int most, ext_mine_count* counts); // of today, by instrument; "HqMineInfoMesssage" tells of others
int INFO_GetGGBWTitle(int market, const char* code, ext_ggbw_title* titles, int most); // the user's notes

// News for trees and tickers: how many were written.
int INFO_AskCjzx2Title(int column);
int INFO_GetCjzxNum();
int INFO_GetCjzxTitle(int count, ext_info_title* titles);
int INFO_GetGGCjzxTitle(int kind, int most, ext_info_title* titles);
int INFO_GetRollTitle(int group, int most, ext_info_title* titles); // "RollInfoTitleOK" names a group that has new ones
int INFO_GetMetaItem(void* items, int most);                        // META_ITEM_INFO

// WriteInfoFile: a file about an instrument is written. 2: a remote call, which nobody answers.
constexpr int WriteInfoFile = 1;
struct [[gnu::packed]] InfoFileRequest
{
    char path[256];
    char kind[101];
    std::uint8_t isShown;
    char reserved[51];
};
static_assert(sizeof(InfoFileRequest) == 409);
int INFO_CarryoutFunc(int function, const void* request, int length, void* answer, int* answerLength, long reserved);
// A page "webs\web_cache\..." of an instrument; "GGCjzxTitleOK" tells that it is written.
int INFO_AskGGCjzx(int kind, int market, const char* code, int isLight);

// Calls of page scripts. There is no service behind them: results are empty.
int INFO_PY_RemoteCall(int, int, const char* text, int, int);
int INFO_PY_GetRemoteCallResult(void* answer, int* length, int);
int INFO_PY_GetCJZXTitle(int, int, int, int, const char*, const char*, int, int, int);
int INFO_PY_GetCJZXTitleResult(void* answer, int* length, int);
int INFO_PY_GetCJZXContent(int, int, int, int, int, int, int);
int INFO_PY_GetCJZXContentResult(void* answer);
