/*
 * Gives the commands of the report menus their numbers, so that the menus and the code that
 * carries out or triggers a command agree on them.
 */
#pragma once

// The commands of the reports' own menus.

constexpr int CommandChooseDay = 33069;
constexpr int CommandNextDay = 33070;
constexpr int CommandPreviousDay = 33071;
constexpr int CommandChooseInterval = 33072;
constexpr int CommandHotBlocksOfInterval = 33073;
constexpr int CommandHotBlocksOfToday = 33074;
constexpr int CommandStrengthDays = 33075;
constexpr int CommandMakeBase = 33076;
constexpr int CommandChooseBase = 33077;
constexpr int CommandChangeSortIndicator = 33078;
constexpr int CommandOpenBlock = 33079;
constexpr int CommandRecalculate = 33080;
constexpr int CommandAddSortIndicator = 33081;
constexpr int CommandFirstInReport = CommandChooseDay, CommandLastInReport = CommandAddSortIndicator;
// Lies outside the span from CommandFirstInReport to CommandLastInReport, so a test of that span
// doesn't cover it.
constexpr int CommandRemoveSortIndicator = 33750;

constexpr int CommandFirstBlockKind = 33167, CommandLastBlockKind = 33175;

// The titles of sub-menus; they do nothing themselves.
constexpr int CommandCategoriesTitle = 31701;
constexpr int CommandIntervalReportsTitle = 33199;
