/*
 * Sorts addresses by whether they may be contacted, and puts one common set of options on a curl
 * transfer. reachOf lets curl take the address apart and judges the host before the scheme.
 * setTransferRules uses that answer for the proxy setting alone.
 */
#include "engine/io/transfer_rules.h"

#include <memory>

namespace engine {
namespace {

std::string urlPart(CURLU* url, CURLUPart part) {
  char* text = nullptr;
  std::string value;
  // The text belongs to curl, so it is copied before curl_free; a part that cannot be read gives
  // an empty string.
  if (curl_url_get(url, part, &text, 0) == CURLUE_OK) value = text;
  curl_free(text);
  return value;
}

}  // namespace

Reach reachOf(const char* address) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), curl_url_cleanup);
  if (!url || !address || curl_url_set(url.get(), CURLUPART_URL, address, 0) != CURLUE_OK) return Reach::Refused;
  const std::string scheme = urlPart(url.get(), CURLUPART_SCHEME), host = urlPart(url.get(), CURLUPART_HOST);
  // Must come before the scheme test: plain http to localhost is Local, to another host Refused.
  if (host == "127.0.0.1" || host == "localhost") return Reach::Local;
  return scheme == "https" ? Reach::Anywhere : Reach::Refused;
}

void setTransferRules(CURL* transfer, const std::string& url, const char* redirects, int connectSeconds) {
  curl_easy_setopt(transfer, CURLOPT_URL, url.c_str());
  curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR, redirects);
  curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(transfer, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYPEER, 1L);
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYHOST, 2L);
  curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, static_cast<long>(connectSeconds));
  // Keeps curl from using signals for timeouts, which would disturb a program with several
  // threads.
  curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
  if (reachOf(url.c_str()) == Reach::Local) curl_easy_setopt(transfer, CURLOPT_PROXY, "");
}

}  // namespace engine
