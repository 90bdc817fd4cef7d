#pragma once

// The script editor: windows of the class "Scintilla", which is there once LoadLibrary("scilexer.dll") has succeeded.
// It answers these messages, WM_SETTEXT and WM_GETTEXT. Texts are GBK, and positions count their bytes.
// In a dialog it keeps Enter, Tab and Escape for itself.

#include "platform/ui/Message.h"

inline constexpr char ScintillaClass[] = "Scintilla";

enum ScintillaMessage : std::uint32_t {
    // The text
    SCI_SETTEXT = 2181,
    SCI_GETTEXT = 2182,
    SCI_GETLENGTH = 2006,
    SCI_GETLINECOUNT = 2154,
    SCI_GETSELTEXT = 2161,
    SCI_SETSAVEPOINT = 2014,
    SCI_SETCODEPAGE = 2037,
    SCI_CONVERTEOLS = 2029,
    SCI_SETEOLMODE = 2031,
    SCI_SETMODEVENTMASK = 2359,

    // Editing
    SCI_CUT = 2177,
    SCI_COPY = 2178,
    SCI_PASTE = 2179,
    SCI_CLEAR = 2180,
    SCI_UNDO = 2176,
    SCI_REDO = 2011,
    SCI_EMPTYUNDOBUFFER = 2175,
    SCI_BEGINUNDOACTION = 2078,
    SCI_ENDUNDOACTION = 2079,
    SCI_CANUNDO = 2174,
    SCI_CANREDO = 2016,
    SCI_CANPASTE = 2173,
    SCI_GETOVERTYPE = 2187,
    SCI_SETOVERTYPE = 2186,
    SCI_SETTABWIDTH = 2036,
    SCI_SETINDENT = 2122,

    // Caret and selection
    SCI_GETCURRENTPOS = 2008,
    SCI_GOTOPOS = 2025,
    SCI_GOTOLINE = 2024,
    SCI_LINEFROMPOSITION = 2166,
    SCI_GETCOLUMN = 2129,
    SCI_POINTXFROMPOSITION = 2164,
    SCI_POINTYFROMPOSITION = 2165,
    SCI_SETCARETPERIOD = 2076,
    SCI_SELECTALL = 2013,
    SCI_SETSEL = 2160,
    SCI_GETSELECTIONSTART = 2143,
    SCI_GETSELECTIONEND = 2145,

    // Searching and replacing
    SCI_FINDTEXT = 2150,
    SCI_SETSEARCHFLAGS = 2198,
    SCI_SETTARGETSTART = 2190,
    SCI_GETTARGETSTART = 2191,
    SCI_SETTARGETEND = 2192,
    SCI_GETTARGETEND = 2193,
    SCI_TARGETFROMSELECTION = 2287,
    SCI_SEARCHINTARGET = 2197,
    SCI_REPLACETARGET = 2194,
    SCI_REPLACETARGETRE = 2195,

    // Styles
    SCI_SETLEXER = 4001,
    SCI_COLOURISE = 4003,
    SCI_SETPROPERTY = 4004,
    SCI_SETKEYWORDS = 4005,
    SCI_CLEARDOCUMENTSTYLE = 2005,
    SCI_SETSTYLEBITS = 2090,
    SCI_GETSTYLEAT = 2010,
    SCI_STYLESETFORE = 2051,
    SCI_STYLESETBACK = 2052,
    SCI_STYLESETBOLD = 2053,
    SCI_STYLESETITALIC = 2054,
    SCI_STYLESETSIZE = 2055,
    SCI_STYLESETSIZEFRACTIONAL = 2061, // in hundredths of a point
    SCI_STYLESETFONT = 2056,
    SCI_STYLESETUNDERLINE = 2059,
    SCI_TEXTWIDTH = 2276,
    SCI_SETINDENTATIONGUIDES = 2132,
    SCI_BRACEMATCH = 2353,
    SCI_BRACEHIGHLIGHT = 2351,

    // Margins, markers and folding
    SCI_SETMARGINWIDTHN = 2242,
    SCI_GETMARGINWIDTHN = 2243,
    SCI_SETMARGINMASKN = 2244,
    SCI_SETMARGINSENSITIVEN = 2246,
    SCI_MARKERDEFINE = 2040,
    SCI_MARKERADD = 2043,
    SCI_MARKERDELETE = 2044,
    SCI_MARKERGET = 2046,
    SCI_MARKERNEXT = 2047,
    SCI_MARKERPREVIOUS = 2048,
    SCI_SETFOLDFLAGS = 2233,
    SCI_GETFOLDLEVEL = 2223,
    SCI_TOGGLEFOLD = 2231,
    SCI_ENSUREVISIBLE = 2232,
    SCI_GETLINEVISIBLE = 2228,
};

enum ScintillaNotice { SCN_CHARADDED = 2001, SCN_UPDATEUI = 2007, SCN_MODIFIED = 2008, SCN_MARGINCLICK = 2010 };
enum ScintillaChange { SC_MOD_INSERTTEXT = 1, SC_MOD_DELETETEXT = 2 };
enum ScintillaFindFlag { SCFIND_WHOLEWORD = 2, SCFIND_MATCHCASE = 4, SCFIND_REGEXP = 0x200000 };
enum ScintillaLexer { SCLEX_NULL = 1, SCLEX_PYTHON = 2 };
enum ScintillaStyle { STYLE_DEFAULT = 32, STYLE_LINENUMBER = 33, STYLE_BRACELIGHT = 34 };
enum ScintillaLineEnd { SC_EOL_CRLF, SC_EOL_CR, SC_EOL_LF };
enum ScintillaSymbol { SC_MARK_CIRCLE = 0, SC_MARK_EMPTY = 5, SC_MARK_MINUS = 7, SC_MARK_PLUS = 8 };
enum ScintillaFoldMarker {
    SC_MARKNUM_FOLDEREND = 25,
    SC_MARKNUM_FOLDEROPENMID,
    SC_MARKNUM_FOLDERMIDTAIL,
    SC_MARKNUM_FOLDERTAIL,
    SC_MARKNUM_FOLDERSUB,
    SC_MARKNUM_FOLDER,
    SC_MARKNUM_FOLDEROPEN,
};
enum ScintillaFolding {
    SC_FOLDFLAG_LINEAFTER_CONTRACTED = 16,
    SC_FOLDLEVELBASE = 0x400,
    SC_FOLDLEVELNUMBERMASK = 0xFFF,
    SC_FOLDLEVELHEADERFLAG = 0x2000
};

constexpr std::uint32_t SC_MASK_FOLDERS = 0xFE000000;

struct CharacterRange
{
    long cpMin = 0;
    long cpMax = 0;
};

// What lParam of SCI_FINDTEXT points to.
struct TextToFind
{
    CharacterRange chrg; // backwards where it ends before its start
    const char* lpstrText = nullptr;
    CharacterRange chrgText; // the match
};

// What lParam of WM_NOTIFY points to.
struct SCNotification
{
    NMHDR nmhdr;
    int position = 0;         // SCN_MODIFIED, SCN_MARGINCLICK
    int ch = 0;               // SCN_CHARADDED; of two bytes the first is the high one
    int modificationType = 0; // SCN_MODIFIED
    int margin = 0;           // SCN_MARGINCLICK
};
