#include "server/Neighbours.h"

#include <fmt/format.h>

namespace server {

namespace {

constexpr Id FirstId = 1000;
constexpr Moment Founding = 19'700 * Day;  // December 2023: since then they have been on their way

struct Country {
  const char* code;
  std::array<const char*, 10> names;
};
constexpr Country Countries[] = {
    {"US", {"Harper", "Mason", "Riley", "Wyatt", "Josie", "Caleb", "Nora", "Dexter", "Piper", "Hank"}},
    {"GB", {"Poppy", "Alfie", "Imogen", "Rupert", "Maisie", "Ollie", "Freya", "Callum", "Tilly", "Gwen"}},
    {"DE", {"Lotte", "Jannik", "Frieda", "Moritz", "Heike", "Uwe", "Greta", "Till", "Anke", "Jörg"}},
    {"FR", {"Manon", "Théo", "Odile", "Bastien", "Chloé", "Rémi", "Margaux", "Loïc", "Amélie", "Yves"}},
    {"ES", {"Lucía", "Pablo", "Nuria", "Iker", "Pilar", "Chema", "Marisol", "Íñigo", "Lola", "Paco"}},
    {"IT", {"Giulia", "Matteo", "Chiara", "Enzo", "Nives", "Beppe", "Ilaria", "Sandro", "Gaia", "Nino"}},
    {"BR", {"Bia", "Thiago", "Luana", "João", "Iara", "Caio", "Duda", "Rafa", "Neide", "Zeca"}},
    {"TR", {"Elif", "Emre", "Zeynep", "Kerem", "Defne", "Baran", "Selin", "Umut", "Ece", "Deniz"}},
    {"JP", {"Hana", "Ren", "Yui", "Sota", "Mio", "Kaito", "Aoi", "Haru", "Nana", "Taro"}},
    {"KR", {"Minji", "Jiho", "Seoyeon", "Doyun", "Hayun", "Siwoo", "Yuna", "Junho", "Bora", "Taemin"}},
    {"RU", {"Katya", "Misha", "Olya", "Dima", "Sveta", "Pasha", "Nadya", "Kolya", "Vera", "Grisha"}},
    {"CN", {"Mei", "Wei", "Lan", "Bo", "Xiu", "Jun", "Ting", "Hao", "Yan", "Lei"}},
    {"EG", {"Salma", "Omar", "Nour", "Karim", "Farida", "Tarek", "Laila", "Hany", "Dina", "Samir"}},
    {"IN", {"Asha", "Rohan", "Priya", "Kabir", "Meera", "Arjun", "Tara", "Dev", "Isha", "Nikhil"}},
    {"SE", {"Saga", "Nils", "Ebba", "Olle", "Tuva", "Sixten", "Maja", "Gösta", "Signe", "Pelle"}}};

struct Habit {
  int winsADay;
  Moment level;  // what one takes them, lost tries included
  Moment pause;  // the longest break between two steps of a race
};
constexpr Habit Habits[] = {
    {3, 7 * Minute, 150 * Minute}, {8, 5 * Minute, 45 * Minute}, {18, 3 * Minute, 8 * Minute}};

std::vector<Neighbour> Invent() {
  std::vector<Neighbour> all;
  for (bool namesake : {false, true})
    for (std::size_t name = 0; name < Countries[0].names.size(); name++)
      for (auto& country : Countries) {
        Neighbour& n = all.emplace_back();
        n.id = FirstId + std::ssize(all) - 1;
        n.seed = Dice(std::uint64_t(n.id));
        n.country = country.code;
        n.name = country.names[name];
        if (namesake && n.seed % 2) n.name += fmt::format(" {}.", char('A' + Dice(n.seed, 1) % 20));
        if (namesake && n.seed % 2 == 0) n.name += std::to_string(58 + Dice(n.seed, 1) % 42);
        const auto zeal = Dice(n.seed, 2) % 100;
        n.temperament = zeal < 50 ? Neighbour::CASUAL : zeal < 87 ? Neighbour::STEADY : Neighbour::KEEN;
      }
  return all;
}

// Each half of a day has one sitting, which lies wholly inside it.
struct Sitting {
  std::int64_t before;  // wins of all earlier ones
  int wins;
  Moment start, level;

  int WinsBy(Moment now) const { return int(std::clamp<Moment>((now - start) / level, 0, wins)); }
};

constexpr Moment HalfDay = Day / 2;

Sitting SittingAt(const Neighbour& n, Moment now) {
  const Habit& habit = Habits[n.temperament];
  // A steady line, and a lead over it that is smaller than one step of the line: so the sum never falls.
  auto total = [&](std::int64_t half) {
    return (half * habit.winsADay + Id(Dice(n.seed, std::uint64_t(half) * 2) % unsigned(habit.winsADay))) / 2;
  };
  const std::int64_t half = now / HalfDay;
  Sitting s{.before = total(half), .wins = int(total(half + 1) - total(half)), .level = habit.level};
  const Moment usual = Moment(n.seed % (8 * Hour));
  s.start = half * HalfDay + usual + Moment(Dice(n.seed, std::uint64_t(half) * 2 + 1) % (2 * Hour));
  return s;
}

std::int64_t WinsEver(const Neighbour& n, Moment now) {
  const Sitting sitting = SittingAt(n, now);
  return sitting.before + sitting.WinsBy(now);
}

// Levels won for the first time, the extra ones included. Each neighbour draws ever nearer to a count of
// their own, so that the road has people on all its stretches for good.
int Way(const Neighbour& n, Moment now, int levels) {
  const double reach = (int(n.temperament) + double(Dice(n.seed, 3) % 1500) / 1000) / 2.8;
  const double wins = n.Wins(Founding, now) + 200, patience = 60.0 * Habits[n.temperament].winsADay;
  return int(1 + reach * levels * wins / (wins + patience));
}

}  // namespace

std::uint64_t Dice(std::uint64_t seed, std::uint64_t throwNumber) {
  std::uint64_t n = seed + (throwNumber + 1) * 0x9e3779b97f4a7c15;
  n = (n ^ (n >> 30)) * 0xbf58476d1ce4e5b9;
  n = (n ^ (n >> 27)) * 0x94d049bb133111eb;
  return n ^ (n >> 31);
}

std::uint64_t Dice(std::string_view text) {
  std::uint64_t n = text.size();
  for (unsigned char c : text) n = Dice(n, c);
  return n;
}

int Neighbour::Wins(Moment from, Moment to) const {
  return to > from ? int(WinsEver(*this, to) - WinsEver(*this, from)) : 0;
}

Moment Neighbour::LastWin(Moment now) const {
  for (Moment at = now; at > 0; at = at / HalfDay * HalfDay - 1) {
    const Sitting sitting = SittingAt(*this, at);
    if (int wins = sitting.WinsBy(at)) return sitting.start + wins * sitting.level;
  }
  return 0;
}

bool Neighbour::Online(Moment now) const {
  const Sitting sitting = SittingAt(*this, now);
  return now >= sitting.start && now < sitting.start + (sitting.wins + 1) * sitting.level;
}

int Neighbour::Level(Moment now, int levels) const {
  return std::min(Way(*this, now, levels), std::max(levels - 1, 0));
}

// They are won in extra levels, at the road's end.
int Neighbour::Cups(Moment now, int levels) const { return Way(*this, now, levels) - Level(now, levels); }

int Neighbour::Stars(Moment now, int levels) const {
  return Level(now, levels) * int(170 + 30 * unsigned(temperament) + Dice(seed, 5) % 65) / 100;
}

Moment Neighbour::RaceTime(std::uint64_t race, int step) const {
  const Habit& habit = Habits[temperament];
  Moment time = 0;
  for (int i = 0; i < step; i++) {
    const std::uint64_t dice = Dice(seed ^ race, std::uint64_t(i));
    time += habit.level / 2 + Moment(dice % std::uint64_t(habit.level));
    if (i > 0 && Dice(dice) % 3 == 0) time += Moment(Dice(dice, 1) % std::uint64_t(habit.pause));
  }
  return time;
}

std::span<const Neighbour> Neighbours() {
  static const std::vector<Neighbour> all = Invent();
  return all;
}

const Neighbour* NeighbourOf(Id id) {
  return id >= FirstId && id < FirstId + std::ssize(Neighbours()) ? &Neighbours()[std::size_t(id - FirstId)]
                                                                  : nullptr;
}

std::vector<const Neighbour*> SomeNeighbours(std::uint64_t occasion, std::size_t count) {
  std::vector<const Neighbour*> some;
  for (auto& neighbour : Neighbours()) some.push_back(&neighbour);
  count = std::min(count, some.size());
  for (std::size_t i = 0; i < count; i++) std::swap(some[i], some[i + Dice(occasion, i) % (some.size() - i)]);
  some.resize(count);
  return some;
}

}  // namespace server
