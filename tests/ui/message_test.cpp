// The ready-made boxes: what they show, what their buttons answer, and texts of any length.
#include "engine/headless_fixture.h"
#include "tests/platform/quiet_device.h"
#include "ui/alert_dialog.h"
#include "ui/alert_view.h"
#include "ui/custom_message_layer.h"
#include "ui/dialog_layer.h"
#include "ui/message_layer.h"
#include "ui/popups.h"

namespace {

using engine::Node;

class MessageTest : public engine::HeadlessTest {
 protected:
  // Shows it, presses the button, gives the result; -9 while it stays open.
  int press(const engine::RefPtr<PopupLayer>& box, const char* button) {
    int result = -9;
    box->setCallBackFunc2([&](PopupLayer*, int r) { result = r; });
    box->showPopup(root);
    // The box needs these frames to open before it takes a touch.
    h.frames(18);
    h.tap(box->children().front()->find(button));
    h.frames(2);
    // The callback writes to a local variable. A box that stays open outlives this call and must
    // not answer into it later.
    box->setCallBackFunc2(nullptr);
    return result;
  }
  Node* root = add(engine::Layer::create());
};

TEST_F(MessageTest, ShowsWhatItsKindNeeds) {
  struct Case {
    // The type is a plain number so that 77, which is no MessageType, can be tried: such a box is
    // still made, only without buttons. The icon moves the text from 38 down to 4, whatever the
    // buttons are.
    int type;
    bool icon;
    const char* groups;
    float y;
  } cases[] = {{0, false, "yn", 38}, {1, false, "ok", 38}, {1, true, "ok!", 4}, {2, true, "!", 4}, {77, false, "", 38}};
  for (const Case& c : cases) {
    const auto* box = MessageLayer::create(static_cast<MessageLayer::MessageType>(c.type), "Hello", c.icon);
    ASSERT_TRUE(box);
    const Node* file = box->children().front().get();
    std::string shown;
    if (file->child("Yes_No_Layer")->visible()) shown += "yn";
    if (file->child("Ok_Layer")->visible()) shown += "ok";
    if (file->child("imgAlert")->visible()) shown += "!";
    EXPECT_EQ(shown, c.groups);
    EXPECT_EQ(file->child("message")->position().y, c.y);
  }
}

TEST_F(MessageTest, AnswersWithItsButton) {
  const auto ask = [](auto type) { return MessageLayer::create(type, "Go?"); };
  EXPECT_EQ(press(ask(MessageLayer::YesNo), "Yes_No_Layer/btnYes"), MessageLayer::kYes);
  EXPECT_EQ(press(ask(MessageLayer::YesNo), "Yes_No_Layer/btnNo"), 0);
  EXPECT_EQ(press(ask(MessageLayer::Ok), "Ok_Layer/btnOk"), MessageLayer::kYes);
  MessageLayer* box = ask(MessageLayer::Ok);
  // The answer is read from the button's custom text. With that emptied, the same button gives -1
  // instead of kYes.
  box->children().front()->find("Ok_Layer/btnOk")->setCustom("");
  EXPECT_EQ(press(box, "Ok_Layer/btnOk"), -1);
  // The buttons are in the file but hidden, so the touch must not reach them and the result keeps
  // its -9.
  EXPECT_EQ(press(ask(MessageLayer::NoButton), "Ok_Layer/btnOk"), -9) << "only its owner closes it";
}

TEST_F(MessageTest, OwnWords) {
  const auto make = [](auto a, auto b) { return CustomMessageLayer::create("Trouble", a, b); };
  // Without any button text there would be no way to close the box, so none is made.
  EXPECT_FALSE(make("", ""));
  EXPECT_EQ(press(make("Again", ""), "oneButtonNode/btn1"), 0);
  EXPECT_EQ(press(make("Again", "Lobby"), "twoButtonNode/btn1"), 0);
  // The answer goes by the button's place, not by how many are shown: the second gives 1 even when
  // the first has no text. A first text alone uses the layout with one button.
  EXPECT_EQ(press(make("", "Lobby"), "twoButtonNode/btn2"), 1);
}

// Between heading and buttons, wherever the icon pushes it.
TEST_F(MessageTest, LongTextsStayOnTheLetter) {
  std::string text = "Short";
  for (int i = 0; i < 5; ++i) {
    for (const bool icon : {false, true}) {
      // icon concerns only the first box; the second is the same in both turns. The RefPtrs keep
      // both alive until the loop has closed them.
      for (const engine::RefPtr<PopupLayer>& box :
           {engine::RefPtr<PopupLayer>(MessageLayer::create(MessageLayer::YesNo, text, icon)),
            engine::RefPtr<PopupLayer>(CustomMessageLayer::create(text, "Try again"))}) {
        box->showPopup(root);
        h.frames(18);
        const Node* file = box->children().front().get();
        const engine::Rect words = file->child("message")->worldBox(), letter = file->child("board")->worldBox();
        // The words must lie between 265 and 505 in height and stay 30 clear of the board's left
        // and right edges.
        EXPECT_GT(words.y, 375 - 110) << text.size();
        EXPECT_LT(words.y + words.h, 375 + 130) << text.size();
        EXPECT_GT(words.x, letter.x + 30);
        EXPECT_LT(words.x + words.w, letter.x + letter.w - 30);
        box->closePopup();
        h.frames(1);
      }
    }
    // Each turn doubles the text and adds a line of 55 characters, so the lengths tried are 5, 65,
    // 185, 425 and, cut from 905, 600.
    text += "\nThe connection was lost while the reels were turning, " + text;
    if (text.size() > 600) text.resize(600);
  }
}

// A box whose scene file is gone answers all the same.
TEST_F(MessageTest, WithoutItsFile) {
  // Replaces the box's scene file with one that has no nodes. The caller is told 0 within a frame,
  // so code waiting for an answer does not hang.
  put("popup/message/MessageLayer.json", R"({"v": 2})");
  int result = -9;
  EXPECT_FALSE(presentPopup(
      MessageLayer::create(MessageLayer::Ok, "Hello"), [&](int r) { result = r; }, root));
  h.frames(1);
  EXPECT_EQ(result, 0);
}

TEST_F(MessageTest, ADialogReportsAndStays) {
  std::string heard;
  engine::Sprite *board = engine::Sprite::create("common/popup_board.png"),
                 *image = engine::Sprite::create("common/card.png");
  DialogLayer* dialog = DialogLayer::create(board, image);
  dialog->setBackgroundImage(engine::Sprite::create("common/coin.png"));
  dialog->setBackgroundImagePosition({50, 0});
  dialog->addButton("common/btn_green_s.png", "", "", {0, -80}, "FIVE", 5);
  // Both kinds of callback are set, and one press must call each of them once with the button's
  // number: "5" and "5" make "55".
  dialog->setCallBackFunc([&](PopupLayer* p) { heard += std::to_string(p->getResult()); });
  dialog->setCallBackFunc2([&](PopupLayer*, int r) { heard += std::to_string(r); });
  dialog->showPopup(root);
  h.frames(18);
  EXPECT_EQ(image->position().x, 50);
  // The button was put at 0, -80 from the middle, but moving the background by 50 takes it along,
  // so it is touched 50 further right.
  h.tap({667 + 50, 375 - 80});
  h.frames(2);
  EXPECT_EQ(heard, "55");
  EXPECT_TRUE(dialog->parent());
}

TEST_F(MessageTest, AnAlertFadesOutAtItsFirstButton) {
  std::string heard;
  AlertDialog::Confirm("Leave?", "The spin is lost.", "", [&](engine::Widget*, const std::string& title) {
    heard += title;
    return true;
  });
  Node* dialog = scene()->children().back().get();
  h.frames(30);
  EXPECT_EQ(dialog->opacity(), 255);
  // The right button is touched first. The left one follows while the alert is already fading, and
  // must add nothing to heard.
  h.tap({667 + 102, 375 - 144});
  h.tap({667 - 102, 375 - 144});
  EXPECT_EQ(heard, "No");
  // The alert is still there after 29 frames and gone with the 30th; the one child left is root.
  h.frames(29);
  EXPECT_TRUE(dialog->parent());
  h.frames(1);
  EXPECT_EQ(scene()->children().size(), 1u);
}

// Presses the second of the buttons that the box of the system shows.
struct SecondButton : QuietDevice {
  void ask(std::string_view, std::string_view, const std::vector<std::string>& buttons,
           std::function<void(int)> pressed) override {
    shown = buttons;
    // Answers with index 1 before ask() returns, so the code can be read right after show().
    pressed(1);
  }
  std::vector<std::string> shown;
};

TEST_F(MessageTest, TheSystemsAlertNamesItsButtonByCode) {
  const auto device = std::make_shared<SecondButton>();
  // The services are shared by all tests, so the usual device is kept and put back at the end.
  const auto usual = std::exchange(platform::services().device, device);
  int code = 0;
  root->on("AlertViewNotification", [&](engine::Event& e) { code = *e.data<int>(); });
  AlertView* alert = AlertView::create();
  alert->setNegative("No");
  alert->setNeutral("Later");
  alert->show();
  // The same index gives 4 with two buttons and 2 once a third is set: the code belongs to the
  // button, not to its position.
  EXPECT_EQ(code, 4);
  alert->setPositive("Yes");
  alert->show();
  EXPECT_EQ(code, 2);
  platform::services().device = usual;
}

}  // namespace
