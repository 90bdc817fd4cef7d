/*
 * Checks that references such as {MA_1} in a formula become numbered parameters, that a typed
 * formula can be read back from the script built from it, and that clearing a script folder spares
 * what belongs to indicators. The built script carries the formula twice: as commented lines
 * between two markers, which the loader reads, and as the body of a function. The tests write only
 * into temporary folders.
 */
#include "indicatordesk/ScriptFiles.h"
#include "modules/reportkit/ScriptIndicators.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using Names = std::vector<std::string>;

TEST(ScriptFiles, ReferencesBecomeParametersByNameAndNumber)
{
    struct Case
    {
        std::string formula, body;
        Names mapping, names;
    };
    const std::string awkward = "\x81{\x81_\x81}\x81\\"; // four characters that end in these bytes
    // The mapping decides the number, not the place in the formula: in the first case {MA_2}
    // stands before {MA_1}, yet they become param3 and param2. Repeated references share a
    // parameter, {X} gets a parameter but yields no name, and an unclosed brace stays plain text.
    const Case cases[] = {
        { "{VOL_1}*{MA_2}+{MA_1}+{MA_1}", "param1*param3+param2+param2", { "{VOL_1}", "{MA_1}", "{MA_2}" }, { "VOL", "MA" } },
        { "{ma_1}+{MA_1}", "param2+param1", { "{MA_1}", "{ma_1}" }, { "ma", "MA" } },
        { "{X}+{MA_1}+{VOL", "param1+param2+{VOL", { "{X}", "{MA_1}" }, { "MA" } },
        { "'" + awkward + "'+{" + awkward + "_1}", "'" + awkward + "'+param1", { "{" + awkward + "_1}" }, { awkward } },
    };
    for (const Case& it : cases) {
        std::string body = it.formula;
        Names mapping;
        EXPECT_EQ(NumberReferences(body, mapping), std::ssize(it.mapping));
        EXPECT_EQ(body, it.body);
        EXPECT_EQ(mapping, it.mapping);
        EXPECT_EQ(CollectReferenceNames(it.formula), it.names);
    }

    std::string formula = "{MA_3}";
    // Numbers taken by MA count for ma as well: 1 and 3 are in use, so the lowest free one is 2.
    EXPECT_EQ(MakeReferenceToken("ma", formula + "{MA_1}"), "{ma_2}");
    // With 3 taken from the start, eleven tokens use up 1, 2 and 4 to 12, which leaves 13 for the
    // next.
    for (int use = 0; use < 11; ++use)
        formula += MakeReferenceToken("MA", formula);
    EXPECT_EQ(MakeReferenceToken("MA", formula), "{MA_13}");
}

TEST(ScriptFiles, AFormulaReadsBackAsItWasTyped)
{
    EXPECT_EQ(BuildScriptText("a={MA_1}+1\nreturn a", "S"),
        "#BEGIN_PSEUDOCODE\r\n#a={MA_1}+1\n#return a\r\n#END_PSEUDOCODE\r\n\r\nimport time,math\r\ndef S(param1):\r\n\ta=param1+1\n\treturn a");
    const CTemporaryFolder folder;
    // Once prefixed with #, the second line of the last sample reads like the end marker, so a
    // reader that stopped at the first such line would lose the rest.
    for (const char* formula : { "", "a\n", " \n\n# 说明\r\nb", "#END_PSEUDOCODE\nEND_PSEUDOCODE\nreturn 1" }) {
        files::Replace(folder / "s.py", BuildScriptText(formula, "S"));
        EXPECT_EQ(StripPseudocode(*LoadPseudocode(folder / "s.py")), formula);
    }
    // A line that someone added without the leading # still belongs to the formula.
    files::Replace(folder / "s.py", "#BEGIN_PSEUDOCODE\n#a\nby hand\n#END_PSEUDOCODE\n");
    EXPECT_EQ(StripPseudocode(*LoadPseudocode(folder / "s.py")), "a\nby hand");
}

TEST(ScriptFiles, CleaningSparesTheScriptsOfIndicatorsAndFollowsNoLink)
{
    const CTemporaryFolder folder, elsewhere;
    const std::string own = NewScriptName(), damaged = NewScriptName();
    for (const std::string& name : { own + ".py", damaged + ".py", damaged + ".txt", std::string("notes.py"), std::string("notes.pyc") })
        files::Replace(folder / name, "x");
    files::Replace(folder / (own + ".txt"), "甲\r\n1\r\n\r\n");
    files::Replace(elsewhere / "precious.py", "x");
    // The link is named like a script but leads to another folder, whose file would be lost if the
    // cleaning went through it.
    std::filesystem::create_directory_symlink(elsewhere.Native(), folder.Native() / "link.py");

    CScriptIndicators container(folder / ".", {});
    // An empty folder name must remove nothing. This runs first, while there is still something to
    // remove.
    EXPECT_EQ(CleanScriptFolder(container, ""), 0);
    EXPECT_EQ(CleanScriptFolder(container, container.GetScriptFolder()), 1);
    EXPECT_FALSE(files::Exists(folder / "notes.pyc"));
    EXPECT_TRUE(
        files::Exists(folder / (own + ".py")) && files::Exists(folder / (damaged + ".py")) && files::Exists(elsewhere / "precious.py"));
}
