#pragma once

// A formula's line is a curve, or it is drawn by a command such as DRAWTEXT. What charts get for a line: a value for each bar,
// five blocks more of one number for each bar (the command's arguments), and behind them the command.

#include <cstddef>
#include <cstdint>

constexpr int BlocksOfLine = 6;

enum FormulaLineStyle {
    CurveLine = 0, // or a drawing command
    VolumeSticks = 1,
    ColorSticks = 2,
    NoLine = 3,
    Sticks = 4,
    CurveWithSticks = 5,
    CircleDots = 6,
    CrossDots = 7,
    FilledDots = 8,
    DottedCurve = 9,
    TitleOnly = 255
};

enum DrawingCommand {
    NoCommand = 0, // a curve
    BarsCommand = 1,
    StickCommand = 2,
    IconCommand = 3,
    TextCommand = 4,
    BandCommand = 5,
    NumberCommand = 6,
    PlacedTextCommand = 7, // at a place of the pane instead of a price
    PlacedNumberCommand = 8,
    PictureCommand = 9,
    GroundCommand = 10,
    BoxCommand = 11,
};

constexpr std::size_t FormulaTextBytes = 251; // of each text in PriText.dat; commands name them by number

// Which arguments of each command are prices, so that the chart's axis has to reach them: one bit for each block.
constexpr std::uint8_t PriceArguments[BoxCommand + 1] = {
    0b1, // a curve's values
    0b1111, 0b110, 0b10, 0b10, 0b101, 0b10, 0, 0, 0b10, 0, 0,
};
