/*
 * Feeds small Python bodies to a calculator and checks the values or error texts that come back.
 * Compile writes the body into a file as fun(a,b) and loads it; Run then calls it and leaves its
 * outcome in the fixture's result and error, which the next call overwrites. A test therefore
 * looks at them before it goes on, and a Run with nothing compiled fails.
 */
#include "modules/api/ReportKit.h"
#include "tests/EnvironmentVariable.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

CalcValue Number(double number) { return { CalcFloating, number }; }
CalcValue Text(const char* text) { return { CalcText, 0, text }; }

class Scripts : public testing::Test
{
protected:
    // This body runs before the members are destroyed, so the folder with the script outlives the
    // calculator.
    ~Scripts() override { DeleteIndexCalcParticle(calculator); }

    bool Compile(const std::string& body)
    {
        files::Replace(folder / "fun.py", "#return {净值}\r\nimport time,math\r\ndef fun(a,b):\r\n\t" + body);
        return calculator->Compile(folder / "fun.py", error);
    }
    bool Run(const std::vector<CalcValue>& parameters, CalcType wanted)
    {
        // Number and text start empty again, so nothing left by an earlier run can pass for an
        // answer.
        result = { wanted };
        return calculator->Run(parameters, result, error);
    }

    CTemporaryFolder folder;
    IIndexCalcParticle* calculator = CreateIndexCalcParticle();
    CalcValue result;
    std::string error;
};

TEST_F(Scripts, TakeAndReturnValuesOfEachType)
{
    struct Case
    {
        const char* body;
        std::vector<CalcValue> parameters;
        CalcValue result;
    };
    // 7//2+0.9 is 3.9 and becomes the integer 3, yet 2.05*100, which is 204.99999999999997 in
    // floating point, must give 205 and not 204. As text, False is empty and 12.34-12.33 loses its
    // rounding noise. A last line without return still gives its value: (1+2)*2 is 6.
    const Case cases[] = {
        { "return math.sqrt(a)/b", { Number(2), Number(-1e-7) }, Number(std::sqrt(2) / -1e-7) },
        { "return a//b+0.9", { { CalcInteger, 7 }, { CalcInteger, 2 } }, { CalcInteger, 3 } },
        { "return a*b", { Number(2.05), Number(100) }, { CalcInteger, 205 } },
        { "return a-b", { { CalcDate, 20111231 }, Number(0.5) }, { CalcDate, 20111230.5 } },
        { "return a+'基金'+b", { Text("淺'\"\n"), Text("\x1e") }, Text("淺'\"\n基金 ") },
        { "return a and b", { Text("1"), Text("") }, Text("") },
        { "return a>b", { Number(1), Number(2) }, Text("") },
        { "return a-b", { Number(12.34), Number(12.33) }, Text("0.01") },
        { "return a+b", { Number(1234567890123.1), Number(0.2) }, Text("1234567890123.3") },
        { "a/b", { Number(1), Number(2) }, Number(0.5) },
        { "c=a+b\r\n\tc*2 # 完", { Number(1), Number(2) }, Number(6) },
        { "print('x'*99999)\r\n\treturn a is None", { {}, {} }, Text("True") },
    };
    for (const auto& [body, parameters, expected] : cases) {
        ASSERT_TRUE(Compile(body)) << error;
        EXPECT_TRUE(Run(parameters, expected.type)) << body << error;
        EXPECT_EQ(result.number, expected.number) << body;
        EXPECT_EQ(result.text, expected.text) << body;
    }
}

TEST_F(Scripts, ThatFailSayWhy)
{
    EXPECT_FALSE(Run({}, CalcText));
    // The parameters are 1 and 0, so a/b divides by zero; 1e308*99 overflows to infinity, and
    // 1<<33 asks for 8 GiB.
    for (const auto& [body, reason] : { std::pair { "return a/b", "division by zero (script, line 4)" }, { "return 1e308*99", "finite" },
             { "return '甲'", "甲" }, { "raise SystemExit", "SystemExit" }, { "return len(bytes(1<<33))", "MemoryError" } }) {
        ASSERT_TRUE(Compile(body)) << error;
        EXPECT_FALSE(Run({ Number(1), Number(0) }, CalcFloating));
        EXPECT_NE(error.find(reason), error.npos) << error;
    }

    EXPECT_FALSE(Compile("return (a"));
    EXPECT_TRUE(error.starts_with("SyntaxError")) << error;
    EXPECT_FALSE(Run({ Number(1), Number(1) }, CalcNone)) << "the script before it ran";
    EXPECT_FALSE(calculator->Compile(folder / "missing.py", error));
}

TEST_F(Scripts, KeepEachOutcomeBesideItsCall)
{
    ASSERT_TRUE(Compile("return a/b"));
    std::vector<std::vector<CalcValue>> calls;
    for (int i = 0; i < 20000; ++i)
        calls.push_back({ Number(i), Number(i % 2) });
    std::vector<CalcOutcome> outcomes;
    // Even i divide by 0 and odd ones by 1. RunAll still succeeds as a whole, because each failure
    // stays in its own outcome.
    ASSERT_TRUE(calculator->RunAll(calls, CalcFloating, outcomes, error));
    ASSERT_EQ(outcomes.size(), calls.size());
    EXPECT_NE(outcomes[19998].error, "");
    EXPECT_EQ(outcomes[19999].value.number, 19999);
}

TEST_F(Scripts, ForgetTheirGlobalsAfterARun)
{
    ASSERT_TRUE(Compile("globals()['n']=globals().get('n',0)+1\r\n\treturn n"));
    // The operands run from left to right, so n counts 1, then 2. AfterRun drops n but keeps the
    // script; Reset drops the script too.
    EXPECT_TRUE(Run({ {}, {} }, CalcInteger) && Run({ {}, {} }, CalcInteger) && result.number == 2);
    calculator->AfterRun();
    EXPECT_TRUE(Run({ {}, {} }, CalcInteger) && result.number == 1);
    calculator->Reset();
    EXPECT_FALSE(Run({ {}, {} }, CalcInteger));
}

TEST_F(Scripts, ThatNeverEndAreStoppedAndTheNextOneRuns)
{
    ASSERT_TRUE(Compile("while True: pass"));
    EXPECT_FALSE(Run({ {}, {} }, CalcText));
    EXPECT_EQ(error, "脚本运行超时或异常结束,已被终止");
    // The same calculator must go on working after the stop.
    ASSERT_TRUE(Compile("return 1"));
    EXPECT_TRUE(Run({ {}, {} }, CalcText));
}

TEST_F(Scripts, SayWhenThereIsNoPython)
{
    const CEnvironmentVariable path("PATH", folder.Native());
    EXPECT_FALSE(Compile("return 1"));
    EXPECT_EQ(error, "无法启动Python,请确认已安装python3");
}

} // namespace
