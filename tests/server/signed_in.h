#pragma once

// A server that listens, and one player who has signed in.
#include <gtest/gtest.h>

#include "tests/server/small_world.h"

class SignedIn : public testing::Test {
 protected:
  SmallWorld world;
  Listening server{world};
  Player p = server.player("phone");

  void SetUp() override { ASSERT_TRUE(p.signIn()); }
};
