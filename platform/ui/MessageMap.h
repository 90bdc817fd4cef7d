#pragma once

// The macros behind a message map; included by CmdTarget.h. One typed thunk per signature: an entry whose function does
// not fit its message does not compile.

#define DECLARE_MESSAGE_MAP()                                                                                                              \
public:                                                                                                                                    \
    static const MessageMap* ThisMessageMap();                                                                                             \
    const MessageMap* GetMessageMap() const override { return ThisMessageMap(); }
