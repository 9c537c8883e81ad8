#include "game/ContactSheet.h"

#include "engine/Device.h"
#include "engine/Driver.h"

namespace {

constexpr int Gap = 6;

// Copies a picture at half its size.
void Place(const Picture& from, Picture& into, int left, int top) {
  auto byte = [&](int x, int y, int c) {
    return int(from.pixels[std::size_t((y * from.width + x) * 4 + c)]);
  };
  for (int y = 0; y < from.height / 2; y++)
    for (int x = 0; x < from.width / 2; x++)
      for (int c = 0; c < 4; c++)
        into.pixels[std::size_t(((top + y) * into.width + left + x) * 4 + c)] =
            std::uint8_t((byte(2 * x, 2 * y, c) + byte(2 * x + 1, 2 * y, c) + byte(2 * x, 2 * y + 1, c) +
                          byte(2 * x + 1, 2 * y + 1, c)) /
                         4);
}

}  // namespace

Picture ContactSheet(const std::vector<std::function<void(Engine&)>>& starts,
                     const std::vector<double>& moments, const EngineOptions& options) {
  int width = options.width / 2 + Gap, height = options.height / 2 + Gap;
  Picture sheet{width * int(moments.size()) + Gap, height * int(starts.size()) + Gap, {}};
  sheet.pixels.assign(std::size_t(sheet.width * sheet.height) * 4, 255);
  for (std::size_t row = 0; row < starts.size(); row++) {
    Driver driver(starts[row], options);
    double now = 0;
    for (std::size_t column = 0; column < moments.size(); column++) {
      driver.Play(moments[column] - now);
      now = moments[column];
      Place(Device::CaptureScreen(), sheet, Gap + int(column) * width, Gap + int(row) * height);
    }
  }
  return sheet;
}
