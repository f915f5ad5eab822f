// The sign of a slow connection: when it shows, and that it neither stutters nor stays.
#include "event/connection_notices.h"
#include "net/game_socket.h"
#include "tests/engine/headless_fixture.h"

namespace {

class Signal : public engine::HeadlessTest {
 protected:
  Signal() {
    sign->setVisible(false);
    sign->setWifiConnected(true);
  }
  ~Signal() override { GameSocket::destroyInstance(); }  // the sign has asked it for its time
  bool shows(int64_t processTime) {
    sign->check(processTime);
    h.frames(2);
    return sign->visible();
  }
  WifiRssiLayer* sign = add(WifiRssiLayer::create());
};

TEST_F(Signal, ShowsBetweenFiveAndTenSeconds) {
  const struct {
    int64_t time;
    bool slow;
  } cases[] = {{-1, false}, {0, false}, {5000, false}, {5001, true}, {10000, true}, {10001, false}};
  for (const auto& c : cases) EXPECT_EQ(shows(c.time), c.slow) << c.time;
  ASSERT_TRUE(shows(7000));
  sign->setWifiConnected(false);
  EXPECT_FALSE(shows(7000));
}

TEST_F(Signal, PlaysOnceToItsEndAndComesAgain) {
  for (int round = 0; round < 2; ++round) {
    ASSERT_TRUE(shows(7000));
    h.frames(58);
    EXPECT_EQ(sign->opacity(), 255);
    EXPECT_TRUE(shows(7000));
    EXPECT_EQ(sign->opacity(), 255);  // it has not begun anew
    h.frames(110);
    EXPECT_FALSE(sign->visible());
  }
}

}  // namespace
