#pragma once

// An MD5 digest that can be fed piece by piece.
#include <ostream>
#include <string>
#include <string_view>

class MD5 {
 public:
  MD5() = default;
  explicit MD5(std::string_view text) { update(text).finalize(); }
  void init() { *this = MD5(); }
  MD5& update(std::string_view input);
  MD5& finalize();                                   // a second call changes nothing
  std::string hexdigest() const { return digest_; }  // "" until finalized

 private:
  std::string fed_, digest_;
};

std::ostream& operator<<(std::ostream& out, const MD5& digest);
std::string md5(std::string_view text);  // 32 lower-case hex digits
