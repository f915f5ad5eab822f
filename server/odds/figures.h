#pragma once

// One object of an odds file or of the server's rules, read with types. Whatever is missing or wrong throws
// std::invalid_argument with the path of the member; so does, in the end, a member that nobody has asked for.
#include <optional>
#include <set>

#include "base/json.h"
#include "server/odds/rules.h"

namespace odds {

class Figures {
 public:
  // What all objects of one file share.
  struct Reading {
    MachineFile& machine;  // as far as it has been read
    std::set<const jsonw::Value*> asked{};
  };
  Figures(const jsonw::Value* object, std::string path, Reading& reading)
      : object_(object), path_(std::move(path)), reading_(&reading) {}

  const MachineFile& machine() const { return reading_->machine; }
  bool has(std::string_view name) const { return value(name); }
  std::vector<std::string> names() const;

  int64_t number(std::string_view name) const;                  // whole; needed
  int64_t atLeast(std::string_view name, int64_t least) const;  // needed too
  int64_t number(std::string_view name, int64_t otherwise) const;
  int64_t count(std::string_view name, int64_t otherwise = 0) const;  // not below 0
  double real(std::string_view name, double otherwise = 0) const;     // not below 0
  bool flag(std::string_view name, bool otherwise = false) const;
  std::string text(std::string_view name, std::string_view otherwise = "") const;
  std::string neededText(std::string_view name) const;                                     // not empty
  std::string word(std::string_view name, const std::vector<std::string>& allowed) const;  // the first when missing

  // Lists are empty when the member is missing; one number counts as a list of one.
  Numbers numbers(std::string_view name) const;
  Numbers neededNumbers(std::string_view name, size_t size = 0) const;  // so many; 0: any, but not none
  std::vector<Numbers> lists(std::string_view name) const;
  Numbers weights(std::string_view name, size_t size) const;  // all alike when missing
  Symbols symbols(std::string_view name) const;               // ids, or one of "wild", "scatter" and "bonus"
  Symbol symbol(std::string_view name) const;                 // needed
  Symbol symbolNamed(const std::string& name) const;          // of a member whose name is an id
  Cells area(std::string_view reels = "reels", std::string_view cells = "cells") const;  // without both: the window
  Strips strips(std::string_view name) const;

  Figures object(std::string_view name) const;
  std::vector<Figures> objects(std::string_view name) const;
  std::vector<Figures> neededObjects(std::string_view name, size_t size = 0) const;
  const jsonw::Value* value(std::string_view name) const;

  int meter(MachineFile::Meter meter) const;  // gives the machine a meter; the number is for `Turn::meter`

  [[noreturn]] void fail(std::string_view name, const std::string& why) const;
  void refuseUnasked() const;

 private:
  void needSize(std::string_view name, size_t has, size_t size) const;
  std::string pathOf(std::string_view name) const;
  Numbers numbersOf(const jsonw::Value& v, std::string_view name) const;

  const jsonw::Value* object_;  // null: missing, and so are its members
  std::string path_;
  Reading* reading_;
};

}  // namespace odds
