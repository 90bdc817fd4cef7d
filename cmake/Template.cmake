# Turns a file of dialog and menu templates into a source that registers its text: cmake -D FROM= -D TO= -D NAME= -P.
file(READ ${FROM} text)
file(WRITE ${TO} "// Made from ${NAME}.\n#include \"platform/ui/Dialog.h\"\n\nstatic const templates::Source g_source(\"${NAME}\", reinterpret_cast<const char*>(u8R\"templates(${text})templates\"));\n")
