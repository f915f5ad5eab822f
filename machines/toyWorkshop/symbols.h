#pragma once

// Toy Workshop's symbol ids. Each is one bit, so a set of them is a mask.
namespace workshop {

constexpr int kTeddy = 1024, kWild = 2048, kScatter = 4096;
constexpr int kToys = 2047;      // mask of the ordinary symbols
constexpr int kWildForm = 6666;  // added to an id: its picture once it is wild

}  // namespace workshop
