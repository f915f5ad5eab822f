#include "model/game_db.h"

#include "base/numbers.h"
#include "base/paths.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "model/sqlite3_wrapper.h"

namespace {

constexpr char kTable[] =
    "CREATE TABLE IF NOT EXISTS payment ( payid TEXT PRIMARY KEY, productid TEXT, price TEXT, paytype INTEGER DEFAULT "
    "0, coupontype INTEGER DEFAULT 0, couponper INTEGER DEFAULT 0, receipt TEXT );";

std::string text(const CQuery& row, const char* column) {
  const char* value = row[column];
  return value ? value : "";
}
int number(const CQuery& row, const char* column) {
  return scanNumber<int>(text(row, column)).value_or(0);
}

// One short connection. 0, or the library's code of what went wrong.
template <class Work>
int run(const std::string& path, Work work) {
  if (path.empty()) return SQLITE_CANTOPEN;
  try {
    CSQLite3 db(path);
    work(db);
    db.close();
    return SQLITE_OK;
  } catch (const CException& e) {
    engine::logf("payment database: %s", e.message.c_str());
    return e.code;
  }
}

}  // namespace

bool GameDB::init() {
  setResourcePath("resources");
  createFileDB("dvp.db");
  return true;
}

void GameDB::setResourcePath(const std::string& folder) {
  const std::string path = getWritablePath(folder);
  if (folder.empty() || path == folder_ || !createResourcePath(folder)) return;
  folder_ = path;
  engine::files().addSearchPath(path);
}

bool GameDB::isExistResource(const std::string& name) {
  if (name.empty()) return true;
  path_ = folder_.empty() ? "" : getFullPath(folder_, name);  // no folder, no database
  return !path_.empty() && engine::files().exists(path_);
}

bool GameDB::createFileDB(const std::string& name) {
  const auto makeTable = [](CSQLite3& db) { db.exec(kTable); };
  const bool found = isExistResource(name);
  const int result = run(path_, makeTable);
  const bool damaged = result == SQLITE_NOTADB || result == SQLITE_CORRUPT;
  if (!found || !damaged) return result == SQLITE_OK;
  engine::files().removeFile(path_ + "-journal");  // it would be played into the new file
  return engine::files().rename(path_, path_ + ".damaged") && run(path_, makeTable) == SQLITE_OK;
}

void GameDB::deletePayment(const std::string& payId) {
  if (payId.empty()) return;
  const int result =
      run(path_, [&](CSQLite3& db) { CQuery(db, "DELETE FROM payment WHERE payid = ?").bind(payId).read_one_row(); });
  if (result == SQLITE_OK) payments_.erase(payId);
}

bool GameDB::writePayment(const IAPResult& result) {
  newPayment(result);
  return writePayment(result.orderId, result.productId, result.price, result.type, result.couponKind, result.couponPer,
                      result.receipt);
}

bool GameDB::writePayment(const std::string& payId, const std::string& productId, const std::string& price, int payType,
                          int couponType, int couponPercent, const std::string& receipt) {
  return run(path_, [&](CSQLite3& db) {
           CQuery insert(db,
                         "INSERT INTO payment (payid, productid, price, paytype, coupontype, couponper, receipt) "
                         "VALUES (?, ?, ?, ?, ?, ?, ?)");
           insert.bind(payId).bind(productId).bind(price).bind(payType).bind(couponType).bind(couponPercent);
           insert.bind(receipt).read_one_row();
         }) == SQLITE_OK;
}

bool GameDB::writePurchaseInfo(const std::string& payId, int couponType, int couponPercent) {
  return writePayment(payId, "", "", 0, couponType, couponPercent, "");
}

const IAPResult& GameDB::newPayment(const IAPResult& result) {
  IAPResult copy = result;
  copy.purchaseToken.clear();
  copy.resultCode = 0;
  return payments_.emplace(result.orderId, copy).first->second;
}

const IAPResult* GameDB::getIAPResult(const std::string& payId) const {
  const auto found = payments_.find(payId);
  return found != payments_.end() ? &found->second : nullptr;
}

int GameDB::readPayment() {
  payments_.clear();
  run(path_, [this](CSQLite3& db) {
    CQuery row(db, "SELECT * FROM payment ORDER BY payid DESC;");
    while (row.read_one_row()) {
      const std::string payId = text(row, "payid");
      if (payId.empty()) continue;
      payments_[payId] = {.productId = text(row, "productid"),
                          .orderId = payId,
                          .price = text(row, "price"),
                          .receipt = text(row, "receipt"),
                          .type = number(row, "paytype"),
                          .couponKind = number(row, "coupontype"),
                          .couponPer = number(row, "couponper"),
                          .resultCode = 0};
    }
  });
  return static_cast<int>(payments_.size());
}

IAPResult GameDB::readPurchaseInfo(const std::string& payId) {
  IAPResult result;
  run(path_, [&](CSQLite3& db) {
    CQuery row(db, "SELECT * FROM payment WHERE payid = ?");
    row.bind(payId);
    while (row.read_one_row()) {
      result.couponKind = number(row, "coupontype");
      result.couponPer = number(row, "couponper");
      result.resultCode = 1;
    }
  });
  return result;
}

void GameDB::autoPaidPayment() const {
  std::vector<IAPResult> held;
  for (const auto& [payId, result] : payments_) {
    if (!payId.empty()) held.push_back(result);
  }
  if (!held.empty()) engine::raise(kHeldPayments, held);
}
