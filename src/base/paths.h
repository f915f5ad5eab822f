#pragma once

// Paths in the player's writable folder and joined paths. Main thread.
#include <string>

std::string getWritablePath(const std::string& sub);  // ends in "/"; "" when there is no such folder
bool createResourcePath(const std::string& sub);      // the folder getWritablePath(sub) exists afterwards
bool setResourcePath(const std::string& sub);         // and is searched before all others
std::string getFullPath(const std::string& base, const std::string& relative);
bool isExistResource(const std::string& base, const std::string& relative);  // an empty name exists
