#pragma once

// The questions to the web server, one row each, by topic in requests/. Its members are words, in the order in
// which they are sent:
//
//   ts           what the game knows by itself, see web_facts.h; left out while it is not known
//   proto=login  this text
//   kind:2       this number
//   fbid?        the builder's next argument
//   code         the signature of the data form
//   userid!      with "!" behind it: nothing is sent while it is missing or empty
//
// The data form signs the values of the members it names, one behind the other; there "?" is a further argument, and
// any other word stands for itself.
#include <string_view>

struct WebRow {
  enum Form { Signed, OldWay, Data };

  const char* path;
  const char* tag;  // of the answer's event, unless the caller names one
  Form form;
  const char* members;
  const char* signs = "";
};
