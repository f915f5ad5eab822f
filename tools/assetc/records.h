#pragma once

// Reads the ".art" records below a folder into jobs, one for each output name.
#include <rapidjson/document.h>

#include <memory>
#include <sstream>
#include <string>
#include <vector>

namespace art {

struct Job {
  std::string name;    // below the assets' root, without ending
  std::string record;  // the file it stands in, for messages
  std::shared_ptr<rapidjson::Document> recipe;
  std::string key{};                                                      // its name there
  std::string machine() const { return name.substr(0, name.find('/')); }  // if its first folder is a machine's
  std::string folder() const { return name.substr(0, name.rfind('/') + 1); }
};

bool readJson(rapidjson::Document& d, const std::string& text, std::string& fault);  // comments, trailing commas
rapidjson::Document parseJson(const std::string& text);                              // throws Fault
std::string writeJson(const rapidjson::Value& v);
std::string quote(const std::string& text);  // as a JSON string

// `file` is relative to the assets' root, and so is `folder`, where the names count from if not from the file's own.
// Faults are added as whole lines.
void readRecord(const std::string& file, const std::string& text, std::vector<Job>& jobs,
                std::vector<std::string>& faults, std::string folder = {});
// One job, or one for each name that "card_{1-6}" or "{left,right}_door" stands for.
std::vector<Job> expandName(const std::string& name, const rapidjson::Value& recipe);

std::string complaint(const Job& j, const std::string& why);  // "file: name: line 12: why"

template <class... Parts>
std::string join(const Parts&... parts) {
  std::ostringstream text;
  (text << ... << parts);
  return text.str();
}

}  // namespace art
