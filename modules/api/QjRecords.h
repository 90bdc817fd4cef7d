#pragma once

// What the program and the messaging module hand each other goes through files of one record.

#include <cstddef>
#include <cstdint>
#include <string>

struct [[gnu::packed]] QjOrder
{
    enum Kind : std::uint16_t { Buy, Sell };
    char reserved[28];
    char code[10];
    char further[20];
    std::uint16_t market;
    std::uint16_t reserved60;
    std::uint16_t kind;
    std::uint16_t reserved64;
    double price;
    std::int32_t quantity;
    std::uint16_t decimals;
};

struct [[gnu::packed]] QjSwapRecord
{
    enum Type : std::int32_t { Instruments = 1, OrderForm, Formula, Layout };
    Type type;
    char path[256]; // of a formula or layout
    std::int32_t textLength;
    union
    {
        char text[2056]; // "1#600000,0#000001,"
        QjOrder order;
    };
    std::uint16_t end;
};
static_assert(sizeof(QjSwapRecord) == 2322 && offsetof(QjSwapRecord, order.code) == 292 && offsetof(QjSwapRecord, order.price) == 330);

enum QjNotice { QjShowMainWindow = 1, QjRecordArrived = 2, QjSwitchOff = 3 }; // wParam of the module's message; lParam: a file's id
enum QjLoginMode { QjTreeInWindow = 16, QjWithoutTree = 17 };

// Below the install folder.
constexpr char QjOutFolder[] = "QJMisc\\tmp_out\\", QjInFolder[] = "QJMisc\\tmp_in\\";
inline std::string QjSwapName(int id) { return std::to_string(id) + ".swp"; }
