#include "net/md5.h"

#include "base/cipher.h"

MD5& MD5::update(std::string_view input) {
  if (digest_.empty()) fed_.append(input);
  return *this;
}

MD5& MD5::finalize() {
  if (digest_.empty()) digest_ = base::toHex(base::md5(fed_));
  fed_.clear();
  return *this;
}

std::ostream& operator<<(std::ostream& out, const MD5& digest) {
  return out << digest.hexdigest();
}

std::string md5(std::string_view text) {
  return MD5(text).hexdigest();
}
