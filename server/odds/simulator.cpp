/*
 * Turns the command words into an Order, picks the machine folders that it names and runs each in
 * turn: load, retune if asked, simulate, print. Retuning writes new pays into the odds file and
 * loads it again, so the figures printed are those of the new pays. run hands back an error text,
 * empty when all went well; runSimulator prints it and goes on with the next machine. The exit
 * status is 2 for words it cannot read, 1 if no machine was found or one failed, else 0.
 */
#include "server/odds/simulator.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

#include "server/odds/mechanic.h"
#include "server/odds/simulation.h"

namespace odds {
namespace {

constexpr const char* kUsage =
    "--simulate, --table or --tune, then KIND, FOLDER or all, then [SPINS] [--threads N] [--bet N] [--line N] [--seed "
    "N] "
    "[--target PERCENT]";

struct Order {
  std::string which;
  bool tune = false, table = false;
  // hardware_concurrency may give 0 where it cannot tell; simulate then works on the calling
  // thread alone.
  Simulation how{.spins = 5000000, .threads = static_cast<int>(std::thread::hardware_concurrency())};
  double target = 0.94;
};

std::optional<Order> orderOf(const std::vector<std::string>& words) {
  if (words.size() < 2) return std::nullopt;
  Order o{words[1], words[0] == "--tune", words[0] == "--table"};
  // Read before the options, so that --threads has the last word. Text that is no number gives 0,
  // which also means one thread.
  if (const char* limit = std::getenv("QUILLORA_THREADS")) o.how.threads = std::atoi(limit);
  for (size_t i = 2; i < words.size(); ++i) {
    // An option moves i on to its value; a missing value reads as 0 and is refused below.
    const std::string option = words[i].starts_with("--") ? words[i++] : "";
    const double n = i < words.size() ? std::atof(words[i].c_str()) : 0;
    // Put as a negation so that NaN is refused too. The upper bound keeps n within int64_t.
    if (!(n >= 1 && n < 1e12)) return std::nullopt;
    if (option.empty()) {
      o.how.spins = static_cast<int64_t>(n);
    } else if (option == "--threads") {
      // Capped before the cast, since n may be far beyond what an int holds.
      o.how.threads = static_cast<int>(std::min(n, 256.0));
    } else if (option == "--bet") {
      o.how.bet = static_cast<int64_t>(n);
    } else if (option == "--line") {
      o.how.line = static_cast<int>(std::min(n, 1e6));
    } else if (option == "--seed") {
      o.how.seed = static_cast<uint64_t>(n);
    } else if (option == "--target") {
      // 94 becomes 0.94; a target written as 0.94 was refused above, being less than 1.
      o.target = n / 100;
    } else {
      return std::nullopt;
    }
  }
  return o;
}

// A file that cannot be opened gives an empty text.
std::string textOf(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// 8000 times in 1000000 spins give 125; 0 stands for never.
double oneIn(const Tally& t, double times) {
  return times > 0 ? t.wins.count / times : 0;
}

void printShare(const Tally& t, const std::string& name, const Tally::Share& share) {
  std::printf("  %-12s %6.2f %%   ", name.c_str(), 100 * share.bets / t.wins.count);
  share.times > 0 ? std::printf("1 in %.1f\n", oneIn(t, share.times)) : std::printf("never\n");
}

void printReport(const MachineFile& m, const Tally& t, double target) {
  std::printf("payback %.2f %%\nerror %.2f points\n", 100 * t.payback(), 100 * t.wins.error());
  printShare(t, "lines", t.lines);
  printShare(t, "series", t.series);
  for (size_t i = 0; i < t.mechanics.size(); ++i) {
    // The tally keeps the mechanics in the order of the rules, so one index serves both.
    const Mechanic& mechanic = *m.rules().mechanics[i];
    if (!mechanic.results.empty()) printShare(t, mechanic.name, t.mechanics[i]);
  }
  if (!m.jackpots.empty()) printShare(t, "all jackpots", t.jackpots);
  for (const auto& [choice, worth] : t.choices) {
    std::printf("choice %d is worth %.2f bets, error %.2f\n", choice, worth.value(), worth.error());
  }
  std::printf("hit rate %.2f %%, lucky wins 1 in %.0f, big wins 1 in %.0f\nspread %.1f bets, largest win %.0f bets\n",
              100 * t.hits / t.wins.count, oneIn(t, t.luckyWins), oneIn(t, t.bigWins), t.wins.spread(), t.largest);
  if (const auto exact = exactWorth(m, m.rules().strips)) {
    std::printf("lines and scatters of a paid spin without mechanics: exactly %.2f %%\n", 100 * exact->bets);
  }
  if (t.byPayTable() > 0) {
    // Only the part paid by the table is scaled: a payback of 0.90, with 0.50 of it from the
    // table, needs 1 + 0.04 / 0.50 = 1.08 to reach 0.94.
    std::printf("pays times %.3f reach %.1f %%\n", 1 + (target - t.payback()) / t.byPayTable(), 100 * target);
  }
}

std::string rate(const Tally& t, double times) {
  return times > 0 ? "1 in " + std::to_string(std::lround(oneIn(t, times))) : "none";
}

double featureTimes(const Tally& t) {  // of the mechanic that acts most often
  double times = 0;
  for (const Tally::Share& share : t.mechanics) times = std::max(times, share.times);
  return times;
}

void printRow(const MachineFolder& folder, const Tally& t) {
  std::printf("%3d %-16s payback %6.2f %%  error %.2f  hits %4.1f %%  series %-10s feature %-13s spread %.1f\n",
              folder.kind, folder.name.c_str(), 100 * t.payback(), 100 * t.wins.error(), 100 * t.hits / t.wins.count,
              rate(t, t.series.times).c_str(), rate(t, featureTimes(t)).c_str(), t.wins.spread());
}

constexpr const char* kTableHead = R"(# The machines

Made by `build/play/server/quillora-server --table all > docs/machine-table.md`.
Rates count paid spins at the lowest bet.

| kind | machine | feature | payback | wins | free spins |
|--:|---|---|--:|--:|--:|
)";

void printTableRow(const MachineFolder& folder, const Tally& t) {
  std::printf("| %d | [%s](../machines/%s) | %s | %.1f %% | %.0f %% | %s |\n", folder.kind, folder.title.c_str(),
              folder.name.c_str(), folder.feature.c_str(), 100 * t.payback(), 100 * t.hits / t.wins.count,
              rate(t, t.series.times).c_str());
}

// Puts the new table where the old one stands and leaves the rest of the file as it is written.
bool rewritePays(const std::string& file, const std::string& pays) {
  std::string text = textOf(file);
  // Looks for the first "pay" whose value is an object. With empty pays the loop never starts and
  // the file stays as it is.
  for (size_t at = text.find("\"pay\""); at != text.npos && !pays.empty(); at = text.find("\"pay\"", at + 1)) {
    if (text[text.find_first_not_of(": \t\r\n", at + 5)] != '{') continue;
    // Replaces from the key to the first closing brace, so the old table must hold no inner
    // object; pays brings its own key.
    text.replace(at, text.find('}', at) + 1 - at, pays);
    // The flush makes a failed write show in the stream's state before that is turned into the
    // result.
    return static_cast<bool>(std::ofstream(file, std::ios::binary) << text << std::flush);
  }
  return false;
}

// Gives what went wrong.
std::string run(const MachineFolder& folder, const Order& o) {
  std::string why;
  auto machine = folder.load(why);
  if (machine && o.tune) {
    const std::string pays = tunedPays(*machine, simulate(*machine, o.how), o.target);
    if (!rewritePays(folder.oddsFile(), pays)) return folder.oddsFile() + ": no pays reach the target; see --simulate";
    machine = folder.load(why);
  }
  // Catches a failed first load as well as a failed reload.
  if (!machine) return why;
  // Simulated anew even after tuning, since the first tally belongs to the old pays.
  const Tally tally = simulate(*machine, o.how);
  if (o.table) {
    printTableRow(folder, tally);
  } else if (o.which == "all") {
    printRow(folder, tally);
  } else {
    printReport(*machine, tally, o.target);
  }
  return {};
}

}  // namespace

std::shared_ptr<const MachineFile> MachineFolder::load(std::string& why) const {
  return MachineFile::load(kind, path + "/assets/model.json", oddsFile(), why);
}

std::vector<MachineFolder> machineFolders(const std::string& home) {
  std::vector<MachineFolder> all;
  for (const auto& entry : std::filesystem::directory_iterator(home + "/machines")) {
    MachineFolder folder{entry.path().filename(), entry.path()};
    if (!entry.is_directory() || !std::filesystem::exists(folder.oddsFile())) continue;
    jsonw::Document record;
    jsonw::parse(record, textOf(folder.path + "/machine.json"));
    folder.kind = jsonw::GetInt(record, "kind");
    folder.title = jsonw::GetString(record, "title");
    folder.feature = jsonw::GetString(record, "feature");
    all.push_back(folder);
  }
  // A directory is listed in no fixed order.
  std::ranges::sort(all, {}, &MachineFolder::kind);
  return all;
}

int runSimulator(const std::string& home, const std::vector<std::string>& words) {
  const std::optional<Order> order = orderOf(words);
  if (!order) return std::fprintf(stderr, "usage: %s\n", kUsage), 2;
  if (order->table) std::fputs(kTableHead, stdout);
  int found = 0, faulty = 0;
  for (const MachineFolder& folder : machineFolders(home)) {
    if (order->which != "all" && order->which != folder.name && order->which != std::to_string(folder.kind)) continue;
    ++found;
    if (const std::string why = run(folder, *order); !why.empty()) ++faulty, std::fprintf(stderr, "%s\n", why.c_str());
  }
  if (found == 0) std::fprintf(stderr, "no machine %s\n", order->which.c_str());
  return found == 0 || faulty > 0;
}

}  // namespace odds
