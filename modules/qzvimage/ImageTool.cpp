// QZVImage.dll: reads a picture file and writes it in another format.

#include "modules/api/OutsideWindows.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Gdi.h"

#include <utility>

namespace
{

struct Format
{
    int number;
    std::string_view ending;
};
constexpr Format formats[] = { { BmpPicture, ".bmp" }, { JpegPicture, ".jpg" }, { PngPicture, ".png" } };

class CImageFile : public IQzvImage
{
public:
    int Load(const std::string& path, int mode) override { return mode == ImageFile && m_picture.LoadFile(path); }
    int Save(const std::string& path, int format) override
    {
        for (const Format& known : formats) {
            if (known.number == format)
                return !m_picture.IsEmpty() && Write(path, known.ending);
        }
        return 0;
    }

private:
    // The layer takes the format from the name; the user may have given his file any.
    bool Write(const std::string& path, std::string_view ending) const
    {
        if (text::Lower(path).ends_with(ending))
            return m_picture.SaveFile(path);
        const std::string named = path + std::string(ending);
        const bool isWritten = m_picture.SaveFile(named) && files::Copy(named, path);
        files::Delete(named);
        return isWritten;
    }

    CBitmap m_picture;
};

IQzvImage* NewQZVImg() { return new CImageFile; }

void DeleteQZVImg(IQzvImage** image)
{
    if (image)
        delete std::exchange(*image, nullptr);
}

// Pictures of the screen and of charts, which the program takes by itself.
int Nothing() { return 0; }

const modules::CRegistration registration("QZVImage.dll", {
    modules::Export("NewQZVImg", NewQZVImg), modules::Export("DeleteQZVImg", DeleteQZVImg), modules::Export("QZV_JieTu", Nothing),
    modules::Export("NewGP", Nothing), modules::Export("DeleteGP", Nothing),
});

} // namespace
