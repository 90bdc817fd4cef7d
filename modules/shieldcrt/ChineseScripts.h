#pragma once

// Between simplified characters in GB2312 and traditional ones in BIG5. What the other side lacks becomes '?'.

// The length written; 0 for arguments that make no sense. A sourceLength of -1: source and target end with a zero byte.
int GbToBig5(const char* source, int sourceLength, char* target, int targetSize);
int Big5ToGb(const char* source, int sourceLength, char* target, int targetSize);
