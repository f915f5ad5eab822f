#pragma once

// What a timeline changes on a node: keyed values over frames, and the ready-made effects that stand for such keys.
// Timelines, skeletons and movies share them.
#include <rapidjson/document.h>

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/types.h"

namespace engine {

enum class Tracked { X, Y, Scale, Rot, Alpha, Tint, Show, Pic, Width };

struct TrackKey {
  float frame = 0;
  std::array<float, 3> v{};  // one number, or r, g, b; of a picture its place in TimelineData::pictures
  int curve = -1;            // that leads here from the key before, a Curve; -1: straight
};

struct Channel {
  Tracked what{};
  std::vector<TrackKey> keys;  // by frame, at least one
  std::array<float, 3> at(float frame) const;
};

struct Track {
  std::string path;  // from the node that runs the timeline; "": that node itself
  std::vector<Channel> channels;
};

struct TimelineData {
  int frames = 0;
  std::map<std::string, std::pair<int, int>, std::less<>> ranges;
  std::vector<std::pair<int, std::string>> events;  // by frame
  std::vector<Track> tracks;
  std::vector<std::string> pictures;
};

// Who is told of a fault in a file, in words that follow the name of the place.
using Fault = std::function<void(const std::string& what)>;

// "pop 0-20, pulse 20-80"; without numbers an effect takes all frames.
void addEffects(Track& t, std::string_view effects, int frames, const Fault& fault);

// {"scale": [[0, 0.1], [12, 1.2, "BackOut"]]}; `picture` completes the names of pictures.
void addKeys(Track& t, const rapidjson::Value& keys, std::vector<std::string>& pictures,
             const std::function<std::string(std::string_view)>& picture, const Fault& fault);

// The whole of a track at once, for nodes that draw themselves with it.
struct Pose {
  Vec2 move;
  float scale = 1, rot = 0, alpha = 1;
};
Pose poseAt(const Track& t, float frame);

bool parseColor(std::string_view text, Color& c);  // "#rrggbb" or "#rrggbbaa"

}  // namespace engine
