// The pictures that are loaded, by name, and the thread that loads some of them ahead.
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <mutex>
#include <thread>

#include "engine/app/app.h"
#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/pixels.h"
#include "engine/io/files.h"

namespace engine {
namespace {

struct Job {
  std::string file;
  std::function<bool()> wanted;                                              // asked on the worker
  std::function<void(std::shared_ptr<SDL_Surface>, std::string path)> done;  // on the main thread
  std::shared_ptr<Pending> pending;
};

class Worker {
 public:
  Worker() : thread_([this](const std::stop_token& stop) { work(stop); }) {}

  void give(Job j) {
    std::lock_guard hold(lock_);
    jobs_.push_back(std::move(j));
    more_.notify_one();
  }

 private:
  void work(const std::stop_token& stop) {
    std::unique_lock hold(lock_);
    while (more_.wait(hold, stop, [this] { return !jobs_.empty(); })) {
      Job j = std::move(jobs_.front());
      jobs_.pop_front();
      hold.unlock();
      run(std::move(j));
      hold.lock();
    }
  }

  static void run(Job j) {
    std::shared_ptr<SDL_Surface> pixels;
    std::string path;
    if (j.wanted()) {
      path = files().find(j.file);
      if (const auto bytes = files().read(path)) pixels = decodePicture(*bytes);
    }
    // What the job holds may be nodes: it must end on the main thread.
    auto rest = std::make_shared<Job>(std::move(j));
    onMain([rest = std::move(rest), pixels = std::move(pixels), path = std::move(path)] {
      auto done = std::exchange(rest->done, nullptr);
      rest->pending = nullptr;
      done(pixels, path);
    });
  }

  std::mutex lock_;
  std::condition_variable_any more_;
  std::deque<Job> jobs_;
  std::jthread thread_;  // last: it uses the others
};

// Files that are no pictures: complained about once, and not tried again until they change.
class BadFiles {
 public:
  bool has(const std::string& path) const {
    const auto known = all_.find(path);
    return known != all_.end() && known->second == stamp(path);
  }
  void add(const std::string& path) { all_[path] = stamp(path); }

 private:
  using Stamp = std::pair<int64_t, uintmax_t>;  // time and size
  static Stamp stamp(const std::string& path) {
    std::error_code none;
    return {files().modified(path), std::filesystem::file_size(path, none)};
  }
  std::map<std::string, Stamp> all_;
};

}  // namespace

Textures& textures() {
  static auto* all = new Textures;  // never destroyed: pictures may outlive it else
  return *all;
}

Texture* Textures::get(std::string_view key) const {
  const auto found = all_.find(key);
  return found == all_.end() ? nullptr : found->second.get();
}

Texture* Textures::load(std::string_view file) {
  if (Texture* t = get(file)) return t;
  static auto* bad = new BadFiles;
  const std::string path = files().find(file);
  if (path.empty() || files().isFolder(path) || bad->has(path)) return nullptr;
  auto t = Texture::fromFile(std::string(file), path);
  if (!t) {
    bad->add(path);
    logf("Picture \"%.*s\" cannot be read", static_cast<int>(file.size()), file.data());
    return nullptr;
  }
  return (all_[std::string(file)] = std::move(t)).get();
}

Texture* Textures::add(std::string key, std::string_view bytes) {
  auto t = Texture::fromSurface(key, decodePicture(bytes).release());
  if (!t) {
    logf("Picture \"%s\" cannot be read from memory", key.c_str());
    return nullptr;
  }
  return (all_[std::move(key)] = std::move(t)).get();
}

void Textures::loadAsync(std::string file, std::function<void(Texture*)> done) {
  static Worker worker;
  const int round = asyncRound_;
  const bool known = get(file);
  auto wanted = [this, round, known] { return !known && round == asyncRound_; };
  auto finish = [this, round, file, done = std::move(done)](const std::shared_ptr<SDL_Surface>& pixels,
                                                            const std::string& path) {
    if (round != asyncRound_) return;
    if (pixels && !get(file)) {
      SDL_Surface* own = pixels.get();
      ++own->refcount;
      auto t = Texture::fromSurface(file, own);
      t->file_ = path;
      all_[file] = std::move(t);
    }
    done(load(file));
  };
  worker.give({std::move(file), std::move(wanted), std::move(finish), std::make_shared<Pending>()});
}

void Textures::cancelAsync() {
  ++asyncRound_;
}

void Textures::remove(std::string_view key) {
  const auto found = all_.find(key);
  if (found != all_.end()) all_.erase(found);
}

// A picture counts as used when a frame of it is held outside the lists, or the picture itself is.
void Textures::dropUnused() {
  frames().markUsed(++usedRound_);
  for (auto at = all_.begin(); at != all_.end();) {
    Texture& t = *at->second;
    if (t.usedRound_ == usedRound_ || t.refCount() > 1 + t.registered_) {
      ++at;
    } else if (t.registered_ == 0) {
      at = all_.erase(at);
    } else {
      if (!t.file_.empty()) t.dropPixels();
      ++at;
    }
  }
}

void Textures::setDevice(SDL_Renderer* r) {
  device_ = r;
  ++deviceNumber_;
}

}  // namespace engine
