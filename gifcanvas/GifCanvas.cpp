// The library's exports: the factory of its one class.

#include "gifcanvas/GifPlayer.h"
#include "platform/base/ModuleStrings.h"

using namespace ole;

namespace
{

constexpr int ProjectNameText = 100;
const modules::CStrings strings("GifCanvas.dll", { { ProjectNameText, "GifCanvas" } });

class CGifPlayerFactory final : public IClassFactory
{
    HRESULT CreateInstance(GUID id, void** object) override { return CGifPlayer::Create(id, object); }
};

} // namespace

extern "C" HRESULT DllGetClassObject(GUID classId, IClassFactory** factory)
{
    // One factory serves every call, so the caller gets a plain address; an unknown class leaves
    // null there beside the error.
    static CGifPlayerFactory players;
    if (!factory)
        return E_POINTER;
    *factory = text::EqualNoCase(classId, CLSID_GifPlayer) ? &players : nullptr;
    return *factory ? S_OK : CLASS_E_CLASSNOTAVAILABLE;
}

// S_OK lets COM unload the module, and with it the code that a living player still runs on.
extern "C" HRESULT DllCanUnloadNow() { return CGifPlayer::CountLiving() == 0 ? S_OK : S_FALSE; }
