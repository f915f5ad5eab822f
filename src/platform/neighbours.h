#pragma once

// The made-up people of the social network's stand-in. The loopback server keeps accounts for those who play.
#include <cstdint>
#include <span>
#include <string>

namespace platform {

struct Neighbour {
  int64_t id;
  const char *firstName, *lastName;
  int level = 0;  // 0: does not play, and can be invited

  std::string name() const { return std::string(firstName) + " " + lastName; }
};

inline constexpr Neighbour kNeighbours[] = {
    {900001, "Amara", "Finch", 42},   {900002, "Bruno", "Tallow", 17}, {900003, "Cleo", "Marsh", 63},
    {900004, "Dario", "Wren", 8},     {900005, "Elin", "Brook", 29},   {900006, "Farid", "Alder", 51},
    {900007, "Greta", "Thistle", 12}, {900008, "Hugo", "Pebble", 35},  {900009, "Ines", "Larch", 74},
    {900010, "Jonas", "Reed", 5},     {900011, "Keiko", "Fern", 23},   {900012, "Lucian", "Moss", 48},
    {900013, "Mirela", "Dune"},       {900014, "Nico", "Bramble"},     {900015, "Odile", "Heath"},
    {900016, "Pavel", "Sorrel"},      {900017, "Runa", "Clover"},      {900018, "Sami", "Birch"},
};
inline constexpr auto kPlayingNeighbours = std::span(kNeighbours).first(12);
inline constexpr auto kInvitableNeighbours = std::span(kNeighbours).subspan(12);

inline constexpr char kLastStoryKey[] = "socialLastStory";  // in the settings: the link that was shared last

}  // namespace platform
