// The published vectors of each algorithm.
#include "base/cipher.h"

#include <gtest/gtest.h>

using namespace base;

namespace {

Bytes hex(std::string_view text) {
  return fromHex(text).value();
}

TEST(Cipher, AesFollowsTheStandardVectorsBothWays) {
  const Bytes plain =
      hex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51"
          "30c81c46a35ce411e5fbc1191a0a52eff69f2445df4f9b17ad2b417be66c3710");
  const struct {
    const char *key, *iv, *cipher;
  } cases[] = {
      {"2b7e151628aed2a6abf7158809cf4f3c", "000102030405060708090a0b0c0d0e0f",
       "7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2"
       "73bed6b8e3c1743b7116e69e222295163ff1caa1681fac09120eca307586e1a7"},
      {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4", "000102030405060708090a0b0c0d0e0f",
       "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"
       "39f23369a9d9bacfa530e26304231461b2eb05e2c39be9fcda6c19078c6a9d1b"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(toHex(aesCbc(true, hex(c.key), hex(c.iv), plain).value()), c.cipher);
    EXPECT_EQ(aesCbc(false, hex(c.key), hex(c.iv), hex(c.cipher)).value(), plain);
  }
  // One block without chaining.
  const Bytes key = hex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f"), zeros(16, '\0'),
              block = hex("00112233445566778899aabbccddeeff");
  EXPECT_EQ(toHex(aesCbc(true, key.substr(0, 16), zeros, block).value()), "69c4e0d86a7b0430d8cdb78070b4c55a");
  EXPECT_EQ(toHex(aesCbc(true, key, zeros, block).value()), "8ea2b7ca516745bfeafc49904b496089");
}

TEST(Cipher, AesRefusesWrongLengths) {
  const Bytes block(16, 'x');
  EXPECT_FALSE(aesCbc(true, Bytes(24, 'k'), block, block));
  EXPECT_FALSE(aesCbc(true, block, Bytes(15, 'i'), block));
  EXPECT_FALSE(aesCbc(false, block, block, Bytes(33, 't')));
  EXPECT_EQ(aesCbc(true, block, block, ""), "");
}

TEST(Cipher, Digests) {
  const std::pair<const char*, const char*> digests[] = {
      {"", "d41d8cd98f00b204e9800998ecf8427e"},
      {"a", "0cc175b9c0f1b6a831c399e269772661"},
      {"abc", "900150983cd24fb0d6963f7d28e17f72"},
      {"message digest", "f96b697d7cb7938d525a2f31aaf161d0"},
      {"abcdefghijklmnopqrstuvwxyz", "c3fcd3d76192e4007dfb496cca67e13b"},
      {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", "d174ab98d277d9f5a5611c2c9f419d9f"},
      {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
       "57edf4a22be3c955ac49da2e2107b67a"},
  };
  for (const auto& [text, digest] : digests) EXPECT_EQ(toHex(md5(text)), digest) << text;
  EXPECT_EQ(toHex(sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(crc32("123456789"), 0xcbf43926u);
  EXPECT_EQ(crc32("6789", crc32("12345")), 0xcbf43926u);
}

TEST(Cipher, HmacWithShortAndLongKeys) {
  const struct {
    std::string key, data, mac;
  } cases[] = {
      {std::string(20, '\x0b'), "Hi There", "b617318655057264e28bc0b6fb378c8ef146be00"},
      {"Jefe", "what do ya want for nothing?", "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79"},
      {std::string(20, '\xaa'), std::string(50, '\xdd'), "125d7342b9ac11cd91a39af48aa17b4f63f175d3"},
      {hex("0102030405060708090a0b0c0d0e0f10111213141516171819"), std::string(50, '\xcd'),
       "4c9007f4026250c6bc8414f9bf50c86c2d7235da"},
      {std::string(20, '\x0c'), "Test With Truncation", "4c1a03424b55e07fe7f27be1d58bb9324a9a5a04"},
      {std::string(80, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First",
       "aa4ae5e15272d00e95705637ce8a3b55ed402112"},
  };
  for (const auto& c : cases) EXPECT_EQ(toHex(hmacSha1(c.key, c.data)), c.mac);
}

TEST(Cipher, Base64IsStrict) {
  const std::pair<const char*, const char*> cases[] = {{"", ""},
                                                       {"f", "Zg=="},
                                                       {"fo", "Zm8="},
                                                       {"foo", "Zm9v"},
                                                       {"foob", "Zm9vYg=="},
                                                       {"fooba", "Zm9vYmE="},
                                                       {"foobar", "Zm9vYmFy"},
                                                       {"\xfb\xff", "+/8="}};
  for (const auto& [plain, text] : cases) {
    EXPECT_EQ(toBase64(plain), text);
    EXPECT_EQ(fromBase64(text), plain);
  }
  for (const char* bad : {"Zg", "Zg=", "Zg=v", "Z===", "====", "Zm9v\n", "Zm 9", "-_8=", "Zg==Zg=="}) {
    EXPECT_FALSE(fromBase64(bad)) << bad;
  }
  for (const char* bad : {"0", "0g", "zz"}) EXPECT_FALSE(fromHex(bad)) << bad;
  EXPECT_EQ(fromHex("aBfF"), "\xab\xff");
}

}  // namespace
