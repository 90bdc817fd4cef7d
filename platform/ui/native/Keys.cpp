/*
 * Translates key codes between Qt and the system's messages, in both directions and from the same
 * two tables. Letters, digits and function keys run in parallel in both numberings and are
 * computed; the rest is looked up. Only the way from Qt sees modifiers, so the keypad is told
 * apart there, while the way back yields a bare Qt key without the keypad modifier.
 */
#include "platform/ui/native/Keys.h"

#include "platform/ui/Message.h"

#include <QtGui/QKeyEvent>

namespace
{

struct KeyPair
{
    Qt::Key native;
    int virtualKey;
};

// Several Qt keys may share one number, and QtKeyOf takes the first match, so the order matters:
// VK_TAB gives Key_Tab and not Key_Backtab, VK_OEM_1 gives Key_Semicolon and not Key_Colon.
constexpr KeyPair keys[] = {
    { Qt::Key_Backspace, VK_BACK }, { Qt::Key_Tab, VK_TAB }, { Qt::Key_Backtab, VK_TAB }, { Qt::Key_Return, VK_RETURN },
    { Qt::Key_Enter, VK_RETURN }, { Qt::Key_Shift, VK_SHIFT }, { Qt::Key_Control, VK_CONTROL }, { Qt::Key_Alt, VK_MENU },
    { Qt::Key_Pause, VK_PAUSE }, { Qt::Key_CapsLock, VK_CAPITAL }, { Qt::Key_Escape, VK_ESCAPE }, { Qt::Key_Space, VK_SPACE },
    { Qt::Key_PageUp, VK_PRIOR }, { Qt::Key_PageDown, VK_NEXT }, { Qt::Key_End, VK_END }, { Qt::Key_Home, VK_HOME },
    { Qt::Key_Left, VK_LEFT }, { Qt::Key_Up, VK_UP }, { Qt::Key_Right, VK_RIGHT }, { Qt::Key_Down, VK_DOWN },
    { Qt::Key_Insert, VK_INSERT }, { Qt::Key_Delete, VK_DELETE },
    { Qt::Key_Semicolon, VK_OEM_1 }, { Qt::Key_Colon, VK_OEM_1 }, { Qt::Key_Equal, VK_OEM_PLUS }, { Qt::Key_Plus, VK_OEM_PLUS },
    { Qt::Key_Comma, VK_OEM_COMMA }, { Qt::Key_Less, VK_OEM_COMMA }, { Qt::Key_Minus, VK_OEM_MINUS }, { Qt::Key_Underscore, VK_OEM_MINUS },
    { Qt::Key_Period, VK_OEM_PERIOD }, { Qt::Key_Greater, VK_OEM_PERIOD }, { Qt::Key_Slash, VK_OEM_2 }, { Qt::Key_Question, VK_OEM_2 },
    { Qt::Key_QuoteLeft, VK_OEM_3 }, { Qt::Key_AsciiTilde, VK_OEM_3 },
    // With Shift the digits arrive as the signs above them.
    { Qt::Key_Exclam, '1' }, { Qt::Key_At, '2' }, { Qt::Key_NumberSign, '3' }, { Qt::Key_Dollar, '4' }, { Qt::Key_Percent, '5' },
    { Qt::Key_AsciiCircum, '6' }, { Qt::Key_Ampersand, '7' }, { Qt::Key_Asterisk, '8' }, { Qt::Key_ParenLeft, '9' }, { Qt::Key_ParenRight, '0' },
};

constexpr KeyPair keypad[] = {
    { Qt::Key_Asterisk, VK_MULTIPLY }, { Qt::Key_Plus, VK_ADD }, { Qt::Key_Minus, VK_SUBTRACT }, { Qt::Key_Period, VK_DECIMAL },
    { Qt::Key_Comma, VK_DECIMAL }, { Qt::Key_Slash, VK_DIVIDE },
};

} // namespace

int VirtualKeyOf(const QKeyEvent& event)
{
    const int key = event.key();
    // Must come before the general table, which has other numbers for the same signs: plus on the
    // keypad is VK_ADD, elsewhere VK_OEM_PLUS. Keypad keys not listed there, such as Enter or
    // Home, fall through to the general search.
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9)
            return VK_NUMPAD0 + key - Qt::Key_0;
        for (const KeyPair& pair : keypad)
            if (pair.native == key)
                return pair.virtualKey;
    }
    // Qt and the messages both use the ASCII codes here, so A is 65 in either.
    if ((key >= Qt::Key_0 && key <= Qt::Key_9) || (key >= Qt::Key_A && key <= Qt::Key_Z))
        return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return VK_F1 + key - Qt::Key_F1;
    for (const KeyPair& pair : keys)
        if (pair.native == key)
            return pair.virtualKey;
    return 0;
}

Qt::Key QtKeyOf(int virtualKey)
{
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9)
        return static_cast<Qt::Key>(Qt::Key_0 + virtualKey - VK_NUMPAD0);
    if (virtualKey >= VK_F1 && virtualKey <= VK_F12)
        return static_cast<Qt::Key>(Qt::Key_F1 + virtualKey - VK_F1);
    // Digits end here, so the entries for shifted signs in the table never turn '1' into
    // Key_Exclam.
    if ((virtualKey >= '0' && virtualKey <= '9') || (virtualKey >= 'A' && virtualKey <= 'Z'))
        return static_cast<Qt::Key>(virtualKey);
    for (const KeyPair& pair : keys)
        if (pair.virtualKey == virtualKey)
            return pair.native;
    for (const KeyPair& pair : keypad)
        if (pair.virtualKey == virtualKey)
            return pair.native;
    return Qt::Key_unknown;
}
