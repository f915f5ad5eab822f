#pragma once

// What all transfers over HTTP keep to, whoever makes them.
#include <curl/curl.h>

#include <string>

namespace engine {

enum class Reach { Refused, Local, Anywhere };  // only this machine may be spoken to without encryption
Reach reachOf(const char* address);

// `redirects`: the schemes that an answer may lead to, as "http,https".
void setTransferRules(CURL* transfer, const std::string& url, const char* redirects, int connectSeconds);

}  // namespace engine
