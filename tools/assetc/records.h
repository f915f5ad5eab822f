#pragma once

// Reads the ".art" records below a folder into jobs, one for each output name.
#include <rapidjson/document.h>

#include <memory>
#include <string>
#include <vector>

namespace art {

struct Job {
  std::string name;    // below the assets' root, without ending
  std::string record;  // the file it stands in, for messages
  std::shared_ptr<rapidjson::Document> recipe;
  std::string folder() const { return name.substr(0, name.rfind('/') + 1); }
};

bool readJson(rapidjson::Document& d, const std::string& text, std::string& fault);  // comments, trailing commas
// `file` is relative to the assets' root. Faults are added as whole lines.
void readRecord(const std::string& file, const std::string& text, std::vector<Job>& jobs,
                std::vector<std::string>& faults);
std::string writeJson(const rapidjson::Value& v);

}  // namespace art
