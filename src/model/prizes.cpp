#include "model/prizes.h"

#include <cstdlib>

#include "base/json.h"
#include "base/json_crypto.h"

namespace {

Prizes read() {
  Prizes all;
  jsonw::Document file;
  JsonCrypto::getInstance()->readJsonFile("data/prizes", file);
  if (const jsonw::Value* wheel = jsonw::getArray(file, "wheel"))
    for (const jsonw::Value& pay : wheel->GetArray()) all.wheel.push_back(pay.GetInt64());
  if (const jsonw::Value* second = jsonw::getObject(file, "second"))
    for (const auto& run : second->GetObject()) all.second[std::atoi(run.name.GetString())] = run.value.GetInt64();
  if (const jsonw::Value* cards = jsonw::getArray(file, "scratch"))
    for (const jsonw::Value& one : cards->GetArray()) {
      Prizes::Card& card = all.scratch.emplace_back();
      card.gem = jsonw::GetInt(one, "gem");
      for (const jsonw::Value& pay : jsonw::getArray(one, "pay")->GetArray()) card.pay.push_back(pay.GetUint64());
    }
  return all;
}

}  // namespace

const Prizes& Prizes::all() {
  static const Prizes prizes = read();
  return prizes;
}
