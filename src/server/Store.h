// The server's state: rows in one SQLite file. Not for two threads at once: the server takes turns.
//   for (auto& [id, name] : db.All<Id, std::string>("select id, name from players where country = ?", code))
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// SQL stands in the source: nothing that a player sends can become part of it.
struct Sql {
  template <std::size_t N>
  consteval Sql(const char (&text)[N]) : text(text) {}
  const char* text;
};

class Store {
 public:
  struct Damaged : std::runtime_error {
    using runtime_error::runtime_error;
  };

  explicit Store(const std::string& path);
  ~Store();
  Store(const Store&) = delete;

  // Values and columns are whole numbers, flags or texts; a null reads as 0 or as the empty text.
  template <class... T>
  std::vector<std::tuple<T...>> All(Sql sql, const auto&... values) {
    Query query(Prepared(sql.text));
    (query.Put(values), ...);
    std::vector<std::tuple<T...>> rows;
    for ([[maybe_unused]] int column = 0; query.Next(); column = 0)
      rows.push_back({query.Get<T>(column++)...});
    return rows;
  }
  // The first row that a query finds, if any.
  template <class... T>
  std::optional<std::tuple<T...>> Row(Sql sql, const auto&... values) {
    auto rows = All<T...>(sql, values...);
    if (rows.empty()) return std::nullopt;
    return std::move(rows.front());
  }
  // The single value that it finds, if any.
  template <class T>
  std::optional<T> One(Sql sql, const auto&... values) {
    auto row = Row<T>(sql, values...);
    if (!row) return std::nullopt;
    return std::get<0>(std::move(*row));
  }
  // How many rows it changed.
  int Do(Sql sql, const auto&... values) {
    All<>(sql, values...);
    return LastChanges();
  }

  // Changes of a service's tables, each done once in the life of the file. They are known by their place.
  void Upgrade(std::string_view service, const std::vector<Sql>& steps);
  std::int64_t Changes() const;  // of rows, since the file was opened

  // Takes back what was done while it lived, unless it was committed. It is the writer from its beginning:
  // one that read first would fail at its first change if another process had written meanwhile.
  class Transaction {
   public:
    explicit Transaction(Store& db);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit();

   private:
    Store* db;
  };

 private:
  class Query {
   public:
    explicit Query(sqlite3_stmt* row) : row(row) {}
    ~Query();
    void Put(std::int64_t number);
    void Put(std::string_view text);
    bool Next();
    template <class T>
    T Get(int column) {
      if constexpr (std::integral<T>)
        return T(Number(column));
      else
        return Text(column);
    }

   private:
    std::int64_t Number(int column);
    std::string Text(int column);
    sqlite3_stmt* row;
    int values = 0;
  };
  sqlite3_stmt* Prepared(const char* sql);
  int LastChanges() const;
  void Close();

  sqlite3* file = nullptr;
  std::unordered_map<const char*, sqlite3_stmt*> prepared;  // by the address of their text
};

}  // namespace server
