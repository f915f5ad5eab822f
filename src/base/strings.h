#pragma once

// Trimming, splitting, replacing, and the hex and percent forms of bytes.
#include <string>
#include <vector>

std::string& ltrim(std::string& text);  // in place
std::string& rtrim(std::string& text);
std::string& trim(std::string& text);

void replaceStr(std::string& text, const std::string& from, const std::string& to);
// Appends the pieces; a delimiter at the very end gives no empty last piece.
void splitString(const std::string& text, std::vector<std::string>& pieces, char delimiter);

std::string UriEncode(const std::string& text);
std::string UriDecode(const std::string& text);

// ---- kept for others: the game itself calls none of these ----
bool startWith(const std::string& prefix, const std::string& text);  // an empty prefix: false
bool startWith(const char* prefix, const char* text);                // an empty prefix: true
// Into buffers, which are filled up with zeros. False: no room, or no hex text.
bool hex2bin(const char* hex, char* out, int outSize);
bool bin2hex(const char* data, int length, char* out, int outSize);  // needs room for the ending zero too
