// QZVDeep.dll: deep analysis, which needs a service that this installation doesn't have. It is there and has nothing to say.

#include "platform/base/Modules.h"

namespace
{

int Nothing() { return 0; }

const modules::CRegistration registration("QZVDeep.dll", {
    modules::Export("QzvDeep_Init", Nothing), modules::Export("QzvDeep_RegisterCallBackFunc", Nothing),
    modules::Export("QzvDeep_Func", Nothing), modules::Export("QzvDeep_Uninit", Nothing),
});

} // namespace
