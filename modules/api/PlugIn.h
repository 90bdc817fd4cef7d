#pragma once

// What a function plug-in is: a shared library TE_NAME.dll in the folder GNPlugins of the installation, which offers all the
// entries below by their names. A unit's window may stand on several pages at once: "instance" tells them apart.
//
//     extern "C" int TE_GetModuleInfo(TeModuleInfo* info);                  // what it is; the rest of the record is zero
//     extern "C" int TE_RegisterCallBack(ModuleDataCallback, ModuleCommandCallback);
//     extern "C" int TE_SetScheme(SchemeColorRecord, SchemeFontRecord, int isChange);
//     extern "C" int TE_InitModule(const char* installFolder, const char* userFolder, int);
//     extern "C" int TE_ShowFunc(HWND owner, int, int, int);                // of the menu, or fills a function page
//     extern "C" int TE_ShowModule(HWND parent, char* spare, int instance); // a unit's window; 0: there is none
//     extern "C" int TE_ArrangeWnd(int width, int height, int instance);
//     extern "C" int TE_ProcMsg(std::uint32_t message, WPARAM, LPARAM, int instance);
//     extern "C" int TE_ExitModule(int instance);                           // the unit's window goes
//     extern "C" int TE_GetCurrentGPInfo(int* market, char* code, int instance);
//     extern "C" int TE_SetCurrentGPCode(short market, const char* code, int instance);
//     extern "C" int TE_UnInitModule(int);

#include "modules/api/ModuleCallbacks.h"
#include "platform/base/Types.h"

#include <cstddef>
#include <cstdint>

enum TeModuleKind : std::int32_t { TePageUnit = 0, TeMenuFunction = 1, TeFunctionPage = 2 };

constexpr std::uint32_t TeOrderFlowNotice = 3033; // to TE_ProcMsg: fresh figures have come

struct [[gnu::packed]] TeModuleInfo
{
    std::int32_t kind;
    char name[41]; // by which layouts and links find it
    char menuText[41];
    char thirdText[41];
    char fourthText[41];
    std::int16_t unitNumber; // of a page unit: 0 to 98
    char reserved[2];
    std::int8_t dataNeeds; // 1: fresh quotes of all instruments, 2: their statistics, too
    std::int16_t pageSlot; // of a function page: 0 to 99
    std::uint8_t unitFlag;
    std::uint8_t isNotForLayouts;
    std::int8_t neededRight; // 0: everybody may use it
    char further[167];
};
static_assert(sizeof(TeModuleInfo) == 345);
static_assert(
    offsetof(TeModuleInfo, unitNumber) == 168 && offsetof(TeModuleInfo, dataNeeds) == 172 && offsetof(TeModuleInfo, pageSlot) == 173);
static_assert(offsetof(TeModuleInfo, neededRight) == 177);

// The program's colours by the numbers of its scheme.
struct SchemeColorRecord
{
    COLORREF words[36];
    COLORREF further[4];
};
static_assert(sizeof(SchemeColorRecord) == 160);

struct [[gnu::packed]] SchemeFontRecord
{
    struct [[gnu::packed]] Font
    {
        char name[38];
        std::int32_t height; // negative: of the characters
    };
    Font fonts[3];
};
static_assert(sizeof(SchemeFontRecord) == 126);
