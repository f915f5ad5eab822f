/*
 * Turns canvases into PNG and WebP bytes, reads PNG back, and packs many frames into one sheet.
 * Cairo keeps colours multiplied by their alpha, so both encoders divide that out again before
 * they store a pixel. The sheet is laid out first, then painted and sent through the same PNG
 * writer. Large PNG files are decoded to a canvas and encoded anew as WebP. Everything happens in
 * memory, with strings as byte buffers.
 */
#include "assetc/image.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <webp/encode.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

namespace art {

namespace {

void word(std::string& out, uint32_t v) {
  // The highest byte goes first, as PNG wants it: 258 becomes 0, 0, 1, 2.
  for (int shift = 24; shift >= 0; shift -= 8) out += static_cast<char>(v >> shift);
}
void chunk(std::string& out, const char* kind, const std::string& data) {
  word(out, static_cast<uint32_t>(data.size()));
  // The checksum covers kind and data but not the length, so its start is marked after the length
  // is written.
  const size_t from = out.size();
  out += kind;
  out += data;
  word(out, static_cast<uint32_t>(
                crc32(0, reinterpret_cast<const Bytef*>(out.data()) + from, static_cast<uInt>(out.size() - from))));
}

// One row, filtered by its left or upper neighbour, whichever leaves the smaller numbers.
void filterRow(const unsigned char* row, const unsigned char* above, int n, int step, std::string& out) {
  thread_local std::string left, up;
  left.resize(n), up.resize(n);
  int64_t leftSum = 0, upSum = 0;
  for (int i = 0; i < n; ++i) {
    // Differences wrap at 256, and the signed view makes them small again: 2 after 254 is -252,
    // stored as 4. The first pixel has no left neighbour and is compared with 0.
    const auto l = static_cast<signed char>(row[i] - (i >= step ? row[i - step] : 0)),
               u = static_cast<signed char>(row[i] - above[i]);
    left[i] = l, up[i] = u;
    leftSum += std::abs(l), upSum += std::abs(u);
  }
  out += leftSum < upSum ? '\1' : '\2';
  out += leftSum < upSum ? left : up;
}

}  // namespace

std::string png(const Canvas& c) {
  // Cairo must finish pending drawing before the pixels are read directly.
  cairo_surface_flush(c.surface());
  const int w = c.width(), h = c.height(), stride = cairo_image_surface_get_stride(c.surface());
  const unsigned char* data = cairo_image_surface_get_data(c.surface());
  // If every pixel is opaque, alpha is left out and a pixel takes three bytes instead of four.
  bool opaque = true;
  for (int y = 0; y < h && opaque; ++y)
    for (int x = 0; x < w; ++x) opaque &= data[static_cast<size_t>(y) * stride + x * 4 + 3] == 255;
  const int step = opaque ? 3 : 4;
  std::string raw;
  raw.reserve(static_cast<size_t>(h) * (w * step + 1));
  std::vector<unsigned char> row(static_cast<size_t>(w) * step), above(row.size());
  for (int y = 0; y < h; ++y) {
    const auto* from = reinterpret_cast<const uint32_t*>(data + static_cast<size_t>(y) * stride);
    for (int x = 0; x < w; ++x) {
      const uint32_t p = from[x], a = p >> 24;
      unsigned char* to = &row[static_cast<size_t>(x) * step];
      const auto plain = [a](uint32_t v) {
        // Undoes the multiplication with rounding: alpha 128 and a stored 64 give (16320 + 64) /
        // 128 = 128. Full alpha needs no change, and zero would divide by zero.
        return static_cast<unsigned char>(a == 255 || a == 0 ? v : std::min(255u, (v * 255 + a / 2) / a));
      };
      to[0] = plain(p >> 16 & 255), to[1] = plain(p >> 8 & 255), to[2] = plain(p & 255);
      if (!opaque) to[3] = static_cast<unsigned char>(a);
    }
    filterRow(row.data(), above.data(), w * step, step, raw);
    // The finished row becomes the upper neighbour without copying. The first row was compared
    // with zeros.
    row.swap(above);
  }
  // The bound is the worst case; compress2 puts the real length into `size`, and the string is cut
  // to it.
  uLongf size = compressBound(raw.size());
  std::string packed(size, 0);
  compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(raw.data()), raw.size(), 5);
  packed.resize(size);
  std::string head;
  word(head, w), word(head, h);
  head += std::string{8, static_cast<char>(opaque ? 2 : 6), 0, 0, 0};
  std::string out("\x89PNG\r\n\x1a\n", 8);
  chunk(out, "IHDR", head), chunk(out, "IDAT", packed), chunk(out, "IEND", "");
  return out;
}

std::unique_ptr<Canvas> readPng(const std::string& bytes) {
  std::string_view left = bytes;
  const auto take = [](void* from, unsigned char* to, unsigned n) {
    auto& rest = *static_cast<std::string_view*>(from);
    // Data that ends too early becomes a read error, which leads to the null result below.
    if (rest.size() < n) return CAIRO_STATUS_READ_ERROR;
    std::memcpy(to, rest.data(), n);
    rest.remove_prefix(n);
    return CAIRO_STATUS_SUCCESS;
  };
  cairo_surface_t* read = cairo_image_surface_create_from_png_stream(take, &left);
  std::unique_ptr<Canvas> c;
  if (cairo_surface_status(read) == CAIRO_STATUS_SUCCESS) {
    c = std::make_unique<Canvas>(cairo_image_surface_get_width(read), cairo_image_surface_get_height(read));
    cairo_set_source_surface(c->cairo(), read, 0, 0);
    cairo_paint(c->cairo());
    // A new source makes the canvas let go of `read`, which can then really be freed.
    cairo_set_source_rgb(c->cairo(), 0, 0, 0);
  }
  cairo_surface_destroy(read);
  return c;
}

static std::string webp(const Canvas& c) {
  WebPConfig config;
  WebPPicture picture;
  if (!WebPConfigInit(&config) || !WebPPictureInit(&picture)) throw std::runtime_error("WebP is of another version");
  config.quality = 90, config.method = 1;
  // use_argb must be set before the allocation, since it decides which buffers are made.
  picture.use_argb = 1, picture.width = c.width(), picture.height = c.height();
  if (!WebPPictureAlloc(&picture)) throw std::bad_alloc();
  cairo_surface_flush(c.surface());
  // Pixels of four bytes leave no gaps between cairo's rows, so one pointer can run through the
  // whole picture. WebP's rows may be longer and need their stride.
  const auto* from = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(c.surface()));
  for (int y = 0; y < c.height(); ++y)
    for (int x = 0; x < c.width(); ++x) {
      const uint32_t p = *from++, a = p >> 24;
      const auto plain = [&](int shift) { return std::min(255u, ((p >> shift & 255) * 255 + a / 2) / a) << shift; };
      picture.argb[y * picture.argb_stride + x] = a == 0 || a == 255 ? p : a << 24 | plain(16) | plain(8) | plain(0);
    }
  std::string out;
  picture.custom_ptr = &out;
  picture.writer = [](const uint8_t* data, size_t size, const WebPPicture* p) {
    static_cast<std::string*>(p->custom_ptr)->append(reinterpret_cast<const char*>(data), size);
    return 1;
  };
  const bool done = WebPEncode(&config, &picture);
  // Freed before the result is checked, so the exception doesn't leak the picture.
  WebPPictureFree(&picture);
  if (!done) throw std::runtime_error("a picture cannot be stored as WebP");
  return out;
}

void shrinkPictures(std::map<std::string, std::string>& files) {
  constexpr size_t kLarge = 30'000;  // bytes
  // New files are collected apart, because the map must not grow while erase_if walks it.
  std::map<std::string, std::string> shrunk;
  std::erase_if(files, [&](const auto& file) {
    const auto& [name, bytes] = file;
    // A file of 29,999 bytes stays PNG, one of 30,000 is converted.
    if (!name.ends_with(".png") || bytes.size() < kLarge) return false;
    shrunk[name.substr(0, name.size() - 3) + "webp"] = webp(*readPng(bytes));
    return true;
  });
  files.merge(shrunk);
}

// Places the frames in rows, tallest first, so that little height is wasted in a row. Only indices
// are sorted; the JSON lists the frames in the order given.
Sheet pack(std::vector<Frame> frames, int width) {
  std::vector<size_t> order(frames.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;
  std::stable_sort(order.begin(), order.end(),
                   [&](size_t a, size_t b) { return frames[a].second->height() > frames[b].second->height(); });
  std::vector<std::pair<int, int>> places(frames.size());
  // `used` starts at 1, and the height below is at least 1, so an empty list still gives a valid
  // picture.
  int x = 0, y = 0, row = 0, used = 1;
  for (const size_t i : order) {
    const Canvas& c = *frames[i].second;
    // At x = 2000 a frame of 60 would end at 2060, beyond 2048, and starts a new row 2 pixels
    // below the last. A frame wider than `width` is still placed at x = 0 and widens the sheet.
    if (x > 0 && x + c.width() > width) x = 0, y += row + 2, row = 0;
    places[i] = {x, y};
    row = std::max(row, c.height()), used = std::max(used, x + c.width());
    x += c.width() + 2;
  }
  Canvas all(used, std::max(1, y + row));
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> json(text);
  json.StartObject(), json.Key("frames"), json.StartObject();
  for (size_t i = 0; i < frames.size(); ++i) {
    const auto& [name, c] = frames[i];
    cairo_set_source_surface(all.cairo(), c->surface(), places[i].first, places[i].second);
    cairo_paint(all.cairo());
    json.Key(name.c_str());
    json.StartArray();
    for (const int v : {places[i].first, places[i].second, c->width(), c->height()}) json.Int(v);
    json.EndArray();
  }
  json.EndObject(), json.EndObject();
  return {text.GetString(), png(all)};
}

}  // namespace art
