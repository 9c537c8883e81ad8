// Turns the drawings under content/art into atlas pages that the game maps and uploads as they are.
//
//   plok_atlas ART OUT              draws what changed, packs each group (a folder of ART), writes OUT/GROUP.atlas
//   plok_atlas ART OUT --look DIR   also writes one picture a drawing to DIR, to be looked at
//
// A drawing is an SVG file, 128 of its pixels to one unit of the game. Each <svg id="NAME" x y width height>
// directly below its root is a sprite; a drawing without any is one sprite itself, named after its file. More
// can be said in attributes that SVG viewers ignore:
//   root:    data-zoom="0.5"         drawn at half the resolution
//            data-colours="Red Blue" drawn once a colour with colours/Red.css…; "Colour" in names becomes
//            "Red"…
//   sprite:  data-slice="l b r t"    margins that a sliced image keeps, in the drawing's pixels
//            data-pivot="0.5 0"      from the lower left, 0 … 1
// A table ART/NAME.sheet gives sprites fixed positions ("24 coin"), for sheets that the game reads by number.
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <mutex>
#include <pugixml.hpp>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

extern char** environ;
namespace fs = std::filesystem;

namespace {

constexpr int PagePixels = 2048, Border = 2;
constexpr float PixelsPerUnit = 128;
// Part of every key: raise it when the same drawing would now give other pixels or another file.
constexpr char Version[] = "atlas 2";

struct Mistake : std::runtime_error {
  using runtime_error::runtime_error;
};

struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint8_t> bytes;  // red, green, blue, alpha; premultiplied
};

struct Frame {  // one sprite in a drawing; lengths in the picture's pixels
  std::string name, place;
  int x = 0, y = 0, width = 0, height = 0;
  float pivotX = 0.5f, pivotY = 0.5f;
  float slice[4] = {};
};

struct Drawing {  // one file in one colour
  fs::path file, colours;
  float zoom = 1;
  std::string key;
  std::vector<Frame> frames;
  Pixels pixels;
};

std::string Read(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) throw Mistake(file.string() + ": can't be read");
  return {std::istreambuf_iterator<char>(in), {}};
}

// Another build may run beside this one: files appear whole or not at all.
void Write(const fs::path& file, std::string_view bytes) {
  fs::path draft = file;
  draft += "." + std::to_string(getpid());
  std::ofstream out(draft, std::ios::binary);
  out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  out.close();
  if (!out) throw Mistake(file.string() + ": can't be written");
  fs::rename(draft, file);
}

std::string Key(std::string_view text) {
  std::uint64_t hash = 14695981039346656037u;
  for (unsigned char c : text) hash = (hash ^ c) * 1099511628211u;
  char hex[17];
  std::snprintf(hex, sizeof hex, "%016llx", static_cast<unsigned long long>(hash));
  return hex;
}

std::vector<std::string> Words(const char* text) {
  std::istringstream in(text);
  return {std::istream_iterator<std::string>(in), {}};
}

// ---- reading a drawing

std::string Place(const fs::path& file, const std::string& text, std::ptrdiff_t offset) {
  auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, static_cast<std::ptrdiff_t>(text.size()));
  return file.string() + ":" + std::to_string(1 + std::count(text.begin(), end, '\n'));
}

int WholePixels(const pugi::xml_node& node, const char* attribute, float zoom, const std::string& place) {
  float pixels = node.attribute(attribute).as_float() * zoom;
  if (pixels != std::floor(pixels)) throw Mistake(place + ": " + attribute + " is no whole number of pixels");
  return static_cast<int>(pixels);
}

Frame ReadFrame(const pugi::xml_node& node, std::string name, float zoom, const std::string& place) {
  Frame frame{.name = std::move(name), .place = place};
  frame.x = WholePixels(node, "x", zoom, place);
  frame.y = WholePixels(node, "y", zoom, place);
  frame.width = WholePixels(node, "width", zoom, place);
  frame.height = WholePixels(node, "height", zoom, place);
  if (frame.width < 1 || frame.height < 1)
    throw Mistake(place + ": " + frame.name + " needs width and height");
  if (std::max(frame.width, frame.height) > PagePixels - 2 * Border)
    throw Mistake(place + ": " + frame.name + " is larger than a page");
  if (auto pivot = Words(node.attribute("data-pivot").value()); !pivot.empty()) {
    if (pivot.size() != 2) throw Mistake(place + ": data-pivot needs 2 numbers");
    frame.pivotX = std::strtof(pivot[0].c_str(), nullptr);
    frame.pivotY = std::strtof(pivot[1].c_str(), nullptr);
  }
  if (auto slice = Words(node.attribute("data-slice").value()); !slice.empty()) {
    if (slice.size() != 4) throw Mistake(place + ": data-slice needs 4 numbers: left, bottom, right, top");
    for (int i = 0; i < 4; ++i) frame.slice[i] = std::strtof(slice[i].c_str(), nullptr) * zoom;
  }
  return frame;
}

std::vector<Drawing> ReadDrawing(const fs::path& art, const fs::path& file) {
  std::string text = Read(file);
  pugi::xml_document xml;
  if (auto read = xml.load_buffer(text.data(), text.size()); !read)
    throw Mistake(Place(file, text, read.offset) + ": " + read.description());
  pugi::xml_node root = xml.child("svg");
  if (!root) throw Mistake(file.string() + ": has no <svg>");

  Drawing drawing;
  drawing.file = file;
  drawing.zoom = root.attribute("data-zoom").as_float(1);
  for (auto node : root.children("svg")) {
    std::string place = Place(file, text, node.offset_debug());
    if (!node.attribute("id")) throw Mistake(place + ": a sprite needs an id");
    drawing.frames.push_back(ReadFrame(node, node.attribute("id").value(), drawing.zoom, place));
  }
  if (drawing.frames.empty())
    drawing.frames.push_back(
        ReadFrame(root, file.stem(), drawing.zoom, Place(file, text, root.offset_debug())));

  std::vector<std::string> colours = Words(root.attribute("data-colours").value());
  const std::string content = Version + file.filename().string() + text;
  if (colours.empty()) {
    drawing.key = Key(content);
    return {drawing};
  }
  std::vector<Drawing> all;
  for (const std::string& colour : colours) {
    Drawing& one = all.emplace_back(drawing);
    one.colours = art / "colours" / (colour + ".css");
    one.key = Key(content + Read(one.colours));
    for (Frame& frame : one.frames) {
      auto at = frame.name.find("Colour");
      if (at == std::string::npos)
        throw Mistake(frame.place + ": " + frame.name + " needs \"Colour\" in its name");
      frame.name.replace(at, 6, colour);
    }
  }
  return all;
}

// ---- drawing

void Convert(const Drawing& drawing, const fs::path& png) {
  std::vector<std::string> words{
      "rsvg-convert", "--unlimited", "--zoom", std::to_string(drawing.zoom), "--output", png};
  if (!drawing.colours.empty()) words.insert(words.end(), {"--stylesheet", drawing.colours});
  words.push_back(drawing.file);
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t child;
  int status = -1;
  if (posix_spawnp(&child, "rsvg-convert", nullptr, nullptr, arguments.data(), environ) != 0)
    throw Mistake("rsvg-convert is missing: install librsvg2-bin");
  if (waitpid(child, &status, 0) != child || status != 0)
    throw Mistake(drawing.file.string() + ": can't be drawn");
}

bool Load(const fs::path& png, Pixels& to) {
  int width, height, channels;
  stbi_uc* data = stbi_load(png.c_str(), &width, &height, &channels, 4);
  if (!data) return false;
  to = {width, height, {data, data + std::size_t(4) * width * height}};
  stbi_image_free(data);
  for (std::size_t i = 0; i < to.bytes.size(); i += 4)
    for (int c = 0; c < 3; ++c)
      to.bytes[i + c] = static_cast<std::uint8_t>((to.bytes[i + c] * to.bytes[i + 3] + 127) / 255);
  return true;
}

void Draw(Drawing& drawing, const fs::path& cache) {
  fs::path png = cache / (drawing.key + ".png");
  if (!Load(png, drawing.pixels)) {
    fs::path draft = cache / (drawing.key + "." + std::to_string(getpid()) + ".png");
    Convert(drawing, draft);
    fs::rename(draft, png);
    if (!Load(png, drawing.pixels)) throw Mistake(png.string() + ": can't be read");
  }
  for (const Frame& f : drawing.frames)
    if (f.x < 0 || f.y < 0 || f.x + f.width > drawing.pixels.width || f.y + f.height > drawing.pixels.height)
      throw Mistake(f.place + ": " + f.name + " reaches beyond the drawing");
}

// Runs `work` for each of `count` on all cores; the first mistake ends it.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
  std::atomic<std::size_t> next = 0;
  std::exception_ptr mistake;
  std::mutex guard;
  std::vector<std::thread> threads(
      std::min<std::size_t>(count, std::max(1u, std::thread::hardware_concurrency())));
  for (auto& thread : threads)
    thread = std::thread([&] {
      for (std::size_t i; (i = next++) < count;) try {
          work(i);
        } catch (...) {
          std::lock_guard lock(guard);
          if (!mistake) mistake = std::current_exception();
          next = count;
        }
    });
  for (auto& thread : threads) thread.join();
  if (mistake) std::rethrow_exception(mistake);
}

// ---- packing

struct Placed {
  const Drawing* drawing;
  const Frame* frame;
  int page = -1, x = 0, y = 0;
};

// Fills page after page; the last one is as small as it can be.
std::vector<std::pair<int, int>> Pack(std::vector<Placed>& all) {
  std::vector<std::pair<int, int>> pages;
  std::vector<stbrp_rect> open;
  for (std::size_t i = 0; i < all.size(); ++i)
    open.push_back({int(i), all[i].frame->width + 2 * Border, all[i].frame->height + 2 * Border, 0, 0, 0});
  while (!open.empty()) {
    std::vector<stbrp_rect> best;
    int bestWidth = 0, bestHeight = 0;
    for (int width = PagePixels; width >= 256; width -= 256) {
      stbrp_context context;
      std::vector<stbrp_node> nodes(width);
      std::vector<stbrp_rect> tried = open;
      stbrp_init_target(&context, width, PagePixels, nodes.data(), width);
      if (!stbrp_pack_rects(&context, tried.data(), int(tried.size())) && !best.empty()) continue;
      int height = 0;
      for (const stbrp_rect& r : tried)
        if (r.was_packed) height = std::max(height, r.y + r.h);
      if (best.empty() || width * height < bestWidth * bestHeight) {
        best = tried;
        bestWidth = width;
        bestHeight = height;
      }
    }
    for (const stbrp_rect& r : best)
      if (r.was_packed) {
        all[r.id].page = int(pages.size());
        all[r.id].x = r.x + Border;
        all[r.id].y = r.y + Border;
      }
    open.clear();
    for (const stbrp_rect& r : best)
      if (!r.was_packed) open.push_back(r);
    pages.emplace_back(bestWidth, bestHeight);
  }
  return pages;
}

// The border repeats the sprite's outermost pixels, so that filtering at its edge finds no neighbour.
void Copy(const Placed& from, std::uint32_t* page, int pageWidth) {
  const Frame& f = *from.frame;
  const auto* pixels = reinterpret_cast<const std::uint32_t*>(from.drawing->pixels.bytes.data());
  for (int y = -Border; y < f.height + Border; ++y)
    for (int x = -Border; x < f.width + Border; ++x) {
      int fromX = f.x + std::clamp(x, 0, f.width - 1), fromY = f.y + std::clamp(y, 0, f.height - 1);
      page[(from.y + y) * pageWidth + from.x + x] = pixels[fromY * from.drawing->pixels.width + fromX];
    }
}

void WriteGroup(const std::string& group, const std::string& key, std::vector<Drawing*>& drawings,
                const fs::path& out) {
  std::vector<Placed> all;
  for (const Drawing* drawing : drawings)
    for (const Frame& frame : drawing->frames) all.push_back({drawing, &frame});
  auto sizes = Pack(all);

  std::ostringstream list;
  for (std::size_t i = 0; i < sizes.size(); ++i) {
    auto [width, height] = sizes[i];
    std::string page(16 + std::size_t(4) * width * height, '\0');
    std::uint32_t head[3] = {std::uint32_t(width), std::uint32_t(height), 0};
    std::memcpy(page.data(), "PIX1", 4);
    std::memcpy(page.data() + 4, head, sizeof head);
    for (const Placed& placed : all)
      if (placed.page == int(i)) Copy(placed, reinterpret_cast<std::uint32_t*>(page.data() + 16), width);
    // Named by content: a game that still reads the list of before finds its own pages.
    std::string file = group + "." + std::to_string(i) + "." + key + ".pixels";
    Write(out / file, page);
    list << "page " << file << ' ' << width << ' ' << height << '\n';
  }
  for (const Placed& p : all) {
    const Frame& f = *p.frame;
    list << "sprite " << f.name << ' ' << p.page << ' ' << p.x << ' ' << p.y << ' ' << f.width << ' '
         << f.height << ' ' << PixelsPerUnit * p.drawing->zoom << ' ' << f.pivotX << ' ' << f.pivotY;
    for (float margin : f.slice) list << ' ' << margin;
    list << '\n';
  }
  Write(out / (group + ".atlas"), list.str());
}

// ---- sheets: sprites by number

void WriteSheet(const fs::path& table, const std::map<std::string, std::string>& names, const fs::path& out) {
  std::vector<std::string> slots;
  std::ifstream in(table);
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    ++number;
    auto words = Words(line.substr(0, line.find('#')).c_str());
    if (words.empty()) continue;
    std::string place = table.string() + ":" + std::to_string(number) + ": ";
    std::size_t slot = std::strtoul(words[0].c_str(), nullptr, 10);
    if (words.size() != 2 || !std::isdigit(words[0][0]) || slot > 9999)
      throw Mistake(place + "expected: NUMBER SPRITE");
    if (!names.contains(words[1])) throw Mistake(place + "there is no sprite " + words[1]);
    if (slots.size() <= slot) slots.resize(slot + 1);
    if (!slots[slot].empty()) throw Mistake(place + words[0] + " is taken by " + slots[slot]);
    slots[slot] = words[1];
  }
  std::string list;
  for (const std::string& slot : slots) list += (slot.empty() ? "empty" : slot) + "\n";
  if (list.find("empty\n") != std::string::npos && !names.contains("empty"))
    throw Mistake(table.string() + ": has gaps, for which there must be a sprite named empty");
  Write(out / table.filename(), list);
}

// ---- pictures to look at: each drawing on a middle tone, all its colours below each other

void WriteLooks(const std::vector<Drawing>& drawings, const fs::path& to) {
  std::map<fs::path, std::vector<const Drawing*>> files;
  for (const Drawing& d : drawings) files[d.file].push_back(&d);
  for (const auto& [file, colours] : files) {
    int width = colours[0]->pixels.width, height = colours[0]->pixels.height;
    std::vector<std::uint8_t> picture;
    for (const Drawing* d : colours)
      for (std::size_t i = 0; i < d->pixels.bytes.size(); i += 4)
        for (int c = 0; c < 3; ++c) {
          constexpr int Ground[] = {92, 124, 168};
          picture.push_back(
              std::uint8_t(d->pixels.bytes[i + c] + Ground[c] * (255 - d->pixels.bytes[i + 3]) / 255));
        }
    fs::path png = to / (file.parent_path().filename().string() + "-" + file.stem().string() + ".png");
    stbi_write_png(png.c_str(), width, height * int(colours.size()), 3, picture.data(), width * 3);
  }
}

// What nothing names any more goes, unless it is fresh: another build may be about to name it.
void Sweep(const fs::path& folder, const std::set<std::string>& used) {
  for (const auto& entry : fs::directory_iterator(folder)) {
    std::error_code gone;
    auto age = fs::file_time_type::clock::now() - fs::last_write_time(entry, gone);
    if (!gone && entry.is_regular_file() && age > std::chrono::minutes(20) &&
        !used.contains(entry.path().filename()))
      fs::remove(entry, gone);
  }
}

void Build(const fs::path& art, const fs::path& out, const fs::path& looks) {
  const fs::path cache = out / "drawn";
  fs::create_directories(cache);

  std::vector<Drawing> drawings;
  std::map<std::string, std::vector<std::size_t>> groups;
  std::map<std::string, std::string> names;  // and where each is drawn
  std::vector<fs::path> files;
  for (const auto& entry : fs::recursive_directory_iterator(art))
    if (entry.path().extension() == ".svg") files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  for (const fs::path& file : files)
    for (Drawing& drawing : ReadDrawing(art, file)) {
      for (const Frame& frame : drawing.frames)
        if (auto [other, added] = names.emplace(frame.name, frame.place); !added)
          throw Mistake(frame.place + ": " + frame.name + " is drawn in " + other->second + " too");
      groups[file.parent_path().filename()].push_back(drawings.size());
      drawings.push_back(std::move(drawing));
    }

  // A group whose key is on file has nothing to do.
  std::set<std::string> used;
  std::map<std::string, std::string> stale;
  std::vector<std::size_t> toDraw;
  for (const auto& [group, members] : groups) {
    std::string keys;
    for (std::size_t i : members) keys += drawings[i].key, used.insert(drawings[i].key + ".png");
    std::string key = Key(keys);
    std::ifstream list(out / (group + ".atlas"));
    std::string word, page;
    bool fresh = list >> word >> page && page == group + ".0." + key + ".pixels" && fs::exists(out / page);
    if (!fresh) stale[group] = key;
    if (!fresh || !looks.empty()) toDraw.insert(toDraw.end(), members.begin(), members.end());
  }
  InParallel(toDraw.size(), [&](std::size_t i) { Draw(drawings[toDraw[i]], cache); });

  for (const auto& [group, key] : stale) {
    std::vector<Drawing*> members;
    for (std::size_t i : groups[group]) members.push_back(&drawings[i]);
    WriteGroup(group, key, members, out);
  }
  if (!looks.empty()) {
    fs::create_directories(looks);
    WriteLooks(drawings, looks);
  }

  std::set<std::string> kept{"stamp"};
  for (const auto& entry : fs::directory_iterator(art))
    if (entry.path().extension() == ".sheet") {
      WriteSheet(entry.path(), names, out);
      kept.insert(entry.path().filename());
    }
  for (const auto& [group, members] : groups) {
    kept.insert(group + ".atlas");
    std::ifstream list(out / (group + ".atlas"));
    for (std::string word, page, rest; list >> word >> page && word == "page"; std::getline(list, rest))
      kept.insert(page);
  }
  Sweep(out, kept);
  Sweep(cache, used);
  Write(out / "stamp", "");
}

}  // namespace

int main(int count, char** words) {
  if (count != 3 && !(count == 5 && std::string_view(words[3]) == "--look")) {
    std::cerr << "usage: plok_atlas ART OUT [--look DIR]\n";
    return 2;
  }
  try {
    Build(words[1], words[2], count == 5 ? words[4] : "");
  } catch (const std::exception& mistake) {
    std::cerr << mistake.what() << "\n";
    return 1;
  }
}
