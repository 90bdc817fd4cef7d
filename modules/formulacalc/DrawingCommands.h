#pragma once

// A formula's line is a curve, or it is drawn by a command such as DRAWTEXT. What charts get for a line: a value for each bar,
// five blocks more of one number for each bar (the command's arguments), and behind them the command.

constexpr int BlocksOfLine = 6;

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
