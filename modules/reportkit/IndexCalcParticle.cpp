// The user's scripts run in a Python process of their own: one that never ends, or eats memory, can't take the terminal along.

#include "modules/api/ReportKit.h"
#include "modules/reportkit/Query.h"
#include "platform/base/ChildProcess.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <charconv>

namespace
{

// A request and its answer are a line of UTF-8 each, and begin with a letter that says what they are.
constexpr char CompileRequest = 'C', RunRequest = 'R', ForgetRequest = 'F';
// A failed request is answered with '-' and the reason.
constexpr char Success = '+';
// The runner below spells the same bytes in its own code, so both sides must change together.
// Neither side lets them through inside a text, so splitting an answer can't cut one in two.
constexpr char BetweenCalls = '\x1e', BetweenValues = '\x1f', LineEndInText = '\x1d';

// The process ends itself when a request has taken its share of the processor; the patience is for a script that sleeps. A busy machine
// takes its time for the others, too.
constexpr std::chrono::seconds Patience(60);
constexpr std::uint64_t LargestScript = 1 << 20;

// It imports built-in modules only, since every run of the fund window waits for its start.
constexpr const char* Runner = R"python(
import sys, _ast, _signal, resource
SECONDS, MEMORY = 2, 1 << 30
resource.setrlimit(resource.RLIMIT_AS, (MEMORY, MEMORY))
_signal.signal(_signal.SIGPROF, _signal.SIG_DFL)
requests, answers = sys.stdin.buffer, sys.stdout.buffer
sys.stdin, sys.stdout = None, sys.stderr
PLAIN = {10: 29, 30: 32, 31: 32}

def number(value):
    value = float(value)
    if value - value != 0:
        raise OverflowError('the result is not a finite number')
    return value

# Without the digits that are only the noise of binary fractions: 2.05 * 100 is 205, not a little less.
def exact(value):
    value = number(value)
    return (float('%.12g' % value) if abs(value) < 1e9 else round(value, 3)) + 0.0

def shown(value):
    if type(value) is float:
        value = exact(value)
    return '' if value is None or value is False else str(value).translate(PLAIN)

def whole(text):
    return int(float(text))

READ = {'0': whole, '1': float, '2': whole, '3': lambda t: t.replace('\x1d', '\n'), '4': lambda t: None}
WRITE = {'0': lambda v: repr(int(exact(v))), '1': lambda v: repr(number(v)), '2': lambda v: repr(number(v)),
         '3': shown, '4': lambda v: ''}

# What fails while it runs gets its line as the compiler tells it.
def failure(error):
    place, step = '', error.__traceback__
    while step:
        if step.tb_frame.f_code.co_filename == 'script':
            place = ' (script, line %d)' % step.tb_lineno
        step = step.tb_next
    return '-' + ('%s: %s%s' % (type(error).__name__, error, place)).translate(PLAIN)

# A formula may end with its value alone, without the word return.
def compiled(script):
    tree = compile(script, 'script', 'exec', _ast.PyCF_ONLY_AST)
    for part in tree.body:
        if type(part) is _ast.FunctionDef and type(part.body[-1]) is _ast.Expr:
            value = part.body[-1].value
            part.body[-1] = _ast.Return(value, lineno=value.lineno, col_offset=value.col_offset)
    return compile(tree, 'script', 'exec')

def load():
    global function
    names = {'__name__': 'script'}
    exec(code, names)
    functions = [v for v in names.values() if type(v) is type(load) and v.__globals__ is names]
    if not functions:
        raise SyntaxError('the script defines no function')
    function = functions[-1]

def call(values, write):
    try:
        return '+' + write(function(*[READ[v[0]](v[1:]) for v in values.split('\x1f') if v]))
    except BaseException as error:
        return failure(error)

for line in requests:
    request = line[:-1].decode('utf-8', 'replace')
    _signal.setitimer(_signal.ITIMER_PROF, SECONDS)
    try:
        if request[0] == 'R':
            write = WRITE[request[1]]
            answer = '\x1e'.join([call(values, write) for values in request[2:].split('\x1e')])
        else:
            if request[0] == 'C':
                code = compiled(request[1:].replace('\x1d', '\n'))
            load()
            answer = '+'
    except BaseException as error:
        answer = failure(error)
    answers.write(answer.encode('utf-8', 'replace') + b'\n')
    answers.flush()
)python";

// Keeps a text on one line and within its value. A newline travels as LineEndInText, which the
// runner turns back; a separator that the text already holds becomes a space, since it would else
// end the value or the call.
void AppendText(std::string& request, std::string_view text)
{
    for (const char byte : text) {
        const bool isSeparator = byte == BetweenCalls || byte == BetweenValues || byte == LineEndInText;
        request += byte == '\n' ? LineEndInText : isSeparator ? ' ' : byte;
    }
}

// The digits are the keys of READ and WRITE in the runner, so the order of CalcType must match
// those tables. Types outside the range count as CalcNone.
char LetterOf(CalcType type) { return static_cast<char>('0' + (type >= CalcInteger && type <= CalcText ? type : CalcNone)); }

void AppendValue(std::string& request, const CalcValue& value)
{
    request += LetterOf(value.type);
    char digits[32];
    if (value.type == CalcText)
        AppendText(request, value.text);
    else
        request.append(digits, std::to_chars(digits, std::end(digits), value.number).ptr);
    // The last value gets a separator, too, and the runner skips the empty piece behind it. So a
    // call without parameters differs from one with an empty text, which still sends its letter.
    request += BetweenValues;
}

CalcOutcome OutcomeOf(std::string_view answer, CalcType wanted)
{
    // On an empty view substr(1) would throw, so an empty answer is cut at 0 and then fails for
    // want of the success mark.
    std::string said(answer.substr(answer.empty() ? 0 : 1));
    std::ranges::replace(said, LineEndInText, '\n');
    if (!answer.starts_with(Success))
        return { { wanted }, said.empty() ? "脚本没有返回结果" : said };
    if (wanted == CalcText)
        return { { wanted, 0, std::move(said) } };
    // A successful answer that holds no number counts as 0, without an error.
    return { { wanted, NumberIn(said).value_or(0) } };
}

// Keeps one Python process and one state, m_whyNotReady. Empty means that a script is loaded and
// may run; otherwise it holds the message that every run returns without asking the process.
// Compile sets it anew, and a failure in AfterRun or a lost answer fills it until the next
// Compile.
class CIndexCalcParticle : public IIndexCalcParticle
{
public:
    bool Compile(std::string_view path, std::string& error) override
    {
        Reset();
        m_whyNotReady = Load(path);
        error = m_whyNotReady;
        return error.empty();
    }

    void AfterRun() override
    {
        // The runner executes the compiled script again with fresh names, so what it kept in its
        // globals is forgotten without compiling anew.
        if (m_whyNotReady.empty())
            m_whyNotReady = Order({ ForgetRequest });
    }

    // The process goes on running; runs are merely refused until the next Compile.
    void Reset() override { m_whyNotReady = NoScript; }

    bool Run(std::span<const CalcValue> parameters, CalcValue& result, std::string& error) override
    {
        const std::vector<CalcValue> call[] = { { parameters.begin(), parameters.end() } };
        std::vector<CalcOutcome> outcomes;
        // The caller sets result.type beforehand, as it says what kind of answer is wanted. After
        // success there is one outcome for each call, so front() exists.
        if (!RunAll(call, result.type, outcomes, error))
            return false;
        result = std::move(outcomes.front().value);
        error = std::move(outcomes.front().error);
        return error.empty();
    }

    // True means only that the calls were made: each outcome has its own error, and a failing call
    // doesn't stop those after it.
    bool RunAll(
        std::span<const std::vector<CalcValue>> calls, CalcType wanted, std::vector<CalcOutcome>& outcomes, std::string& error) override
    {
        outcomes.clear();
        // Without calls nothing is sent. Call relies on this, since its pop_back would else take
        // away the type's letter.
        if (m_whyNotReady.empty() && !calls.empty())
            m_whyNotReady = Call(calls, wanted, outcomes);
        error = m_whyNotReady;
        return error.empty();
    }

private:
    static constexpr const char* NoScript = "脚本尚未编译";
    static constexpr const char* Stopped = "脚本运行超时或异常结束,已被终止";

    // These three return what went wrong, or nothing.
    std::string Load(std::string_view path)
    {
        const std::optional<std::string> script = files::Read(path, LargestScript);
        if (!script)
            return "无法读取脚本文件: " + files::LastErrorText();
        // A process left from an earlier Compile is used again, and one that has ended is
        // replaced. -I and -S keep the user's environment and the site module out, which also
        // shortens the start.
        if (!m_python.IsRunning() && !m_python.Start({ "python3", "-I", "-S", "-c", Runner }))
            return "无法启动Python,请确认已安装python3";
        std::string request { CompileRequest };
        AppendText(request, *script);
        return Order(request);
    }

    std::string Order(const std::string& request)
    {
        const std::optional<std::string> answer = Ask(request);
        return answer ? OutcomeOf(*answer, CalcNone).error : Stopped;
    }

    std::string Call(std::span<const std::vector<CalcValue>> calls, CalcType wanted, std::vector<CalcOutcome>& outcomes)
    {
        std::string request { RunRequest, LetterOf(wanted) };
        for (const std::vector<CalcValue>& call : calls) {
            for (const CalcValue& value : call)
                AppendValue(request, value);
            // Three calls must be parted by two separators. A third at the end would make the
            // runner call the function once more without parameters, so it is taken off after the
            // loop.
            request += BetweenCalls;
        }
        request.pop_back();

        const std::optional<std::string> answer = Ask(request);
        const auto pieces = answer ? text::Split(*answer, BetweenCalls) : std::vector<std::string_view>();
        // The runner answers failed calls as well, so three calls must give three pieces. No
        // answer gives none, and a request that failed as a whole gives a single one.
        if (pieces.size() != calls.size())
            return Stopped;
        for (const std::string_view piece : pieces)
            outcomes.push_back(OutcomeOf(piece, wanted));
        return {};
    }

    std::optional<std::string> Ask(const std::string& request)
    {
        // AppendText has replaced the newlines within the request, so the one added here is its
        // only one and marks its end for the runner.
        const std::optional<std::string> answer = m_python.Ask(text::ToUtf8(request) + '\n', Patience);
        return answer ? std::optional(text::FromUtf8(*answer)) : std::nullopt;
    }

    CChildProcess m_python;
    std::string m_whyNotReady = NoScript;
};

} // namespace

IIndexCalcParticle* CreateIndexCalcParticle() { return new CIndexCalcParticle; }

void DeleteIndexCalcParticle(IIndexCalcParticle* calculator) { delete calculator; }
