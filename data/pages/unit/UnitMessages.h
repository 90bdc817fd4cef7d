#pragma once

// Messages between a page and its units, beside those of windows (WM_PAINT, WM_TIMER, WM_COMMAND, mouse, keys), which
// keep their meaning. The numbers are shared with menus, settings and outside modules.

#include "data/controls/VrlnScrollBar.h" // whose messages name the unit's slot in lParam
#include "data/ids/Messages.h"
#include "platform/ui/Message.h"

enum UnitMessage : std::uint32_t {
    // Page to unit
    WM_UNIT_PLACE = WM_SIZE, // wParam x, y; lParam width, height: each in 16 bits
    WM_RADAR_SIGNAL = 137,
    WM_UNIT_LAYOUTLOADED = 201,
    WM_UNIT_SETPERIOD = 1124, // K-line: menu index of the period
    WM_UNIT_SETAXIS = 1125,   // K-line: kind of the price axis, 0-5
    WM_UNIT_INDEXCMD = 1126,  // K-line: a command about indicators
    WM_UNIT_OVERLAYPICK = 1127,
    WM_UNIT_INDEXPARAM = 1128,
    WM_UNIT_INDEXMENU = 1129,
    WM_UNIT_PICKINDEX = 1130,
    WM_UNIT_INDEXCMD2 = 1131,
    WM_UNIT_APPLYINDEX = 1133, // an indicator by number; also posted to the page
    WM_UNIT_APPLYINDEX2 = 1134,
    WM_UNIT_INDEXNOTE = 1135,
    WM_UNIT_EDITFORMULA = 1136,
    WM_UNIT_FORMULANOTE = 1137,
    WM_UNIT_CLEARSIGNALS = 1138,
    WM_UNIT_INDEXRELOAD = 1139,
    WM_UNIT_DELINDEX = 1141,
    WM_UNIT_HISTRECALL = 1142,
    WM_UNIT_RANGESTAT = 1143,
    WM_UNIT_SHAPEPICK = 1144,
    WM_UNIT_WINDOWS = 1145, // K-line: number of panes, 1-10
    WM_UNIT_SENDINDEX = 1146,
    WM_UNIT_INDEXCMD3 = 1147,
    WM_UNIT_RIGHTSMODE = 1149, // K-line: the page's adjustment has changed
    WM_UNIT_DELOVERLAY = 1152,
    WM_UNIT_DAYSCHANGED = 1153,
    WM_UNIT_AUTOOVERLAY = 1154,
    WM_UNIT_SAVETEMPLATE = 1155,
    WM_UNIT_APPLYTEMPLATE = 1156,
    WM_UNIT_TEMPLATEOFF = 1157,
    WM_UNIT_SWITCHBAR = 1159,
    WM_UNIT_RESETVIEW = 1160,
    WM_UNIT_GROUPCHANGED = 1163, // K-line: the instrument is of a group with other indicators
    WM_UNIT_TEMPLATESCHANGED = 1164,
    WM_UNIT_BYSLOT = 1174, // to the page: message wParam for the unit in slot lParam
    WM_UNIT_ZSTMAININDEX = 1178,
    WM_UNIT_ZSTDELINDEX = 1179,
    WM_UNIT_ZSTPICKINDEX = 1180,
    WM_UNIT_ZSTINDEX = 1181,
    WM_UNIT_FORMULASCHANGED = 2136,
    WM_PAGE_INDEXNOTE = 2230,
    WM_HQ_PUSHFULL = 2232, // wParam: global index; rebuild the current bar
    WM_HQ_PUSH = 2233,     // wParam: global index; new quotes of one instrument
    WM_ZST_REPLAY = 2244,
    WM_ZST_ISREPLAY = 2245,
    WM_ZST_REPLAYSTEP = 2246,
    WM_UNIT_REPAINTALL = 2247, // an option of the whole program changed
    WM_FXT_SETPERIOD = 2249,   // K-line: period, and reload
    WM_FXT_SETINDEX = 2250,    // K-line: number of the main indicator
    WM_UNIT_INFOMINE = 2259,
    WM_UNIT_QUOTECMD = 2263,
    WM_UNIT_NEXTRELATED = WM_UNIT_QUOTECMD, // which a quote panel takes for the next related instrument
    WM_ZST_RANGESTAT = 2264,
    WM_UNIT_SETCODE = 5084, // wParam: global index; rebuilds all that is known of the instrument
    WM_UNIT_GETCODE = 5085,
    WM_UNIT_RELOAD = 5086, // lay out and load the instrument's data
    WM_UNIT_TICK = 5088,   // the snapshot moved: refresh the last bar
    WM_UNIT_SETFLAG = 5089,
    WM_UNIT_GETFLAG = 5090,
    WM_UNIT_REBUILD = 5091,
    WM_UNIT_LEAVEROW = 5092, // of a list: no order is for its row any more
    WM_UNIT_AUXPANE = 5093,
    WM_UNIT_AUXPANESTEP = 5094,
    WM_UNIT_SETVALUE = 5095, // a past day, yyyymmdd; 0 is the current one
    WM_UNIT_GETVALUE = 5096,
    WM_UNIT_STEPBAR = 5097, // wParam 1: forward; lParam: a RecalledBar to fill. Answers with its date
    WM_UNIT_MINUTE1 = 5104, // of other units, by WM_UNIT_NOTIFY 1 and 2: the minute at the cursor
    WM_UNIT_REPLAYMINUTE = 5105,
    WM_UNIT_NOTICE3 = 5114, // by WM_UNIT_NOTIFY 3 to 6
    WM_UNIT_NOTICE4 = 5115,
    WM_UNIT_NOTICE5 = 5116,
    WM_UNIT_NOTICE6 = 5324,
    WM_UNIT_RANKRELOAD = 5112,
    WM_UNIT_CANCEL = 5136, // as Esc
    WM_UNIT_LISTMODE = 5444,
    WM_UNIT_LISTCMD = 5445,
    WM_UNIT_MOUSELEFT = 6162, // the mouse is over another unit now
    WM_UNIT_MARKSCHANGED = 6744,
    WM_UNIT_INFONOTIFY = 6752, // the orders of the trade client have changed

    // Unit to page
    WM_SET_REQUEST_VIEW = 4050, // with the id of the next request of the unit in slot lParam; wParam 1: to the second host
    WM_REPLAY_TIME = 5083,      // a date, yyyymmdd
    WM_UNIT_NOTIFY = 5087,      // wParam kind 1-6; lParam the minute (1, 2) or the sender's slot
    WM_COMPONENT_EVENT = 5424,
    WM_GRID_BLOCKCMD = 9025,
};
