#pragma once

// The recipes by name. Each topic file adds its own; a piece is a drawing around its middle.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "assetc/image.h"
#include "assetc/recipe.h"

namespace art {

struct Piece {
  Size body;
  Size pad;  // margin on each side, for rims, shadows and glows
  std::function<void(Canvas&)> draw;
};
using Files = std::map<std::string, std::string>;  // name with ending -> bytes

struct Kind {
  std::function<Piece(Recipe&)> piece{};                           // a picture
  std::function<Files(Recipe&, const std::string& name)> files{};  // anything else
  bool states = false;                                             // controls: also _on and _off
  std::string version{};                                           // changes with the code that draws it
};
using Kinds = std::map<std::string, Kind, std::less<>>;

void addControls(Kinds& k);    // buttons, wells, pills, badges, bars, boxes
void addBoards(Kinds& k);      // popup boards, cards, bars of the screen, curtains
void addPictures(Kinds& k);    // coins, gems, vaults, stickers, wheels, lights
void addPeople(Kinds& k);      // player pictures, playing cards
void addIcons(Kinds& k);       // drawn signs
void addWords(Kinds& k);       // lettering
void addLandscapes(Kinds& k);  // skies and the machines' paper scenes
void addFiles(Kinds& k);       // fonts' styles, particles, skeletons, movies
void addSounds(Kinds& k);
void addTunes(Kinds& k);
void addSoundLists(Kinds& k);
void addMachines(Kinds& k);
void addShapes(Kinds& k);  // outlines with bevel, material and lights
void addProps(Kinds& k);   // doors, chests, prize wheels
void addScenes(Kinds& k);  // scene files with their pictures and timelines
void addKits(Kinds& k);    // jackpot ladders, meters, pick boards
void addPayTable(Kinds& k);
void addHalo(Kinds& k);
const Kinds& kinds();

Piece makePiece(Recipe& r);                                   // by its kind key, with its "with" and "under"
Piece makePiece(const rapidjson::Value& v, const Recipe& r);  // a piece inside another recipe
std::string kindOf(const rapidjson::Value& recipe);           // throws Fault
// One picture, or with "frames" as many, named name_00, name_01…; `toTheEnd`: the last shows the end, as no loop does.
std::vector<Frame> drawFrames(const rapidjson::Value& v, const Recipe& r, const std::string& name,
                              bool toTheEnd = false);
void addFrames(const rapidjson::Value& recipes, const Recipe& r, std::vector<Frame>& frames);  // name -> recipe
std::string drawPng(const Piece& p);
std::unique_ptr<Canvas> drawCanvas(const Piece& p);

}  // namespace art
