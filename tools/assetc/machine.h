#pragma once

// A machine as the compiler sees it: its record and its model file, read into colours, layout and symbols.
#include "assetc/records.h"
#include "assetc/symbols.h"

namespace art {

inline constexpr double kWide = 1334, kTall = 830;  // backgrounds fill both screen designs

struct Reel {
  std::string name;
  int rows = 3;
  double x = 0, y = 0;  // its middle, from the middle of the screen, y upward
};

struct Machine {
  Theme theme;
  Size cell;  // with the gap around its tile
  std::vector<Reel> reels;
  bool apart = false;  // the reels stand each in a place of its own
  std::string sheet = "symbols";
  std::vector<Symbol> symbols;

  const Symbol& symbol(const std::string& name) const;  // throws Fault
  Bounds window(const Reel& reel) const;                // as on a canvas: y downward
  Bounds window() const;                                // around all reels
};

void setMachineRecords(std::map<std::string, std::shared_ptr<rapidjson::Document>> byFolder);
Recipe machineRecord(const std::string& where);        // of the machine in whose folder `where` lies
std::string machineInputs(const std::string& folder);  // all that a machine is read from, to tell when it changed
Machine readMachine(Recipe& record);                   // leaves the cabinet's keys unread

Files cabinetFiles(const Machine& m, Recipe& record);  // backgrounds and the scene around the reels
std::string lobbyTile(const Theme& t);
std::string lobbyIcon(const Theme& t);
std::string loadingPicture(const Theme& t, bool curtains);

}  // namespace art
