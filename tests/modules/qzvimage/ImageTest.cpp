/*
 * Checks the image module as an outside caller uses it: loads the DLL, finds its functions by
 * name, and turns a bitmap into PNG files.
 */
#include "modules/api/OutsideWindows.h"
#include "platform/base/Modules.h"
#include "platform/ui/DC.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(ImageModule, TurnsAPictureIntoPngUnderAnyName)
{
    const CTemporaryFolder folder;
    CBitmap picture;
    picture.CreateCompatibleBitmap(nullptr, 3, 2);
    ASSERT_TRUE(picture.SaveFile(folder / "tmp.bmp"));

    const HMODULE module = LoadLibrary("QZVImage.dll");
    IQzvImage* image = GetProcAddressAs<IQzvImage* (*)()>(module, "NewQZVImg")();
    EXPECT_FALSE(image->Save(folder / "early.png", PngPicture));
    EXPECT_FALSE(image->Load(folder / "missing.bmp", ImageFile));
    ASSERT_TRUE(image->Load(folder / "tmp.bmp", ImageFile));
    for (const char* name : { "a.png", "a.picture" }) {
        // The format argument decides, not the extension: both files carry "PNG" after their first
        // byte.
        ASSERT_TRUE(image->Save(folder / name, PngPicture)) << name;
        EXPECT_EQ(files::Read(folder / name)->substr(1, 3), "PNG") << name;
    }
    // The bitmap and two pictures; the failed early save must leave no file.
    EXPECT_EQ(files::Find(folder / "*").size(), 3u);
    // Takes the pointer's address so that it can set it to null.
    GetProcAddressAs<void (*)(IQzvImage**)>(module, "DeleteQZVImg")(&image);
    EXPECT_FALSE(image);
}

} // namespace
