#pragma once

// Commands that change a custom layout. Those that open and manage layouts stand in data/ids/FrameCommands.h.

constexpr int CommandInsertLeft = 33336;
constexpr int CommandInsertRight = 33337;
constexpr int CommandInsertAbove = 33338;
constexpr int CommandInsertBelow = 33339;
constexpr int CommandDeleteUnit = 33340;
constexpr int CommandFirstUnitType = 33370, CommandLastUnitType = 33629;
constexpr int CommandFirstGroup = 33631, CommandLastGroup = 33650;
constexpr int CommandLockWidth = 33656;
constexpr int CommandLockHeight = 33657;
constexpr int CommandRankByGain = 33663;
constexpr int CommandFirstKlineYAxis = 33684, CommandLastKlineYAxis = 33685;

constexpr int CommandToggleLayoutTabs = 33665;
constexpr int CommandStartWithLayout = 33666;
