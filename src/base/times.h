#pragma once

// The wall clock, and times as texts. Seconds and milliseconds count from 1970.
#include <ctime>
#include <string>

long long getTimeMillSec();  // any thread
long long getTimeSec();      // any thread

std::string getTimeString(long long seconds);    // "25:00:00"
std::string getTimeStringMS(long long seconds);  // "02:05", hours dropped
std::string getTimeStringHM(long long seconds);  // "1M", "2H", "2H:1M"

long long getCurrentTimeyyyyMMddHHmmss();  // local time, 20261205093012
// A null format is the one of the line above. A text that does not fit leaves the buffer empty.
void getTimeFormat(const tm* time, const char* format, char* buffer, int size);
long long convertISOTime(const std::string& text);  // taken as local time, whatever its zone; 0: none

// ---- kept for others: the game itself calls none of these ----
std::string getTimeStringHour(long long seconds);  // "2H"
std::string convertTimeyyyyMMdd(long long date);   // 20261205 is "December 5"; "" for no date
