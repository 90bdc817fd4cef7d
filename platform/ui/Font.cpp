#include "platform/ui/native/Glyphs.h"

#include "platform/base/Text.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <iconv.h>

#include <cstdio>
#include <future>
#include <map>
#include <tuple>

namespace
{

constexpr const char* chineseFamily = "WenQuanYi Zen Hei Mono";

// The figures of a page come in one face, whatever names the program's fonts have. A user may choose these instead.
constexpr const char* proportionalFamilies[] = { "Liberation Sans", "DejaVu Sans" };

const char* FamilyOf(std::string_view name)
{
    for (const char* family : proportionalFamilies) {
        if (text::EqualNoCase(family, name))
            return family;
    }
    return chineseFamily;
}

// The cell of a Western font is higher than its characters. An even size keeps figures exactly half as wide as Chinese.
int CharacterSize(const LOGFONT& font, int size)
{
    constexpr int leastShrunk = 12;
    constexpr double cellToCharacter = 1.12;
    const bool isWestern = text::EqualNoCase(font.lfFaceName, "Arial") || text::EqualNoCase(font.lfFaceName, "Tahoma");
    if (!isWestern || font.lfHeight < 0 || size <= leastShrunk)
        return size;
    return 2 * static_cast<int>(std::lround(size / cellToCharacter / 2));
}

bool IsBold(const LOGFONT& font) { return font.lfWeight >= 600; }

struct Typeface
{
    FT_Face face = nullptr;
    bool isBold = false; // has a bold cut of its own
};

FT_Library Library()
{
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Regular and bold may be the same one, which then learns only once how to fit its characters to the pixels.
FT_Face OpenFace(const char* file, int index)
{
    static auto& faces = *new std::map<std::pair<std::string, int>, FT_Face>; // a worker may still need them at the very end
    const auto [entry, isNew] = faces.try_emplace({ file, index });
    if (isNew && FT_New_Face(Library(), file, index, &entry->second) != 0)
        entry->second = nullptr;
    return entry->second;
}

// A font has a name for each language, that of the user's first.
bool HasName(const FcPattern* font, std::string_view family)
{
    FcChar8* name = nullptr;
    for (int i = 0; FcPatternGetString(font, FC_FAMILY, i, &name) == FcResultMatch; ++i)
        if (family == reinterpret_cast<const char*>(name))
            return true;
    return false;
}

// The nearest font that is installed; null without any.
Typeface FindTypeface(const char* family, bool bold)
{
    Typeface typeface;
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    FcPatternAddInteger(wanted, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>(family == chineseFamily ? "zh-cn" : "en"));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    if (FcPattern* found = FcFontMatch(nullptr, wanted, &result)) {
        FcChar8* file = nullptr;
        FcChar8* name = nullptr;
        int index = 0;
        int weight = 0;
        FcPatternGetString(found, FC_FILE, 0, &file);
        FcPatternGetString(found, FC_FAMILY, 0, &name);
        FcPatternGetInteger(found, FC_INDEX, 0, &index);
        FcPatternGetInteger(found, FC_WEIGHT, 0, &weight);
        if (file)
            typeface.face = OpenFace(reinterpret_cast<const char*>(file), index & 0xFFFF);
        FcBool isThickened = FcFalse; // a regular cut that calls itself bold, to be drawn thicker
        FcPatternGetBool(found, FC_EMBOLDEN, 0, &isThickened);
        typeface.isBold = weight >= FC_WEIGHT_DEMIBOLD && !isThickened;
        if (!HasName(found, family))
            std::fprintf(stderr, "The font \"%s\" is missing; \"%s\" takes its place and columns may be uneven.\n", family,
                name ? reinterpret_cast<const char*>(name) : "?");
        FcPatternDestroy(found);
    }
    if (!typeface.face)
        std::fprintf(stderr, "The font \"%s\" is missing and nothing can take its place: texts stay empty.\n", family);
    FcPatternDestroy(wanted);
    return typeface;
}

struct ChineseFont
{
    Typeface regular, bold;
};

// With the first character of a script the face learns how to fit all of them to the pixels.
ChineseFont PrepareChinese()
{
    const ChineseFont font { FindTypeface(chineseFamily, false), FindTypeface(chineseFamily, true) };
    const FT_Face face = font.regular.face;
    if (!face)
        return font;
    FT_Set_Char_Size(face, 0, 12 * 64, 72, 72);
    for (const char32_t character : { U'0', U'国' })
        FT_Load_Glyph(face, FT_Get_Char_Index(face, character), FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT);
    return font;
}

std::shared_future<void> g_settings;
std::future<ChineseFont> g_chinese;

Typeface Open(const char* family, bool bold)
{
    static std::map<std::pair<std::string, bool>, Typeface> opened;
    if (g_chinese.valid()) { // FreeType serves one thread at a time
        const ChineseFont chinese = g_chinese.get();
        opened = { { { chineseFamily, false }, chinese.regular }, { { chineseFamily, true }, chinese.bold } };
    }
    const auto [entry, isNew] = opened.try_emplace({ family, bold });
    if (isNew)
        entry->second = FindTypeface(family, bold);
    return entry->second;
}

char32_t ToUnicode(unsigned code)
{
    if (code < 0x80)
        return code;
    static const iconv_t converter = iconv_open("UTF-32LE", "GB18030");
    char bytes[2] = { static_cast<char>(code >> 8), static_cast<char>(code) };
    char* from = code > 0xFF ? bytes : bytes + 1;
    size_t left = code > 0xFF ? 2 : 1;
    char32_t result = 0;
    char* to = reinterpret_cast<char*>(&result);
    size_t room = sizeof result;
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    if (code == 0x80)
        return U'€';
    return iconv(converter, &from, &left, &to, &room) == static_cast<size_t>(-1) || left ? U'□' : result;
}

struct Outline
{
    Typeface typeface;
    unsigned index = 0;
};

// Characters that the font lacks come from the Chinese one.
Outline Find(const CFont::Face& face, char32_t character)
{
    const char* family = FamilyOf(face.font.lfFaceName);
    const bool bold = IsBold(face.font);
    Outline outline { Open(family, bold) };
    if (outline.typeface.face)
        outline.index = FT_Get_Char_Index(outline.typeface.face, character);
    if (outline.index == 0 && family != chineseFamily) {
        const Typeface chinese = Open(chineseFamily, bold);
        if (const unsigned index = chinese.face ? FT_Get_Char_Index(chinese.face, character) : 0)
            return { chinese, index };
    }
    return outline;
}

// Coverage is blended in the screen's own numbers, where half covered looks less than half as bright: light text on a
// dark ground would come out thin, so its edges count for more.
struct Curves
{
    std::array<std::uint8_t, 256> dark;
    std::array<std::uint8_t, 256> light;
    Curves()
    {
        for (size_t i = 0; i < 256; ++i) {
            dark[i] = static_cast<std::uint8_t>(std::lround(255 * std::pow(i / 255.0, 0.9)));
            light[i] = static_cast<std::uint8_t>(std::lround(255 * std::pow(i / 255.0, 0.72)));
        }
    }
};

// Chinese characters of middling size have room to put each stroke on whole pixels; below, strokes would meet. Letters
// and figures keep their shape and only stand on the line.
FT_Int32 Hinting(const CFont::Face& face, unsigned code, double ratio)
{
    if (face.font.lfEscapement)
        return FT_LOAD_NO_HINTING;
    const double size = face.em * ratio;
    return code > 0xFF && size >= 13 && size < 24 ? FT_LOAD_FORCE_AUTOHINT : FT_LOAD_TARGET_LIGHT;
}

} // namespace

void PrepareFonts()
{
    if (g_settings.valid())
        return;
    g_settings = std::async([] { FcInit(); });
    g_chinese = std::async([] {
        g_settings.wait();
        return PrepareChinese();
    });
}

void WaitForFontSettings()
{
    if (g_settings.valid())
        g_settings.wait();
}

CFont::Face::Face(const LOGFONT& wanted) : font(wanted)
{
    const int size = std::clamp(std::abs(wanted.lfHeight), 1, 1000);
    grid = FamilyOf(wanted.lfFaceName) == chineseFamily;
    if (grid) {
        const int character = CharacterSize(wanted, size);
        em = character;
        height = size;
        ascent = static_cast<int>(std::lround(character * 0.86)) + (size - character) / 2;
        half = (character + 1) / 2;
        return;
    }
    const FT_Face face = Open(FamilyOf(wanted.lfFaceName), IsBold(wanted)).face;
    const double up = face ? double(face->ascender) / face->units_per_EM : 0.9;
    const double down = face ? -double(face->descender) / face->units_per_EM : 0.2;
    em = wanted.lfHeight > 0 ? size / (up + down) : size;
    ascent = static_cast<int>(std::lround(em * up));
    height = wanted.lfHeight > 0 ? size : ascent + static_cast<int>(std::lround(em * down));
    half = std::max(1, static_cast<int>(std::lround(em / 2)));
}

void CFont::Face::FindStrike(double ratio) const
{
    for (auto& strike : m_strikes) {
        if (strike->Ratio() == ratio)
            return std::swap(strike, m_strikes.front());
    }
    m_strikes.push_back(std::make_unique<Strike>(*this, ratio));
    std::swap(m_strikes.back(), m_strikes.front());
}

int CFont::Face::Width(std::string_view text) const
{
    if (grid) {
        // Half a character a byte; a lone byte is a half one as well.
        return static_cast<int>(text.size()) * half;
    }
    if (!m_measure)
        m_measure = std::make_unique<Strike>(*this, 1);
    int width = 0;
    for (size_t at = 0; at < text.size();)
        width += m_measure->Get(NextCode(text, at)).advance;
    return width;
}

const Glyph& Strike::Make(unsigned code)
{
    auto& page = m_pages[code >> 8];
    if (!page)
        page = std::make_unique<std::array<std::unique_ptr<Glyph>, 256>>();
    auto& glyph = (*page)[code & 255];
    glyph = std::make_unique<Glyph>();

    const LOGFONT& font = m_face.font;
    const Outline outline = Find(m_face, ToUnicode(code));
    const FT_Face face = outline.typeface.face;
    const int full = code > 0xFF ? 2 * m_face.half : m_face.half;
    glyph->advance = full;
    if (!face || code < 0x20)
        return *glyph;

    FT_Matrix matrix { 0x10000, 0, 0, 0x10000 };
    if (font.lfItalic)
        matrix.xy = 0x3800;
    if (font.lfEscapement) {
        const double angle = font.lfEscapement * M_PI / 1800;
        const auto fixed = [](double value) { return static_cast<FT_Fixed>(std::lround(value * 0x10000)); };
        FT_Matrix turn { fixed(std::cos(angle)), fixed(-std::sin(angle)), fixed(std::sin(angle)), fixed(std::cos(angle)) };
        FT_Matrix_Multiply(&turn, &matrix);
    }

    // Widths are whole logical pixels whatever the ratio, so that a page is laid out alike on every screen.
    FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(std::lround(m_face.em * 64)), 72, 72);
    if (!m_face.grid) {
        FT_Load_Glyph(face, outline.index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT);
        glyph->advance = static_cast<int>((face->glyph->advance.x + 32) >> 6);
    }
    FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(std::lround(m_face.em * m_ratio * 64)), 72, 72);
    if (FT_Load_Glyph(face, outline.index, FT_LOAD_NO_BITMAP | Hinting(m_face, code, m_ratio)) != 0)
        return *glyph;
    FT_GlyphSlot slot = face->glyph;
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
        if (IsBold(font) && !outline.typeface.isBold)
            FT_Outline_Embolden(&slot->outline, static_cast<FT_Pos>(m_face.em * m_ratio * 64 / 20));
        if (font.lfItalic || font.lfEscapement)
            FT_Outline_Transform(&slot->outline, &matrix);
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
            return *glyph;
    }

    const FT_Bitmap& bitmap = slot->bitmap;
    glyph->width = static_cast<int>(bitmap.width);
    glyph->height = static_cast<int>(bitmap.rows);
    glyph->stride = (glyph->width + 3) & ~3;
    glyph->left = slot->bitmap_left;
    glyph->top = static_cast<int>(std::lround(m_face.ascent * m_ratio)) - slot->bitmap_top;
    // Cells stand close: a stroke that left its own would be cut, or stay behind when the text changes.
    int skipped = 0;
    if (m_face.grid && !font.lfEscapement) {
        const int cell = static_cast<int>(std::lround(m_face.height * m_ratio));
        skipped = std::max(0, glyph->height - cell) / 2;
        glyph->height = std::min(glyph->height, cell);
        glyph->top = std::clamp(glyph->top, 0, cell - glyph->height);
    }
    const size_t size = static_cast<size_t>(glyph->stride) * static_cast<size_t>(glyph->height);
    glyph->mask = std::make_unique<std::uint8_t[]>(2 * size);
    static const Curves curves;
    for (int y = 0; y < glyph->height; ++y) {
        const unsigned char* row = bitmap.buffer + (y + skipped) * bitmap.pitch;
        for (int x = 0; x < glyph->width; ++x) {
            const bool isBits = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
            const std::uint8_t covered = isBits ? (row[x >> 3] << (x & 7) & 0x80 ? 255 : 0) : row[x];
            const size_t at = static_cast<size_t>(y * glyph->stride + x);
            glyph->mask[at] = curves.dark[covered];
            glyph->mask[size + at] = curves.light[covered];
        }
    }
    return *glyph;
}

namespace
{

const CFont::Face* Shared(const LOGFONT& font)
{
    using Key = std::tuple<int, int, bool, bool, int, std::string>;
    static std::map<Key, std::unique_ptr<CFont::Face>> faces;
    auto& face = faces[{ font.lfHeight, IsBold(font), font.lfItalic, font.lfUnderline, font.lfEscapement, font.lfFaceName }];
    if (!face)
        face = std::make_unique<CFont::Face>(font);
    return face.get();
}

} // namespace

CFont::CFont() : m_face(Shared(m_font)) {}

CFont::~CFont() = default;
CFont::CFont(CFont&&) noexcept = default;
CFont& CFont::operator=(CFont&&) noexcept = default;

bool CFont::CreateFontIndirect(const LOGFONT& font)
{
    m_font = font;
    if (m_font.lfHeight == 0)
        m_font.lfHeight = LOGFONT().lfHeight;
    m_face = Shared(m_font);
    return true;
}

bool CFont::CreateFont(int height, int weight, std::string_view face, bool italic, bool underline)
{
    return CreateFontIndirect(
        { .lfHeight = height, .lfWeight = weight, .lfItalic = italic, .lfUnderline = underline, .lfFaceName = std::string(face) });
}

// At 96 dots an inch, as all sizes of the program are.
bool CFont::CreatePointFont(int tenthsOfPoint, std::string_view face) { return CreateFont(-(tenthsOfPoint * 96 + 360) / 720, 400, face); }

bool CFont::GetLogFont(LOGFONT* font) const
{
    *font = m_font;
    return true;
}

QFont NativeFont(const CFont& font)
{
    LOGFONT wanted;
    font.GetLogFont(&wanted);
    QFont native(QStringList { QString::fromLatin1(FamilyOf(wanted.lfFaceName)), QString::fromLatin1(chineseFamily) });
    native.setPixelSize(std::max(1, static_cast<int>(std::lround(font.GetFace()->em))));
    native.setBold(IsBold(wanted));
    native.setItalic(wanted.lfItalic);
    native.setUnderline(wanted.lfUnderline);
    return native;
}
