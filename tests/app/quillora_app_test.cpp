// Which of the two designs a window gets.
#include "app/quillora_app.h"

#include <gtest/gtest.h>

TEST(QuilloraApp, TakesTheDesignNearerToTheWindow) {
  const struct {
    engine::Size frame;
    bool tall;
  } cases[] = {
      {{1334, 750}, false}, {{1920, 1080}, false}, {{2340, 1080}, false}, {{1106, 830}, true},  {{1024, 768}, true},
      {{750, 1334}, true},  {{1500, 1000}, false}, {{1556, 1000}, false}, {{1555, 1000}, true}, {{1501, 1000}, true},
  };
  for (const auto& c : cases) EXPECT_EQ(QuilloraApp::prefersTall(c.frame), c.tall) << c.frame.w << " x " << c.frame.h;
}
