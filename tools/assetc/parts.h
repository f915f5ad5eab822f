#pragma once

// Drawings that several recipes share. Places are middles unless a name says otherwise.
#include "assetc/canvas.h"

namespace art {

struct ButtonLook {
  Family family;
  double w = 200, h = 66, r = -1, lip = -1;
  std::string text{}, sub{}, icon{};
  double px = 0, iconPx = 0;
  bool pressed = false, off = false, ready = false, round = false, isGold = false;
  const char* font = "ui";
};
void button(Canvas& c, double x, double y, const ButtonLook& b);

bool hasIcon(const std::string& name);
void icon(Canvas& c, const std::string& name, double x, double y, double px,
          const Paint& color = white);  // drawn, or an emoji
void coin(Canvas& c, double x, double y, double r, double turn = 0, double squash = 1, const Shadow& shadow = {});
void gem(Canvas& c, double x, double y, double r, const Family& f, const Shadow& shadow = {});
extern const Family gemPink;
void stack(Canvas& c, double x, double y, double r, int n);  // x, y: the lowest coin
void vault(Canvas& c, double x, double y, double w, const Family& f, bool glow = false,
           bool open = false);  // upper left corner
void quill(Canvas& c, double x, double y, double k, double turn, const Family& f, Color shaft = paper, bool nib = true,
           const Shadow& shadow = {});  // its nib
void ribbon(Canvas& c, double x, double y, double w, double h, const Family& f, const std::string& text, double px);
void pill(Canvas& c, double x, double y, double w, double h, const Family& f, const std::string& text, double px = 0);
void well(Canvas& c, double x, double y, double w, double h);
void badge(Canvas& c, double x, double y, double d, const Family& f, const std::string& text, int points = 12,
           double turn = 10);
void closeSeal(Canvas& c, double x, double y, double r, const Family& f, const std::string& sign);
void curtain(Canvas& c, double x, double y, double w, double h, bool flip, const Family& f);  // upper outer corner
void valance(Canvas& c, double x, double y, double w, double h, int n, const Family& f);      // upper left corner
void wheel(Canvas& c, double x, double y, double r, const std::vector<std::string>& labels,
           const std::vector<std::string>& families, double turn, bool rim, bool hub);
void raysOf(Canvas& c, double x, double y, double r, int n, const Paint& color, double opacity, double share = .5,
            double turn = 0);
void title(Canvas& c, double x, double y, const std::string& text, double px, Color accent, Color outline,
           double anchor = .5);

}  // namespace art
