#pragma once

// What the tool module of the metadata platform and the frame of its page agree on.

#include "platform/base/Types.h"

#include <string>

// What the module may ask of its host. Of the nine places in the call table two are used; the others only have their answers.
class IToolCallback
{
public:
    virtual ~IToolCallback() = default;
    virtual int Attach(HWND) { return 1; }
    virtual int OnUnused(std::string, int) { return 1; }
    virtual int IsReady() { return 1; }
    virtual int OnUnused(int, int, int, int, int) { return 1; }
    virtual int OnUnused(int) { return 0; }
    virtual int OnUnused(int, void*, int) { return -1; }
    virtual int OnUnused(int, const void*, int) { return -1; }
    virtual int OnUnused() { return 0; }
    virtual int OnUnused(const char*) { return -1; }
};

constexpr int ToolBufferSize = 256;    // of the two texts of InitDBTool
constexpr int ToolOtherCommand = 1005; // code of DBToolFunc for a command that the frame doesn't know

struct ToolEntries
{
    int (*RegisterCallBack)(IToolCallback* host) = nullptr;
    int (*InitDBTool)(HWND frame, const std::string& name, char* first, char* second) = nullptr;
    int (*DBToolFunc)(int code, WPARAM wParam, LPARAM lParam) = nullptr;
    void (*UnInitDBTool)() = nullptr;
};
