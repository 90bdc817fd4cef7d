#pragma once

namespace files
{

// Steps that are all taken, whatever becomes of one. Afterwards LastErrorText tells of the first that failed, not of what came later.
class CSteps
{
public:
    void Take(bool isDone);
    bool AreDone() const;

private:
    int m_error = 0;
    bool m_areDone = true;
};

} // namespace files
