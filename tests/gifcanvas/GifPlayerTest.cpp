#include "gifcanvas/GifImage.h"
#include "modules/api/GifPlayer.h"
#include "platform/ui/Robot.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <random>
#include <utility>

using namespace ole;
using namespace std::string_literals;

namespace
{

constexpr COLORREF Red = RGB(255, 0, 0), Green = RGB(0, 255, 0), Blue = RGB(0, 0, 255), Ground = RGB(9, 9, 9);
constexpr int NoDelay = -1, Minutes = 60000;

// 2 x 1 pixels. The frames are red, green and blue in turn; the right pixel is clear where a frame names its delay.
std::string MakeGif(const std::vector<int>& hundredths)
{
    std::string gif = "GIF89a\2\0\1\0\x81\0\0"s + "\xFF\0\0\0\xFF\0\0\0\xFF\0\0\0"s;
    int color = 0;
    for (const int delay : hundredths) {
        if (delay != NoDelay)
            gif += "\x21\xF9\4\1"s + static_cast<char>(delay) + static_cast<char>(delay >> 8) + "\3\0"s;
        const int codes = 4 | color++ % 3 << 3 | 3 << 6 | 5 << 9; // clear, two pixels, end
        gif += "\x2C\0\0\0\0\2\0\1\0\0\2\2"s + static_cast<char>(codes) + static_cast<char>(codes >> 8) + '\0';
    }
    return gif + ";";
}

struct MemoryStream : IStream
{
    explicit MemoryStream(std::string content = "") : bytes(std::move(content)) {}
    HRESULT Read(void* into, std::uint32_t count, std::uint32_t* read) override
    {
        *read = static_cast<std::uint32_t>(bytes.copy(static_cast<char*>(into), count));
        bytes.erase(0, *read);
        return S_OK;
    }
    HRESULT Write(const void* from, std::uint32_t count) override
    {
        bytes.append(static_cast<const char*>(from), count);
        return isFull ? E_FAIL : S_OK;
    }
    std::string bytes;
    bool isFull = false;
};

// A container of the control out of the real file.
class GifPlayer : public testing::Test, protected IOleInPlaceSite, protected IAdviseSink
{
protected:
    void SetUp() override
    {
        IClassFactory* factory = nullptr;
        const auto getClassObject = GetProcAddressAs<GetClassObject>(library, "DllGetClassObject");
        ASSERT_TRUE(getClassObject);
        ASSERT_EQ(getClassObject("{another}", &factory), CLASS_E_CLASSNOTAVAILABLE);
        ASSERT_EQ(getClassObject(CLSID_GifPlayer, &factory), S_OK);
        void* made = nullptr;
        ASSERT_EQ(factory->CreateInstance("IDropTarget", &made), E_NOINTERFACE);
        ASSERT_EQ(factory->CreateInstance(IGifPlayer::Id, &made), S_OK);
        player = static_cast<IGifPlayer*>(made);
        As<IOleObject>().InPlaceActivate(this, { 10, 20, 50, 60 });
    }
    void TearDown() override
    {
        Release();
        EXPECT_EQ(GetProcAddressAs<CanUnloadNow>(library, "DllCanUnloadNow")(), S_OK);
    }

    template <typename Interface>
    Interface& As()
    {
        void* found = nullptr;
        player->QueryInterface(Interface::Id, &found);
        player->Release(); // the test's own reference holds it
        return *static_cast<Interface*>(found);
    }
    void Release()
    {
        if (player)
            std::exchange(player, nullptr)->Release();
    }
    std::u16string Write(const std::string& bytes)
    {
        files::Replace(folder / "动画.gif", bytes);
        return text::ToUtf16(folder / "动画.gif");
    }
    void Load(const std::string& bytes)
    {
        shown.clear();
        EXPECT_EQ(player->LoadFromFile(Write(bytes).c_str()), S_OK);
    }
    COLORREF PixelAt(int x) // of the picture stretched to 20 pixels
    {
        CBitmap bitmap;
        bitmap.CreateCompatibleBitmap(nullptr, 20, 4);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, 20, 4, Ground);
        As<IViewObject>().Draw(&dc, { 0, 0, 20, 4 });
        return dc.GetPixel(x, 3);
    }
    bool WaitForFrames(size_t count)
    {
        return robot.WaitUntil([&] { return shown.size() >= count; }, 60000);
    }

    void OnPosRectChange(const CRect& rect) override { position = rect; }
    void InvalidateRect(const CRect&) override
    {
        EXPECT_EQ(std::this_thread::get_id(), ownThread);
        shown.push_back(PixelAt(8));
        if (shown.size() == releasesAtFrame)
            Release();
    }
    void OnViewChange() override { ++viewChanges; }

    const HMODULE library = LoadLibrary("GifCanvas.dll");
    const std::thread::id ownThread = std::this_thread::get_id();
    CTemporaryFolder folder;
    CRobot robot;
    IGifPlayer* player = nullptr;
    CRect position;
    std::vector<COLORREF> shown;
    size_t releasesAtFrame = 0;
    int viewChanges = 0;
};

} // namespace

TEST_F(GifPlayer, TakesThePicturesSizeAndLeavesClearPartsAlone)
{
    Load(MakeGif({ 1 }));
    CSize extent;
    As<IOleObject>().GetExtent(&extent);
    EXPECT_EQ(extent, CSize(53, 26));
    EXPECT_EQ(position, CRect(10, 20, 12, 21));
    EXPECT_EQ(PixelAt(12), Ground);
    player->_OnTimer();
    EXPECT_EQ(shown, std::vector { Red });

    As<IOleObject>().InPlaceActivate(nullptr, {});
    As<IViewObject>().SetAdvise(this);
    Load(MakeGif({ 1 }));
    EXPECT_EQ(viewChanges, 1);
}

TEST_F(GifPlayer, PlaysItsFramesInTurnAndNeverTooFast)
{
    const auto start = std::chrono::steady_clock::now();
    Load(MakeGif({ 0, 2, 0 }));
    ASSERT_TRUE(WaitForFrames(5));
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(10 + 20 + 10 + 10));
    shown.resize(5);
    EXPECT_EQ(shown, (std::vector { Red, Green, Blue, Red, Green }));
}

TEST_F(GifPlayer, EachFrameHasItsOwnDelay)
{
    for (const auto& [hundredths, milliseconds] :
        { std::pair<std::vector<int>, std::vector<int>> { { 10, 20, 30 }, { 100, 200, 300, 100 } }, { { NoDelay, 0 }, { 100, 10 } } }) {
        CGifImage image(Write(MakeGif(hundredths)));
        for (const int delay : milliseconds) {
            EXPECT_EQ(image.GetFrameDelay().count(), delay);
            image.NextFrame();
        }
    }
}

TEST_F(GifPlayer, NeitherClosingNorTheNextFileWaitsForALongFrame)
{
    Load(MakeGif({ Minutes, Minutes }));
    Load(MakeGif({ 1, Minutes }));
    ASSERT_TRUE(WaitForFrames(2));
    As<IOleObject>().Close();
    EXPECT_EQ(PixelAt(0), Ground);
    Load(MakeGif({ 1, 1 }));
    EXPECT_TRUE(WaitForFrames(2));
}

TEST_F(GifPlayer, MayBeReleasedWhileItPlays)
{
    releasesAtFrame = 3;
    Load(MakeGif({ 0, 0 }));
    ASSERT_TRUE(WaitForFrames(3));
    robot.Rest();
    EXPECT_EQ(shown.size(), 3u);
}

TEST_F(GifPlayer, CutHugeAndMissingFilesDoNoHarm)
{
    const std::string gif = MakeGif({ 1, 1, 1 });
    for (size_t size = 0; size < gif.size(); ++size) {
        Load(gif.substr(0, size));
        player->_OnTimer();
        EXPECT_LE(position.Width(), 2);
    }
    Load(gif.substr(0, 6) + "\xFF\xFF\xFF\xFF" + gif.substr(10));
    EXPECT_EQ(position, CRect(10, 20, 10, 20));
    Load(gif);
    player->LoadFromFile(u"missing.gif");
    EXPECT_EQ(position, CRect(10, 20, 10, 20));
    EXPECT_EQ(shown.back(), Ground);
}

TEST_F(GifPlayer, KeepsTheFilesNameInAStream)
{
    IPersistStreamInit& persist = As<IPersistStreamInit>();
    MemoryStream nameless, named, whole;
    persist.Save(&nameless);
    EXPECT_EQ(nameless.bytes, "\0\0\0\0"s);
    player->LoadFromFile(u"a国");
    persist.Save(&named);
    EXPECT_EQ(named.bytes, "\6\0\0\0a\0\xFD\x56\0\0"s);

    Load(MakeGif({ 1 }));
    persist.Save(&whole);
    EXPECT_EQ(persist.Load(&nameless), S_OK);
    EXPECT_EQ(PixelAt(0), Ground);
    EXPECT_EQ(persist.Load(&whole), S_OK);
    EXPECT_EQ(PixelAt(0), Red);

    for (MemoryStream bad : { MemoryStream("\2\0"s), MemoryStream("\3\0\0\0a\0\0\0"s), MemoryStream("\xFE\xFF\xFF\xFFzz"s) })
        EXPECT_EQ(persist.Load(&bad), E_UNEXPECTED);
    EXPECT_EQ(PixelAt(0), Red);
    whole.isFull = true;
    EXPECT_EQ(persist.Save(&whole), E_UNEXPECTED);
    EXPECT_EQ(persist.Load(nullptr), E_POINTER);
    EXPECT_EQ(persist.Save(nullptr), E_POINTER);
}

TEST_F(GifPlayer, SurvivesMutatedStreamsAndFiles)
{
    std::mt19937 random(22);
    const auto mutate = [&](std::string bytes) {
        bytes[random() % bytes.size()] = static_cast<char>(random());
        return random() % 4 ? bytes : bytes.substr(0, random() % bytes.size());
    };
    Load(MakeGif({ 1 }));
    MemoryStream saved;
    As<IPersistStreamInit>().Save(&saved);
    for (int round = 0; round < 300; ++round) {
        MemoryStream stream(mutate(saved.bytes));
        const auto announced = CByteReader(stream.bytes).Read<std::uint32_t>();
        const bool isWhole = announced % 2 == 0 && announced + 4ull <= stream.bytes.size();
        EXPECT_EQ(As<IPersistStreamInit>().Load(&stream), isWhole ? S_OK : E_UNEXPECTED) << round;
        Load(mutate(MakeGif({ 1, 1, 1 })));
        player->_OnTimer();
    }
}
