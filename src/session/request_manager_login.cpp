// The binary requests: login, keep-alive, keys.
#include "base/times.h"
#include "engine/app/stage.h"
#include "model/game_user.h"
#include "net/game_socket.h"
#include "net/net_crypto.h"
#include "session/request_manager.h"

namespace {

constexpr int kPingNumber = 1234, kKeySize = 16;

// Who logs in, how large his screen is: the middle of both logins.
void putVisit(NetRequest& request) {
  const engine::Size screen = engine::stage().design();
  request.putLongLong(getCurrentTimeyyyyMMddHHmmss());
  request.putInt(player().getBuddyCount());
  request.putInt(static_cast<int>(screen.w));
  request.putInt(static_cast<int>(screen.h));
  request.putInt(1);
}

}  // namespace

RequestManager::Request RequestManager::begin(int protocol) const {
  Request request = GameSocket::getInstance()->getRequest();
  if (request) request->setProtocol(protocol);
  return request;
}

bool RequestManager::send(Request request) const {
  return GameSocket::getInstance()->sendRequest(std::move(request));
}

bool RequestManager::requestNewLogin() {
  Request request = begin(70000);
  if (!request) return false;
  request->putULongLong(player().getUserIdULong());
  request->putInt(storeKind_);
  request->putString(deviceId_);
  request->putString(player().getSessionId());
  request->putString(player().getUserId());
  request->putString(player().getPassword());
  putVisit(*request);
  return send(std::move(request));
}

bool RequestManager::requestLogin() {
  Request request = begin(1100);
  if (!request) return false;
  request->putString(player().getUserId());
  request->putString(player().getPassword());
  putVisit(*request);
  request->putString(player().getSessionId());
  return send(std::move(request));
}

bool RequestManager::requestPing() {
  Request request = loggedIn_ ? begin(1006) : nullptr;
  if (!request) return false;
  request->putInt(kPingNumber);
  return send(std::move(request));
}

bool RequestManager::requestUserInfo() {
  return askForPlayer(1104);
}
bool RequestManager::requestUserFast() {
  return askForPlayer(1102);
}
bool RequestManager::askForPlayer(int protocol) {
  Request request = begin(protocol);
  if (!request) return false;
  request->putString(player().getSessionId());
  request->putULongLong(player().getUserIdULong());
  return send(std::move(request));
}

bool RequestManager::requestPublicKey() {
  Request request = begin(1002);
  if (!request) return false;
  request->putULongLong(player().getUserIdULong());
  request->putLongLong(getTimeSec());
  return send(std::move(request));
}

bool RequestManager::requestCryptoKey() {
  return sendNewKeys(1004,
                     [](NetByteBuffer& keys) { return NetCrypto::getInstance()->encryptRSA(keys.flip().view()); });
}
bool RequestManager::requestCryptoKey2() {
  return sendNewKeys(1008, [](NetByteBuffer& keys) {
    return NetCrypto::getInstance()->encryptRequestCryptoKey(keys) ? std::string(keys.view()) : "";
  });
}

// The request itself still travels under the old keys; everything after it under the new ones.
bool RequestManager::sendNewKeys(int protocol, const std::function<std::string(NetByteBuffer&)>& seal) {
  const std::string key = NetCrypto::generateRandKey(kKeySize), iv = NetCrypto::generateRandKey(kKeySize);
  NetByteBuffer keys;
  for (const std::string& part : {key, iv}) {
    keys.putInt(kKeySize);
    keys.putBytes(part.data(), kKeySize);
  }
  const std::string sealed = seal(keys);
  Request request = sealed.empty() ? nullptr : begin(protocol);
  if (!request) return false;
  request->putInt(static_cast<int>(sealed.size()));
  request->putBytes(sealed.data(), static_cast<int>(sealed.size()));
  request->pack();
  NetCrypto::getInstance()->setAesKey(key, iv);
  return send(std::move(request));
}
