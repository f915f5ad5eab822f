// What reading an answer of the web server costs beside the bare parsing of its JSON: mark, base64, quoted objects.
// From 1 kB up the ratio should be 2 or less.
#include <rapidjson/document.h>

#include <algorithm>
#include <cstdio>
#include <string>

#include "base/cipher.h"
#include "bench/timing.h"
#include "net/web_answer.h"

namespace {

// Like the answer that fills the lobby: a list of machines, and a player's record quoted within it.
std::string lobby(int machines) {
  std::string json = R"({"profile":"{\"jsonUser\":[{\"userid\":\"1000001\",\"coin\":\"5000\",\"level\":3}]}","list":[)";
  for (int i = 0; i < machines; ++i) {
    json +=
        (i > 0 ? R"(,{"kind":)" : R"({"kind":)") + std::to_string(i) + R"(,"slotname":"Almighty Machine )" +
        std::to_string(i) + R"(","slotcode":")" + std::to_string(i) +
        R"(","is_new":"N","is_comming":"N","is_jackpot":"N","is_featured":"N","is_view_dt":1700000000,"remain_day":0})";
  }
  return json + "]}";
}

}  // namespace

int main() {
  std::printf("%8s %12s %12s %8s\n", "bytes", "parse MB/s", "answer MB/s", "ratio");
  for (const int machines : {0, 10, 100, 1000}) {
    const std::string json = lobby(machines), body = "signed_request=" + base::toBase64(json);
    double bare = 1, whole = 1;
    for (int round = 0; round < 7; ++round) {  // in turns, so that both see the same machine; the best counts
      bare = std::min(bare, timed([&] {
                        rapidjson::Document doc;
                        doc.Parse(json.data(), json.size());
                      }));
      whole = std::min(whole, timed([&] {
                         jsonw::Document doc;
                         net::readWebAnswer(body, doc);
                       }));
    }
    const double megabytes = static_cast<double>(json.size()) / 1e6;
    std::printf("%8zu %12.0f %12.0f %8.2f\n", json.size(), megabytes / bare, megabytes / whole, whole / bare);
  }
}
