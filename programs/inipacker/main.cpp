// Makes the enciphered settings files of an install folder, or shows the text of one.

#include "modules/utilkit/Keys.h"
#include "modules/utilkit/QzvIni.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cstdio>
#include <cstring>

namespace
{

constexpr char Usage[] = "inipacker [--unpack] [--utf8] [--key PHRASE] FROM TO\n"
                         "  --unpack  makes plain text of an enciphered file\n"
                         "  --utf8    the plain text is UTF-8 instead of GBK\n"
                         "  --key     another pass phrase than the program's own\n";

// Gives back the exit code 1, so that main can return the call itself; wrong usage ends with 2.
// The system's reason is fetched before anything is printed, and left out with its colon if it is
// empty.
int Fail(const char* what, const char* path)
{
    const std::string reason = text::ToUtf8(files::LastErrorText());
    std::fprintf(stderr, "inipacker: %s %s%s%s\n", what, path, reason.empty() ? "" : ": ", reason.c_str());
    return 1;
}

} // namespace

int main(int count, char** arguments)
{
    bool unpack = false, utf8 = false;
    std::string key = GetQzvIniPassPhrase();
    int at = 1;
    // Options come before the paths. An unknown one ends the loop without being consumed: with two
    // paths behind it three arguments remain, and the usage is shown.
    for (; at < count && std::strncmp(arguments[at], "--", 2) == 0; ++at) {
        const std::string_view option = arguments[at];
        if (option == "--unpack")
            unpack = true;
        else if (option == "--utf8")
            utf8 = true;
        else if (option == "--key" && at + 1 < count && *arguments[at + 1])
            key = arguments[++at];
        else
            break;
    }
    if (count - at != 2) {
        std::fputs(Usage, stderr);
        return 2;
    }

    const char* from = arguments[at];
    const char* to = arguments[at + 1];
    const auto bytes = files::Read(text::FromUtf8(from));
    if (!bytes)
        return Fail("cannot read", from);

    // The key is applied to the program's own encoding in both directions: --utf8 converts after
    // unpacking but before packing, so the enciphered file is the same kind either way.
    std::string made;
    if (unpack) {
        const auto plain = UnpackQzvIni(*bytes, key);
        if (!plain)
            return Fail("damaged, or packed under another pass phrase:", from);
        made = utf8 ? text::ToUtf8(*plain) : *plain;
    } else
        made = PackQzvIni(utf8 ? text::FromUtf8(*bytes) : *bytes, key);
    return files::Replace(text::FromUtf8(to), made) ? 0 : Fail("cannot write", to);
}
