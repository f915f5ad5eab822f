// Sheets of named frames. A name that several sheets use answers with the sheet added last.
#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/io/files.h"

namespace engine {

// Null when there is no texture or no memory. The frame holds a counted reference to its texture,
// so the texture lasts at least as long as the frame.
RefPtr<SpriteFrame> SpriteFrame::cut(Texture* t, Rect pixels, std::string name) {
  auto f = RefPtr<SpriteFrame>::adopt(new (std::nothrow) SpriteFrame);
  if (!t || !f) return nullptr;
  f->texture_ = t;
  f->pixels_ = pixels;
  f->name_ = std::move(name);
  return f;
}

// The local reference ends with this function, so an extra one is taken and handed to autorelease;
// that keeps the returned pointer alive for now. Whoever stores the frame needs a reference of
// their own.
SpriteFrame* SpriteFrame::create(Texture* t, Rect pixels, std::string name) {
  const RefPtr<SpriteFrame> f = cut(t, pixels, std::move(name));
  if (!f) return nullptr;
  f->retain();
  f->autorelease();
  return f.get();
}

SpriteFrame* SpriteFrame::create(Texture* whole) {
  return whole ? create(whole, {0, 0, whole->size().w, whole->size().h}, whole->key()) : nullptr;
}

Frames& frames() {
  static auto* all = new Frames;
  return *all;
}

namespace {

// The sheet's picture lies beside it under the same name.
Texture* pictureOf(std::string_view sheet, std::string_view picture) {
  if (!picture.empty()) return textures().load(picture);
  const size_t dot = sheet.rfind('.');
  // "a/b.plist" gives "a/b". In "a.b/c" the last dot belongs to a folder, so the whole name is
  // kept.
  const std::string stem(sheet.substr(0, dot == sheet.npos || sheet.find('/', dot) != sheet.npos ? sheet.size() : dot));
  Texture* t = textures().load(stem + ".png");
  return t ? t : textures().load(stem + ".webp");
}

// The rectangle may touch the border but not cross it: in a picture 64 wide, x 60 with w 4 passes
// and w 5 does not. On a refusal the caller must not use r.
bool readRect(const rapidjson::Value& v, Size within, Rect& r) {
  if (!v.IsArray() || v.Size() != 4) return false;
  for (const auto& number : v.GetArray()) {
    if (!number.IsNumber()) return false;
  }
  r = {v[0].GetFloat(), v[1].GetFloat(), v[2].GetFloat(), v[3].GetFloat()};
  return r.x >= 0 && r.y >= 0 && r.w > 0 && r.h > 0 && r.x + r.w <= within.w && r.y + r.h <= within.h;
}

}  // namespace

// The frame counts the entries that hold it, while its texture counts the frame just once: a frame
// in a sheet and under one alias has 2, its texture 1 for it. Call it while the frame is still
// held, since it touches the frame and its texture.
void Frames::list(SpriteFrame* f, int change) {
  const int before = f->registered_;
  f->registered_ += change;
  if (before == 0) ++f->texture_->registered_;
  if (f->registered_ == 0) --f->texture_->registered_;
}

bool Frames::addSheet(std::string_view sheet, std::string_view picture) {
  if (const auto known = sheets_.find(sheet); known != sheets_.end()) {
    // A known sheet is not read again and the picture argument is ignored. The new stamp alone
    // puts its frames ahead of sheets and aliases added since.
    known->second.added = ++clock_;
    return true;
  }
  const int length = static_cast<int>(sheet.size());
  const rapidjson::Document file = files().dict(sheet);
  const auto entries = file.IsObject() ? file.FindMember("frames") : file.MemberEnd();
  if (!file.IsObject() || entries == file.MemberEnd() || !entries->value.IsObject()) {
    logf("Sheet \"%.*s\" is missing or has no frames", length, sheet.data());
    return false;
  }
  Texture* t = pictureOf(sheet, picture);
  if (!t) {
    logf("Sheet \"%.*s\" has no picture", length, sheet.data());
    return false;
  }
  // Entered only once its picture is there, so a failed call leaves nothing behind and can be
  // repeated. The address of this entry goes into byName_; a std::map does not move its entries,
  // so it stays valid until the sheet is erased.
  Sheet& s = sheets_[std::string(sheet)];
  s.added = ++clock_;
  for (const auto& [key, value] : entries->value.GetObject()) {
    const std::string name(key.GetString(), key.GetStringLength());
    Rect r;
    if (!readRect(value, t->size(), r)) {
      logf("Sheet \"%.*s\": frame \"%s\" lies outside the picture", length, sheet.data(), name.c_str());
      continue;
    }
    RefPtr<SpriteFrame> f = SpriteFrame::cut(t, r, name);
    // A name that stands twice in the file keeps its first frame, and the sheet is listed under
    // that name once.
    if (!s.frames.emplace(name, f).second) continue;
    list(f.get(), 1);
    byName_[name].push_back(&s);
  }
  return true;
}

std::vector<std::string> Frames::names(std::string_view sheet) const {
  std::vector<std::string> all;
  if (const auto found = sheets_.find(sheet); found != sheets_.end()) {
    for (const auto& entry : found->second.frames) all.push_back(entry.first);
  }
  return all;
}

// Stamps begin at 1, so 0 loses to all of them. An alias stamped 5 beats a sheet stamped 3; adding
// that sheet again stamps it 6, and it wins. The list under a name is not sorted by stamp for the
// same reason, hence the full walk.
SpriteFrame* Frames::get(std::string_view name) const {
  int64_t latest = 0;
  SpriteFrame* answer = nullptr;
  if (const auto found = aliases_.find(name); found != aliases_.end()) {
    latest = found->second.added;
    answer = found->second.frame.get();
  }
  if (const auto found = byName_.find(name); found != byName_.end()) {
    for (const Sheet* s : found->second) {
      if (s->added <= latest) continue;
      latest = s->added;
      // Needs no check: a sheet is listed under a name only while it holds a frame of that name.
      answer = s->frames.find(name)->second.get();
    }
  }
  return answer;
}

SpriteFrame* Frames::get(std::string_view sheet, std::string_view name) const {
  const auto found = sheets_.find(sheet);
  if (found == sheets_.end()) return nullptr;
  const auto frame = found->second.frames.find(name);
  return frame == found->second.frames.end() ? nullptr : frame->second.get();
}

void Frames::alias(std::string name, SpriteFrame* f) {
  if (!f) return;
  list(f, 1);  // first: it may be the frame that stands there already
  Alias& a = aliases_[std::move(name)];
  // The old frame is uncounted while the alias still holds it, because the assignment below may
  // free it.
  if (a.frame) list(a.frame.get(), -1);
  a = {f, ++clock_};
}

void Frames::removeSheet(std::string_view sheet) {
  const auto found = sheets_.find(sheet);
  if (found == sheets_.end()) return;
  const Sheet& s = found->second;
  for (const auto& [name, frame] : s.frames) {
    const auto entry = byName_.find(name);
    std::erase(entry->second, &s);
    if (entry->second.empty()) byName_.erase(entry);
    list(frame.get(), -1);
  }
  // Last, because the loop works with names, frames and the sheet's address, which all live in
  // this entry.
  sheets_.erase(found);
}

// Sheets stay until they are removed; a second name goes when its sheet has gone and nobody shows the frame.
void Frames::dropUnused() {
  std::map<const SpriteFrame*, int> names;
  for (const auto& entry : aliases_) ++names[entry.second.frame.get()];
  std::erase_if(aliases_, [&](const auto& entry) {
    SpriteFrame* f = entry.second.frame.get();
    // True when aliases alone hold the frame. With two aliases and no other holder all three
    // numbers are 2; the first alias goes, all fall to 1, and the second goes too. That is why
    // names[f] is lowered along with the list count.
    const bool unused = f->registered_ == names[f] && f->refCount() == names[f];
    if (!unused) return false;
    --names[f];
    list(f, -1);
    return true;
  });
}

void Frames::markUsed(int round) const {
  const auto mark = [round](const SpriteFrame* f) {
    // More references than list entries means that somebody outside holds the frame, so its
    // texture is in use this round.
    if (f->refCount() > f->registered_) f->texture_->usedRound_ = round;
  };
  for (const auto& sheet : sheets_) {
    for (const auto& entry : sheet.second.frames) mark(entry.second.get());
  }
  for (const auto& entry : aliases_) mark(entry.second.frame.get());
}

SpriteFrame* pictureFrame(std::string_view picture) {
  if (picture.empty()) return nullptr;
  if (SpriteFrame* f = frames().get(picture)) return f;
  // This frame is not registered: each call for a plain file makes a new one over the cached
  // texture.
  return SpriteFrame::create(textures().load(picture));
}

}  // namespace engine
