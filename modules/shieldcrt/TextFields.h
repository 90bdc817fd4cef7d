#pragma once

// Small helpers for lists in a text.

bool ParseBool(const char* text);                      // "YES", "TRUE" or "1", in any case
int FindCharFrom(const char* text, char ch, int from); // -1: not there
int CountChar(const char* text, char ch);
char* GetField(const char* text, char* out, int outSize, int index, char separator); // counted from 1; empty beyond the last
