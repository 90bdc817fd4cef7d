#pragma once

// What replies tell about the hosts' time, and until when the quotes in the store reach.

#include "platform/base/Clock.h"

#include <ctime>

// This machine's clock as it goes since the program's start, whoever has set it meanwhile. The differences to the hosts' clocks
// are taken from it; before a host has told its time it is the clock as it stands.
std::time_t GetSteadyTime();

// The main host has told its date and time. Hosts know no summer time: from then on theirs goes on as it is, whatever the zone of this
// machine does.
void FollowHostTime(std::tm time);
SYSTEMTIME ToHostTime(std::time_t moment); // of the steady time and the difference

// A reply of today holds a trade of this minute of the day. Where the terminal's clocks are well behind it, as after the
// machine has slept, they are put forward.
void FollowHostMinute(int minute);

// A reply of this link (0 main, 1 second host) has come. The last such minute is kept over runs, as the quotes are.
void NoteHostHeard(int link);
bool IsHeardThisMinute(bool secondHost); // a link may be dead long before that is noticed

// By the clock of a host.
struct HostMoment
{
    int date = 0; // yyyymmdd; 0 where none is known
    int minute = 0;

    bool operator==(const HostMoment&) const = default;
};
HostMoment GetHostMoment(bool secondHost);
HostMoment GetQuoteMoment(bool secondHost); // that the quotes are of: now, and without a link when it was last heard

// The minute of the day that the quotes are of: the running one, and without a link the last one heard. Where that is unknown
// or of another day there is none, and they are taken for a whole day's.
constexpr int NoQuoteMinute = -1;
int GetQuoteMinute(bool secondHost);

// Today by the host's clock. This machine may stand in another time zone, where it is another day.
int GetHostDate(bool secondHost = false);
