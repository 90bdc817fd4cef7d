# Turns a file that belongs into an install folder into a source that registers its bytes: cmake -D FROM= -D TO= -D NAME= -P.
file(READ ${FROM} bytes HEX)
string(REGEX REPLACE "([0-9a-f][0-9a-f])" "0x\\1," bytes "${bytes}")
string(REGEX REPLACE "(................................................................................)" "\\1\n" bytes "${bytes}")
string(REPLACE "/" "\\\\" name ${NAME})
file(WRITE ${TO} "// Made from install/${NAME}.\n#include \"quotehost/ShippedFile.h\"\n\nstatic const unsigned char bytes[] = {\n${bytes}\n};\nstatic const CShippedFile file(\"${NAME}\", bytes, sizeof bytes);\n")
