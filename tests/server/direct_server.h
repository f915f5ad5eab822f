#pragma once

// A server without ports or waiting: the requests of one player go straight in.
#include <gtest/gtest.h>

#include <map>
#include <string>

#include "tests/server/small_world.h"

class DirectServer : public testing::Test {
 protected:
  SmallWorld world;
  server::GameServer server{world.setup()};
  std::string id;  // of the player who asks

  void SetUp() override { id = signIn("phone"); }

  std::string signIn(const std::string& device) {
    const jsonw::Document answer = web("/DVMobile.php", object({{"kind", 2}, {"device_id", device}}));
    return jsonw::GetString((*jsonw::getArray(jsonw::getObject(answer, "profile"), "jsonUser"))[0], "userid");
  }
  jsonw::Document web(const std::string& path, Json request) {
    server::WebRequest r{"POST", "/quillora" + path, {}, signedForm(request.add("userid", id), world.config)};
    return webAnswer(server.web(r).body);
  }
  jsonw::Document control(const std::string& what, std::map<std::string, std::string> query = {}) {
    query["user"] = id;
    return parsed(server.web({"GET", "/control/" + what, query, ""}).body);
  }
  int64_t coins() { return jsonw::GetInt64(control("state"), "coin"); }
};
