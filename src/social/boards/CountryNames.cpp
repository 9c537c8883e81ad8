#include "social/boards/CountryNames.h"

#include <utility>

static constexpr std::pair<std::string_view, std::string_view> Names[] = {
    {"AE", "UAE"},         {"AL", "Albania"},       {"AR", "Argentina"},
    {"AT", "Österreich"},  {"AU", "Australia"},     {"BE", "België"},
    {"BR", "Brasil"},      {"CA", "Canada"},        {"CH", "Schweiz"},
    {"CL", "Chile"},       {"CN", "China"},         {"CO", "Colombia"},
    {"CR", "Costa Rica"},  {"CY", "Kypros"},        {"CZ", "Česká republika"},
    {"DE", "Deutschland"}, {"DK", "Danmark"},       {"EE", "Eesti"},
    {"EG", "Misr"},        {"ES", "España"},        {"FI", "Finland"},
    {"FR", "France"},      {"GR", "Hellas"},        {"HK", "Hong Kong"},
    {"HR", "Hrvatska"},    {"HU", "Magyarország"},  {"ID", "Indonesia"},
    {"IE", "Ireland"},     {"IL", "Israel"},        {"IN", "Bharôt"},
    {"IS", "Ísland"},      {"IT", "Italia"},        {"JP", "Japan"},
    {"KR", "Hanguk"},      {"LI", "Liechtenstein"}, {"LT", "Lietuva"},
    {"LU", "Lëtzebuerg"},  {"MX", "Mexico"},        {"MY", "Malaysia"},
    {"NL", "Nederland"},   {"NO", "Norge"},         {"NZ", "New Zealand"},
    {"PE", "Perú"},        {"PH", "Pilipinas"},     {"PL", "Polska"},
    {"PT", "Portugal"},    {"PY", "Paraguay"},      {"RO", "România"},
    {"RU", "Россия"},      {"SE", "Sverige"},       {"SG", "Singapura"},
    {"SI", "Slovenija"},   {"SK", "Slovensko"},     {"TH", "Thailand"},
    {"TR", "Türkiye"},     {"UA", "Ukraїna"},       {"UK", "UK"},
    {"US", "USA"},         {"UY", "Uruguay"},       {"VE", "Venezuela"},
    {"ZA", "South Africa"}};

std::string_view CountryName(std::string_view code) {
  for (auto& [listed, name] : Names)
    if (listed == code) return name;
  return {};
}
