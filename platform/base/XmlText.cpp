/*
 * Replaces markup characters by entities and drops control characters other than the line break,
 * byte by byte.
 */
#include "platform/base/XmlText.h"

std::string EscapeXml(std::string_view text)
{
    std::string escaped;
    for (const char byte : text) {
        switch (byte) {
        case '&': escaped += "&amp;"; break;
        case '<': escaped += "&lt;"; break;
        case '>': escaped += "&gt;"; break;
        case '"': escaped += "&quot;"; break;
        // A parser would turn a bare line break in an attribute into a space.
        case '\n': escaped += "&#10;"; break;
        default:
            if (static_cast<unsigned char>(byte) >= ' ') // XML has no way to write control characters
                escaped += byte;
        }
    }
    return escaped;
}
